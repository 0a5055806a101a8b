// Buttons of the second page kit, as markup.
import { escapeText } from '../../data/markup';

interface More {
  /** What the button does, for those who see a sign alone. */
  title?: string;
  /** Further attributes. */
  attributes?: string;
}

/** `action` is the name of the page function that a press runs. */
export function createButton(
  looks: string,
  icon?: string | null,
  label?: string | null,
  command?: string,
  action?: string | null,
  { title, attributes = '' }: More = {},
): string {
  const sign = icon ? `<i class="icon ${escapeText(icon)}" aria-hidden="true"></i>` : '';
  const shown = label ? `<span class="btn-text">${escapeText(label)}</span>` : '';
  const named = title ? ` title="${escapeText(title)}" aria-label="${escapeText(title)}"` : '';
  const acts = action ? ` data-action="${escapeText(action)}"` : '';
  return `<button type="button" class="ui button ${escapeText(looks)}" command="${escapeText(command)}"${acts}${named}${attributes}>${sign}${shown}</button>`;
}
