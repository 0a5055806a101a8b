import { expect, it } from 'vitest';
import { noteChange } from './doublePress';

interface Press {
  pointerType?: 'mouse' | 'touch';
  /** How many presses the browser has counted. */
  detail?: number;
  clientX?: number;
}

function press(place: Element, { pointerType = 'mouse', detail = 1, clientX = 0 }: Press = {}): void {
  const init = { bubbles: true, cancelable: true, detail, clientX };
  place.dispatchEvent(new PointerEvent('pointerdown', { ...init, pointerType }));
  for (const type of ['mousedown', 'mouseup', 'click']) place.dispatchEvent(new MouseEvent(type, init));
}

const touch = 'touch';
it.each<[what: string, isTaken: boolean, changes: boolean, place: string, first: Press, second: Press]>([
  ['the rest of a double press', false, true, 'button', {}, { detail: 2 }],
  ['the rest of one that has changed nothing', true, false, 'button', {}, { detail: 2 }],
  ['a further press', true, true, 'button', {}, {}],
  ['a second touch', false, true, 'button', { pointerType: touch }, { pointerType: touch }],
  ['a touch elsewhere', true, true, 'button', { pointerType: touch }, { pointerType: touch, clientX: 90 }],
  ['the rest of one, on a text,', true, true, 'input', {}, { detail: 2 }],
  ['the rest of one, on a box to tick,', false, true, 'input type="checkbox"', {}, { detail: 2 }],
])('%s is taken: %s', (_, isTaken, changes, place, first, second) => {
  document.body.innerHTML = `<button></button><${place}>`;
  const [opener, appeared] = document.body.children;
  press(opener, first);
  if (changes) noteChange();
  let isPressed = false;
  appeared.addEventListener('click', () => (isPressed = true));
  press(appeared, second);
  expect(isPressed).toBe(isTaken);
});
