// The rest of a double press is not meant for what its first half has opened, closed or moved.

/** Touches so soon and so near are one double press; of the mouse's the browser tells by itself. */
const SECOND = { time: 400, way: 30 };

/** Whether something has changed since the last press began. That may have been in the page before this one. */
let hasChanged = true;
let former: PointerEvent | undefined;
let isSecondTouch = false;
/** What the first half has pressed. */
let pressed: Element | undefined;

/** For whatever appears or disappears where somebody may press. */
export function noteChange(): void {
  hasChanged = true;
}

/** What has opened in its own place: the rest of the page is as it was. */
let opened: Element | undefined;

/** For a row that gets fields, with buttons where nothing was to be pressed. */
export function noteChangeIn(place: Element): void {
  opened = place;
}

const begin = ({ target }: Event): void => {
  hasChanged = false;
  opened = undefined;
  pressed = target as Element;
};

const repeats = (place?: Element): string | undefined => place?.closest<HTMLElement>('[data-repeats]')?.dataset.repeats;
/** Whoever presses `data-repeats="back"` twice means both, also where the first press has drawn it anew. */
const isRepeated = (place: Element): boolean => !!repeats(place) && repeats(place) === repeats(pressed);

/** A text may be pressed at once: that only brings the keyboard there. */
const takesText = (place: Element): boolean => !!place.closest('textarea, input:not([type=checkbox], [type=radio], [type=button])');

window.addEventListener(
  'pointerdown',
  (event) => {
    const { timeStamp, clientX, clientY } = former ?? { timeStamp: -SECOND.time, clientX: 0, clientY: 0 };
    const isTouch = event.pointerType === 'touch';
    const time = event.timeStamp - timeStamp;
    const isThere = isTouch && Math.hypot(event.clientX - clientX, event.clientY - clientY) < SECOND.way;
    isSecondTouch = isThere && time < SECOND.time;
    // Browsers count from the end of the first half: one that took long may still have a second.
    if (isTouch && !(isThere && time < 2 * SECOND.time)) begin(event);
    former = event;
  },
  true,
);
// A finger that scrolls has pressed nothing.
window.addEventListener('pointercancel', () => (former = undefined), true);

window.addEventListener('keydown', () => (isSecondTouch = false), true);

for (const type of ['mousedown', 'mouseup', 'click', 'dblclick'])
  window.addEventListener(
    type,
    (event) => {
      const { detail, isTrusted } = event as MouseEvent;
      const place = event.target as Element;
      const isSecond = detail > 1 || (isSecondTouch && (isTrusted || detail === 1)); // scripts press, too
      if (type === 'mousedown' && !isSecond) begin(event);
      // A page may do something of its own with a row that is pressed twice.
      const isMeant = !hasChanged && !(type !== 'dblclick' && opened?.contains(place));
      if (!isSecond || isMeant || takesText(place) || isRepeated(place)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
