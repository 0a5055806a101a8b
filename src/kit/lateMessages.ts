// Messages that an answer brings while somebody types: his keys are not meant for them.
import { restOfEntry } from './typing';

/** What runs now follows no key and no press, but an answer, a message of the phone's, or a moment that has passed. */
export const comesLate = (): boolean => !(window.event?.target instanceof Node);

const held: string[] = [];
/** Whether this message waits until nobody types. */
export const isHeld = (message: string): boolean => held.includes(message);

/** A message that an answer brings waits until nobody types: it takes the keyboard, and would take the rest of a word. */
export function afterTyping(message: unknown, show: () => void): void {
  const rest = restOfEntry();
  if (rest <= 0 || !comesLate()) {
    show();
    return;
  }
  held.push(`${message}`);
  window.setTimeout(() => {
    held.splice(held.indexOf(`${message}`), 1);
    afterTyping(message, show);
  }, rest);
}
