// Detail changes that wait with their master row until a save sends both. They belong to the record, wherever it is shown.
import type { ChangeSet, Row } from '../records';
import { passDoubt } from '../unanswered';
import { relatedValues } from './figures';
import { rowsOfChanges } from './sending';

/** A change set that waits may name the fields that relate it to its master. */
export interface DetailSet extends ChangeSet {
  relationKeys?: string;
  /** The row below which they were made. */
  parentRow?: Row | null;
}

const waiting = new WeakMap<Row, DetailSet[]>();

export const detailsOf = (master: Row): DetailSet[] => waiting.get(master) ?? [];
export const hasDetails = (master: Row): boolean => waiting.has(master);

const filled = (sets: readonly DetailSet[]): DetailSet[] => sets.filter((set) => rowsOfChanges([set]).length);

/** Keeps the detail changes of a row, in place of what waited there. */
export function keepDetails(master: Row, changes: readonly DetailSet[]): void {
  const left = filled(changes);
  if (left.length) waiting.set(master, left);
  else waiting.delete(master);
}

const without = (sets: readonly DetailSet[], gone: ReadonlySet<Row>): DetailSet[] => {
  const left = (rows: Row[] = []): Row[] => rows.filter((row) => !gone.has(row));
  return sets.map((set) => ({ ...set, inserted: left(set.inserted), updated: left(set.updated), deleted: left(set.deleted) }));
};

/** What was sent waits no longer. */
export const detailsSent = (master: Row, sent: readonly ChangeSet[]): void =>
  keepDetails(master, without(detailsOf(master), new Set(rowsOfChanges(sent))));

/** Copies to work on: an edit that is given up leaves what waits as it was. What waits with new rows among it comes with those. */
export function copiesFor(master: Row): DetailSet[] {
  const copy = (row: Row): Row => {
    const copied = { ...row };
    keepDetails(copied, copiesFor(row));
    passDoubt(row, copied);
    return copied;
  };
  const details = detailsOf(master);
  const nested = details.flatMap(({ inserted = [], updated = [] }) => [...inserted, ...updated].flatMap(detailsOf));
  return filled(without(details, new Set(rowsOfChanges(nested)))).map((set) => ({
    ...set,
    inserted: set.inserted?.map(copy),
    updated: set.updated?.map(copy),
  }));
}

/** Takes out what waits for a grid that shows rows of this table. */
export function takeFor(table: string, waiting: DetailSet[]): DetailSet | undefined {
  const at = waiting.findIndex((set) => set.table === table);
  return at < 0 ? undefined : waiting.splice(at, 1)[0];
}

/** Writes the master's relation values, where not empty, into new detail rows. */
export function relate(rows: readonly Row[], relationKeys: string | undefined, master: Row): void {
  const known = Object.entries(relatedValues(relationKeys, master)).filter(([, value]) => (value ?? '') !== '');
  for (const row of rows) Object.assign(row, Object.fromEntries(known));
}

/**
 * The requests that store a row with its details. New detail rows with details of their own follow one by one, so that the server can
 * relate those to the key that it gives; each request is to be asked for its change sets when the one before it has succeeded.
 */
export function requestsWith(head: ChangeSet, master: Row, details: readonly DetailSet[] = detailsOf(master)): (() => ChangeSet[])[] {
  const single = details.flatMap((set) => (set.inserted ?? []).filter(hasDetails).map((row) => ({ set, row })));
  const later = new Set(single.flatMap(({ row }) => [row, ...rowsOfChanges(detailsOf(row))]));
  const first = (): ChangeSet[] => {
    for (const { inserted = [], relationKeys } of details) relate(inserted, relationKeys, master);
    return [head, ...without(details, later).filter((set) => rowsOfChanges([set]).length)];
  };
  const following = single.flatMap(({ set, row }) => {
    const [own, ...more] = requestsWith({ table: set.table, inserted: [row], updated: [], deleted: [] }, row);
    const related = (): ChangeSet[] => {
      relate([row], set.relationKeys, master);
      return own();
    };
    return [related, ...more];
  });
  return [first, ...following];
}
