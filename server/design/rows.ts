// Reads and saves the rows of any table. Each goes out with its number in the table, by which it is found again when its key has changed.
import { createHash } from 'node:crypto';
import type { SqlValue } from 'sql.js';
import { AS_READ, NUMBER, SENT } from '../../src/data/rowMarks.ts';
import { isEmpty } from '../../src/data/values.ts';
import { type ColumnType, type Database, quoted, type Row } from '../database.ts';
import { type ChangeSet, storedValue } from '../dataset.ts';
import { Refusal } from '../refusal.ts';
import { columnsOf, listed, type TableColumn } from './columns.ts';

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

/** Whether a column that was given a value holds this one now. */
function holds(stored: SqlValue, given: unknown, type: ColumnType): boolean {
  try {
    return stored === given || stored === storedValue(given, type, '');
  } catch {
    return false; // no such value was ever stored
  }
}

/** What the sender of a row knows of one of its columns. */
interface Known {
  isKey: boolean;
  isChanged: boolean;
  /** Nobody has left it to the server to fill. */
  isGiven: boolean;
  /** Whether this is there when nobody else has changed it. */
  mayHold(stored: SqlValue): boolean;
}

function knownOf(data: Database, table: string, row: Row, columns: readonly TableColumn[]): Known[] {
  const types = data.columns(table);
  const asRead = `${row[AS_READ] ?? ''}`.split(' ');
  const sent = (row[SENT] ?? {}) as unknown as Record<string, unknown[]>;
  const isAdded = !row[AS_READ] && !!row[SENT]; // what its sender has left empty the server may have filled since
  return columns.map(({ name, isKey }, i) => {
    const isSent = Object.hasOwn(sent, name); // a column may have the name of something that every object has
    const given = [row[name], ...(isSent ? sent[name] : [])];
    return {
      isKey,
      isChanged: Object.hasOwn(row, name) && (isSent || (!isAdded && mark(row[name]) !== asRead[i])),
      isGiven: !given.some(isEmpty),
      mayHold: (stored) => mark(stored) === asRead[i] || given.some((one) => holds(stored, one, types.get(name) ?? 'text')),
    };
  });
}

const all = (table: string, columns: readonly TableColumn[]): string =>
  `SELECT rowid AS ${quoted(NUMBER)}, ${listed(names(columns))} FROM ${quoted(table)}`;

/**
 * A row that was added and never read again has no number: it is found by its key, or else by all that it was given. One that is to go needs all
 * of that: it may never have been stored, and another one may have its key.
 */
function addedRow(data: Database, table: string, row: Row, columns: readonly TableColumn[], isGoing: boolean): Row | undefined {
  const known = knownOf(data, table, row, columns);
  const keys = isGoing ? [] : known.filter(({ isKey }) => isKey);
  const telling = keys.length && keys.every(({ isGiven }) => isGiven) ? keys : known.filter(({ isGiven }) => isGiven);
  const isIt = (stored: Row): boolean => known.every((one, i) => !telling.includes(one) || one.mayHold(stored[columns[i].name]));
  const found = data.all(all(table, columns)).filter(isIt);
  if (found.length > 1) throw new Refusal('A row has not been read from the table. Please refresh first.');
  return found[0];
}

/**
 * A row as it is now, with its number; nothing when it has gone. The number may have been given to another one since, which shows in the key, or
 * else in all that has not been changed here.
 */
function storedRow(data: Database, table: string, row: Row, columns: readonly TableColumn[], isGoing = false): Row | undefined {
  if (!row[NUMBER]) return addedRow(data, table, row, columns, isGoing);
  const [stored] = data.all(`${all(table, columns)} WHERE rowid = ?`, [row[NUMBER]]);
  const known = knownOf(data, table, row, columns);
  const hasKey = known.some(({ isKey }) => isKey);
  const isOther = ({ isKey, isChanged, mayHold }: Known, i: number): boolean =>
    (hasKey ? isKey : !isChanged) && !mayHold(stored[columns[i].name]);
  return stored && row[AS_READ] && known.some(isOther) ? undefined : stored;
}

/** By what a developer finds a row among others. */
function nameOf(row: Row, columns: readonly TableColumn[]): string {
  const keys = columns.filter(({ isKey }) => isKey);
  return names(keys.length ? keys : columns.slice(0, 1))
    .map((name) => `${row[name] ?? ''}`)
    .join(', ');
}

/** Only what has changed is stored: the rest may be of a form that nobody could enter. */
function update(data: Database, table: string, row: Row, columns: readonly TableColumn[], refuse: (stored: Row) => void): void {
  const stored = storedRow(data, table, row, columns);
  if (!stored) throw new Refusal(`A changed row of ${table} is no longer there: ${nameOf(row, columns)}.`);
  const types = data.columns(table);
  const known = knownOf(data, table, row, columns);
  const changed = names(columns).filter((name, i) => known[i].isChanged && row[name] !== stored[name]);
  if (!changed.length) return;
  refuse(stored);
  data.run(`UPDATE ${quoted(table)} SET ${changed.map((name) => `${quoted(name)} = ?`).join(', ')} WHERE rowid = ?`, [
    ...changed.map((name) => storedValue(row[name], types.get(name) ?? 'text', `"${name}" of ${table}`)),
    stored[NUMBER],
  ]);
}

/** Whether a new row is there already that has gone out before: its key tells, with all else that it was given. */
function isStored(data: Database, table: string, row: Row, columns: readonly TableColumn[]): boolean {
  const keys = columns.filter(({ isKey }) => isKey);
  return !!row[SENT] && keys.length > 0 && !keys.some(({ name }) => isEmpty(row[name])) && !!addedRow(data, table, row, columns, true);
}

/** Stores all changes or none. `refuse` throws for a stored row that is not to be touched. */
export function saveRows(
  data: Database,
  { table, inserted, updated, deleted }: ChangeSet,
  refuse: (stored: Row) => void = () => undefined,
): void {
  const columns = columnsOf(data, table);
  const known = [NUMBER, AS_READ, SENT, ...names(columns)];
  const strange = [...updated, ...inserted].flatMap(Object.keys).find((name) => !known.includes(name));
  if (strange) throw new Refusal(`${table} no longer has the column "${strange}".`);
  data.transaction(() => {
    for (const row of deleted) {
      const stored = storedRow(data, table, row, columns, true);
      if (!stored) continue;
      refuse(stored);
      data.run(`DELETE FROM ${quoted(table)} WHERE rowid = ?`, [stored[NUMBER]]);
    }
    for (const row of updated) update(data, table, row, columns, refuse);
    for (const row of inserted) {
      if (isStored(data, table, row, columns)) update(data, table, row, columns, refuse);
      else insert(data, table, row, columns);
    }
  });
}
