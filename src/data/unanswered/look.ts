// Looks on the server for a new row whose request got no answer.
import { type DatasetResult, keyFields, type Row } from '../records';
import { isEmpty } from '../values';
import { differences, givenOf, resembles } from './alike';
import { equal, FEW, findByKeys, type Read, type Resemblance } from './byKeys';
import type { Doubt } from './doubts';
import { idOf } from './seen';

export interface Search {
  read: Read;
  remoteName: string;
  doubt: Doubt;
  /** How many rows of the table are looked for. */
  lost: number;
  /** Those that equal this one, itself included: as many records may equal it. */
  twins: number;
  /** Records that other rows have been found to be. */
  taken: ReadonlySet<Row>;
  /** Whether the details that went along are there too. */
  hasDetails?(record: Row): Promise<boolean>;
  /** Left out where a doubt means no. */
  ask?(resemblance: Resemblance): Promise<boolean>;
}

/** Records that the page did not know when the row was sent, the newest first. */
interface Newcomers {
  rows: Row[];
  /** Whether a record has come since. */
  isNew(row: Row): boolean;
}

/** So many rows are read at most when more have come since. */
const MOST = 200;

/** Short codes are written the same everywhere. */
const CODE = /^[a-z][\w-]{0,30}$/i;

/** Where the server numbers the rows, the newest have the highest numbers. */
async function newcomers({ read, remoteName, doubt, lost }: Search, keys: string): Promise<Newcomers> {
  const { sent, ids } = doubt;
  const given = keyFields(keys).filter((field) => !isEmpty(sent[field]));
  const before = given.length ? undefined : doubt.total;
  const number = keyFields(keys).find((field) => isEmpty(sent[field])) ?? '';
  const newest = (rows: number, conditions = given): Promise<DatasetResult> =>
    read(remoteName, { rows, page: 1, whereItems: equal(sent, conditions), sort: number, order: 'desc' });
  const isKnown = (row: Row): boolean => ids.includes(idOf(row, keys));

  const { rows: first, total } = await newest(FEW + lost);
  const numbers = first.map((row) => BigInt(`0${row[number]}`.replace(/\D/g, '')));
  if (numbers.some((one, i) => i && one >= numbers[i - 1])) {
    // Keys without an order, such as random ones, do not tell which row is new.
    const codes = Object.keys(first[0]).filter((field) => typeof sent[field] === 'string' && CODE.test(`${sent[field]}`));
    const rows = total > first.length ? (await newest(FEW + lost, [...given, ...codes])).rows : first;
    return { rows: rows.filter((row) => !isKnown(row)), isNew: () => before === undefined || total > before };
  }
  const known = first.findIndex(isKnown);
  const fresh = before !== undefined ? total - before : known < 0 ? first.length : known;
  const rows = fresh > first.length ? (await newest(Math.min(fresh, MOST + lost))).rows : first;
  return { rows: rows.filter((row) => !isKnown(row)), isNew: (row) => rows.indexOf(row) < fresh };
}

/** The record that a row became, or undefined when it has not been stored. Where that is not certain, the user decides. */
export async function findRecord(search: Search): Promise<Row | undefined> {
  const { read, remoteName, doubt, twins, taken, hasDetails, ask } = search;
  const { sent, record, ids } = doubt;
  const keys = doubt.keys || (await read(remoteName, { rows: 1, page: 1 })).keys || '';
  if (record) return findByKeys(read, remoteName, keys, record);
  const hasKeys = !!keys && !keyFields(keys).some((field) => isEmpty(sent[field]));
  const owner = hasKeys && (await findByKeys(read, remoteName, keys, sent));
  const owners = owner && !ids.includes(idOf(owner, keys)) ? [owner] : [];
  const { rows, isNew } = hasKeys ? { rows: owners, isNew: () => true } : await newcomers(search, keys);

  const given = givenOf(sent, keys);
  const free = rows.filter((row) => !taken.has(row));
  const equals = free.filter((row) => !differences(given, row).length);
  const complete: Row[] = [];
  for (const row of equals) if (!hasDetails || (await hasDetails(row))) complete.push(row);
  // Who never saw how many there were can't tell an older record that reads alike from the new one: then the user decides. The rows below a
  // master are all known.
  const isCounted = doubt.total !== undefined || keyFields(keys).some((field) => !isEmpty(sent[field]));
  const certain = isCounted ? complete.filter(isNew) : [];
  if (certain.length && certain.length <= twins) return certain[certain.length - 1];

  const stored = complete[0] ?? [...equals, ...free].find((row) => isNew(row) && (hasKeys || resembles(given, row)));
  const isSame = stored && ask && (await ask({ remoteName, keys, stored, sent, differences: differences(given, stored) }));
  return isSame ? stored : undefined;
}
