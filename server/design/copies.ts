// Pages and tables on their way into another solution or database. They arrive all or none, and overwrite nothing unasked.
import type { SqlValue } from 'sql.js';
import { type Database, quoted } from '../database.ts';
import { Refusal } from '../refusal.ts';
import type { World } from '../world.ts';
import { isThere, listed, storedColumns } from './columns.ts';
import { checkName, type Page, pageNamed, putPage } from './definitions.ts';
import { type Declared, makeTable, remakeTable } from './structure.ts';

export type PageCopy = Pick<Page, 'KIND' | 'NAME' | 'CONTENT'>;

export interface TableCopy {
  name: string;
  columns: Declared[];
  keys: string[];
  /** Values in the order of the columns. Without them only the table itself goes. */
  rows?: SqlValue[][];
}

/** The console asks its user about these names, and sends the request again. */
export function claim(taken: readonly string[], overwrite: boolean): void {
  if (taken.length && !overwrite) throw new Refusal(['fileExist', ...taken].join('\n'));
}

export function putPages(world: World, solution: string, pages: readonly PageCopy[], overwrite: boolean): void {
  const former = ({ KIND, NAME }: PageCopy): Page | undefined => pageNamed(world, solution, KIND, NAME);
  for (const { KIND, NAME } of pages) checkName(KIND, NAME);
  claim(
    pages.filter(former).map(({ NAME }) => NAME),
    overwrite,
  );
  world.data.transaction(() => {
    for (const page of pages) putPage(world, solution, page);
  });
}

export function copyOf(data: Database, table: string, withRows: boolean): TableCopy {
  const columns = storedColumns(data, table);
  const names = columns.map(({ name }) => name);
  const rows = withRows ? data.all(`SELECT ${listed(names)} FROM ${quoted(table)} ORDER BY rowid`) : undefined;
  return {
    name: table,
    columns: columns.map(({ name, type, required }) => ({ name, type, required })),
    keys: columns.filter(({ isKey }) => isKey).map(({ name }) => name),
    rows: rows?.map((row) => names.map((name) => row[name])),
  };
}

const isSame = (one: { name: string }, other: { name: string }): boolean => one.name.toLowerCase() === other.name.toLowerCase();

/** The columns of a table that comes without rows. Those that are there stay, also in columns that it lacks when these hold something. */
function withRows(data: Database, table: string, columns: readonly Declared[]): Declared[] {
  const present = storedColumns(data, table);
  const isFilled = ({ name }: Declared): boolean =>
    data.all(`SELECT 1 FROM ${quoted(table)} WHERE ${quoted(name)} <> '' LIMIT 1`).length > 0;
  const others = present.filter((column) => !columns.some((one) => isSame(one, column)) && isFilled(column));
  return [
    ...columns.map((column) => ({ ...column, from: present.find((one) => isSame(one, column))?.name })),
    ...others.map(({ name, type }) => ({ name, type, required: false, from: name })),
  ];
}

/** The columns that are gone when this table takes the place of one with its name. */
export function columnsLost(data: Database, { name, columns, rows }: TableCopy): string[] {
  if (!isThere(data, name)) return [];
  const left = rows ? columns : withRows(data, name, columns);
  return storedColumns(data, name)
    .filter((column) => !left.some((one) => isSame(one, column)))
    .map((column) => column.name);
}

function putTable(data: Database, { name, columns, keys, rows }: TableCopy): void {
  if (isThere(data, name)) remakeTable(data, name, rows ? columns : withRows(data, name, columns), keys);
  else makeTable(data, name, columns, keys);
  const places = columns.map(() => '?').join(', ');
  for (const row of rows ?? []) data.run(`INSERT INTO ${quoted(name)} VALUES (${places})`, row);
}

export function putTables(data: Database, tables: readonly TableCopy[], overwrite: boolean): void {
  claim(
    tables.filter(({ name }) => isThere(data, name)).map(({ name }) => name),
    overwrite,
  );
  data.transaction(() => {
    for (const table of tables) putTable(data, table);
  });
}
