// In a browser the address book's table comes with a large engine. Until somebody opens the address book, the server's rows wait as they came.
import { openStore, type RecordStore } from '../../platform/phone/records';
import type { Contact } from './read';

const KEY = 'waiting contacts';
const openWaiting = (): Promise<RecordStore<Contact[]>> => openStore('databases');

/** Fails where the browser keeps nothing. */
export async function keepWaiting(rows: readonly Contact[]): Promise<void> {
  await (await openWaiting()).change(KEY, (before = []) => [...before, ...rows]);
}

/** They are forgotten once `write` has done its work. */
export async function endWaiting(write: (rows: Contact[]) => Promise<void>): Promise<void> {
  const store = await openWaiting();
  const rows = (await store.get(KEY)) ?? [];
  if (!rows.length) return;
  await write(rows);
  await store.put(KEY, []);
}
