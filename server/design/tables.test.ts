// Tables, their columns, views and queries, as the console's editors ask for them.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startServer } from '../app.ts';
import type { Row } from '../database.ts';
import { Visitor } from '../testClient.ts';
import { design, developer, newcomer, startWork, workAs } from './testDeveloper.ts';

// Sends the calls of the console's editors to a running server and checks the answers that come
// back. Most tests load rows or columns, spread a loaded one into a change and send it back, since
// a loaded record carries what it is found by later. The short helpers below only shape those
// calls. Several tests make SUPPLIERS and count its rows, so they rely on starting without what
// another test has stored.
startWork();

/**
 * Gets the first 50 rows and the total. Comparisons of before and after cover that page, not a
 * longer table's remaining rows.
 */
const rowsOf = async (table: string) =>
  (await design('table', 'load', { table, page: 1, rows: 50 })).json<{ total: number; rows: Row[] }>();
/**
 * `changes` is spread last, so it replaces the empty lists and a test names only what it changes.
 */
const save = (table: string, changes: object) =>
  design('table', 'save', { rows: { table, deleted: [], updated: [], inserted: [], ...changes } });
/**
 * Any `allowNull` other than 1 makes the column required. There is no `storedName` here, which
 * suits a new column; a changed one needs it, or it is refused as no longer there.
 */
const column = (name: string, dataType: string, allowNull = 1) => ({ name, dataType, allowNull });
/**
 * `keys` is split at commas and empty parts are dropped, so the default makes a table without a
 * unique index. An alteration must send the keys again, because the table is made anew.
 */
const change = (changeType: string, table: string, columns: object, keys = '') =>
  design('table', 'changeSchema', { changeType, table, columns: { deleted: [], updated: [], inserted: [], ...columns }, keys });
const makeSuppliers = () =>
  change('create', 'SUPPLIERS', { inserted: [column('ID', 'int', 0), column('NAME', 'nvarchar(50)'), column('SINCE', 'datetime')] }, 'ID');

test('a new table numbers its rows; one whose key was changed is found again, and nothing is no empty text', async () => {
  expect((await makeSuppliers()).status).toBe(200);
  expect((await makeSuppliers()).text).toBe('SUPPLIERS exists already.');
  // Both rows lack a number, one with an empty ID and one with none, and get 1 and 2. An empty
  // NAME in a new row is stored as null.
  await save('SUPPLIERS', { inserted: [{ ID: '', NAME: 'Nordholz', SINCE: '2026/3/4' }, { NAME: '' }] });
  const [first, second] = (await rowsOf('SUPPLIERS')).rows;
  expect([first, second]).toMatchObject([
    { ID: 1, NAME: 'Nordholz', SINCE: '2026-03-04T00:00:00' },
    { ID: 2, NAME: null, SINCE: null },
  ]);
  // Here an emptied NAME stays an empty text, because the row held "Nordholz" before. The second
  // row's NAME was null and stays null. The key changes from 1 to 7 in the same save.
  await save('SUPPLIERS', {
    updated: [
      { ...first, ID: '7', NAME: '' },
      { ...second, SINCE: '' },
    ],
  });
  expect((await rowsOf('SUPPLIERS')).rows).toMatchObject([
    { ID: 7, NAME: '' },
    { ID: 2, NAME: null },
  ]);
  const [now] = (await rowsOf('SUPPLIERS')).rows;
  // The deletion would be possible by itself, but "seven" fails the whole save, so both rows are
  // still counted below.
  expect(await save('SUPPLIERS', { deleted: [second], updated: [{ ...now, ID: 'seven' }] })).toMatchObject({
    status: 500,
    text: '"ID" of SUPPLIERS takes a number, not "seven".',
  });
  expect((await rowsOf('SUPPLIERS')).total).toBe(2);
});

