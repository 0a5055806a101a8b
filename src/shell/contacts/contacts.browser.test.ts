/*
 * Runs the address book in a browser against a test server, which `tell` resets, changes and
 * questions about the requests it got. Most cases start `checkContact`, let its rows pass through
 * the published functions into the phone's table, and then compare the table, the stored date and
 * the requests. The row counter and `lastUpdateTime` show when the work is done, as `checkContact`
 * returns nothing to wait for. The remaining cases search the table through a grid and format mail
 * links.
 */
import $ from 'jquery';
import { beforeEach, expect, test, vi } from 'vitest';
import { tell } from '../../../test/support/tell';
import '../../core/model';
import '../../core/datagrid';
import '../handlers';
import type { Database, SqlStatement } from '../../platform/phone';
import { publish } from '../page';
import './page';
import { checkContact } from './sync';
import { deleteRecords, insertRecords, openContacts, selectRecords, setRecords, updateRecords } from './table';

const page = window as unknown as { db: Promise<Database>; setRowCount: number };
const now = new Date();
/**
 * `toISOString` gives the UTC day, so the time is first shifted by the zone's offset. At UTC+2 the
 * offset is -120: half past midnight on the 5th is 22:30 UTC on the 4th, and two hours more make
 * it the 5th again.
 */
const today = new Date(now.getTime() - now.getTimezoneOffset() * 60000).toISOString().slice(0, 10);
/** What a clock in the zone UTC-12 shows when today begins here. */
const begins = new Date(new Date(now).setHours(-12, 0, 0, 0)).toISOString().slice(0, 19);

/** Writes of these users fail. */
const broken = new Set<unknown>();

beforeEach(async () => {
  await tell('reset', { user: 'demo' });
  localStorage.clear();
  // `readChanges` asks the server nothing without a log-on, and the type decides how its date
  // condition is written.
  sessionStorage.setItem('clientInfo', '{"DatabaseType":"sqlite"}');
  broken.clear();
  // The synchronisation reaches these functions by name through `call`, so they have to be
  // published before any row arrives.
  publish({ openContacts, checkContact, setRecords, insertRecords, updateRecords, deleteRecords, selectRecords });
  openContacts();
  // The first read of `db` opens the database and creates the table. It also counts as open from
  // here on, so rows are written at once instead of being kept waiting.
  const database = await page.db;
  await database.run({ sql: 'DELETE FROM APP_SQ_AD_USER_V' });
  const run = async (...all: SqlStatement[]) => {
    // One broken value fails the whole call before anything is written. Insertions, updates and
    // deletions all carry the user's number among their values, so a number is enough to hit any
    // of them.
    if (all.some(({ values = [] }) => values.some((value) => broken.has(value)))) throw new Error('disk full');
    await database.run(...all);
  };
  page.db = Promise.resolve({ ...database, run });
});

const rows = async (where = '1=1') => (await page.db).query(`SELECT * FROM APP_SQ_AD_USER_V WHERE ${where}`);

async function synchronise(): Promise<void> {
  checkContact();
  // The counter is 0 before the batch as well as after it, so its rise must be seen first. The
  // short interval is there because a quick batch could be over between two slower looks. An
  // answer without rows would never raise it, and the wait would time out.
  await vi.waitFor(() => expect(page.setRowCount).toBeGreaterThan(0), { interval: 1 });
  await vi.waitFor(() => expect(page.setRowCount).toBe(0));
}

/** The reads since the last look: path and condition. */
async function reads(): Promise<(string | undefined)[][]> {
  const log = await tell<{ path: string; fields: string[][] }[]>('log', { clear: true });
  return log.filter(({ path }) => path.includes('sCONTACT')).map(({ path, fields }) => [path.split('?')[1], ...fields.flat()]);
}

test('a failed write keeps the date, and the next synchronisation brings everything, nobody twice', async () => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  broken.add(2003);
  await synchronise();
  expect(report).toHaveBeenCalledWith('Address book: disk full');
  expect(localStorage.getItem('lastUpdateTime')).toBe(null);
  const [{ N }] = await tell<{ N: number }[]>('query', {
    sql: 'SELECT COUNT(*) AS N FROM CONTACTS WHERE ACCOUNT_TYPE = 1 AND ENABLED = 1',
  });
  // Only user 2003 is missing: a failed row does not stop the others in its batch, it only keeps
  // the date from being stored.
  expect(await rows()).toHaveLength(N - 1);

  broken.clear();
  // Without a date everything is read again. The users are looked up in the table anew, so N - 1
  // rows become updates and only 2003 is inserted.
  await synchronise();
  expect(localStorage.getItem('lastUpdateTime')).toBe(today);
  expect(await rows()).toHaveLength(N);
  report.mockRestore();
});

test("later only what changed, also where the server's clock is far behind; the full name stays, who has left goes", async () => {
  await synchronise();
  const change = "UPDATE CONTACTS SET FULL_NAME = 'New', TELEPHONENUMBER = '999', EMAIL = NULL, UPDATED_DATE = ? WHERE USER_ID = 2001";
  await tell('query', { sql: change, values: [begins] });
  await tell('query', { sql: 'UPDATE CONTACTS SET ENABLED = 0, UPDATED_DATE = ? WHERE USER_ID = 2002', values: [`${today}T09:00:00`] });
  // Drops the requests of the first synchronisation, so that the check below sees those of the
  // second alone.
  await reads();
  await synchronise();
  const address = 'RemoteName=sCONTACT.APP_SQ_AD_USER_V&TableName=APP_SQ_AD_USER_V&IncludeRows=false';
  // The condition starts twelve hours before today's local midnight. At UTC+2 on the 5th that is
  // the 4th at 10:00 UTC, so the 4th is asked for. The text is still encoded here because `read`
  // encodes it once more than other fields.
  expect(await reads()).toEqual([[address, 'whereString', encodeURIComponent(`UPDATED_DATE>='${begins.slice(0, 10)}'`)]]);
  // User 2002 is no longer enabled, so his row was deleted and only one is left.
  expect(await rows('USER_ID IN (2001, 2002)')).toEqual([
    expect.objectContaining({ FULL_NAME: 'Ida Falk', TELEPHONENUMBER: '999', MAIL: null }),
  ]);
});

