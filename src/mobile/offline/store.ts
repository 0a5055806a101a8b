// The changes that wait on this device. They stand in the browser's record store; here is what it held when it was last read or changed.
import { openStore } from '../../platform/phone/records';
import { local } from '../../platform/storage';
import type { Entry } from './entries';
import { owner } from './owner';

const KEY = 'waiting';
let all: readonly Entry[] = [];

/** Those of the user, database and solution that are logged on; the others go on waiting unseen. */
export const waiting = (): Entry[] => all.filter((entry) => entry.owner === owner());

/** The number of changes stands beside the cached answers, for page scripts. */
function tellCounts(before: readonly Entry[]): void {
  const places = new Set([...before, ...all].map(({ place }) => place));
  for (const place of places) {
    const count = waiting().filter((entry) => entry.place === place).length;
    if (count) local.set(`${place}changedDataCount`, `${count}`);
    else local.remove(`${place}changedDataCount`);
  }
}

/** All at once or not at all; other windows may have changed them meanwhile. Fails when the device keeps nothing. */
export async function changeWaiting(step: (entries: readonly Entry[]) => Entry[]): Promise<void> {
  const store = await openStore<Entry[]>('changes');
  const before = all;
  all = await store.change(KEY, (entries = []) => step(entries));
  tellCounts(before);
}

const LONGEST_WAIT = 2000;

/** Before the first page is created: its rows are shown with what waits for them. Some browsers' stores take their time, or hang. */
export const waitingReady = (): Promise<void> => Promise.race([readWaiting(), new Promise<void>((done) => setTimeout(done, LONGEST_WAIT))]);

export async function readWaiting(): Promise<void> {
  try {
    all = (await (await openStore<Entry[]>('changes')).get(KEY)) ?? [];
  } catch {
    // Nothing can be kept here, and whoever tries is told.
  }
}
