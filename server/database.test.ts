// What a start does to the data that are there, and what becomes of them on a full disk or in a damaged file.
import { execFileSync } from 'node:child_process';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  realpathSync,
  rmSync,
  statSync,
  symlinkSync,
  truncateSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startServer } from './app.ts';
import { Database, openDatabases } from './database.ts';
import { Visitor } from './testClient.ts';

/**
 * Each test works in a folder of its own, so that no start finds the files of another test.
 */
let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'data-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/**
 * Items without `fields` or `rows`: their tables begin empty, and a start has only the statement
 * to compare.
 */
const sample = (items: Record<string, string>) => new Map(Object.entries(items).map(([name, create]) => [name, { create }]));

test('a start makes what is new in the sample or has changed there, and leaves alone what developers have changed or dropped', async () => {
  // `close` saves first, so the next call opens what `work` has left in the file.
  const start = async (items: Record<string, string>, work: (data: Database) => void) => {
    const data = await Database.open(join(folder, 'data.db'), sample(items));
    work(data);
    data.close();
  };
  const first = {
    KEPT: 'CREATE TABLE KEPT (A TEXT)',
    GONE: 'CREATE TABLE GONE (A TEXT)',
    OTHER: 'CREATE TABLE OTHER (A TEXT)',
    SEEN: 'CREATE VIEW SEEN AS SELECT A FROM OTHER',
  };
  await start(first, (data) => {
    data.run("INSERT INTO KEPT VALUES ('mine')");
    data.run('ALTER TABLE KEPT RENAME COLUMN A TO B');
    data.run('DROP TABLE GONE');
    data.run('DROP VIEW SEEN');
    data.run("CREATE VIEW SEEN AS SELECT 'mine' AS A");
    // Nothing about NEW is remembered yet; when `next` brings one, its mere presence keeps the
    // start from making it.
    data.run("CREATE TABLE NEW AS SELECT 'mine' AS A");
  });
  // OTHER differs from its remembered statement and is remade; ADDED is neither remembered nor
  // present and is made. GONE is remembered with the same statement, so it stays dropped.
  const next = { ...first, OTHER: 'CREATE TABLE OTHER (C TEXT)', NEW: 'CREATE TABLE NEW (C TEXT)', ADDED: 'CREATE TABLE ADDED (A TEXT)' };
  await start(next, (data) => {
    expect(data.all('SELECT KEPT.B, SEEN.A, NEW.A AS N FROM KEPT, SEEN, NEW')).toEqual([{ B: 'mine', A: 'mine', N: 'mine' }]);
    // `columns` gives an empty map for a table that is not there, hence the empty text for GONE.
    // OTHER loses A because nobody had changed that column since the sample made it.
    expect(['GONE', 'OTHER', 'ADDED'].map((name) => [...data.columns(name).keys()].join())).toEqual(['', 'C', 'A']);
  });
});

test('a table that gets new columns keeps its rows: nobody loses his account or his pages by an update', async () => {
  const file = join(folder, 'server.db');
  const older = await Database.open(file);
  older.run("DELETE FROM USERS WHERE USERID = 'emi'");
  older.run("UPDATE USERS SET USERNAME = 'Dan' WHERE USERID = 'demo'");
  older.run("INSERT INTO USERS (USERID, USERNAME, PASSWORD) VALUES ('mia', 'Mia', 'hash')");
  for (const column of ['USERTYPE', 'EXPIRYDATE', 'LASTDATE', 'LASTTIME']) older.run(`ALTER TABLE USERS DROP COLUMN ${column}`);
  older.run("INSERT INTO PAGES (ID, NAME) VALUES ('1', 'Mine'), ('2', 'Mine')");
  older.run('ALTER TABLE PAGES DROP COLUMN CHANGED');
  // Another text on record makes the next start remake both tables. As "older" is no SQL, `madeBy`
  // answers no columns, and all that stand there count as people's own.
  older.run("UPDATE SAMPLE SET CONTENT = 'older' WHERE NAME IN ('USERS', 'PAGES')");
  older.close();
  const data = await Database.open(file);
  // demo finds its sample row by the key in spite of the new name, and takes 'S' from it while
  // "Dan" stays. Only former rows are written back, so emi does not return.
  expect(data.all('SELECT USERID, USERNAME, USERTYPE FROM USERS ORDER BY USERID')).toEqual([
    { USERID: 'anna', USERNAME: 'Anna Lindqvist', USERTYPE: null },
    { USERID: 'demo', USERNAME: 'Dan', USERTYPE: 'S' },
    { USERID: 'mia', USERNAME: 'Mia', USERTYPE: null },
  ]);
  // `bringBack` inserts values as they are; `addRows` would hash the password a second time.
  expect(data.all("SELECT PASSWORD FROM USERS WHERE USERID = 'mia'")).toEqual([{ PASSWORD: 'hash' }]);
  expect(data.all('SELECT NAME, CHANGED FROM PAGES')).toEqual(Array(2).fill({ NAME: 'Mine', CHANGED: null }));
  data.close();
});

