// The server as those need it who send what has waited: every answer is a promise, and every failure says what it means.
import { isSessionOver, isUnanswered, SESSION_ENDED } from '../../data/answers';
import type { Row } from '../../data/records';
import { findRecord, knownOf, type Resemblance } from '../../data/unanswered';
import { type FailedRequest, send } from '../../platform/requests';
import { baseAddress, handlerAddress } from '../../platform/settings';
import type { Master } from '../control/surroundings';
import { keysOf, readerFor, readRow } from '../server/currentRows';
import { changesOf, saveChanges } from '../server/requests';
import { messageOf } from '../texts/messages';
import { type Entry, type Kind, type Mark, pick } from './entries';
import type { ClientInfo } from './owner';

/** No answer at all, a log-on that has ended, or the server's no. */
export type Reason = 'lost' | 'expired' | 'refused';

export function reasonOf(fault: FailedRequest): Reason {
  if (isUnanswered(fault) || fault.status === 503) return 'lost';
  return isSessionOver(messageOf(fault), SESSION_ENDED) ? 'expired' : 'refused';
}

export const askWho = (): Promise<ClientInfo> =>
  new Promise((success, failure) => {
    send<ClientInfo>(`${handlerAddress('SystemHandle.ashx')}?type=ClientInfo`, {}, { json: true, success, failure });
  });

type Ask = (resemblance: Resemblance) => Promise<boolean>;

/** The record that an entry is about, as it stands there now. A new row that went out without an answer is looked for by its values. */
export async function findStored(entry: Entry, [master]: readonly Master[], taken: Set<Row>, ask: Ask): Promise<Row | undefined> {
  const { source, keys: known, row, kind, mark } = entry;
  const keys = await keysOf(source, known);
  const doubt = mark?.doubt;
  if (!doubt) return readRow(source, keys, row);
  const search = { read: readerFor(source, master), remoteName: source.remoteName, doubt: { ...doubt, keys }, lost: 1, twins: 1, taken };
  const found = await findRecord({ ...search, ...(kind === 'inserted' && { ask }) });
  if (found) taken.add(found);
  return found;
}

/** What is to be remembered of the server before a request, in case that its answer gets lost. */
export async function markFor({ source, fields }: Entry, [master]: readonly Master[], kind: Kind, row: Row, stored?: Row): Promise<Mark> {
  if (kind !== 'inserted') return { before: pick(stored ?? {}, fields), sent: pick(row, fields) };
  await readerFor(source, master)(source.remoteName, { page: 1, rows: 20, sort: 'newest' });
  const known = knownOf(source.remoteName);
  return { doubt: { ...known, total: master ? undefined : known.total, sent: row } };
}

export const save = ({ source, address }: Entry, kind: Kind, row: Row, masters: readonly Master[]): Promise<string> =>
  new Promise((success, failure) => {
    const target = { ...source, address: baseAddress() + address };
    saveChanges(target, changesOf(source.tableName, kind, row, masters), { success, failure });
  });
