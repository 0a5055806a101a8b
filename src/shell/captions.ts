// The fixed texts of the app's framed pages, in the user's language.
import { text } from '../data/texts';
import { local } from '../platform/storage';

export const caption = (key = ''): string => text(key).trim();

/** Fills what names a text of the table; a column's title also stands in each of its cells on a phone. */
export function fillCaptions(): void {
  window.setLocale(local.get('langCode'));
  for (const element of document.querySelectorAll<HTMLElement>('[data-text]')) {
    element.textContent = caption(element.dataset.text);
    if (element.dataset.options) element.dataset.options += `,title:'${element.textContent}'`;
  }
}
