// Detail changes that wait with their master row until a save sends both. They belong to the record, wherever it is shown.
import type { ChangeSet, Row } from '../records';
import { noteMaster, passDoubt } from '../unanswered';
import { isNumber, relatedValues } from './figures';
import { numbers, storedNumbers } from './numbers';
import { changedIn, originals } from './ownChanges';
import { keepRows, rowsOfChanges } from './sending';

/** A change set that waits may name the fields that relate it to its master. */
export interface DetailSet extends ChangeSet {
  relationKeys?: string;
  /** The row below which they were made. */
  parentRow?: Row | null;
}

const waiting = new WeakMap<Row, DetailSet[]>();

export const detailsOf = (master: Row): DetailSet[] => waiting.get(master) ?? [];
export const hasDetails = (master: Row): boolean => waiting.has(master);

/** Keeps the detail changes of a row, in place of what waited there. */
export function keepDetails(master: Row, changes: readonly DetailSet[]): void {
  const left = keepRows(changes, () => true);
  if (left.length) waiting.set(master, left);
  else waiting.delete(master);
}

/** Rows that have been stored, and wait only because details of theirs do. */
const stored = new WeakSet<Row>();

/** What was sent waits no longer, but for rows that have more below them. */
export function detailsSent(master: Row, sent: readonly ChangeSet[]): void {
  const gone = new Set(rowsOfChanges(sent));
  for (const row of gone) for (const { count } of numbers.get(row) ?? []) storedNumbers.add(count);
  const waits = (row: Row): boolean => !gone.has(row) && !stored.has(row);
  const left = detailsOf(master).map(({ inserted = [], updated = [], deleted = [], ...set }) => {
    const rows = [...inserted, ...updated];
    for (const row of rows) detailsSent(row, sent);
    const masters = rows.filter((row) => !waits(row) && hasDetails(row));
    for (const row of masters) stored.add(row);
    return { ...set, inserted: inserted.filter(waits), updated: [...updated.filter(waits), ...masters], deleted: deleted.filter(waits) };
  });
  keepDetails(master, left);
}

/** Rows that may have totals made without a detail that has come back since: until their form makes these anew no save sends them. */
export const unfit = new WeakMap<Row, Row>();

/** A total is a number. */
function hasNewTotals(master: Row): boolean {
  const known = originals.get(master) ?? master;
  return changedIn(master, known, new Set()).some((name) => isNumber(master[name]) || isNumber(known[name]));
}

/** Rows that the server did not let go stay below their master: none of these deletions waits any longer. */
export function detailsKept(master: Row, refused: ReadonlySet<Row>): void {
  const back = rowsOfChanges(detailsOf(master)).find((row) => refused.has(row));
  if (back && hasNewTotals(master)) unfit.set(master, back);
  const left = detailsOf(master).map(({ inserted = [], updated = [], deleted = [], ...set }) => {
    for (const row of [...inserted, ...updated]) detailsKept(row, refused);
    return { ...set, inserted, updated, deleted: deleted.filter((row) => !refused.has(row)) };
  });
  keepDetails(master, left);
}

/** Copies to work on: an edit that is given up leaves what waits as it was. What waits with new rows among it comes with those. */
export function copiesFor(master: Row): DetailSet[] {
  const copy = (row: Row): Row => {
    const copied = { ...row };
    const former = originals.get(row);
    if (former) originals.set(copied, former);
    keepDetails(copied, copiesFor(row));
    passDoubt(row, copied);
    numbers.set(copied, numbers.get(row));
    return copied;
  };
  const details = detailsOf(master);
  const nested = new Set(
    details.flatMap(({ inserted = [], updated = [] }) =>
      [...inserted, ...updated].flatMap(detailsOf).flatMap((set) => rowsOfChanges([set])),
    ),
  );
  return keepRows(details, (row) => !nested.has(row)).map((set) => ({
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
  if (relationKeys) noteMaster(rows, master);
}
