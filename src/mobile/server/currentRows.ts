// Rows as they stand on the server now.
import { isText } from '../../data/conditions';
import { type DatasetResult, keyFields, type LoadParams, type Row, type WhereItem } from '../../data/records';
import { findByKeys, type Read } from '../../data/unanswered';
import type { FailedRequest } from '../../platform/requests';
import { recordId } from '../offline/entries';
import { numbersAfter } from '../values/named';
import { markSpaces } from './encoding';
import { type Counted, fetchNextNumber, MANY, type Master, type QueryWord, type RowsAnswer, readRows, type Source } from './requests';

/** So many are read to find the newest. */
const FEW = 20;

type Fail = (request: FailedRequest) => void;

const whereOf = (whereItems?: string | null): string =>
  markSpaces((JSON.parse(whereItems || '[]') as WhereItem[]).map(({ field, value }) => isText(field, value)).join(' and '));

/** Among the rows of its master. These reads know no order: the newest rows are taken from the end, where they most likely stand. */
export function look(
  source: Source,
  master: QueryWord | undefined,
  { rows = 1, whereItems, sort }: LoadParams,
  done: (answer: object) => void,
  failure?: Fail,
): void {
  const read = (page: number, then: (answer: RowsAnswer) => void): void =>
    readRows(source, { page, rows }, { ...master, whereString: whereOf(whereItems) }, { success: then, failure });
  read(1, (first) => {
    const total = Number(first.total) || 0;
    const last = Math.ceil(total / rows);
    const end = (all: Row[]): void => done({ ...first, total, rows: all });
    if (!sort || last < 2) end(first.rows ?? []);
    else read(last, ({ rows: newest = [] }) => read(last - 1, ({ rows: before = [] }) => end([...before, ...newest].reverse())));
  });
}

type Above = Pick<Master, 'row' | 'tableName'>;

/** Among the rows of its master, where one is given. */
export const readerFor =
  (source: Source, above?: Above): Read =>
  (_remoteName, params) =>
    new Promise((done, failure) => {
      const master = above && { parentRow: above.row, parentTableName: above.tableName };
      look(source, master, params, (answer) => done(answer as DatasetResult), failure);
    });

export async function keysOf(source: Source, keys: readonly string[]): Promise<string> {
  if (keys.length) return keys.join(',');
  return (await readerFor(source)(source.remoteName, { page: 1, rows: 1 })).keys ?? '';
}

export async function readRow(source: Source, keys: string, row: Row, above?: Above): Promise<Row | undefined> {
  return recordId(row, keys.split(',')) ? findByKeys(readerFor(source, above), source.remoteName, keys, row) : undefined;
}

/** All rows of a master. */
export async function rowsBelow(source: Source, above?: Above): Promise<Row[]> {
  const read = (rows: number): Promise<DatasetResult> => readerFor(source, above)(source.remoteName, { page: 1, rows });
  const { rows, total } = await read(MANY);
  return total > Math.max(MANY, rows.length) ? (await read(total)).rows : rows;
}

/** The last one first. */
export const newestRows = async (source: Source, above?: Above): Promise<Row[]> =>
  (await readerFor(source, above)(source.remoteName, { rows: FEW, sort: 'newest' })).rows;

/** Masters as they stand on the server; nothing when one of them has gone. */
export async function readMasters(masters: readonly Master[]): Promise<Master[] | undefined> {
  const rows: Master[] = [];
  for (const master of masters) {
    const keys = await keysOf(master, master.keys);
    const row = await readRow(master, keys, master.row);
    if (!row) return undefined;
    rows.push({ ...master, keys: keyFields(keys), row });
  }
  return rows;
}

/** For a detail's change, which names its masters: the server says their keys where no grid has read them. */
export const withKeys = (masters: readonly Master[]): Promise<Master[]> =>
  Promise.all(masters.map(async (master) => ({ ...master, keys: keyFields(await keysOf(master, master.keys)) })));

/** Numbers of a new row that nobody has entered: they may be a colleague's by now, and without a network the server has given none. */
export async function numbersFor(source: Source, row: Row, counted: readonly Counted[], above?: Above): Promise<Row> {
  const own = counted.filter((one) => !one.source);
  const numbers = own.length ? numbersAfter(await rowsBelow(source, above), own) : {};
  for (const { field, sequence, source: records } of counted) {
    if (!records) continue;
    const isFree = `${row[field] ?? ''}` && !(await readRow(records, field, row));
    if (!isFree) numbers[field] = await fetchNextNumber(records, field, sequence);
  }
  return numbers;
}
