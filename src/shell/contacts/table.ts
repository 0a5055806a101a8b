// The phone's own copy of the firm's address book, and how rows of the server get into it.
import { bothCases, spellings } from '../../data/letters';
import type { DatasetResult } from '../../data/records';
import { type Database, phone, type SqlStatement, type SqlValue } from '../../platform/phone';
import { local } from '../../platform/storage';
import { call } from '../page';
import { COLUMNS, deletion, insertion, isColleague, TABLE, update, usersIn, writeAll } from './changes';
import type { Contact } from './read';
import { endWaiting } from './waiting';

/** Members of the main page's window; framed pages read the counter there. */
interface PageState {
  db?: Promise<Database>;
  /** 0 while no batch is being written; otherwise how many of its rows are done, at least 1. */
  setRowCount: number;
}
const page = window as unknown as PageState;
page.setRowCount = 0;

const report = (error: unknown): void => console.error(`Address book: ${error instanceof Error ? error.message : error}`);

async function open(): Promise<Database> {
  const database = await phone().databases.open('PVQApp.db');
  await database.run({ sql: `CREATE TABLE IF NOT EXISTS ${TABLE} (${COLUMNS})` });
  if (phone().device.platform === 'browser') await endWaiting((rows) => writeAll(database, rows)).catch(report);
  return database;
}

/** The database is loaded when somebody first asks for it: most starts of the page do without. */
export function openContacts(): void {
  let database: PageState['db'];
  isTableOpen = () => database !== undefined;
  const get = (): PageState['db'] => {
    database ??= open();
    return database;
  };
  const set = (other: PageState['db']): void => {
    database = other;
  };
  Object.defineProperty(page, 'db', { configurable: true, get, set });
}

export let isTableOpen = (): boolean => false;

export async function contactsTable(): Promise<Database> {
  const database = await page.db;
  if (!database) throw new Error('its database is not open on this page');
  return database;
}

/** The rows on their way into the table: those of one answer, and of any that comes before they are done. */
interface Batch {
  size: number;
  taken: number;
  done: number;
  failed: boolean;
  /** The day on which it began: what changes later that day is asked for again. */
  day: string;
  /** Who is in the table already. */
  known: Promise<Set<SqlValue>>;
}
let batch: Batch | undefined;

const twoDigits = (part: number): string => `${part}`.padStart(2, '0');
export const today = (now = new Date()): string => [now.getFullYear(), now.getMonth() + 1, now.getDate()].map(twoDigits).join('-');

/** Takes one row of an answer with `size` rows. */
function takeRow(size: number): Batch {
  if (!batch) {
    batch = { size: 0, taken: 0, done: 0, failed: false, day: today(), known: contactsTable().then(usersIn) };
    batch.known.catch(report);
    page.setRowCount = 1;
  }
  if (batch.taken === batch.size) batch.size += size;
  batch.taken++;
  return batch;
}

/** With a row missing, the date stays where it is, so that the next synchronisation brings the same rows again. */
function finishRow(written: boolean): void {
  if (!batch) return;
  batch.done++;
  batch.failed ||= !written;
  page.setRowCount = batch.done;
  if (batch.done < batch.size) return;
  if (!batch.failed) local.set('lastUpdateTime', batch.day);
  batch = undefined;
  page.setRowCount = 0;
}

async function write(size: number, change: SqlStatement): Promise<void> {
  if (!batch) takeRow(size);
  try {
    await (await contactsTable()).run(change);
    finishRow(true);
  } catch (error) {
    report(error);
    finishRow(false);
  }
}

export const insertRecords = (row: Contact, size: number): void => void write(size, insertion(row));
export const updateRecords = (row: Contact, size: number): void => void write(size, update(row));
export const deleteRecords = (userID: number, size: number): void => void write(size, deletion(userID));

/** Brings one row of the server into the table; `size` is the number of rows that came with it. */
export async function setRecords(row: Contact, size: number): Promise<void> {
  const { known } = takeRow(size);
  if (!isColleague(row)) {
    call('deleteRecords', row.USER_ID, size);
    return;
  }
  try {
    const users = await known;
    const isKnown = users.has(row.USER_ID);
    users.add(row.USER_ID);
    call(isKnown ? 'updateRecords' : 'insertRecords', row, size);
  } catch {
    finishRow(false);
  }
}

const WILDCARDS: Record<string, string> = { '%': '*', _: '?', '*': '[*]', '?': '[?]', '[': '[[]' };

/** The engine knows both cases of plain letters only, so each letter is looked for in both. */
function contains(value: string): string {
  const either = (sign: string): string => WILDCARDS[sign] ?? (bothCases(sign) === sign ? sign : `[${bothCases(sign)}]`);
  return `*${Array.from(value, either).join('')}*`;
}

/** Fills the grid of a framed page with the contacts whose name or extension contains the text; the empty text finds all. */
export async function selectRecords(value: string, grid: JQuery): Promise<void> {
  const patterns = value ? spellings(value).map(contains) : [];
  const condition = patterns.map(() => 'DISPLAYNAME GLOB ? OR TELEPHONENUMBER GLOB ?').join(' OR ');
  try {
    const database = await contactsTable();
    const sql = `SELECT ${COLUMNS} FROM ${TABLE}${condition && ` WHERE ${condition}`}`;
    const rows = await database.query(
      sql,
      patterns.flatMap((pattern) => [pattern, pattern]),
    );
    const answer: DatasetResult = { rows, total: rows.length, keys: 'FULL_NAME', relationKeys: 'FULL_NAME' };
    grid.datagrid('loadData', answer);
  } catch (error) {
    report(error);
  }
}
