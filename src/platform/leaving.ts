// Whether this page is being left. Some engines then break its requests off before it is gone, which looks like a lost connection.

/** Milliseconds. */
export const patience = { moment: 1000 };
/** A next page that is slow to come keeps this one standing; after this time it was a download, or the user stays. */
const SLOWEST = 30_000;

let gone = false;
let announced = Number.NEGATIVE_INFINITY;
let last: Event | undefined;
let stays = false;

const note = (event: Event): void => {
  last = event;
  gone = event.type === 'pagehide';
  announced = event.type === 'beforeunload' && !stays ? Date.now() : Number.NEGATIVE_INFINITY;
};
/** Whoever was asked, and then goes on here, has stayed. */
const noteUse = (): void => {
  if (last?.defaultPrevented) announced = Number.NEGATIVE_INFINITY;
};
if (typeof window !== 'undefined') {
  for (const event of ['beforeunload', 'pagehide', 'pageshow']) window.addEventListener(event, note, true);
  for (const event of ['pointerdown', 'keydown']) window.addEventListener(event, noteUse, true);
}

/** The way out that follows leads nowhere, such as a call or a download. */
export function noteStay(): void {
  stays = true;
  window.setTimeout(() => {
    stays = false;
  }, patience.moment);
}

/** From now on only `sendOnLeaving` reaches the server. */
export const isLeaving = (): boolean => gone;

/** Runs when the page still stands a moment later: phones don't tell beforehand that it is about to be left. */
export function ifItStays(then: () => void): void {
  const look = (): void => {
    if (gone || Date.now() - announced < SLOWEST) window.setTimeout(look, patience.moment);
    else then();
  };
  window.setTimeout(look, patience.moment);
}
