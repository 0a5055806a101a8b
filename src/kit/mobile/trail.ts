// The browser's address follows the page that is shown, and its back key leads the way back.
import { giveBackFocus } from '../focus';
import { PAGES } from './fetched';

export interface TrailPlace {
  address: string;
  /** Once it stands in the document. */
  page?: HTMLElement;
  role?: string;
}

/** The places of this document in the tab's history, and where in it we are. */
const places: TrailPlace[] = [];
let at = 0;

/** Ends a way that we went ourselves. */
let arrived: (() => void) | undefined;
let moves: Promise<void> = Promise.resolve();

const travel = (by: number): Promise<void> =>
  new Promise((done) => {
    arrived = done;
    window.history.go(by);
  });

const isSame = (one: TrailPlace | undefined, other: TrailPlace): boolean =>
  !!one && (one.page && other.page ? one.page === other.page : one.address === other.address);

async function move(place: TrailPlace): Promise<void> {
  if (isSame(places[at - 1], place)) {
    await travel(-1);
    at -= 1;
  } else if (!isSame(places[at], place)) {
    at += 1;
    window.history.pushState({ at }, '', place.address);
  }
  places[at] = place;
}

/** From here the back key leads out of this document. */
export const isAtStart = (): boolean => !at;

/** Who goes to the place that they came from goes back: the back key never leads into a form that is closed. */
export function follow(place: TrailPlace): Promise<void> {
  moves = moves.then(() => move(place));
  return moves;
}

/** Leads there as the back key does. */
export function travelTo(place: TrailPlace): void {
  moves = moves.then(() => window.history.go(places.indexOf(place) - at));
}

/** Where an address names a page, the browser takes the keyboard there when it has drawn it: away from what had it. */
function holdFocus(): void {
  const { activeElement } = document;
  const giveBack = (): void => {
    if (document.activeElement?.matches(PAGES)) giveBackFocus(activeElement);
  };
  window.requestAnimationFrame(() => window.requestAnimationFrame(giveBack));
}

/** `returned` shows the place that the browser leads to; when it can't, we stay where we were. */
export function startTrail(first: TrailPlace, returned: (place: TrailPlace, isBack: boolean) => Promise<boolean>): void {
  at = window.history.state?.at ?? 0;
  places[at] = first;
  window.history.replaceState({ ...window.history.state, at }, '', first.address); // a page may have noted something there
  window.addEventListener('popstate', async ({ state }) => {
    if (arrived) {
      arrived();
      arrived = undefined;
      holdFocus();
      return;
    }
    const from = at;
    at = state?.at ?? from + 1;
    if (!state) window.history.replaceState({ at }, '');
    places[at] ??= { address: window.location.href };
    const isThere = returned(places[at], at < from);
    holdFocus();
    if ((await isThere) || at === from) return;
    const back = from - at;
    at = from;
    moves = moves.then(() => travel(back));
  });
}
