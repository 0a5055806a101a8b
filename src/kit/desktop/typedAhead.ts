// What is typed and pressed while something is waited for: it goes, in its order, to where it would have gone with an answer at once.
import $ from 'jquery';
import { text } from '../../data/texts';
import { tellChange } from '../typing';
import { goTo, pathTo } from './layers';

/** A text, a key of another kind, or what was pressed. */
type Entry = string | KeyboardEventInit | HTMLElement;

const PLACES = 'input, select, textarea, button, a[href], [tabindex]';
const takesKeys = (place: HTMLElement): boolean => place.tabIndex >= 0 && !place.matches(':disabled') && place.getClientRects().length > 0;

/** Where the tab key leads to within a part of the page. */
export const placesIn = (part: Element): HTMLElement[] => [...part.querySelectorAll<HTMLElement>(PLACES)].filter(takesKeys);

/** Brings the keyboard to a place as the tab key does: what is typed next replaces the text. */
export function enter(place: HTMLElement | undefined): void {
  place?.focus();
  if (place instanceof HTMLInputElement) place.select();
}

const entries: Entry[] = [];
/** What is waited for, each with what ends that without an answer, if anything does. */
const waits: { giveUp?(): void }[] = [];
/** Where the keyboard was, and what has it meanwhile: a field, since other writings than the Latin one need one. */
let place: HTMLElement[] = [];
let catcher: HTMLInputElement | undefined;
let isComposing = false;

function takeText(field: HTMLInputElement): void {
  if (field.value) entries.push(field.value);
  field.value = '';
}

const KEPT = /^(Tab|Enter|Escape|Backspace|Delete|Home|End|Page(Up|Down)|Arrow(Up|Down|Left|Right)|F2|F4)$/;
const KEPT_WITH_CONTROL = /^(a|s|Enter|Home|End)$/i;

function noteKey(event: KeyboardEvent): void {
  const field = event.target as HTMLInputElement;
  const { key, code, ctrlKey, metaKey, altKey, shiftKey } = event;
  event.stopPropagation();
  if (event.isComposing) return;
  const isKept = (ctrlKey || metaKey) && !altKey ? KEPT_WITH_CONTROL.test(key) : KEPT.test(key);
  if (!isKept) return; // it is typed here, or the browser's own
  event.preventDefault();
  takeText(field);
  const pressed = { key, code, ctrlKey, metaKey, altKey, shiftKey };
  // Who presses it alone, or twice, waits no longer.
  const last = entries[entries.length - 1];
  const isOver = key === 'Escape' && (!last || (last as KeyboardEventInit).key === key);
  if (isOver) entries.length = 0;
  if (isOver) waits[waits.length - 1]?.giveUp?.();
  else entries.push(pressed);
}

function open(): void {
  const { activeElement } = document;
  const { left, top } = activeElement?.getBoundingClientRect() ?? new DOMRect();
  place = pathTo(activeElement);
  catcher = document.createElement('input');
  catcher.className = 'typed-ahead';
  catcher.setAttribute('aria-label', text('loading').trim());
  Object.assign(catcher.style, { left: `${left}px`, top: `${top}px` });
  (activeElement?.closest('dialog') ?? document.body).append(catcher);
  catcher.addEventListener('keydown', noteKey);
  for (const type of ['compositionstart', 'compositionend'])
    catcher.addEventListener(type, () => {
      isComposing = type === 'compositionstart';
    });
  catcher.focus({ preventScroll: true });
}

function close(): void {
  if (catcher) takeText(catcher);
  catcher?.remove();
  catcher = undefined;
  isComposing = false;
  goTo(place);
}

// What covers a part of the page meanwhile is not what a press is meant for. A dialog that has opened since wants an answer.
for (const type of ['mousedown', 'click', 'dblclick'])
  document.addEventListener(
    type,
    (event) => {
      if (!event.isTrusted || !catcher || (event.target as Element).closest('dialog') !== catcher.closest('dialog')) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      const { clientX, clientY } = event as MouseEvent;
      const target = document.elementsFromPoint(clientX, clientY).find((part) => !part.matches('.datagrid-mask, .datagrid-mask-msg'));
      if (type !== 'click' || !(target instanceof HTMLElement)) return;
      takeText(catcher);
      entries.push(target);
    },
    true,
  );

