// Which changes go out together. The server relates a new detail to the one new or changed row of its master's table in the same request;
// where there are several, each new row with details goes with these alone.
import type { ChangeSet, Row } from '../records';
import { keepRows, rowsOfChanges } from './sending';
import { type DetailSet, detailsOf, hasDetails, relate } from './waiting';

const KINDS = ['deleted', 'updated', 'inserted'] as const;

/** Change sets of one table become one, so that a request names each table once, and each row once. */
export function joinTables(changes: readonly ChangeSet[]): Required<ChangeSet>[] {
  const tables = new Map<string, Required<ChangeSet>>();
  for (const set of changes) {
    const joined = tables.get(set.table) ?? { table: set.table, inserted: [], updated: [], deleted: [] };
    for (const kind of KINDS) joined[kind] = [...new Set([...joined[kind], ...(set[kind] ?? [])])];
    tables.set(set.table, joined);
  }
  return [...tables.values()];
}

const changedIn = ({ inserted = [], updated = [] }: ChangeSet): Row[] => [...inserted, ...updated];

/** Change sets with all that waits below their rows. */
const withBelow = (changes: readonly ChangeSet[]): ChangeSet[] =>
  changes.flatMap((set) => [set, ...changedIn(set).flatMap((row) => withBelow(detailsOf(row)))]);

/** The details' changes that wait with the rows of a change set. */
export const keptWith = (set: ChangeSet): ChangeSet[] => joinTables(changedIn(set).flatMap(detailsOf));

/** Writes what is known of the rows' keys into the new rows below them. */
export function relateBelow(master: Row, details: readonly DetailSet[] = detailsOf(master)): void {
  for (const { inserted = [], relationKeys } of details) {
    relate(inserted, relationKeys, master);
    for (const row of inserted) relateBelow(row);
  }
}

const only = (changes: readonly ChangeSet[], rows: ReadonlySet<Row>): ChangeSet[] => keepRows(changes, (row) => rows.has(row));

/** Whether the server can tell to which row each new detail belongs. */
const isClear = (changes: readonly ChangeSet[]): boolean =>
  changes.every((set) => changedIn(set).length < 2 || !set.inserted?.some(hasDetails));

type Rows = ReadonlySet<Row>;

/** The new rows with details, each with these; one that is a detail itself comes with its master. */
function familiesIn(changes: readonly ChangeSet[], head?: Row): { row: Row; rows: Rows }[] {
  const families = changes
    .flatMap(({ inserted = [] }) => inserted)
    .filter((row) => row !== head && hasDetails(row))
    .map((row) => ({ row, rows: new Set([row, ...rowsOfChanges(withBelow(detailsOf(row)))]) }));
  return families.filter((one) => !families.some((other) => other !== one && other.rows.has(one.row)));
}

/** The changes that may go. A new row decides for all that waits below it: without it that would belong to nothing, or to another row. */
export function withHeads(changes: readonly ChangeSet[], mayGo: (row: Row) => boolean): ChangeSet[] {
  const heads = new Map(familiesIn(changes).flatMap(({ row, rows }) => [...rows].map((one) => [one, row] as const)));
  return keepRows(changes, (row) => mayGo(heads.get(row) ?? row));
}

/** The rows of each request, as few requests as can be. `head` is the row below which all others stand. */
function divide(changes: readonly ChangeSet[], head?: Row): Rows[] {
  const families = familiesIn(changes, head);
  const others = rowsOfChanges(changes).filter((row) => !families.some(({ rows }) => rows.has(row)));
  const own = changes.find(({ inserted }) => head && inserted?.includes(head));
  const isApart = !!own && changedIn(own).some((row) => row !== head && others.includes(row)); // a table that is its own detail
  const requests: Rows[] = isApart
    ? [new Set(others.filter((row) => row === head)), new Set(others.filter((row) => row !== head))]
    : [new Set(others)];
  for (const part of families.flatMap(({ row, rows }) => divide(only(changes, rows), row))) {
    const last = requests[requests.length - 1];
    const joined = new Set([...last, ...part]);
    const goesAlong = !last.size || isClear(only(changes, joined));
    requests.splice(goesAlong ? -1 : requests.length, 1, goesAlong ? joined : part);
  }
  return requests;
}

/** The requests that store a row with its details, each to be asked for its change sets when the one before it has succeeded. */
export function requestsWith(head: ChangeSet, master: Row, details: readonly DetailSet[] = detailsOf(master)): (() => ChangeSet[])[] {
  const changes = joinTables([head, ...withBelow(details)]);
  return divide(changes, master).map((rows) => () => {
    relateBelow(master, details);
    return only(changes, rows);
  });
}

/**
 * The requests that store what waits now, each worked out when it is asked for: the one before it may have brought keys, and the user goes
 * on working. `waiting` gives the change sets that wait when it is called.
 */
export function* requestsOf(waiting: () => ChangeSet[]): Iterable<ChangeSet[]> {
  const all = (): ChangeSet[] => {
    const changes = joinTables(withBelow(waiting()));
    for (const row of changes.flatMap(changedIn)) relateBelow(row);
    return changes;
  };
  const left = new Set(rowsOfChanges(all()));
  const next = (): ChangeSet[] => withHeads(all(), (row) => left.has(row));
  for (let changes = next(); changes.length; changes = next()) {
    const [rows] = divide(changes);
    for (const row of rows) left.delete(row);
    yield only(changes, rows);
  }
}

/** The parts of a request that the server can store one without the other. */
export function partsOf(changes: readonly ChangeSet[]): ChangeSet[][] {
  const families = familiesIn(changes).map(({ rows }) => rows);
  const others = KINDS.flatMap((kind) => changes.flatMap((set) => set[kind] ?? [])).filter(
    (row) => !families.some((rows) => rows.has(row)),
  );
  return [...others.map((row) => new Set([row])), ...families].map((rows) => only(changes, rows));
}
