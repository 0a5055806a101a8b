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

/** A field on a phone would raise the keyboard, which nobody has asked for. */
export function giveBackFocus(before?: Element | null): void {
  if (before instanceof HTMLElement && !(isTouch() && isField(before))) before.focus({ preventScroll: true });
}