/** What a browser does for a key of the user's that no script has taken. */
function doUsual({ key, ctrlKey, metaKey, shiftKey }: KeyboardEventInit, target: HTMLElement): void {
  if (key === 'Tab') {
    const side = shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
    const places = placesIn(target.closest('dialog:modal') ?? document.body).filter((one) => target.compareDocumentPosition(one) & side);
    enter(places[shiftKey ? places.length - 1 : 0]);
  } else if (isText(target)) changeText(target, `${key}`, !!ctrlKey || !!metaKey);
  else if (target.matches(key === 'Enter' ? 'button, a' : 'button, input') && (key === 'Enter' || key === ' ')) target.click();
}

const isText = (place: Element | null): place is HTMLInputElement | HTMLTextAreaElement =>
  !!place?.matches('textarea, input:not([type=checkbox], [type=radio], [type=range], [type=file])');

function changeText(field: HTMLInputElement | HTMLTextAreaElement, key: string, isCommand: boolean): void {
  const { selectionStart, selectionEnd, value } = field;
  const [from, to] = [selectionStart ?? 0, selectionEnd ?? 0];
  const step = from === to ? 1 : 0;
  const ways: Record<string, number> = {
    Home: 0,
    End: value.length,
    ArrowLeft: Math.max(0, from - step),
    ArrowRight: to + step,
    ArrowUp: 0,
    ArrowDown: value.length,
  };
  if (isCommand && key.toLowerCase() === 'a') field.select();
  else if (key === 'Backspace') document.execCommand('delete');
  else if (key === 'Delete') document.execCommand('forwardDelete');
  else if (key in ways) field.setSelectionRange(ways[key], ways[key]);
}

function pressKey(pressed: KeyboardEventInit, target = document.activeElement as HTMLElement): void {
  if (pressed.key === 'Tab' || pressed.key === 'Enter') tellChange($(target));
  if (target.dispatchEvent(new KeyboardEvent('keydown', { ...pressed, bubbles: true, cancelable: true }))) doUsual(pressed, target);
}

function type(words: string): void {
  const { activeElement } = document;
  if (isText(activeElement) && !activeElement.readOnly) document.execCommand('insertText', false, words);
  else for (const key of words) pressKey({ key });
}

function press(target: HTMLElement): void {
  if (!target.isConnected) return;
  if (target.closest('td')) target.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  target.closest<HTMLElement>(PLACES)?.focus();
  target.click();
}

/** Nobody answers a message that he has not read: what was typed before it goes no further. */
const isTold = (): boolean => !!document.activeElement?.closest('[role=alertdialog]');

function goOn(): void {
  while (!waits.length && entries.length) {
    const entry = entries.shift() as Entry;
    if (isTold()) entries.length = 0;
    else if (typeof entry === 'string') type(entry);
    else if (entry instanceof HTMLElement) press(entry);
    else pressKey(entry);
  }
}

/**
 * Holds keys and presses back until what this answers is called: that runs `work`, which brings the keyboard to where they go then, or answers
 * false when they have lost their aim. Whoever types elsewhere than in `part` is left alone. `giveUp` runs when the user waits no longer.
 */
export function holdKeys(part: Element, giveUp?: () => void): (work: () => unknown) => void {
  const { activeElement } = document;
  if (isText(activeElement) && activeElement !== catcher && !part.contains(activeElement)) return (work) => void work();
  const wait = { giveUp };
  waits.push(wait);
  if (!catcher) open();
  const release = (work: () => unknown): void => {
    // A word that is being composed comes whole.
    if (isComposing && catcher?.isConnected) {
      catcher.addEventListener('compositionend', () => window.setTimeout(() => release(work)), { once: true });
      return;
    }
    const at = waits.indexOf(wait);
    if (at < 0) return;
    waits.splice(at, 1);
    close();
    if (work() === false) entries.length = 0;
    if (!waits.length) goOn();
    else if (!catcher) open();
  };
  return release;
}
