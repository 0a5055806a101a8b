// A press often asks the same thing several times: when the pointer goes down beside a field, and when the button under it is pressed.

/** So long and so close together two presses are one double press. */
const DOUBLE = { time: 500, way: 8 };

const waiting: (() => void)[] = [];
let isUnderWay = false;
let last: PointerEvent | undefined;

function begin(): void {
  isUnderWay = true;
  for (const work of waiting.splice(0)) work();
}

function isSecond(event: PointerEvent): boolean {
  const former = last;
  last = event;
  if (!former || event.timeStamp - former.timeStamp > DOUBLE.time) return false;
  return Math.hypot(event.clientX - former.clientX, event.clientY - former.clientY) < DOUBLE.way;
}

window.addEventListener('pointerdown', (event) => !isSecond(event) && begin(), true);
window.addEventListener('keydown', (event) => !event.repeat && begin(), true);
// Those who can't see the page press its buttons with neither.
window.addEventListener(
  'click',
  () => {
    if (!isUnderWay) begin();
    isUnderWay = false;
  },
  true,
);

/** For what holds as long as the present press: by a key, by the pointer, or by both halves of a double press. */
export const atNextPress = (work: () => void): void => void waiting.push(work);
