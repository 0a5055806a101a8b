/** So long another press is the rest of a double tap, and the entry that has moved up under the finger is not meant. */
const DOUBLE = 400;
let pressedAt = -DOUBLE;

/** For presses that take an entry away. */
export function isSecondTap({ timeStamp }: { timeStamp: number }): boolean {
  const isSoon = timeStamp - pressedAt < DOUBLE;
  pressedAt = timeStamp;
  return isSoon;
}
