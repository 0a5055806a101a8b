// What opens beside something and closes by itself: lists under fields, calendars, menus, tips.
import { addLayer, notePlace } from './layers';

/** A place in the window. */
export interface Point {
  left: number;
  top: number;
}

export interface PopupOptions {
  /** Beside its opener in place of below it, as a menu of a menu. */
  beside?: boolean;
  /** At least as wide as its opener, as the list of a field. */
  wide?: boolean;
  /** Runs once, however it closes. */
  closed?(): void;
}

export interface Popup {
  element: HTMLElement;
  close(): void;
}

const GAP = 2;
const MARGIN = 4;
const isElement = (opener: Element | Point): opener is HTMLElement => opener instanceof Element;
const areaOf = (opener: HTMLElement | Point): DOMRect =>
  isElement(opener) ? opener.getBoundingClientRect() : new DOMRect(opener.left, opener.top, 0, 0);

/** Where it can be pressed: what lies outside an open dialog can't. */
function homeOf(opener: HTMLElement | Point): Element {
  const dialogs = document.querySelectorAll('dialog:modal');
  return (isElement(opener) && opener.closest('dialog, .popup')) || dialogs[dialogs.length - 1] || document.body;
}

const within = (at: number, size: number, room: number): number => Math.max(MARGIN, Math.min(at, room - size - MARGIN));

/** Below its opener, or above it where there is more room; one that is higher than the room gets a scroll bar. */
function place(element: HTMLElement, area: DOMRect, { beside, wide }: PopupOptions): void {
  const { clientWidth, clientHeight } = document.documentElement;
  if (wide) element.style.minWidth = `${area.width}px`;
  element.style.maxHeight = `${clientHeight - 2 * MARGIN}px`;
  const { width, height } = element.getBoundingClientRect();
  let [left, top] = [area.left, area.bottom + GAP];
  if (beside) {
    left = area.right + width + MARGIN > clientWidth ? area.left - width : area.right;
    top = area.top - MARGIN;
  } else if (top + height + MARGIN > clientHeight) {
    const [above, below] = [area.top, clientHeight - area.bottom].map((room) => room - GAP - MARGIN);
    element.style.maxHeight = `${Math.max(above, below)}px`;
    if (above > below) top = area.top - GAP - Math.min(height, above);
  }
  element.style.left = `${within(left, width, clientWidth)}px`;
  element.style.top = `${within(top, Math.min(height, Number.parseFloat(element.style.maxHeight)), clientHeight)}px`;
}

/** Closes when the user turns to something else: a press, the keyboard, a page that scrolls. */
function watchOthers(element: HTMLElement, opener: HTMLElement | Point, close: () => void): AbortController {
  const watching = new AbortController();
  const { signal } = watching;
  const isOwn = (target: EventTarget | null): boolean =>
    element.contains(target as Node) || (isElement(opener) && opener.contains(target as Node));
  const { left, top } = areaOf(opener);
  const watch = (type: string, isAway: (target: EventTarget | null) => boolean): void =>
    document.addEventListener(type, ({ target }) => isAway(target) && close(), { capture: true, signal });
  watch('pointerdown', (target) => !isOwn(target));
  // A message that opens meanwhile takes the keyboard and gives it back.
  const isBeside = (target: Element): boolean => target.closest('dialog') === element.closest('dialog') && !target.contains(element);
  watch('focusin', (target) => !isOwn(target) && isBeside(target as Element));
  const isMoved = (target: EventTarget | null): boolean => {
    const now = areaOf(opener);
    return isElement(opener) ? now.left !== left || now.top !== top : !isOwn(target);
  };
  // The press that opens it may have brought its row into sight: that is told in the same frame.
  window.requestAnimationFrame(() => watch('scroll', isMoved));
  window.addEventListener('resize', close, { signal });
  // A press in a frame is told to nobody else.
  window.addEventListener('blur', () => document.activeElement instanceof HTMLIFrameElement && close(), { signal });
  return watching;
}

/**
 * Opens content beside an element or at a place in the window. It is taken out of the page when this closes, and stays the caller's; the
 * keyboard goes back to where it was.
 */
export function openPopup(opener: HTMLElement | Point, content: Element, options: PopupOptions = {}): Popup {
  const goBack = notePlace();
  const element = document.createElement('div');
  element.className = 'popup';
  element.append(content);
  homeOf(opener).append(element);
  if (element.showPopover) {
    element.popover = 'manual';
    element.showPopover();
  }
  const settle = (): void => place(element, areaOf(opener), options);
  settle();
  const sizes = new ResizeObserver(() => window.requestAnimationFrame(settle)); // its list may come late
  sizes.observe(element);
  const close = (): void => {
    if (!element.isConnected) return;
    watching.abort();
    leave();
    sizes.disconnect();
    content.remove();
    element.remove();
    goBack();
    options.closed?.();
  };
  const leave = addLayer(close);
  const watching = watchOthers(element, opener, close);
  return { element, close };
}