test('two developers change one row: each stores what he has changed, and nobody reaches a row that took the place of another', async () => {
  await makeSuppliers();
  await save('SUPPLIERS', { inserted: [{ NAME: 'Nordholz' }] });
  const [row] = (await rowsOf('SUPPLIERS')).rows;
  await save('SUPPLIERS', { updated: [{ ...row, SINCE: '2026-03-04' }] });
  // This copy was loaded before the date was stored and still has SINCE empty. The date must
  // survive, so a column that the developer left alone may not be written back.
  await save('SUPPLIERS', { updated: [{ ...row, NAME: 'Nordholz & Co' }] });
  const [both] = (await rowsOf('SUPPLIERS')).rows;
  expect(both).toMatchObject({ NAME: 'Nordholz & Co', SINCE: '2026-03-04T00:00:00' });
  // a new row may get the number of one that has gone
  await save('SUPPLIERS', { deleted: [both] });
  await save('SUPPLIERS', { inserted: [{ ID: 9, NAME: 'New' }] });
  expect((await save('SUPPLIERS', { updated: [{ ...both, NAME: 'Old' }] })).text).toBe('A changed row of SUPPLIERS is no longer there: 1.');
  // Deleting a row that has gone must not touch the one that may now have its number. Only the
  // remaining row is checked, not the answer.
  await save('SUPPLIERS', { deleted: [both] });
  expect((await rowsOf('SUPPLIERS')).rows).toMatchObject([{ ID: 9, NAME: 'New' }]);
});

test('in a table without a key, too, nobody reaches a row that took the place of another', async () => {
  await change('create', 'NOTES', { inserted: [column('WHO', 'char(9)'), column('NOTE', 'text')] });
  await save('NOTES', { inserted: [{ WHO: 'demo', NOTE: 'Old' }] });
  const [seen] = (await rowsOf('NOTES')).rows;
  // Runs twice with the same loaded copy. The second time the row already holds "Mine" and differs
  // from the copy, yet it must still be found.
  for (const _ of 'ab') expect((await save('NOTES', { updated: [{ ...seen, NOTE: 'Mine' }] })).status).toBe(200);
  const [now] = (await rowsOf('NOTES')).rows;
  expect(now).toMatchObject({ WHO: 'demo', NOTE: 'Mine' });
  await save('NOTES', { deleted: [now] });
  // The new row has the same NOTE and differs only in WHO, so a comparison of the changed column
  // alone would take it for the old one.
  await save('NOTES', { inserted: [{ WHO: 'anna', NOTE: 'Mine' }] });
  await save('NOTES', { deleted: [now] });
  expect((await save('NOTES', { updated: [{ ...now, NOTE: '' }] })).text).toBe('A changed row of NOTES is no longer there: demo.');
  expect((await rowsOf('NOTES')).rows).toMatchObject([{ WHO: 'anna', NOTE: 'Mine' }]);
});

test('a record that somebody is editing stays as it is, with his name for the developer', async () => {
  await developer.test('lock', { user: 'anna', remoteName: 'sOrders.ORDERS', row: { ORDER_NO: 24001 } });
  const [first, second] = (await rowsOf('ORDERS')).rows;
  const held = 'ORDERS 24001 is being edited by anna.';
  // The free row comes first in the list and the held one second: one held row refuses the save.
  expect((await save('ORDERS', { updated: [second, { ...first, REMARK: 'Mine' }] })).text).toBe(held);
  expect((await save('ORDERS', { deleted: [first] })).text).toBe(held);
  expect((await change('drop', 'ORDERS', {})).text).toBe(held);
  // The held row is sent along unchanged. That is no edit, so the change to the other row goes
  // through.
  expect((await save('ORDERS', { updated: [first, { ...second, REMARK: 'Mine' }] })).status).toBe(200);
  await developer.test('lock', { user: 'anna', release: true });
  expect((await save('ORDERS', { updated: [{ ...first, REMARK: 'Mine' }] })).status).toBe(200);
  // by a page whose module has a name of its own for the key
  const controls = [{ id: 'MINE', type: 'tarncommand', commandText: 'SELECT ORDER_NO AS NO, REMARK FROM ORDERS', keys: 'NO' }];
  await design('menu', 'add', { text: 'sMine', menuType: 'server', overwrite: '', datas: { controls } });
  const anna = developer.copy();
  await anna.test('user', { user: 'anna' });
  // The lock is taken under the command's own name for the key, NO. It has to be traced back to
  // ORDER_NO for the deletion below to be refused.
  await anna.post('/main', { mode: 'addLock', module: 'sMine', command: 'MINE', row: { NO: 24002 }, lockType: 'edit' });
  expect((await save('ORDERS', { deleted: [second] })).text).toBe('ORDERS 24002 is being edited by anna.');
  expect((await rowsOf('ORDERS')).rows.slice(0, 2)).toMatchObject([{ REMARK: 'Mine' }, { REMARK: 'Mine' }]);
});

