// What lies over the page: dialogs, menus, lists. Escape closes the one that opened last, and the keyboard goes back to where it was.
import { noteChange } from '../doublePress';
import './typingOn';

/** What Escape does to each, the last one opened at the end. */
const layers: (() => void)[] = [];

/** Takes part in that order; what it answers ends this. */
export function addLayer(onEscape: () => void): () => void {
  const layer = (): void => onEscape();
  layers.push(layer);
  noteChange();
  hasOpened = true;
  return () => {
    const at = layers.indexOf(layer);
    if (at >= 0) layers.splice(at, 1);
    noteChange();
  };
}

/**
 * Whether something has opened since a key went down: the rest of that press is not meant for what has the keyboard now. Browsers press a
 * button only after the key's first event, and again as long as the key is held.
 */
let hasOpened = false;
for (const type of ['keydown', 'keypress'])
  document.addEventListener(
    type,
    (event) => {
      const { key, repeat } = event as KeyboardEvent;
      if (type === 'keydown' && !repeat) hasOpened = false;
      if (!hasOpened || (key !== 'Enter' && key !== ' ')) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );

// The key itself is held back: browsers would close a native dialog at its third press whatever its events are told. A field or grid that has
// a use for the key holds it back before.
document.addEventListener('keydown', (event) => {
  if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented || !layers.length) return;
  event.preventDefault();
  if (!event.repeat) layers[layers.length - 1]();
});

/**
 * Whether a page has the keyboard that shows in a frame under a modal dialog; or nothing has it, since a browser may take it away there. What has
 * gone to a page beside this one belongs there: two pages with dialogs would else take it from each other for ever.
 */
const isTaken = (): boolean =>
  (document.activeElement === document.body && document.hasFocus()) ||
  [...document.querySelectorAll('iframe')].some(
    (frame) => !frame.closest('dialog:modal') && (frame === document.activeElement || !!frame.contentDocument?.hasFocus()),
  );

/**
 * A page in a frame can take the keyboard by itself, even from a modal dialog over it, where nobody sees what is typed: it goes back to where
 * it was in this window, which is the page's own or that of a frame in the dialog.
 */
export function holdKeyboard(own: Window): void {
  let last: HTMLElement | undefined;
  own.document.addEventListener('focusin', ({ target }) => {
    last = target as HTMLElement;
  });
  const takeBack = (): void => {
    if (document.querySelector('dialog:modal') && isTaken()) last?.focus({ preventScroll: true });
  };
  own.addEventListener('blur', () => void window.setTimeout(takeBack));
}
holdKeyboard(window);

/** Not on screen, as all that stands in a closed dialog. */
const isGone = (place: Element): boolean => !place.getClientRects().length;

/** A place with all that lies around it, from the inside out. */
export function pathTo(place: Element | null): HTMLElement[] {
  const path: HTMLElement[] = [];
  for (let at = place; at instanceof HTMLElement && at !== document.body; at = at.parentElement) path.push(at);
  return path;
}

/** Brings the keyboard to a place, unless it is somewhere; when that was drawn anew, to the nearest part around it that takes the keyboard. */
export function goTo(path: readonly HTMLElement[]): void {
  for (const place of path) {
    const { activeElement } = document;
    if (activeElement && activeElement !== document.body && !isGone(activeElement)) return;
    if (place.isConnected) place.focus({ preventScroll: true });
  }
}

/** Where the keyboard was before what is open now: that may close before what has opened over it. */
let before: HTMLElement[] = [];

/** Notes where the keyboard is. What it answers brings it back there after something has closed. */
export function notePlace(): () => void {
  const former = before;
  const path = [...pathTo(document.activeElement), ...former];
  before = path;
  return () => {
    before = layers.length ? former : [];
    goTo(path);
  };
}

const FIELDS = 'input, select, textarea, [contenteditable]';
const PLACES = `${FIELDS}, button, a[href], [tabindex]`;
const isOpen = (place: HTMLElement): boolean => place.tabIndex >= 0 && !place.matches(':disabled, [readonly]') && !isGone(place);

/** The first place for the keyboard within these parts: what asks for it, else a field, else a button. */
export function firstPlace(...parts: (HTMLElement | undefined)[]): HTMLElement | undefined {
  const all = parts.flatMap((part) => [...(part?.querySelectorAll<HTMLElement>(PLACES) ?? [])]).filter(isOpen);
  return all.find((place) => place.autofocus) ?? all.find((place) => place.matches(FIELDS)) ?? all[0];
}
