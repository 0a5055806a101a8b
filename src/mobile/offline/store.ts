// The changes that wait on this device. They stand in the browser's record store; here is what it held when it was last read or changed.
import type { Row } from '../../data/records';
import { learnUser } from '../../data/user';
import { openStore } from '../../platform/phone/records';
import { local } from '../../platform/storage';
import { type Entry, replace } from './entries';
import { owner } from './owner';

const KEY = 'waiting';
/** Ends the names under which pages find how many of their changes wait. */
export const COUNT = 'changedDataCount';
let all: readonly Entry[] = [];

/** Those of the user, database and solution that are logged on; the others go on waiting unseen. */
export const waiting = (): Entry[] => all.filter((entry) => entry.owner === owner());

/** The number of changes stands beside the cached answers, for page scripts. The app, which may stand around this page, asks whoever logs off there. */
function tellCounts(before: readonly Entry[]): void {
  window.top?.postMessage({ waitingChanges: waiting().length }, '*');
  const places = new Set([...before, ...all].map(({ place }) => place));
  for (const place of places) {
    const count = waiting().filter((entry) => entry.place === place).length;
    if (count) local.set(place + COUNT, `${count}`);
    else local.remove(place + COUNT);
  }
}

/** All at once or not at all; other windows may have changed them meanwhile. Fails when the device keeps nothing. */
export async function changeWaiting(step: (entries: readonly Entry[]) => Entry[]): Promise<void> {
  const store = await openStore<Entry[]>('changes');
  const before = all;
  all = await store.change(KEY, (entries = []) => step(entries));
  tellCounts(before);
  // Else a device that runs out of space may clear what its pages have stored.
  if (all.length) void navigator.storage?.persist?.().catch(() => false);
}

/**
 * Makes something else, or nothing, of an entry as it is now, and answers that. `record` is the one on the server that a new row has become:
 * what is below it belongs there from now on.
 */
export async function changeEntry({ id }: Entry, step: (entry: Entry) => Entry | undefined, record?: Row): Promise<Entry | undefined> {
  await changeWaiting((entries) => replace(entries, id, step, { row: record, isStored: !!record }));
  return waiting().find((entry) => entry.id === id);
}

/** One window of the browser after the other; `mayPass` leaves the work out while another one is at it. */
export const inTurn = async (work: () => Promise<void>, mayPass = false): Promise<void> =>
  navigator.locks?.request('waiting changes', { ifAvailable: mayPass }, (lock) => (lock ? work() : undefined)) ?? work();

const LONGEST_WAIT = 2000;

/** Before the first page is created: its rows are shown with what waits for them. Some browsers' stores take their time, or hang, and so do weak lines. */
export const waitingReady = (): Promise<void> =>
  Promise.race([learnUser().then(readWaiting), new Promise<void>((done) => setTimeout(done, LONGEST_WAIT))]);

export async function readWaiting(): Promise<void> {
  try {
    const before = all;
    all = (await (await openStore<Entry[]>('changes')).get(KEY)) ?? [];
    tellCounts(before);
  } catch {
    // Nothing can be kept here, and whoever tries is told.
  }
}
