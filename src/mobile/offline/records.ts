// The records that waiting changes are about, as they stand on the server, and what is sent of them.
import { pick, type Row } from '../../data/records';
import type { Resemblance } from '../../data/unanswered';
import { findRecord } from '../../data/unanswered/look';
import { knownOf } from '../../data/unanswered/seen';
import { baseAddress } from '../../platform/settings';
import { keysOf, readerFor, readRow } from '../server/currentRows';
import { changesOf, type Master, saveChanges } from '../server/requests';
import type { Entry, Kind, Mark } from './entries';

type Ask = (resemblance: Resemblance) => Promise<boolean>;

/** The record that an entry is about, as it stands there now; for a new row one with its keys. */
export const findStored = async ({ source, keys, row }: Entry): Promise<Row | undefined> =>
  readRow(source, await keysOf(source, keys), row);

/** The record that a new row has become which went out without an answer: it is looked for by its values. Without `ask` a doubt means no. */
export async function findSent(entry: Entry, taken: Set<Row>, ask?: Ask): Promise<Row | undefined> {
  const { source, keys: known, kind, mark, masters } = entry;
  if (!mark?.doubt) return undefined;
  const doubt = { ...mark.doubt, keys: await keysOf(source, known) };
  const search = { read: readerFor(source, masters[0]), remoteName: source.remoteName, doubt, lost: 1, twins: 1, taken };
  const found = await findRecord({ ...search, ...(kind === 'inserted' && { ask }) });
  if (found) taken.add(found);
  return found;
}

/** What is to be remembered of the server before a request, in case that its answer gets lost. */
export async function markFor({ source, fields }: Entry, [master]: readonly Master[], kind: Kind, row: Row, stored?: Row): Promise<Mark> {
  if (kind !== 'inserted') return { before: pick(stored ?? {}, fields), sent: pick(row, fields) };
  const { total } = await readerFor(source, master)(source.remoteName, { page: 1, rows: 20, sort: 'newest' });
  return { doubt: { ...knownOf(source.remoteName), total, sent: row } };
}

export const save = ({ source, address }: Entry, kind: Kind, row: Row, masters: readonly Master[]): Promise<string> =>
  new Promise((success, failure) => {
    const target = { ...source, address: baseAddress() + address };
    saveChanges(target, changesOf(source.tableName, kind, row, masters), { success, failure });
  });
