// Windows of one browser take turns at what only one of them may do at a time. A page that is closed gives its turn up.

/** So long one waits for the others: a page that hangs, or that the browser has put to sleep, holds up nobody for good. */
const PATIENCE = 20000;
/** What a window has told the others reaches them before the next turn begins. */
const NEWS = 50;

/** `end` ends it. */
interface Turn {
  end(): void;
  /** Another window had its turn just before. */
  isNext: boolean;
}

const free: Turn = { end: () => undefined, isNext: false };

function takeOne(name: string): Promise<Turn> {
  return new Promise((begin) => {
    const { locks } = navigator;
    const hold = (isNext: boolean): Promise<void> => new Promise((done) => begin({ end: () => void setTimeout(done, NEWS), isNext }));
    const wait = (): void => {
      const waiting = new AbortController();
      const timer = setTimeout(() => waiting.abort(), PATIENCE);
      const take = (): Promise<void> => {
        clearTimeout(timer);
        return hold(true);
      };
      locks.request(name, { signal: waiting.signal }, take).catch(() => begin({ ...free, isNext: true }));
    };
    locks.request(name, { ifAvailable: true }, (lock) => (lock ? hold(false) : wait())).catch(() => begin(free));
  });
}

/** `go` runs when it is this window's turn in all of these. Pages without a secure connection have no turns: there nobody waits. */
export function inTurn(names: readonly string[], go: (turn: Turn) => void): void {
  const { locks } = navigator as Partial<Navigator>;
  if (!locks || !names.length) {
    go(free);
    return;
  }
  const takeAll = async (): Promise<Turn> => {
    const turns: Turn[] = [];
    // Each in the same order, or two windows could wait for one another.
    for (const name of [...new Set(names)].sort()) turns.push(await takeOne(name));
    return { end: () => turns.forEach((turn) => void turn.end()), isNext: turns.some(({ isNext }) => isNext) };
  };
  void takeAll().then(go, () => go(free));
}
