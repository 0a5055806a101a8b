// Windows of one browser take turns at what only one of them may do at a time. A page that is closed gives its turn up.

/** So long one waits for the others: a page that hangs, or that the browser has put to sleep, holds up nobody for good. */
const PATIENCE = 20000;
/** What a window has told the others reaches them before the next turn begins. */
const NEWS = 50;

const nothing = (): void => undefined;

/** Ends when the turn has come, with what ends it. Pages without a secure connection have no turns: there nobody waits. */
function takeOne(name: string): Promise<() => void> {
  return new Promise((begin) => {
    const waiting = new AbortController();
    const timer = setTimeout(() => waiting.abort(), PATIENCE);
    const hold = (): Promise<void> => {
      clearTimeout(timer);
      return new Promise((end) => begin(() => void setTimeout(end, NEWS)));
    };
    navigator.locks.request(name, { signal: waiting.signal }, hold).catch(() => begin(nothing));
  });
}

/** `go` runs when it is this window's turn in all of these, and gets what ends it. */
export function inTurn(names: readonly string[], go: (end: () => void) => void): void {
  const { locks } = navigator as Partial<Navigator>;
  if (!locks || !names.length) {
    go(nothing);
    return;
  }
  const takeAll = async (): Promise<() => void> => {
    const ends: (() => void)[] = [];
    // Each in the same order, or two windows could wait for one another.
    for (const name of [...new Set(names)].sort()) ends.push(await takeOne(name));
    return () => ends.forEach((end) => void end());
  };
  void takeAll().then(go);
}
