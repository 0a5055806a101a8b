// Pop-ups: they stay where they are in the markup and lie over the page, in its middle or next to an element.
import $ from 'jquery';
import { noteChange } from '../doublePress';
import { giveBackFocus, goRound } from '../focus';
import { keepStill, STILL } from '../still';
import { enhance, widgetOf } from './widgets';

export interface PopupOptions {
  /** What it opens next to. */
  near?: Element;
  /** In pixels, at most. */
  width?: number;
  /** Closed by its own buttons alone. */
  isStrict?: boolean;
}

interface Open extends PopupOptions {
  popup: HTMLElement;
  shade: JQuery;
  focusBefore: Element | null;
}
/** The top one last. */
let open: Open[] = [];

const EDGE = 8;

function place(popup: HTMLElement, { near, width }: PopupOptions): void {
  Object.assign(popup.style, { top: '', left: '', maxWidth: width ? `${width}px` : '' });
  popup.classList.toggle('is-near', !!near);
  if (!near) return;
  const { top, bottom, left, width: nearWidth } = near.getBoundingClientRect();
  const { offsetWidth, offsetHeight } = popup;
  const within = (from: number, size: number, room: number): number => Math.max(EDGE, Math.min(from, room - size - EDGE));
  const above = top - offsetHeight - EDGE;
  const fitsBelow = bottom + offsetHeight + 2 * EDGE <= window.innerHeight;
  popup.style.top = `${within(fitsBelow || above < EDGE ? bottom + EDGE : above, offsetHeight, window.innerHeight)}px`;
  popup.style.left = `${within(left + (nearWidth - offsetWidth) / 2, offsetWidth, window.innerWidth)}px`;
}

export function closePopup(popup: HTMLElement): void {
  const closed = open.find((other) => other.popup === popup);
  if (!closed) return;
  open = open.filter((other) => other !== closed);
  const hadFocus = popup.contains(document.activeElement);
  popup.classList.remove('ui-popup-active');
  closed.shade.remove();
  keepStill(popup.parentElement);
  if (hadFocus) giveBackFocus(closed.focusBefore);
  popup.dispatchEvent(new CustomEvent('popupclosed', { bubbles: true }));
}

export function openPopup(popup: HTMLElement, options: PopupOptions = {}): void {
  closePopup(popup);
  if (!widgetOf(popup)) {
    popup.dataset.role ??= 'popup';
    enhance(popup);
  }
  const focusBefore = document.activeElement;
  const isStrict = options.isStrict ?? popup.dataset.dismissible === 'false';
  // What is asked while the page is covered stands above that.
  const level = (document.querySelector('.ui-loading.is-blocking') ? 2000 : 1000) + 2 * open.length;
  const shade = $('<div class="ui-popup-shade"></div>').css('z-index', level).insertAfter(popup);
  popup.style.zIndex = `${level + 1}`;
  open.push({ ...options, popup, shade, isStrict, focusBefore });
  popup.classList.add('ui-popup-active', 'is-still');
  window.setTimeout(() => popup.classList.remove('is-still'), STILL);
  place(popup, options);
  noteChange();
  popup.focus({ preventScroll: true });
  popup.dispatchEvent(new CustomEvent('popupopened', { bubbles: true }));
}

const isSeen = ({ popup }: Open): boolean => popup.getClientRects().length > 0;
const topOne = (): Open | undefined => open.filter(isSeen).pop();

/** For whoever goes back while a pop-up is open: that is meant for the pop-up. Answers whether there was one. */
export function leavePopup(): boolean {
  const top = topOne();
  if (top && !top.isStrict) closePopup(top.popup);
  return !!top;
}

/** A page that is left takes its pop-ups along. */
export function closePopupsIn(page: Element): void {
  for (const { popup } of [...open]) if (page.contains(popup)) closePopup(popup);
}

$(document)
  .on('click.popups', '.ui-popup-shade', ({ currentTarget }) => {
    const top = topOne();
    if (top && top.shade[0] === currentTarget && !top.popup.matches('.is-still')) leavePopup();
  })
  .on('keydown.popups', (event) => {
    const top = topOne();
    if (!top || event.isDefaultPrevented()) return;
    if (event.key === 'Tab') goRound(top.popup, event);
    else if (event.key === 'Escape') leavePopup();
  });