test('an update also keeps what people have made of the tables: columns, types and keys, groups, members and databases', async () => {
  const file = join(folder, 'server.db');
  const older = await Database.open(file);
  // Spelled exactly as `sampleItems` writes them, since the replacement below searches for that
  // very text.
  const later = { Customers: '"Phone" TEXT', ROLES: '"GROUPNAME" TEXT', GROUP_USERS: '"USERID" TEXT', CONNECTIONS: '"FILE" TEXT' };
  for (const [table, column] of Object.entries(later)) {
    older.run(`ALTER TABLE ${table} DROP COLUMN ${column.split(' ')[0]}`);
    // Unlike "older" above, the shortened statement still runs, so `madeBy` can tell the sample's
    // former columns from those that people added.
    older.run('UPDATE SAMPLE SET CONTENT = REPLACE(CONTENT, ?, ?) WHERE NAME = ?', [`, ${column}`, '', table]);
  }
  older.run('ALTER TABLE Customers ADD COLUMN Mobile varchar(20)');
  // Only the letters differ from the sample's Phone: `joined` takes both for one column, with the
  // sample's name and the type given here.
  older.run('ALTER TABLE Customers ADD COLUMN PHONE varchar(20)');
  older.run("UPDATE Customers SET Mobile = '01234', PHONE = '0555' WHERE CustomerID = 'ALDER'");
  older.run("INSERT INTO ROLES VALUES ('NIGHT')");
  older.run("DELETE FROM GROUP_USERS WHERE GROUPID = 'SALES'");
  older.run("INSERT INTO CONNECTIONS VALUES ('MINE', 'server=mine', 'sql', 'normal')");
  // A table now stands where the sample has a view, and the changed text on record brings SALES
  // into `make`. No branch there touches it: `remake` is for the sample's tables, and a view is
  // replaced only while its text is the remembered one.
  older.run('DROP VIEW SALES');
  older.run('CREATE TABLE SALES AS SELECT 7 AS MINE');
  older.run("UPDATE SAMPLE SET CONTENT = 'CREATE VIEW SALES AS SELECT 1' WHERE NAME = 'SALES'");
  older.close();
  const data = await Database.open(file);
  expect(data.all("SELECT Phone, Mobile FROM Customers WHERE CustomerID = 'ALDER'")).toEqual([{ Phone: '0555', Mobile: '01234' }]);
  // Dropping a table drops its index too, so `remake` must have made this key again.
  expect(data.all('SELECT name FROM pragma_index_info(?)', ['Customers_KEY'])).toEqual([{ name: 'CustomerID' }]);
  expect(data.all("SELECT * FROM ROLES WHERE GROUPID IN ('SALES', 'NIGHT')")).toEqual([
    { GROUPID: 'SALES', GROUPNAME: 'Sales' },
    { GROUPID: 'NIGHT', GROUPNAME: null },
  ]);
  // USERID comes back from the sample's rows, matched by the columns that both sides still share.
  expect(data.all('SELECT GROUPID, USERID FROM GROUP_USERS')).toEqual([
    { GROUPID: 'WAREHOUSE', USERID: 'anna' },
    { GROUPID: 'OFFICE', USERID: 'emi' },
  ]);
  expect(data.all('SELECT NAME, FILE FROM CONNECTIONS')).toEqual([
    { NAME: 'DW_CRUD', FILE: null },
    { NAME: 'DW_ARCHIVE', FILE: 'DW_ARCHIVE' },
    { NAME: 'MINE', FILE: null },
  ]);
  expect(data.all('SELECT * FROM SALES')).toEqual([{ MINE: 7 }]);
  data.close();
});

