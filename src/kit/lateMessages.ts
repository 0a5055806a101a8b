// Messages that an answer brings while somebody types: his keys are not meant for them.
import { restOfEntry } from './typing';

/** What runs now follows no key and no press, but an answer, a message of the phone's, or a moment that has passed. */
export const comesLate = (): boolean => !(window.event?.target instanceof Node);

/** In the order in which they came, the newest on top in the end. */
const held: { message: string; show(): void }[] = [];
/** Whether this message waits until nobody types. */
export const isHeld = (message: string): boolean => held.some((one) => one.message === message);

function wait(rest: number): void {
  window.setTimeout(() => {
    const more = restOfEntry();
    if (more > 0) wait(more);
    else for (const { show } of held.splice(0)) show();
  }, rest);
}

/** A message that an answer brings waits until nobody types: it takes the keyboard, and would take the rest of a word. */
export function afterTyping(message: unknown, show: () => void): void {
  const rest = restOfEntry();
  if (!comesLate() || (rest <= 0 && !held.length)) {
    show();
    return;
  }
  held.push({ message: `${message}`, show });
  if (held.length === 1) wait(rest);
}
