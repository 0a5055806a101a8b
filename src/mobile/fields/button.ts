// The button at the end of a field, which opens what helps to fill it.
import $ from 'jquery';
import { kit } from '../control/kit';
import { page } from '../pages/helpers';

/**
 * Added once, and not where the page has a link of its own; answers whether it has been added now. For assistive technology it is named after its
 * field. Unless it is free, it does nothing while the field is locked.
 */
export function addButton(input: HTMLElement, icon: string, title: string, press: (button: HTMLElement) => void, isFree = false): boolean {
  if (input.nextElementSibling?.matches('a')) return false;
  const [button] = $(page.createButton('', icon, '', 'field-button')).attr({ title, 'aria-haspopup': 'dialog' });
  const [caption] = (input as HTMLInputElement).labels ?? [];
  if (caption) button.setAttribute('aria-label', `${caption.textContent}`.trim());
  $(button)
    .on('click', (event) => {
      event.preventDefault();
      if (isFree || !(input as HTMLInputElement).disabled) press(button);
    })
    .toggleClass('is-free', isFree)
    .insertAfter(input);
  kit().enhance(button);
  return true;
}