/** A device without room, as some systems have one. */
const FULL = '/dev/full';

test.skipIf(!existsSync(FULL))('what finds no room on the disk is refused, and not there: pressed again, it is stored once', async () => {
  // Keeps the expected errors off the terminal and counts them, one for each refused save.
  const terminal = vi.spyOn(console, 'error').mockReturnValue();
  const file = join(folder, 'server.db');
  const server = await startServer({ port: 0, dataFile: file });
  const demo = new Visitor(server.url);
  await demo.logon('demo');
  const add = async (): Promise<string> => {
    const datas = [{ table: 'ORDERS', inserted: [{ ORDER_NO: '', REMARK: 'For Anna' }] }];
    const fields = { mode: 'updateDataset', module: 'sOrders', command: 'ORDERS', duplicateCheck: false, datas };
    return (await demo.post('/main', fields)).text;
  };
  for (const _ of 'ab') {
    // `write` follows this link to the full device and fails. `undo` then removes the link, so
    // each round makes it anew, and the save after the loop meets an ordinary path.
    symlinkSync(FULL, `${file}.new`);
    expect(await add()).toBe('The server could not store this: its disk is full.');
  }
  expect(await add()).toContain('For Anna');
  expect(terminal).toHaveBeenCalledTimes(2);
  terminal.mockRestore();
  await server.close();
  // Had the refused rows stayed in memory, the third save would have written them too, and the
  // count would be 3.
  const data = await Database.open(file);
  expect(data.all("SELECT COUNT(*) AS N FROM ORDERS WHERE REMARK = 'For Anna'")).toEqual([{ N: 1 }]);
  data.close();
});

// Nothing left is a case of its own: SQLite takes an empty file for a new database.
test.each([
  ['server', 0],
  ['server', 0.5],
  ['DW_ARCHIVE', 0],
  ['DW_ARCHIVE', 0.5],
])('a damaged file is named, with the ways out: %s.db, of which %f is left', async (name, left) => {
  const [system, damaged] = ['server', name].map((one) => join(folder, `${one}.db`));
  for (const data of (await openDatabases(system)).values()) {
    data.run('CREATE TABLE IF NOT EXISTS MINE (A TEXT)');
    data.close();
  }
  truncateSync(damaged, Math.floor(statSync(damaged).size * left));
  const former = readFileSync(damaged);
  const words = new RegExp(`${name}\\.db is damaged.*copy of this file.*npm run reset`);
  // The list of databases stands in the system's file, so damage there stops `openDatabases`; any
  // other damaged one throws only when it is asked.
  if (name === 'server') await expect(openDatabases(system)).rejects.toThrow(words);
  else {
    const opened = await openDatabases(system);
    expect(opened.get('DW_CRUD')?.all('SELECT USERID FROM USERS')).toHaveLength(3);
    expect(() => opened.get(name)?.all('SELECT A FROM MINE')).toThrow(words);
    for (const data of opened.values()) data.close();
  }
  // Neither the start nor `close` may write over what could still be rescued.
  expect(readFileSync(damaged)).toEqual(former);
});

test.each([
  ['9001', ['8080', '9002']],
  ['', []],
])('a reset with a port takes the data of that one alone, without one all: PORT=%s', (PORT, left) => {
  // The ending .mts makes the copy an ES module, though its folder has no package.json.
  const script = join(realpathSync(folder), 'server/reset.mts');
  cpSync('server/reset.ts', script);
  const ports = ['8080', '9001', '9002'];
  for (const port of ports) mkdirSync(join(folder, '.data', port, 'files'), { recursive: true });
  // The working directory stays the project's, where tsx is found; a failing script throws here.
  execFileSync(process.execPath, ['--import', 'tsx', script], { env: { ...process.env, PORT } });
  expect(ports.filter((port) => existsSync(join(folder, '.data', port)))).toEqual(left);
});
