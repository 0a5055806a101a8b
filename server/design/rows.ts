// Reads and saves the rows of any table. Each goes out with its number in the table, by which it is found again when its key has changed.
import { createHash } from 'node:crypto';
import type { SqlValue } from 'sql.js';
import { isEmpty } from '../../src/data/values.ts';
import { type Database, quoted, type Row } from '../database.ts';
import { type ChangeSet, storedValue } from '../dataset.ts';
import { Refusal } from '../refusal.ts';
import { columnsOf, listed, type TableColumn } from './columns.ts';

/** The member that holds it; no column is called so. */
export const NUMBER = '#';
/** Another one tells how each value of the row read when it went out. */
const AS_READ = '##';
const mark = (value: unknown): string =>
  createHash('md5')
    .update(JSON.stringify(value ?? null))
    .digest('base64')
    .slice(0, 6);

const names = (columns: readonly TableColumn[]): string[] => columns.map(({ name }) => name);

interface Wanted {
  /** Counted from 1; all rows without a size. */
  page?: number;
  size?: number;
  /** Only rows with this value. */
  where?: [column: string, value: SqlValue];
  order?: string;
}

export function readRows(
  data: Database,
  table: string,
  { page = 1, size = -1, where, order }: Wanted = {},
): { total: number; rows: Row[] } {
  const source = `FROM ${quoted(table)}${where ? ` WHERE ${quoted(where[0])} = ?` : ''}`;
  const values = where ? [where[1]] : [];
  const [{ total }] = data.all(`SELECT COUNT(*) AS total ${source}`, values);
  const shown = listed(names(columnsOf(data, table)));
  const rows = data.all(
    `SELECT rowid AS ${quoted(NUMBER)}, ${shown} ${source} ORDER BY ${order ? `${quoted(order)}, ` : ''}rowid LIMIT ? OFFSET ?`,
    [...values, size, Math.max(0, (page - 1) * size)],
  );
  return { total: Number(total), rows };
}

/** Rows for an editor, which sends them back whole: what its user has left alone may have been changed by somebody else meanwhile. */
export function rowsToEdit(...wanted: Parameters<typeof readRows>): ReturnType<typeof readRows> {
  const [data, table] = wanted;
  const columns = names(columnsOf(data, table));
  const { total, rows } = readRows(...wanted);
  return { total, rows: rows.map((row) => ({ ...row, [AS_READ]: columns.map((name) => mark(row[name])).join(' ') })) };
}

/** What a new row stores: its empty cells hold nothing, unless the column has to hold something. */
function newValues(data: Database, table: string, row: Row, columns: readonly TableColumn[]): [string, SqlValue][] {
  const types = data.columns(table);
  const numbered = columns.filter(({ isKey }) => isKey).at(-1)?.name ?? '';
  return columns.flatMap(({ name, required }): [string, SqlValue][] => {
    const type = types.get(name) ?? 'text';
    const value = isEmpty(row[name]) ? null : storedValue(row[name], type, `"${name}" of ${table}`);
    if (value !== null) return [[name, value]];
    if (name === numbered && type === 'integer') return [[name, nextNumber(data, table, name)]];
    return required && type === 'text' ? [[name, '']] : [];
  });
}

const nextNumber = (data: Database, table: string, column: string): number =>
  Number(data.all(`SELECT COALESCE(MAX(${quoted(column)}), 0) + 1 AS N FROM ${quoted(table)}`)[0].N);

function insert(data: Database, table: string, row: Row, columns: readonly TableColumn[]): void {
  const values = newValues(data, table, row, columns);
  if (!values.length) throw new Refusal('A new row is empty.');
  data.run(
    `INSERT INTO ${quoted(table)} (${listed(values.map(([name]) => name))}) VALUES (${values.map(() => '?').join(', ')})`,
    values.map(([, value]) => value),
  );
}

/** A row that was added and never read again has none. */
function numberOf(row: Row): SqlValue {
  if (!row[NUMBER]) throw new Refusal('A row has not been read from the table. Please refresh first.');
  return row[NUMBER];
}

const marksOf = (row: Row): string[] | undefined => (row[AS_READ] ? `${row[AS_READ]}`.split(' ') : undefined);

/**
 * A row as it is now; nothing when it has gone. Its number may have been given to another one since, which shows in the key, or else in all
 * that has not been changed here.
 */
function storedRow(data: Database, table: string, row: Row, columns: readonly TableColumn[]): Row | undefined {
  const [stored] = data.all(`SELECT ${listed(names(columns))} FROM ${quoted(table)} WHERE rowid = ?`, [numberOf(row)]);
  const asRead = marksOf(row);
  const hasKey = columns.some(({ isKey }) => isKey);
  const isOther = ({ name, isKey }: TableColumn, i: number): boolean =>
    (hasKey ? isKey : mark(row[name]) === asRead?.[i]) && stored[name] !== row[name] && mark(stored[name]) !== asRead?.[i];
  return stored && asRead && columns.some(isOther) ? undefined : stored;
}

/** Only what has changed is stored: the rest may be of a form that nobody could enter. */
function update(data: Database, table: string, row: Row, columns: readonly TableColumn[], refuse: (stored: Row) => void): void {
  const stored = storedRow(data, table, row, columns);
  if (!stored) throw new Refusal(`A changed row of ${table} is no longer there.`);
  const types = data.columns(table);
  const asRead = marksOf(row);
  const isChanged = (name: string, i: number): boolean => name in row && row[name] !== stored[name] && mark(row[name]) !== asRead?.[i];
  const changed = names(columns).filter(isChanged);
  if (!changed.length) return;
  refuse(stored);
  data.run(`UPDATE ${quoted(table)} SET ${changed.map((name) => `${quoted(name)} = ?`).join(', ')} WHERE rowid = ?`, [
    ...changed.map((name) => storedValue(row[name], types.get(name) ?? 'text', `"${name}" of ${table}`)),
    numberOf(row),
  ]);
}

/** Stores all changes or none. `refuse` throws for a stored row that is not to be touched. */
export function saveRows(
  data: Database,
  { table, inserted, updated, deleted }: ChangeSet,
  refuse: (stored: Row) => void = () => undefined,
): void {
  const columns = columnsOf(data, table);
  const known = [NUMBER, AS_READ, ...names(columns)];
  const strange = [...updated, ...inserted].flatMap(Object.keys).find((name) => !known.includes(name));
  if (strange) throw new Refusal(`${table} no longer has the column "${strange}".`);
  data.transaction(() => {
    for (const row of deleted) {
      const stored = storedRow(data, table, row, columns);
      if (!stored) continue;
      refuse(stored);
      data.run(`DELETE FROM ${quoted(table)} WHERE rowid = ?`, [numberOf(row)]);
    }
    for (const row of updated) update(data, table, row, columns, refuse);
    for (const row of inserted) insert(data, table, row, columns);
  });
}
