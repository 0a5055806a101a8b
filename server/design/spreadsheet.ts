// Rows from a spreadsheet: its first line names the table's columns.
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import type { SqlValue } from 'sql.js';
import { NUMBER } from '../../src/data/rowMarks.ts';
import { isEmpty } from '../../src/data/values.ts';
import type { ColumnType, Database, Row } from '../database.ts';
import { storedValue } from '../dataset.ts';
import type { SentFile } from '../fields.ts';
import { Refusal } from '../refusal.ts';
import type { DesignCall } from './call.ts';
import { columnsOf } from './columns.ts';
import { claim } from './copies.ts';
import { changeRows } from './editing.ts';
import { readRows } from './rows.ts';

type Cell = string | number | boolean | Date | null;

/** A small file can unfold to more than there is memory for. */
const LARGEST = 256 * 1024 * 1024;

/** Stands before the text of a cell that holds an error, such as "#N/A": no other text begins so. */
const FAULT = '\uE000';
const faultyCell = /(<((?:\w+:)?c)\s(?:[^>]*\s)?t=)["']e["']([^>/]*>(?:(?!<\/\2>).)*?<(?:\w+:)?v>)/gs;

/** The reader would take such cells for empty ones: it gets them as texts. */
function withFaults(bytes: Uint8Array): Buffer {
  const files = unzipSync(bytes);
  for (const path of Object.keys(files).filter((one) => one.includes('/worksheets/'))) {
    const sheet = strFromU8(files[path]);
    if (/\st=["']e["']/.test(sheet)) files[path] = strToU8(sheet.replace(faultyCell, `$1"str"$3${FAULT}`));
  }
  return Buffer.from(zipSync(files, { level: 0 }));
}

async function cellsOf({ name, bytes }: SentFile): Promise<Cell[][]> {
  let size = 0;
  try {
    unzipSync(bytes, {
      filter({ originalSize }) {
        size += originalSize;
        return false;
      },
    });
    if (size <= LARGEST) {
      const { readSheet } = await import('read-excel-file/node');
      return (await readSheet(withFaults(bytes), { trim: false })) as Cell[][];
    }
  } catch {
    throw new Refusal(`"${name}" is damaged, or no spreadsheet of the kind .xlsx.`);
  }
  throw new Refusal(`"${name}" is too large.`);
}

/** The columns that the first line names, in its order; "" where it names none. */
function namedColumns(table: string, known: readonly string[], heads: readonly Cell[] = []): string[] {
  const names = heads.map((head) => `${head ?? ''}`.replace(FAULT, '').trim());
  const strange = names.find((name) => name && !known.includes(name));
  if (strange) throw new Refusal(`The first line names "${strange}". ${table} has the columns ${known.join(', ')}.`);
  const twice = names.find((name, i) => name && names.indexOf(name) !== i);
  if (twice) throw new Refusal(`The first line names "${twice}" twice.`);
  if (!names.some(Boolean)) throw new Refusal('The first line names no columns.');
  return names;
}

/** Dates come as if their clock stood in Greenwich, and as parts of a day: a hair's breadth beside the second that was meant. */
const timeIn = (cell: Date): string => new Date(Math.round(cell.getTime() / 1000) * 1000).toISOString().slice(0, 19);
/** A time alone is a part of the day before all others. */
const CLOCK = /^1899-12-30T(\d\d:\d\d)(?::00|(:\d\d))$/;
const asItStands = (time: string): string => time;
/** How a date or a time reads in a column; one that takes neither refuses it. */
const WRITTEN: Record<ColumnType, (time: string) => string> = {
  text: (time) => time.replace(CLOCK, '$1$2'),
  datetime: asItStands,
  integer: asItStands,
  number: asItStands,
};

function plain(cell: Cell, type: ColumnType, place: string): unknown {
  if (typeof cell === 'boolean') return Number(cell);
  if (cell instanceof Date) return WRITTEN[type](timeIn(cell));
  if (`${cell}`.startsWith(FAULT)) throw new Refusal(`${place} holds ${`${cell}`.slice(1)}, which is no value.`);
  return cell;
}

/** The lines that hold something, as rows of the table. */
function rowsIn(data: Database, table: string, [heads, ...lines]: Cell[][]): Row[] {
  const types = data.columns(table);
  const names = namedColumns(
    table,
    columnsOf(data, table).map(({ name }) => name),
    heads,
  );
  return lines.flatMap((cells, at) => {
    if (cells.every(isEmpty)) return [];
    const entries = cells.flatMap((cell, i): [string, SqlValue][] => {
      const [type, place] = [types.get(names[i]) ?? 'text', `Line ${at + 2}: "${names[i]}"`];
      if (names[i]) return [[names[i], storedValue(plain(cell, type, place), type, place)]];
      if (isEmpty(cell)) return [];
      throw new Refusal(`Line ${at + 2} has a value in a column without a name.`);
    });
    return [Object.fromEntries(entries)];
  });
}

/** Without a key a row is known by all that it holds. Those that the table has already are not added again. */
function newRows(data: Database, table: string, rows: readonly Row[]): Row[] {
  const names = columnsOf(data, table).map(({ name }) => name);
  const whole = (row: Row): string => JSON.stringify(names.map((name) => `${row[name] ?? ''}`.replace(/\r\n?/g, '\n')));
  const known = new Map<string, number>();
  const count = (row: Row, more: number): number => {
    const now = (known.get(whole(row)) ?? 0) + more;
    known.set(whole(row), now);
    return now;
  };
  for (const row of readRows(data, table).rows) count(row, 1);
  return rows.filter((row) => count(row, -1) < 0);
}

/**
 * Adds the rows of a spreadsheet to a table. One whose key is there already is changed, once the user has agreed; without a key he is asked
 * when the same rows are there.
 */
export async function importSheet(call: DesignCall, table: string, file: SentFile, overwrite: boolean): Promise<void> {
  const { data } = call;
  const rows = rowsIn(data, table, await cellsOf(file));
  const keys = columnsOf(data, table).flatMap(({ name, isKey }) => (isKey ? [name] : []));
  if (!keys.length) {
    const inserted = newRows(data, table, rows);
    const known = rows.length - inserted.length;
    claim(known ? [`${table} (${known})`] : [], overwrite);
    changeRows(call, { table, inserted, updated: [], deleted: [] });
    return;
  }
  const keyOf = (row: Row): string => JSON.stringify(keys.map((key) => row[key] ?? null));
  const stored = new Map(readRows(data, table).rows.map((row) => [keyOf(row), row]));
  const inserted = rows.filter((row) => !stored.has(keyOf(row)));
  const updated = rows.flatMap((row) => {
    const former = stored.get(keyOf(row));
    const changes = Object.entries(row).filter(([name, value]) => former?.[name] !== value && !(isEmpty(former?.[name]) && isEmpty(value)));
    return former && changes.length ? [{ ...Object.fromEntries(changes), [NUMBER]: former[NUMBER] }] : [];
  });
  const numbers = new Map([...stored.values()].map((row) => [row[NUMBER], keys.map((key) => row[key]).join(' ')]));
  claim(
    updated.map((row) => `${table} ${numbers.get(row[NUMBER])}`),
    overwrite,
  );
  changeRows(call, { table, inserted, updated, deleted: [] });
}
