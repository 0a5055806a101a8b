// Makes and changes tables. A change makes the table anew and fills it with the former rows, since the engine changes little in place.
import type { SqlValue } from 'sql.js';
import { NUMBER } from '../../src/data/rowMarks.ts';
import { isOfSystem } from '../data/places.ts';
import { type ColumnType, columnType, type Database, declaration, quoted } from '../database.ts';
import { storedValue } from '../dataset.ts';
import { Refusal } from '../refusal.ts';
import { columnsOf, isThere, keyIndex, listed, storedColumns } from './columns.ts';

export interface SchemaColumn {
  key?: boolean;
  name: string;
  dataType: string;
  allowNull: number | string;
  /** What the column was called when it was read: it may have been renamed since. */
  storedName?: string;
}

export interface SchemaChanges {
  deleted?: SchemaColumn[];
  updated?: SchemaColumn[];
  inserted?: SchemaColumn[];
}

/** A column as its table is to declare it; `from` is where its values come from. */
export interface Declared {
  name: string;
  type: string;
  required: boolean;
  from?: string;
}

/** The type of the sample's dates is a word that nobody would type. */
const SHOWN: Record<string, string | undefined> = { DATETIME_TEXT: 'datetime' };
const shownType = (type: string): string => SHOWN[type] ?? type.toLowerCase();

export const dataTypes = ['char(10)', 'varchar(50)', 'nvarchar(50)', 'text', 'int', 'decimal(10,2)', 'float', 'datetime', 'bit'];

const TYPE = /^[a-z][a-z0-9_ ]*(\(\s*(\d+(\s*,\s*\d+)?|max)\s*\))?$/i;

/** Types whose values are kept as texts. Of any other word, such as "flaot", the engine would make one, too. */
const TEXTS = /char|text|clob|string|time|year|bin|blob|image|raw|uuid|guid|unique|xml|json|enum|variant/i;

/** `former` is the type that the column has: nobody has to put right what others have declared. */
function declared({ name, dataType, allowNull, storedName }: SchemaColumn, former?: string): Declared {
  if (!`${name ?? ''}`.trim()) throw new Refusal('A column has no name.');
  const isKnown = dataType === former || columnType(dataType) !== 'text' || TEXTS.test(dataType);
  if (!TYPE.test(dataType) || !isKnown) throw new Refusal(`"${dataType}" is no data type, as "char(10)" or "int" are.`);
  return { name, type: dataType, required: Number(allowNull) !== 1, from: storedName };
}

export const readSchema = (data: Database, table: string): SchemaColumn[] =>
  columnsOf(data, table).map(({ name, type, required, isKey }) => ({
    key: isKey,
    name,
    dataType: shownType(type),
    allowNull: required ? 0 : 1,
    storedName: name,
  }));

export function makeTable(data: Database, table: string, columns: readonly Declared[], keys: readonly string[]): void {
  if (!columns.length) throw new Refusal(`${table} would have no columns.`);
  const strange = keys.find((key) => !columns.some(({ name }) => name.toLowerCase() === key.toLowerCase()));
  if (strange) throw new Refusal(`${table} has no column "${strange}" for its key.`); // the engine would take it for a text
  const lines = columns.map(declaration);
  data.run(`CREATE TABLE ${quoted(table)} (${lines.join(', ')})`);
  if (keys.length) data.run(`CREATE UNIQUE INDEX ${quoted(keyIndex(table))} ON ${quoted(table)} (${listed(keys)})`);
}

export function createTable(data: Database, table: string, { inserted = [] }: SchemaChanges, keys: readonly string[]): void {
  if (!table.trim()) throw new Refusal('A table needs a name.');
  if (isThere(data, table)) throw new Refusal(`${table} exists already.`);
  if (isOfSystem(table)) throw new Refusal(`"${table}" belongs to the system. Please choose another name.`);
  const columns = inserted.map((column) => declared(column));
  data.transaction(() => makeTable(data, table, columns, keys));
}

/** Columns in their order after the changes; those that nobody has named stay as they are declared. */
function changed(data: Database, table: string, { deleted = [], updated = [], inserted = [] }: SchemaChanges): Declared[] {
  const stored = data.all('SELECT name, type, "notnull" AS required FROM pragma_table_info(?)', [table]);
  const known = columnsOf(data, table).map(({ name }) => name); // by another name or type a secret would be read
  const strange = [...deleted, ...updated].find(({ storedName }) => !known.includes(storedName ?? ''));
  if (strange) throw new Refusal(`${table} no longer has the column "${strange.storedName ?? strange.name}".`);
  const columns = stored.flatMap(({ name, type, required }): Declared[] => {
    if (deleted.some(({ storedName }) => storedName === name)) return [];
    const former = { name: `${name}`, type: `${type}`, required: !!required, from: `${name}` };
    const change = updated.find(({ storedName }) => storedName === name);
    if (!change) return [former];
    const next = declared(change, shownType(former.type));
    return [{ ...next, type: next.type === shownType(former.type) ? former.type : next.type }];
  });
  return [...columns, ...inserted.map((column) => ({ ...declared(column), from: undefined }))];
}