test('in a browser what was read waits until the address book is opened', async () => {
  // A fresh accessor has no database yet, so the table counts as closed and the answer is put
  // aside.
  openContacts(); // as on a new page
  checkContact();
  await vi.waitFor(() => expect(localStorage.getItem('lastUpdateTime')).toBe(today));
  const change = (values: string, id: number) =>
    tell('query', { sql: `UPDATE CONTACTS SET ${values}, UPDATED_DATE = ? WHERE USER_ID = ${id}`, values: [`${today}T09:00:00`] });
  await change("TELEPHONENUMBER = '999'", 2001);
  await change('ENABLED = 0', 2002);
  // Today's date would satisfy the next wait at once; an older one makes the second
  // synchronisation visible.
  localStorage.setItem('lastUpdateTime', '2026-01-01');
  checkContact();
  await vi.waitFor(() => expect(localStorage.getItem('lastUpdateTime')).toBe(today));
  // Reading `db` opens the table and writes both answers in the order they came: 2001 is inserted
  // and then updated, 2002 inserted and then deleted.
  expect(await rows('USER_ID IN (2001, 2002)')).toEqual([expect.objectContaining({ USER_ID: 2001, TELEPHONENUMBER: '999' })]);
  openContacts();
  expect(await rows('USER_ID = 2001')).toHaveLength(1);
});

test('a synchronisation that fails leaves the page as it is, and is told in the console', async () => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  document.body.innerHTML = '<p>Menu</p>';
  const { url_JqDataHandle } = $;
  // No answer comes from this address, so there is no message and the status 0 is reported
  // instead.
  $.url_JqDataHandle = 'http://127.0.0.1:9/';
  checkContact();
  await vi.waitFor(() => expect(report).toHaveBeenCalledWith('checkContact error: 0'));
  $.url_JqDataHandle = url_JqDataHandle;
  await tell('next', { match: 'sCONTACT', title: 'No address book' });
  // This works only if the failed request has ended the reading state; otherwise the call would
  // return at once.
  checkContact();
  await vi.waitFor(() => expect(report).toHaveBeenCalledWith('checkContact error: No address book'));
  expect(document.body.innerHTML).toBe('<p>Menu</p>');
  expect(localStorage.getItem('lastUpdateTime')).toBe(null);
  report.mockRestore();
});

test('a stored date that is none never reaches a condition: everything is read again', async () => {
  // The first value fails the pattern, which covers the whole text; the second has the right
  // shape, but there is no month 13.
  for (const day of ["2026-01-01' OR '1'='1", '2026-13-01']) {
    localStorage.setItem('lastUpdateTime', day);
    await synchronise();
    expect(await reads()).toEqual([['RemoteName=sCONTACT.FULL_DATA&TableName=FULL_DATA&IncludeRows=false']]);
  }
});

test('a search finds names and extensions in any letter case; a text that nobody has clears the list', async () => {
  document.body.innerHTML = `<table id="g"><thead><tr><th data-options="field:'DISPLAYNAME'"></th></tr></thead><tbody></tbody></table>`;
  const grid = $('#g');
  grid.datagrid({});
  const people = [
    ['Åsa Öberg [IT]', '100'],
    ['Bob "100%"', '2_1'],
    ['王小明', '*55'],
    ['Weißer', 'SER'],
    ['Griffin ΓΙΑΝΝΗΣ', ''],
  ];
  people.forEach(([DISPLAYNAME, TELEPHONENUMBER], i) => {
    // The first call begins a batch of five, and each finished write counts towards it, so it ends
    // with the fifth.
    insertRecords({ USER_ID: i, DISPLAYNAME, TELEPHONENUMBER }, people.length);
  });
  // Signs that mean something in a pattern must stand for themselves or for their SQL meaning:
  // "*5" finds only a real asterisk, while the underscore in "b_b" stands for one sign and finds
  // "Bob". "100" matches one extension and one name.
  const found: Record<string, number[]> = {
    'åSA öb': [0],
    '[it]': [0],
    '100': [0, 1],
    '0%"': [1],
    b_b: [1],
    '*5': [2],
    小: [2],
    "' OR 1=1": [],
    eiße: [3],
    eisser: [],
    ßer: [3],
    ıt: [], // no small form of "I"
    ﬃn: [4],
    γιαννης: [4],
    '２＿１': [1], // as Chinese keyboards write them
    '': [0, 1, 2, 3, 4],
  };
  for (const [text, expected] of Object.entries(found)) {
    await selectRecords(text, grid);
    expect(
      grid.datagrid('getRows').map(({ USER_ID }) => USER_ID),
      text,
    ).toEqual(expected);
    // The drawn rows are counted too, since a search without a result must also remove those of
    // the search before.
    expect($('#g > tbody > tr').length, text).toBe(expected.length);
  }
});

test('a mail address is a link, under the name that the phone gives it or the server', () => {
  const { FormatScriptMail: show } = window as unknown as { FormatScriptMail(value: unknown, row: object): string };
  // The phone's rows give the address as the cell's value; for the server's rows that is empty,
  // and `EMAIL` of the row is used.
  for (const cell of [show('a@b.test', {}), show('', { EMAIL: 'a@b.test' })]) expect($(cell).attr('href')).toBe('mailto:a@b.test');
});
