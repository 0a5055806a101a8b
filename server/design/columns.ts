// What the design console knows of a database's tables and their columns.
import { secrets } from '../data/places.ts';
import { type Database, quoted } from '../database.ts';
import { Refusal } from '../refusal.ts';

export interface TableColumn {
  name: string;
  /** As it was declared. */
  type: string;
  required: boolean;
  isKey: boolean;
}

/** Keys are an index of their own: a whole number declared as the primary key would be the row's number itself. */
export const keyIndex = (table: string): string => `${table}_KEY`;

/** No editor shows passwords, not even as they are stored. */
const isSecret = (table: string, column: string): boolean => !!secrets[table.toUpperCase()]?.includes(column.toUpperCase());

/** What a column's values are edited with where nobody has said otherwise, in the words of column definitions. */
export function usualEditor(type = ''): string {
  if (/^bit|^bool/i.test(type)) return 'CheckBox';
  return /^(small)?date|^timestamp/i.test(type) ? 'DateBox' : 'TextBox';
}

/** All columns of a table, for copies of it. */
export function storedColumns(data: Database, table: string): TableColumn[] {
  const keys = data.all('SELECT name FROM pragma_index_info(?)', [keyIndex(table)]).map(({ name }) => name);
  const found = data.all('SELECT name, type, "notnull" AS required, pk FROM pragma_table_info(?)', [table]);
  if (!found.length) throw new Refusal(`There is no table "${table}".`);
  return found.map(({ name, type, required, pk }) => ({
    name: `${name}`,
    type: `${type}`,
    required: !!required,
    isKey: !!pk || keys.includes(name),
  }));
}

export const columnsOf = (data: Database, table: string): TableColumn[] =>
  storedColumns(data, table).filter(({ name }) => !isSecret(table, name));

/** The columns that hold texts of several lines. The sample declares all its texts so, names too. */
export function notesIn(data: Database, table: string): string[] {
  const [{ CONTENT: sample } = { CONTENT: '' }] = data.all('SELECT CONTENT FROM SAMPLE WHERE NAME = ?', [table]);
  const isNote = ({ name, type }: TableColumn): boolean =>
    /\(\s*max\s*\)$/i.test(type) || (/^n?text$/i.test(type) && !`${sample}`.includes(`${quoted(name)} TEXT`));
  return columnsOf(data, table)
    .filter(isNote)
    .map(({ name }) => name);
}

/** Whether a column of texts holds dates as eight digits, or has room for no others. */
export function holdsDigitDates(data: Database, source: string, column: string): boolean {
  const [declared] = data.all('SELECT type FROM pragma_table_info(?) WHERE name = ?', [source, column]);
  const [, room = Infinity] = /char\s*\((\d+)\)/i.exec(`${declared?.type}`) ?? [];
  const digits = `${quoted(column)} GLOB '[12][0-9][0-9][0-9][01][0-9][0-3][0-9]'`;
  return Number(room) <= 8 || data.all(`SELECT 1 FROM ${quoted(source)} WHERE ${digits} LIMIT 1`).length > 0;
}

export const isThere = (data: Database, name: string): boolean =>
  data.all(`SELECT 1 FROM sqlite_master WHERE type IN ('table', 'view') AND name = ? COLLATE NOCASE`, [name]).length > 0;

export const listed = (columns: readonly string[]): string => columns.map(quoted).join(', ');
