// Changes that wait for a network: what each says, how the next change of the same record joins it, and what it makes of the rows on screen.
import type { Row } from '../../data/records';
import type { Doubt } from '../../data/unanswered';
import type { Master } from '../control/surroundings';
import type { Source } from '../server/requests';

export type Kind = 'inserted' | 'updated' | 'deleted';

export interface Change {
  owner: string;
  /** Page and grid, as the number of their changes is stored. */
  place: string;
  source: Source;
  /** Where an online save would go, without the server's own address. */
  address: string;
  kind: Kind;
  /** Field names; none where they are not known yet. */
  keys: string[];
  /** The whole record as the user wants it. */
  row: Row;
  /** What the user has changed of it. */
  fields: string[];
  /** The rows above a detail, the nearest first. */
  masters: Master[];
  /** The entry of a new row that is changed once more. */
  entry?: string;
  mark?: Mark;
}

/** What was there when a request went out whose answer is not known. */
export interface Mark {
  /** Of a stored row: the fields that were about to change, as they stood there, and as they were sent. */
  before?: Row;
  sent?: Row;
  /** Of a new one. */
  doubt?: Doubt;
}

export interface Entry extends Change {
  id: string;
}

/** Names a record for good; nothing for one whose key the server has still to give. */
export function recordId(row: Row, keys: readonly string[]): string | undefined {
  const values = keys.map((key) => `${row[key] ?? ''}`);
  return values.length && !values.includes('') ? JSON.stringify(values) : undefined;
}

export const pick = (row: Row, fields: readonly string[]): Row =>
  Object.fromEntries(fields.filter((field) => field in row).map((field) => [field, row[field]]));

const isSameSource = (one: Source, other: Source): boolean => one.remoteName === other.remoteName && one.tableName === other.tableName;

/** Whether an entry is about the record that is changed now. */
export function concerns(
  entry: Entry,
  { owner, source, entry: id, row, keys }: Pick<Change, 'owner' | 'source' | 'entry' | 'row' | 'keys'>,
): boolean {
  if (entry.owner !== owner || !isSameSource(entry.source, source)) return false;
  const record = recordId(row, keys);
  return id ? entry.id === id : !!record && record === recordId(entry.row, entry.keys.length ? entry.keys : keys);
}

/** One entry says all about its record; nothing is left of a new row that is deleted before it has gone out. */
export function merge(old: Entry, next: Change): Entry | undefined {
  const { kind, mark } = old;
  if (next.kind === 'deleted') return kind === 'inserted' && !mark ? undefined : { ...old, kind: 'deleted' };
  const fields = [...new Set([...(kind === 'deleted' ? [] : old.fields), ...next.fields])];
  const row = { ...old.row, ...pick(next.row, next.fields) };
  // A deleted record that is entered anew is on the server still.
  const isNew = kind === 'inserted' || (kind === 'deleted' && !!mark?.doubt);
  return { ...old, kind: isNew ? 'inserted' : 'updated', row, fields };
}

/** The entries with one more change; a new entry gets this id. A deletion goes out last: what was entered below the record goes before it. */
export function join(entries: readonly Entry[], change: Change, id: string): Entry[] {
  const found = entries.find((entry) => concerns(entry, change));
  if (!found) return [...entries, { ...change, id }];
  const merged = merge(found, change);
  if (merged && change.kind !== 'deleted') return entries.map((entry) => (entry === found ? merged : entry));
  const others = entries.filter((entry) => entry !== found);
  return merged ? [...others, merged] : others.filter((entry) => !isBelow(entry, found));
}

/** Whether an entry is a detail of that record. */
export const isBelow = ({ owner, masters }: Pick<Entry, 'owner' | 'masters'>, { owner: other, source, row }: Entry): boolean =>
  owner === other && masters.some((master) => isSameSource(master, source) && !!master.keys.length && isSame(master, row));
const isSame = ({ row, keys }: Master, other: Row): boolean => recordId(row, keys) === recordId(other, keys);

export interface Shown {
  row: Row;
  entry?: Entry;
}

/** The rows of a page as they will be. New ones stand at the end of the first page. */
export function withWaiting(
  rows: readonly Row[],
  entries: readonly Entry[],
  { source, keys, page, master = '' }: { source: Source; keys: readonly string[]; page: number; master?: string },
): Shown[] {
  const own = entries.filter((entry) => isSameSource(entry.source, source));
  const idOf = (entry: Entry): string | undefined => recordId(entry.row, entry.keys.length ? entry.keys : keys);
  /** A new row whose request got no answer may stand there already. */
  const stands = new Map(own.filter(({ kind, mark }) => kind !== 'inserted' || mark).map((entry) => [idOf(entry), entry]));
  const met = new Set<Entry>();
  const shown = rows.flatMap((row): Shown[] => {
    const id = recordId(row, keys);
    const entry = id ? stands.get(id) : undefined;
    if (!entry) return [{ row }];
    met.add(entry);
    return entry.kind === 'deleted' ? [] : [{ row: { ...row, ...pick(entry.row, entry.fields) }, entry }];
  });
  const isHere = (entry: Entry): boolean =>
    entry.kind === 'inserted' && !met.has(entry) && (entry.masters[0] ? masterId(entry.masters[0]) : '') === master;
  const added = page > 1 ? [] : own.filter(isHere).map((entry) => ({ row: { ...entry.row }, entry }));
  return [...shown, ...added];
}

/** Tells the details of one master from those of another. */
export const masterId = ({ row, keys }: Pick<Master, 'row' | 'keys'>): string => recordId(row, keys) ?? JSON.stringify(row);
