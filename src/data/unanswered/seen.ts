// What the page has seen of the tables on the server: by that a record that has just come is told from one that was there before.
import { type DatasetResult, keyFields, type LoadParams, type Row } from '../records';

/** What was known of a table at some time. Plain data: it may be kept with a row that waits. */
export interface Known {
  /** Key field names joined by ",". */
  keys: string;
  ids: string[];
  /** How many rows the table had when it was last read without a condition. */
  total?: number;
}

const tables = new Map<string, { keys: string; ids: Set<string>; total?: number }>();

/** A row's keys as one text. */
export const idOf = (row: Row, keys: string): string => JSON.stringify(keyFields(keys).map((key) => `${row[key] ?? ''}`));

export function knownOf(remoteName: string): Known {
  const { keys = '', ids = [], total } = tables.get(remoteName) ?? {};
  return { keys, ids: [...ids], total };
}

/** Notes rows that were read, or that a save has stored. */
export function see(remoteName: string, rows: readonly Row[], keys = tables.get(remoteName)?.keys): void {
  if (!keys) return;
  const table = tables.get(remoteName) ?? { keys, ids: new Set() };
  table.keys = keys;
  for (const row of rows) table.ids.add(idOf(row, keys));
  tables.set(remoteName, table);
}

/** Notes the answer of a read. A bare list of rows does not tell their keys. */
export function seeAnswer(remoteName: string, params: LoadParams, answer: unknown): void {
  const { rows, keys, total } = (answer ?? {}) as Partial<DatasetResult>;
  if (!keys || typeof keys !== 'string') return; // a list has a method of that name
  const { whereStr, whereItems, parentTable } = params;
  const isWhole = !whereStr && !parentTable && ['', '[]'].includes(whereItems ?? '');
  if (isWhole && rows?.length === total) tables.delete(remoteName); // numbers that were free may be given again
  see(remoteName, rows ?? [], keys);
  const table = tables.get(remoteName);
  if (isWhole && table) table.total = total;
}

/** Rows have been deleted from here. */
export function seeDeleted(remoteName: string, rows: readonly Row[]): void {
  const table = tables.get(remoteName);
  if (!table) return;
  for (const row of rows) table.ids.delete(idOf(row, table.keys));
  if (table.total) table.total -= rows.length;
}