test('the table of users keeps the rules of their page', async () => {
  const users = async () => (await rowsOf('USERS')).rows;
  const [demo, anna] = await users();
  expect(demo.USERID).toBe('demo');
  // Four attempts on the developer's own record: deleting it, and three values of USERTYPE. Each
  // must be refused with the same sentence.
  for (const changes of [{ deleted: [demo] }, ...['', 'V', 'X'].map((USERTYPE) => ({ updated: [{ ...demo, USERTYPE }] }))])
    expect((await save('USERS', changes)).text).toMatch('shut yourself out');
  // Names of users are compared without regard to case, so "Demo" collides with "demo".
  expect((await save('USERS', { updated: [{ ...anna, USERID: 'Demo' }] })).text).toBe('There is a user "demo" already.');
  const visitor = developer.copy();
  await visitor.test('user', { user: 'anna' });
  // " Mia" is stored as "mia", without the blank and in small letters. Anna is logged on while her
  // record is deleted, and her next request below is turned away.
  expect((await save('USERS', { inserted: [{ USERID: ' Mia' }], deleted: [anna] })).status).toBe(200);
  expect((await users()).map(({ USERID }) => USERID)).toEqual(['demo', 'emi', 'mia']);
  expect((await visitor.post('/handler/PVQHandler.ashx', { mode: 'getMessages' })).message).toBe('User anna not logoned.');
});

test('a renamed column keeps its values, also when the server starts again', async () => {
  // The data file has a folder of its own, so that the second start reads what the first has
  // written.
  const folder = mkdtempSync(join(tmpdir(), 'tables-test-'));
  const start = async () => {
    const own = await startServer({ port: 0, dataFile: join(folder, 'data.db') });
    const visitor = new Visitor(own.url);
    await visitor.logon('demo');
    // Each start has its own address, so the calls made through `design` must be pointed at the
    // new visitor each time.
    workAs(visitor);
    return own;
  };
  const first = await start();
  const columns = (await design('table', 'loadSchema', { table: 'Region' })).json<Row[]>();
  expect(columns).toMatchObject([
    { name: 'RegionID', key: true, allowNull: 1, dataType: 'integer' },
    { name: 'RegionDescription', key: false },
  ]);
  // The spread brings `storedName`, "RegionDescription", along. It ties the new name to the old
  // column, whose values are then copied into "Label".
  const updated = [{ ...columns[1], name: 'Label', dataType: 'nvarchar(40)' }];
  expect(await change('alter', 'Region', { updated, inserted: [column('NOTE', 'text')] }, 'RegionID')).toMatchObject({ status: 200 });
  const customers = await developer.post('/main', { mode: 'getDataset', module: 'sBasic', command: 'Customers', rows: 1, page: 1 });
  expect(customers.json<{ rows: Row[] }>().rows).toMatchObject([{ CustomerID: 'ALDER', REGION_NAME: null }]); // it was read from there
  await first.close();
  const second = await start();
  expect((await rowsOf('Region')).rows[3]).toMatchObject({ RegionID: 4, Label: 'East Asia 東亞', NOTE: null });
  // The unique index goes with the dropped table and is made again from the keys sent, so a second
  // 4 is still refused.
  expect((await save('Region', { inserted: [{ RegionID: 4 }] })).text).toContain('UNIQUE');
  // Such a row comes from an editor that was opened before the column was renamed.
  const late = { ...(await rowsOf('Region')).rows[0], RegionDescription: 'North' };
  expect((await save('Region', { updated: [late] })).text).toBe('Region no longer has the column "RegionDescription".');
  await second.close();
  rmSync(folder, { recursive: true });
});

test('a change that the rows do not fit leaves the table as it was', async () => {
  const columns = (await design('table', 'loadSchema', { table: 'Customers' })).json<Row[]>();
  const remark = columns.find(({ name }) => name === 'Remark');
  const before = await rowsOf('Customers');
  expect((await change('alter', 'Customers', { updated: [{ ...remark, allowNull: 0 }] }, 'CustomerID')).text).toMatch(
    /^"Remark" can't be required yet: Customers has rows with nothing in it/,
  );
  // A new column has no former values, so a single row in the table is enough to refuse it as
  // required.
  expect((await change('alter', 'Customers', { inserted: [column('RANK', 'int', 0)] }, 'CustomerID')).text).toMatch('fill the rows');
  // The first fails the pattern for types. The second has the form of a type but is no known word,
  // and the engine would accept it silently.
  for (const type of ['int); DROP TABLE ORDERS; --', 'flaot'])
    expect((await change('alter', 'Customers', { inserted: [column('X', type)] }, 'CustomerID')).text).toContain('is no data type');
  // Each refusal comes before the transaction that drops and refills the table.
  expect(await rowsOf('Customers')).toEqual(before);
});

