// Whether this page is being left. Some engines then break its requests off before it is gone, which looks like a lost connection.

/** Milliseconds. */
export const patience = { moment: 1000 };
/** A next page that is slow to come keeps this one standing; after this time it was a download, or the user stays. */
const SLOWEST = 30_000;

let gone = false;
let announced = Number.NEGATIVE_INFINITY;

const note = ({ type }: Event): void => {
  gone = type === 'pagehide';
  announced = type === 'beforeunload' ? Date.now() : Number.NEGATIVE_INFINITY;
};
if (typeof window !== 'undefined') for (const event of ['beforeunload', 'pagehide', 'pageshow']) window.addEventListener(event, note, true);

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
