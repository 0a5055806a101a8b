// Detail changes that wait with their master row until a save sends both. They belong to the record, wherever it is shown.
import type { ChangeSet, Row } from '../records';
import { passDoubt } from '../unanswered';
import { relatedValues } from './figures';
import { rowsOfChanges } from './sending';

/** A change set that waits may name the fields that relate it to its master. */
export interface DetailSet extends ChangeSet {
  relationKeys?: string;
}

const waiting = new WeakMap<Row, DetailSet[]>();

export const detailsOf = (master: Row): DetailSet[] => waiting.get(master) ?? [];
export const hasDetails = (master: Row): boolean => waiting.has(master);

/** Keeps the detail changes of a row, in place of what waited there. */
export function keepDetails(master: Row, changes: DetailSet[]): void {
  const filled = changes.filter((set) => rowsOfChanges([set]).length);
  if (filled.length) waiting.set(master, filled);
  else waiting.delete(master);
}

const without = (sets: readonly DetailSet[], gone: ReadonlySet<Row>): DetailSet[] => {
  const left = (rows: Row[] = []): Row[] => rows.filter((row) => !gone.has(row));
  return sets.map((set) => ({ ...set, inserted: left(set.inserted), updated: left(set.updated), deleted: left(set.deleted) }));
};

/** What was sent waits no longer. */
export const detailsSent = (master: Row, sent: readonly ChangeSet[]): void =>
  keepDetails(master, without(detailsOf(master), new Set(rowsOfChanges(sent))));

/** A copy to work on: an edit that is given up leaves what waits as it was. */
export function copyDetails(set: DetailSet): DetailSet {
  const copy = (row: Row): Row => {
    const copied = { ...row };
    keepDetails(copied, detailsOf(row).map(copyDetails));
    passDoubt(row, copied);
    return copied;
  };
  const { inserted = [], updated = [], deleted = [] } = set;
  return { ...set, inserted: inserted.map(copy), updated: updated.map(copy), deleted: [...deleted] };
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
