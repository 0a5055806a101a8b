// What a field still has to tell: whoever ends an edit lets it do so first.
import { callFrames } from '../platform/windows';

/** The field that the user is typing in, until its change event: browsers fire that only when the field is left. */
let typedIn: EventTarget | null = null;
/** Counts what is typed on the page; each field has the number of the last time. */
let count = 0;
const lastTyped = new WeakMap<EventTarget, number>();
/** After so long without a key begins another entry. */
export const PAUSE = 700;
let typedLast = Number.NEGATIVE_INFINITY;
/** For how long somebody may still be typing, here or in a page that stands in a frame. */
export const restOfEntry = (): number =>
  Math.max(typedLast + PAUSE - performance.now(), ...callFrames('restOfEntry').map((rest) => Number(rest) || 0));
Object.assign(window, { restOfEntry });
const noteTyping = ({ type, target, isTrusted, timeStamp }: Event): void => {
  if (type === 'input' && isTrusted) typedLast = timeStamp;
  if (type === 'input') {
    typedIn = target;
    count += 1;
    if (target) lastTyped.set(target, count);
  } else if (target === typedIn) typedIn = null;
};
for (const type of ['input', 'change', 'focusout']) document.addEventListener(type, noteTyping, true);

/** The field inside these elements that has yet to tell what the user is typing there. */
export const typingIn = (parts: JQuery): Element | undefined =>
  typedIn instanceof Element && parts.get().some((part) => part.contains(typedIn as Element)) ? typedIn : undefined;

/**
 * Lets the field in which the user still is tell its change. Whatever ends an edit does this first, then waits for what is `pendingIn`
 * the fields: formulas and lookups begin with that event.
 */
export function tellChange(parts: JQuery): void {
  typingIn(parts)?.dispatchEvent(new Event('change', { bubbles: true }));
}

const inputsOf = (part: Element): Element[] => [part, ...part.querySelectorAll('input, textarea')];

/** What the user has typed later within a page has a higher number; 0 where he has typed nothing. */
export const typedAt = (part: Element): number => Math.max(...inputsOf(part).map((field) => lastTyped.get(field) ?? 0));

/** What stands there counts as typed now. */
export function noteTyped(part: Element): void {
  count += 1;
  for (const field of inputsOf(part)) lastTyped.set(field, count);
}

/** Answers, whenever it is asked, whether the user has typed within this part since: also what stood there already, which he then wants. */
export function watchTyping(part: Element | undefined): () => boolean {
  const before = count;
  return () => !!part && typedAt(part) > before;
}
