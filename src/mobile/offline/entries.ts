// Changes that wait for a network: what each says, how the next change of the same record joins it, and what it makes of the rows on screen.
import { pick, type Row } from '../../data/records';
import type { Doubt } from '../../data/unanswered';
import type { Counted, Master, Source } from '../server/requests';
import type { Unasked } from './unasked';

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
  /** What stood there when he did so; of a record that is deleted all that he saw of it. */
  from?: Row;
  /** What the page's own function has made of the row, and of what. */
  made?: Made;
  /** Those of a new row that the phone has numbered. */
  counted?: Counted[];
  unasked?: Unasked;
  /** It was kept though there is a network, and goes out by itself as soon as the server answers. */
  isEager?: boolean;
  /** The rows above a detail, the nearest first. */
  masters: Above[];
  /** The entry of a new row that is changed once more. */
  entry?: string;
  mark?: Mark;
}

/** A row before the page's function, and what that has made of it. */
export interface Made {
  given: Row;
  row: Row;
}

export interface Above extends Master {
  /** The entry of a new row that waits itself. */
  entry?: string;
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

export const isSameSource = (one: Source, other: Source): boolean =>
  one.remoteName === other.remoteName && one.tableName === other.tableName;

/** Whether an entry's record is not known to be on the server. Its number may be that of another record: it is known by its entry alone. */
export const isNew = ({ kind, mark }: Pick<Entry, 'kind' | 'mark'>): boolean => kind === 'inserted' || !!mark?.doubt;

/** Whether an entry is a detail of that new row. */
export const isBelow = ({ masters }: Pick<Entry, 'masters'>, { id }: Entry): boolean => masters.some(({ entry }) => entry === id);

const idOf = ({ row, keys }: Entry, known: readonly string[]): string | undefined => recordId(row, keys.length ? keys : known);

/** The entry of the record that is changed now. Of those with its number, a new row can only take the place of a deleted one. */
export function entryFor(
  entries: readonly Entry[],
  { owner, source, kind, entry: id, row, keys }: Pick<Change, 'owner' | 'source' | 'kind' | 'entry' | 'row' | 'keys'>,
): Entry | undefined {
  const record = recordId(row, keys);
  const isAbout = (entry: Entry): boolean =>
    entry.owner === owner && isSameSource(entry.source, source) && !isNew(entry) && !!record && record === idOf(entry, keys);
  const isMeant = (entry: Entry): boolean => isAbout(entry) && (kind !== 'inserted' || entry.kind === 'deleted');
  return entries.find((entry) => !!id && entry.id === id) ?? entries.find(isMeant);
}

export const isEqual = (one: unknown, other: unknown): boolean => `${one ?? ''}` === `${other ?? ''}`;

/**
 * One entry says all about its record. Nothing is left of a new row that is deleted before it has gone out, nor of a change that has been taken
 * back: what others have entered there since stays.
 */
export function merge(old: Entry, next: Change): Entry | undefined {
  const { kind, mark } = old;
  const from = { ...next.from, ...old.from };
  if (next.kind === 'deleted') return kind === 'inserted' && !mark ? undefined : { ...old, kind: 'deleted', from };
  const row = { ...old.row, ...pick(next.row, next.fields) };
  const isBack = (name: string): boolean => kind !== 'inserted' && !mark && name in from && isEqual(row[name], from[name]);
  const fields = [...new Set([...(kind === 'deleted' ? [] : old.fields), ...next.fields])].filter((name) => !isBack(name));
  if (!fields.length) return undefined;
  const counted = old.counted?.filter(({ field }) => !next.fields.includes(field));
  const isEager = next.isEager || old.isEager;
  const made = next.made ? { ...next.made, row: { ...old.made?.row, ...next.made.row } } : old.made;
  const unasked = next.unasked
    ? { ...next.unasked, defaults: { ...old.unasked?.defaults }, checks: { ...old.unasked?.checks, ...next.unasked.checks } }
    : old.unasked;
  // A deleted record that is entered anew is on the server still.
  const now = isNew(old) ? 'inserted' : 'updated';
  return { ...old, kind: now, row, fields, from, made, counted, unasked, isEager };
}

/** A new row whose entry has gone was sent by another window meanwhile, and is looked for there. */
const asSent = (change: Change): Change =>
  change.kind === 'updated' ? { ...change, kind: 'inserted', fields: Object.keys(change.row) } : change;

/**
 * The entries with another one, or none, in the place of that with this id. What is entered below a new row goes with it: under its new number,
 * or to its record once that is stored.
 */
export function replace(
  entries: readonly Entry[],
  id: string,
  step: (entry: Entry) => Entry | undefined,
  { row, isStored }: { row?: Row; isStored?: boolean } = {},
): Entry[] {
  const moved = (master: Above): Above => (master.entry === id && row ? { ...master, row, entry: isStored ? undefined : id } : master);
  return entries.flatMap((entry) => (entry.id === id ? (step(entry) ?? []) : { ...entry, masters: entry.masters.map(moved) }));
}

/** The entries with one more change; a new entry gets this id. A deletion goes out last: what was entered below the record goes before it. */
export function join(entries: readonly Entry[], change: Change, id: string): Entry[] {
  const found = entryFor(entries, change);
  if (!found) return [...entries, { ...(change.entry ? asSent(change) : change), id }];
  const merged = merge(found, change);
  if (merged && change.kind !== 'deleted') return replace(entries, found.id, () => merged, merged);
  const others = entries.filter((entry) => entry !== found && !isBelow(entry, found));
  return merged ? [...others, merged] : others;
}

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
  const stands = new Map(own.filter((entry) => !isNew(entry)).map((entry) => [idOf(entry, keys), entry]));
  const shown = rows.flatMap((row): Shown[] => {
    const entry = stands.get(recordId(row, keys) ?? '');
    if (!entry) return [{ row }];
    return entry.kind === 'deleted' ? [] : [{ row: { ...row, ...pick(entry.row, entry.fields) }, entry }];
  });
  const added = page > 1 ? [] : newUnder(own, master).map((entry) => ({ row: { ...entry.row }, entry }));
  return [...shown, ...added];
}

/** The new rows among entries of one source that belong to this master, or to none. */
export const newUnder = (entries: readonly Entry[], master = ''): Entry[] =>
  entries.filter(({ kind, masters: [above] }) => kind === 'inserted' && (above ? masterId(above) : '') === master);

/** Tells the details of one master from those of another. */
export const masterId = ({ row, keys, entry }: Pick<Above, 'row' | 'keys' | 'entry'>): string =>
  entry ?? recordId(row, keys) ?? JSON.stringify(row);