/** Where the rows wait meanwhile: no table is called so. */
const FORMER = quoted('#former');

/** Rows that are there have nothing in a new column. */
function refuseEmpty(data: Database, table: string, { name, from }: Declared): void {
  const lacking = `SELECT 1 FROM ${quoted(table)}${from ? ` WHERE ${quoted(from)} IS NULL` : ''} LIMIT 1`;
  if (data.all(lacking).length)
    throw new Refusal(
      `"${name}" can't be required yet: ${table} has rows with nothing in it. Allow it to be empty, fill the rows, then require it.`,
    );
}

/** The same number reads so, however many noughts it ends with. */
const withoutNoughts = (text: string): string => text.replace(/(\.\d*?)0+$/, '$1').replace(/\.$/, '');

const isSameNumber = (value: SqlValue, held: SqlValue): boolean => withoutNoughts(`${value}`) === `${held}`;

/** Whether a value is still the same as a column of another type holds it. */
const IS_SAME: Record<ColumnType, (value: SqlValue, held: SqlValue, longest: number) => boolean> = {
  text: (_value, held, longest) => `${held}`.length <= longest,
  datetime: () => true,
  number: isSameNumber,
  integer: (value, held) => isSameNumber(value, held) && Number.isInteger(held),
};

/** A stored value as a column of another type holds it; nothing when it would be another value there. */
function heldAs(value: SqlValue, type: string): SqlValue | undefined {
  const kind = columnType(type);
  const [, longest = Infinity] = /char\s*\((\d+)\)/i.exec(type) ?? [];
  try {
    const held = storedValue(value, kind, '');
    return held === null || IS_SAME[kind](value, held, Number(longest)) ? held : undefined;
  } catch {
    return undefined;
  }
}

/** The values of a column in its new type, by the numbers of their rows. The engine would make 1234 of "01234" without a word. */
function converted(data: Database, table: string, { name, type, from = '' }: Declared): SqlValue[][] {
  const rows = data.all(`SELECT rowid AS at, ${quoted(from)} AS value FROM ${quoted(table)} WHERE ${quoted(from)} IS NOT NULL`);
  return rows.map(({ at, value }) => {
    const held = heldAs(value, type);
    if (held === undefined) throw new Refusal(`"${name}" can't be ${type}: ${table} holds "${value}" there.`);
    return [held, at];
  });
}

/** Puts a table in the place of the former one, whose rows go on in the columns that have a `from`. */
export function remakeTable(data: Database, table: string, columns: readonly Declared[], keys: readonly string[]): void {
  const kept = columns.filter(({ from }) => from);
  const types = new Map(storedColumns(data, table).map(({ name, type }) => [name, type]));
  const changed = kept.filter(({ from = '', type }) => types.get(from) !== type);
  const values = changed.map((column) => converted(data, table, column));
  if (kept.length) for (const column of columns) if (column.required) refuseEmpty(data, table, column);
  data.transaction(() => {
    data.run(`CREATE TEMP TABLE ${FORMER} AS SELECT rowid AS ${quoted(NUMBER)}, * FROM ${quoted(table)}`);
    data.run(`DROP TABLE ${quoted(table)}`);
    makeTable(data, table, columns, keys);
    const [into, from] = [kept.map(({ name }) => name), kept.map((column) => `${column.from}`)];
    if (kept.length)
      data.run(`INSERT INTO ${quoted(table)} (rowid, ${listed(into)}) SELECT ${quoted(NUMBER)}, ${listed(from)} FROM ${FORMER}`);
    changed.forEach(({ name }, i) => {
      for (const one of values[i]) data.run(`UPDATE ${quoted(table)} SET ${quoted(name)} = ? WHERE rowid = ?`, one);
    });
    data.run(`DROP TABLE ${FORMER}`);
  });
}

export const alterTable = (data: Database, table: string, changes: SchemaChanges, keys: readonly string[]): void =>
  remakeTable(data, table, changed(data, table, changes), keys);

export function dropTable(data: Database, table: string): void {
  columnsOf(data, table); // says so when there is none
  data.run(`DROP TABLE ${quoted(table)}`);
}
