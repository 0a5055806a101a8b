// How what waits in a row set is divided into requests.
import { type ChangeSet, type Row, splitRemoteName } from '../records';
import type { RowSet } from './rowset';
import { detailsOf, hasDetails, requestsWith } from './waiting';

/** Change sets of one table become one, so that a request names each table once. */
function joinTables(changes: ChangeSet[]): ChangeSet[] {
  const tables = new Map<string, Required<ChangeSet>>();
  for (const { table, inserted = [], updated = [], deleted = [] } of changes) {
    const joined = tables.get(table) ?? { table, inserted: [], updated: [], deleted: [] };
    joined.inserted.push(...inserted);
    joined.updated.push(...updated);
    joined.deleted.push(...deleted);
    tables.set(table, joined);
  }
  return [...tables.values()];
}

/** The details' changes that wait with the rows of a change set. */
export const keptWith = ({ inserted = [], updated = [] }: ChangeSet): ChangeSet[] =>
  joinTables([...inserted, ...updated].flatMap(detailsOf));

/** Whether new rows among the details have details themselves. */
const isDeep = (row: Row): boolean => detailsOf(row).some(({ inserted = [] }) => inserted.some(hasDetails));

/**
 * A new row with details goes in requests of its own: the server relates the details to the key that it gives the row. `others` gives the
 * change sets that wait when those have gone.
 */
export function requestsOf(set: RowSet, others: () => ChangeSet[]): (() => ChangeSet[])[] {
  const { remoteName = '', insertedRows = [], updatedRows = [] } = set.state;
  const { command: table } = splitRemoteName(remoteName);
  const requests = (row: Row, kind: 'inserted' | 'updated'): (() => ChangeSet[])[] => {
    let ready = false;
    const [first, ...more] = requestsWith({ table, inserted: [], updated: [], deleted: [], [kind]: [row] }, row);
    const master = (): ChangeSet[] => {
      ready = !!set.changes((one) => one === row);
      return ready ? first() : [];
    };
    return [master, ...more.map((request) => () => (ready ? request() : []))];
  };
  return [
    ...insertedRows.filter(hasDetails).flatMap((row) => requests(row, 'inserted')),
    ...updatedRows.filter(isDeep).flatMap((row) => requests(row, 'updated')),
    others,
  ];
}