test('a column takes a new type with the very values that it holds, or the first that would be another one is named', async () => {
  // `held` is a list when the change succeeds: the values afterwards. Otherwise it is the first
  // value that would become another one. "1.50" as a number is 1.5 and counts as the same once its
  // last nought is cut, but "01234" would become 1234 and is refused. "Nordholz" has 8 characters,
  // too many for char(7).
  const cases: [from: string, values: (string | number)[], to: string, held: unknown][] = [
    ['varchar(20)', ['1.50', '7'], 'decimal(10,2)', [1.5, 7]],
    ['varchar(20)', ['7', '01234'], 'decimal(10,2)', '01234'],
    ['varchar(20)', ['a'], 'int', 'a'],
    ['float', [1250, 0.5], 'varchar(20)', ['1250', '0.5']],
    ['float', [1250, 0.5], 'int', 0.5],
    ['text', ['2026/3/4', ''], 'datetime', ['2026-03-04T00:00:00', null]],
    ['text', ['4 March'], 'datetime', '4 March'],
    ['text', ['Nordholz'], 'char(7)', 'Nordholz'],
    ['char(10)', ['Nordholz'], 'nvarchar(max)', ['Nordholz']],
  ];
  for (const [at, [from, values, to, held]] of cases.entries()) {
    const table = `T${at}`;
    await change('create', table, { inserted: [column('V', from), column('N', 'int')] });
    // N gives each row something to hold while V is empty; the values of V follow by position.
    await save(table, { inserted: values.map((_, N) => ({ N })) });
    await save(table, { updated: (await rowsOf(table)).rows.map((row, i) => ({ ...row, V: values[i] })) });
    const before = await rowsOf(table);
    const [stored] = (await design('table', 'loadSchema', { table })).json<Row[]>();
    const { text } = await change('alter', table, { updated: [{ ...stored, dataType: to }] });
    // A refusal must leave even the fitting values alone: "7" stays a text beside "01234".
    if (Array.isArray(held)) expect((await rowsOf(table)).rows.map(({ V }) => V)).toEqual(held);
    else expect([text, await rowsOf(table)]).toEqual([`"V" can't be ${to}: ${table} holds "${held}" there.`, before]);
  }
});

test('what the console has chosen decides which database a save reaches', async () => {
  await makeSuppliers();
  await design('database', 'set', { value: 'DW_ARCHIVE' });
  expect((await save('SUPPLIERS', { inserted: [{ NAME: 'Lost' }] })).text).toBe('There is no table "SUPPLIERS".');
  await makeSuppliers();
  await save('SUPPLIERS', { inserted: [{ NAME: 'Old' }] });
  // lists leave out what is called as a table of the system
  for (const table of ['SETTINGS', 'devices'])
    expect((await change('create', table, { inserted: [column('ID', 'int')] })).text).toBe(
      `"${table}" belongs to the system. Please choose another name.`,
    );
  await design('database', 'set', { value: 'DW_CRUD' });
  // The row called "Old" went to the other database, where a table of the same name is allowed.
  expect((await rowsOf('SUPPLIERS')).total).toBe(0);
});

test('definitions say how the columns of a command begin on a page', async () => {
  await design('coldef', 'add', { table: 'ORDERS' });
  const load = async () => (await design('coldef', 'load', { parentRow: { TABLE_NAME: 'ORDERS' } })).json<Row[]>();
  const defined = (await load()).find(({ FIELD_NAME }) => FIELD_NAME === 'STATUS');
  const updated = [{ ...defined, CAPTION: 'State', SEQ: '1', DEFAULT_VALUE: 'new', NEEDBOX: 'ComboBox', QUERYMODE: 'Range' }];
  await design('coldef', 'save', { datas: [{ table: 'coldef', deleted: [], updated, inserted: [] }] });
  // Adding again must neither double the 12 definitions nor undo the edited one, whose caption is
  // still "State" below.
  await design('coldef', 'add', { table: 'ORDERS' });
  expect(await load()).toHaveLength(12);
  const columns = (await design('schema', 'getColumn', { remoteName: 'sOrders.ORDERS' })).json<Row[]>();
  expect(columns.filter(({ value }) => ['STATUS', 'ORDER_DATE'].includes(`${value}`))).toMatchObject([
    { value: 'ORDER_DATE', editor: 'datebox', query: 'none' },
    { value: 'STATUS', text: 'State', seq: 1, default: 'new', editor: 'combobox', query: 'range' },
  ]);
  expect((await design('schema', 'getDetailCommand', { module: 'sOrders', command: 'ORDERS' })).json()).toEqual([{ value: 'ORDER_LINES' }]);
  await design('coldef', 'remove', { table: 'ORDERS' });
  expect(await load()).toEqual([]);
});

