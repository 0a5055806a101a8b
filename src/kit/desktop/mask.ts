// Covers a part of the page while it waits for something. Presses are held off at once; the cover shows only after a moment, so that quick
// answers don't flicker.
import $ from 'jquery';
import { text } from '../../data/texts';

const covered = new WeakMap<Element, number>();

/** Answers what ends it; covers that overlap end with the last one. */
export function cover(part: HTMLElement, message = text('loading')): () => void {
  const count = (more: number): number => {
    covered.set(part, (covered.get(part) ?? 0) + more);
    return covered.get(part) ?? 0;
  };
  if (count(1) === 1) {
    part.setAttribute('aria-busy', 'true');
    $(part).append('<div class="datagrid-mask"></div>', $('<div class="datagrid-mask-msg" role="status"></div>').text(message.trim()));
  }
  let ended = false;
  return () => {
    if (!ended && count(-1) === 0) {
      part.removeAttribute('aria-busy');
      $(part).children('.datagrid-mask, .datagrid-mask-msg').remove();
    }
    ended = true;
  };
}
