// What lies over the page, a side panel or the footer menu: as long as it is open the keyboard stays in it, and the page waits beneath.
import $ from 'jquery';
import { noteChange } from '../../kit/doublePress';

const PAGE = '.header, .workspace, .home-tabs';

let opener: HTMLElement | undefined;

/** Comes before anything is hidden: the keyboard is still where the layer was opened. */
export function coverPage(): void {
  noteChange();
  opener = document.activeElement as HTMLElement;
  $(PAGE).prop('inert', true);
}

/** The keyboard goes back from a layer that closes. */
export function uncoverPage(layer: string): void {
  noteChange();
  $(PAGE).prop('inert', false);
  if (document.activeElement?.closest(layer)) opener?.focus();
}