test('a command that sums offers the columns that its rows have', async () => {
  const columns = (await design('schema', 'getColumn', { remoteName: 'sSales.MONTHS' })).json<Row[]>();
  // The names and types are those of the command's result, including its sums.
  expect(columns.map(({ value, dataType }) => `${value} ${dataType}`)).toEqual(['MONTH text', 'AMOUNT decimal', 'PAID_AMOUNT decimal']);
});

test('looking at a query changes nothing, and shows nobody’s password', async () => {
  const look = (commandText: string) => design('schema', 'viewData', { commandText, page: 2, rows: 1 });
  // Page 2 with one row shows the second user, while the total counts all three. The closing
  // semicolon and remark are tolerated, and the password stays null under another name.
  expect((await look('SELECT USERID, PASSWORD AS P FROM USERS; -- all')).json()).toEqual({ total: 3, rows: [{ USERID: 'anna', P: null }] });
  // The semicolon and dashes stand inside a text here and must not be cut off. Page 2 of a single
  // row is empty, so only the total is checked.
  expect((await look("SELECT '; -- ' AS P")).json()).toMatchObject({ total: 1 });
  expect((await look('DELETE FROM USERS')).text).toContain('syntax error');
  // A long remark between two statements must not hide the second one.
  expect((await look(`SELECT 1; ${'-'.repeat(80)}\nSELECT 2`)).text).toContain('syntax error');
  expect((await look('SELECT 1); DROP TABLE USERS; --')).status).toBe(500);
  const empty = await design('schema', 'getColumn', { commandText: 'SELECT City, Phone FROM Customers WHERE 1 = 0' });
  expect(empty.json()).toMatchObject([{ value: 'City' }, { value: 'Phone' }]);
  expect((await rowsOf('USERS')).rows[0]).not.toHaveProperty('PASSWORD');
  // The column is left out of those the editors know, so changing its type or its name is refused
  // as if it were not there.
  for (const other of [{ dataType: 'int' }, { name: 'P' }]) {
    const updated = [{ ...column('PASSWORD', 'text'), storedName: 'PASSWORD', ...other }];
    const { text } = await design('table', 'changeSchema', { changeType: 'alter', table: 'USERS', columns: { updated }, keys: 'USERID' });
    expect(text).toBe('USERS no longer has the column "PASSWORD".');
  }
  // Logging on still works, so the attempts above have left the users and their passwords intact.
  expect(await newcomer().logon('demo')).toMatchObject({ LogonResult: 1 });
});

test('views and procedures are made, changed and dropped', async () => {
  const write = (mode: string, ctype: string, name: string, sql: string, param = '') =>
    design('database', mode, { name, ctype, sql, param });
  const text = async (name: string) => (await design('database', 'getView', { name })).text;
  await write('createViewSP', 'view', 'PAID', "SELECT * FROM ORDERS WHERE STATUS = 'paid'");
  // Views and procedures share their names, and case makes no difference.
  expect((await write('createViewSP', 'sp', 'paid', 'SELECT 1')).text).toBe('paid exists already.');
  // A view that can't be made must leave the former one in place, as the next line checks.
  expect((await write('saveViewSP', 'view', 'PAID', 'SELECT * FROM NOWHERE')).text).toContain('NOWHERE');
  expect(await text('PAID')).toBe(`CREATE VIEW "PAID" AS SELECT * FROM ORDERS WHERE STATUS = 'paid'`);
  await write('createViewSP', 'sp', 'Close', 'UPDATE ORDERS SET STATUS = @s', '@s char(8)');
  expect(await text('Close')).toBe('CREATE PROCEDURE "Close" @s char(8) AS UPDATE ORDERS SET STATUS = @s');
  expect((await design('database', 'sp')).json()).toMatchObject([{ id: 'node_view_Close', text: 'Close' }]);
  await design('database', 'deleteViewSP', { name: 'PAID', ctype: 'view' });
  expect((await design('database', 'view')).json()).toMatchObject([{ text: 'SALES' }, { text: 'UNSENT_LEAVES' }]);
});
