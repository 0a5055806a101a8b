/*
 * Checks which presses still reach an element after the page has changed under the pointer.
 * Presses are made up of events sent by script, a change is reported between them through
 * `noteChange` or `noteChangeIn`, and a click listener on the element shows whether the press was
 * taken. The tests write the body anew, so no element is carried over.
 */
import { expect, it } from 'vitest';
import { noteChange, noteChangeIn } from './doublePress';

interface Press {
  pointerType?: 'mouse' | 'touch';
  /** How many presses the browser has counted. */
  detail?: number;
  clientX?: number;
  /** Milliseconds that have passed before it. */
  after?: number;
}

/**
 * The kind of pointer is told by `pointerdown` alone; the mouse events after it carry just the
 * count and the place.
 */
function press(place: Element, { pointerType = 'mouse', detail = 1, clientX = 0, after = 0 }: Press = {}): void {
  const init = { bubbles: true, cancelable: true, detail, clientX };
  const down = new PointerEvent('pointerdown', { ...init, pointerType });
  // An event's `timeStamp` cannot be assigned, so a property of its own covers it. With `after` at
  // 500 the touch seems to come half a second later, without a wait; the mouse events keep their
  // real time.
  place.dispatchEvent(Object.defineProperty(down, 'timeStamp', { value: down.timeStamp + after }));
  for (const type of ['mousedown', 'mouseup', 'click']) place.dispatchEvent(new MouseEvent(type, init));
}

const touch = 'touch';
// `place` is the inside of a tag, attributes included. A second mouse press with `detail` 2 is
// dropped after a change, but taken when nothing has changed or when it falls on a text field.
it.each<[what: string, isTaken: boolean, changes: boolean, place: string, first: Press, second: Press]>([
  ['the rest of a double press', false, true, 'button', {}, { detail: 2 }],
  ['the rest of one that has changed nothing', true, false, 'button', {}, { detail: 2 }],
  ['a further press', true, true, 'button', {}, {}],
  ['a second touch', false, true, 'button', { pointerType: touch }, { pointerType: touch }],
  ['the second touch after a long one', false, true, 'button', { pointerType: touch }, { pointerType: touch, detail: 2, after: 500 }],
  ['a touch elsewhere', true, true, 'button', { pointerType: touch }, { pointerType: touch, clientX: 90 }],
  ['the rest of one, on a text,', true, true, 'input', {}, { detail: 2 }],
  ['the rest of one, on a box to tick,', false, true, 'input type="checkbox"', {}, { detail: 2 }],
  ['the rest of one, on an arrow that has appeared,', false, true, 'button data-repeats="back"', {}, { detail: 2 }],
])('%s is taken: %s', (_, isTaken, changes, place, first, second) => {
  document.body.innerHTML = `<button></button><${place}>`;
  const [opener, appeared] = document.body.children;
  press(opener, first);
  // Stands for what the first press has drawn, so it must come between the two.
  if (changes) noteChange();
  let isPressed = false;
  appeared.addEventListener('click', () => (isPressed = true));
  press(appeared, second);
  expect(isPressed).toBe(isTaken);
});

it('where a row gets fields the rest is not taken, and beside it each press is: a page may open the next row at each', () => {
  document.body.innerHTML = '<div><button>field</button></div><button>next</button>';
  const [row, next] = document.body.children;
  const taken: unknown[] = [];
  row.addEventListener('dblclick', () => void taken.push(row)); // the page's own
  for (const place of [row.children[0], next]) {
    place.addEventListener('click', () => void taken.push(place));
    press(next);
    noteChangeIn(row);
    press(place, { detail: 2 });
    // `press` sends no `dblclick`, so it is added here; it bubbles to the row even though the
    // click before it was held back.
    place.dispatchEvent(new MouseEvent('dblclick', { bubbles: true, detail: 2 }));
  }
  // First round: the opening press on `next` has no listener yet, the field's click is dropped,
  // and the row gets its `dblclick`. Second round: both presses on `next` are taken.
  expect(taken).toEqual([row, next, next]);
});

it.each<[how: string, first: Press, second: Press]>([
  ['mouse', {}, { detail: 2 }],
  ['touch', { pointerType: touch }, { pointerType: touch }],
])(
  'an arrow that leads further at each press takes both of a double one, and what comes in its place takes none: by %s',
  (_, first, second) => {
    const taken: string[] = [];
    // Draws a new element and reports the change before the press lands on it, as arguments are
    // worked out first.
    const show = (markup: string): Element => {
      document.body.innerHTML = markup;
      document.body.children[0].addEventListener('click', () => void taken.push(markup));
      noteChange();
      return document.body.children[0];
    };
    const arrow = '<button data-repeats="back"></button>';
    press(show(arrow), first);
    press(show(arrow), second);
    press(show('<button></button>'), second);
    // The third press, on the plain button, is missing.
    expect(taken).toEqual([arrow, arrow]);
  },
);

it.each([
  ['scrolled soon after a press', 'pointercancel', 300],
  ['drew something', 'pointerup', 600],
])('a touch right after one that %s is taken', (_, end, clientX) => {
  document.body.innerHTML = '<button></button><button></button>';
  const [opener, place] = document.body.children;
  const there = { pointerType: touch, clientX } as const;
  // Only the cancelled case starts with a full press. The places, 300 and 600, lie further apart
  // than the 90 that already counts as elsewhere, so one case cannot disturb the other.
  if (end === 'pointercancel') press(opener, there);
  noteChange();
  for (const type of ['pointerdown', end]) place.dispatchEvent(new PointerEvent(type, { bubbles: true, ...there }));
  let isPressed = false;
  place.addEventListener('click', () => (isPressed = true));
  press(place, there);
  expect(isPressed).toBe(true);
});
