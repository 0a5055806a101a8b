// Where the keyboard is while something lies over the page.
import $ from 'jquery';

const PLACES = 'a[href], button, input, select, textarea, [tabindex]';

/** The tab key goes round within a dialog. */
export function goRound(dialog: HTMLElement, event: JQuery.KeyDownEvent): void {
  const places = $(dialog).find<HTMLElement>(PLACES).filter(':visible:not(:disabled)').get();
  const reached = places.filter(({ tabIndex }) => tabIndex >= 0);
  const [last, first] = event.shiftKey ? [reached[0], reached[reached.length - 1]] : [reached[reached.length - 1], reached[0]];
  const { activeElement } = document;
  if (first && activeElement !== last && dialog.contains(activeElement) && !(event.shiftKey && activeElement === dialog)) return;
  event.preventDefault();
  first?.focus();
}

const isField = (element: Element): boolean => element.matches('input, select, textarea');
const isTouch = (): boolean => window.matchMedia('(pointer: coarse)').matches;

/**
 * Where the keyboard was before something opened; a field on a phone would raise its keyboard, which nobody has asked for. `top` is the dialog
 * that is open still: messages that came together had it one after the other, and it stays in the last.
 */
export function giveBackFocus(before?: Element | null, top?: HTMLElement): void {
  const place = !top || top.contains(before ?? null) ? before : (top.querySelector('.btn-ok, .ok') ?? top);
  if (top?.contains(document.activeElement) || !(place instanceof HTMLElement)) return;
  if (!(isTouch() && isField(place))) place.focus({ preventScroll: true });
}

/** Whether keys go to a part of the page. A field that has just been hidden or locked loses them only when the browser draws again. */
export const takesKeys = (part: Element): boolean =>
  part.contains(document.activeElement) && $(document.activeElement as Element).is(':visible:not(:disabled)');

/** For what takes the keyboard at once, but not the very key at which a page script opens it: that is typed where it was pressed. */
export function afterKey(work: () => void): void {
  const { event } = window;
  if (event instanceof KeyboardEvent || event?.isTrusted === false) window.setTimeout(work);
  else queueMicrotask(work);
}
