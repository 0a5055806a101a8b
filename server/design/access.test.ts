// What somebody who is no developer gets when he asks the server by hand.
import { beforeEach, expect, test } from 'vitest';
import type { Row } from '../database.ts';
import type { Visitor } from '../testClient.ts';
import { design, developer, startWork } from './testDeveloper.ts';

startWork();

const H = '/handler/JqDataHandle.ashx';
const FLOW = '/handler/SystemHandle_Flow.ashx';
/**
 * Region and USERS stand without a join condition, so each user comes once per region. P is an
 * expression over PASSWORD, not the plain column, so its result carries neither the column's name
 * nor its bare value.
 */
const SECRETS = `SELECT U.USERID, U.PASSWORD || '' AS P FROM Region, USERS U`;
/**
 * The order matters: the test of secrets skips the first entry, PEOPLE, which has no column P.
 * Each of the others gives what must stay hidden under the alias P: straight, through a join, a
 * view or a subquery. VIEWED needs the view STAFF, which is made before each test.
 */
const commands = {
  PEOPLE: 'SELECT * FROM USERS',
  HIDDEN: 'SELECT USERID, PASSWORD AS P FROM USERS',
  JOINED: SECRETS,
  VIEWED: 'SELECT * FROM STAFF',
  PHONES: 'SELECT DEVICEID AS P FROM DEVICES',
  PLACES: 'SELECT CONN_STR AS P FROM CONNECTIONS',
  SETTINGS: 'SELECT CONTENT AS P FROM SETTINGS',
  SAVED: 'SELECT CustomerID AS USERID, (SELECT MAX(PASSWORD) FROM USERS) AS P FROM Customers',
};
let anna: Visitor;

beforeEach(async () => {
  // Each entry becomes a command of the module sMade under its own key, so PEOPLE is read as
  // "sMade.PEOPLE".
  const controls = Object.entries(commands).map(([id, commandText]) => ({ id, type: 'tarncommand', commandText, keys: 'USERID' }));
  await design('database', 'createViewSP', { name: 'STAFF', ctype: 'view', sql: SECRETS, param: '' });
  await design('menu', 'add', { text: 'sMade', menuType: 'server', overwrite: '', datas: { controls } });
  // The developer stays a visitor of its own, because the tests compare what it gets with what
  // anna gets.
  anna = developer.copy();
  await anna.test('user', { user: 'anna' });
});

/**
 * "sMade.HIDDEN" is split into module "sMade" and command "HIDDEN". What stands in more, such as
 * whereStr or totalColumns, goes into the same request. The answer comes back whatever its status,
 * so callers can check refusals too.
 */
const read = (remoteName: string, more = {}) => {
  const [module, command] = remoteName.split('.');
  return anna.post('/main', { mode: 'getDataset', module, command, ...more });
};

test.each([
  ['sManage.USERS', { deleted: [{ USERID: 'demo' }] }],
  ['sManage.USERS', { inserted: [{ USERID: 'eve' }] }],
  ['sManage.USERS', { updated: [{ USERID: 'anna', ROLE: 'SALES' }] }],
  ['sMade.PEOPLE', { updated: [{ USERID: 'anna', USERTYPE: 'S' }] }],
  ['sANNOUNCEMENT.APP_MT_ANNOUNCEMENT', { inserted: [{ TITLE: 'All go home' }] }],
])('%s is for reading: %o changes nothing', async (remoteName, changes) => {
  const [module, table] = remoteName.split('.');
  const before = await developer.test('query', { sql: 'SELECT * FROM USERS' });
  // Each case names one kind of change and the spread replaces that list alone: with one row to
  // delete, inserted and updated stay empty.
  const set = { inserted: [], updated: [], deleted: [], ...changes };
  // The same change goes in by three ways of saving, the third naming command and table in the
  // address instead of the body. The fourth request asks for an edit lock on the row of demo. All
  // four start here, without waiting for each other.
  const saves = [
    anna.post('/main', { mode: 'updateDataset', module, command: table, datas: [{ table, ...set }] }),
    anna.post(H, { mode: 'update', remoteName, tableName: table, data: [{ tableName: table, ...set }] }),
    anna.post(`${H}?RemoteName=${remoteName}&TableName=${table}&IncludeRows=true`, {
      mode: 'update',
      data: [{ tableName: table, ...set }],
    }),
    anna.post('/main', { mode: 'addLock', module, command: table, row: { USERID: 'demo' }, lockType: 'edit' }),
  ];
  // All four answers are in before USERS is read again, so a change by any of them would show in
  // the comparison.
  for (const { status } of await Promise.all(saves)) expect(status).toBeGreaterThanOrEqual(400);
  expect((await developer.test('query', { sql: 'SELECT * FROM USERS' })).json()).toEqual(before.json());
});

test('no condition, total or order finds out a secret', async () => {
  // A command without rows fails the length check below, so the logon with a device and the saved
  // setting come before the reads.
  await anna.logon('anna', 'anna', { deviceID: 'phone-1' });
  await design('global', 'save', { data: { email: 'password=letter' } });
  const [{ PASSWORD }] = (await developer.test('query', { sql: "SELECT PASSWORD FROM USERS WHERE USERID = 'demo'" })).json<Row[]>();
  // The developer does see a password here, so an empty P in anna's answers comes from who asks,
  // not from missing data.
  expect(PASSWORD).toMatch(/^\w+:\w+$/);
  for (const command of Object.keys(commands).slice(1)) {
    const all = (await read(`sMade.${command}`)).json<{ rows: Row[] }>().rows;
    expect(all.length, command).toBeGreaterThan(0);
    // Rows do arrive, but P is null, empty or absent in each.
    expect(all.filter(({ P }) => P)).toEqual([]);
    // LIKE '%' matches any text but not NULL. A total of 0 therefore shows that the condition
    // itself finds no value, not merely that the answer leaves it out.
    expect((await read(`sMade.${command}`, { whereStr: "P LIKE '%'" })).json()).toMatchObject({ total: 0 });
    expect((await read(`sMade.${command}`, { totalColumns: { P: 'max' } })).json()).toMatchObject({ footer: [{ P: 0 }] });
    const latest = `${H}?RemoteName=sMade.${command}&TableName=${command}&IncludeRows=true`;
    expect(await anna.post(latest, { mode: 'CacheSmartDatetime', maxColumn: 'P' })).toMatchObject({ status: 200, text: '' });
  }
  for (const command of ['HIDDEN', 'JOINED', 'VIEWED']) {
    // The condition doesn't depend on the customer's row, so the total is either 0 or all
    // customers: a yes or no about the row of demo inside the command.
    const someoneHas = (condition: string) =>
      read('sBasic.Customers', { whereStr: `'demo' IN (SELECT USERID FROM ${command} WHERE ${condition})` });
    expect((await someoneHas("P LIKE '%'")).json(), command).toMatchObject({ total: 0 });
    // This is the counterpart to the 0 above: the subquery does find demo, with P as NULL. Without
    // it, a subquery that finds nobody would pass as well.
    expect((await someoneHas('P IS NULL')).json(), command).not.toMatchObject({ total: 0 });
  }
  for (const whereStr of ["PASSWORD LIKE '%'", "USERS.USERTYPE = 'S'"])
    expect((await anna.post(FLOW, { Type: 'lstUsersFrom', whereStr })).message).toMatch('There is no column');
  expect((await read('sMade.PEOPLE', { whereStr: "PASSWORD LIKE '%'" })).text).toMatch('There is no column');
});

// Plain objects inherit "constructor", so looking up a handler by that word without checking for
// an own key would find a function. The cases send it as mode, Type, method and key.
test.each([
  [H, { mode: 'constructor' }],
  ['/main', { mode: 'constructor' }],
  ['/flow', { mode: 'constructor' }],
  ['/handler/PVQHandler.ashx', { mode: 'constructor' }],
  [FLOW, { Type: 'constructor' }],
  ['/any/page.aspx', { mode: 'default', method: { a: 'constructor' } }],
  ['/any/page.aspx', { mode: 'clientinfo', key: 'constructor' }],
  ['/any/page.aspx', { mode: 'validate', method: 'constructor', value: '' }],
])('%s knows its own words alone: %o', async (address, fields) => {
  await design('global', 'changeKey', { bit: 1024 });
  expect(await anna.post(address, fields)).toMatchObject({ status: 400, message: expect.stringMatching(/^There is no .* "constructor"/) });
});

test('what developers take out is for them alone, under a name that nobody guesses', async () => {
  const { text: id } = await design('menu', 'add', { text: 'Two', menuType: 'client', datas: { controls: [] }, overwrite: '' });
  // Each export answers with the name of the file it made, and these names are all that the checks
  // below use.
  const names = [
    await design('table', 'export', { values: ['Region'], includeData: 'true' }),
    await design('table', 'exportexcel', { table: 'Region' }),
    await design('menu', 'export', { values: ['Two'], menuType: 'client' }),
  ].map(({ text }) => text);
  expect(id).toBeTruthy();
  for (const name of names) {
    // 36 hexadecimal digits and hyphens is the length of a UUID: 32 digits and 4 hyphens, followed
    // by the extension.
    expect(name).toMatch(/^[0-9a-f-]{36}\.\w+$/);
    for (const address of [`/file?q=${name}`, `/file?q=${name}&f=.developers`, `/Files/.developers/${name}`, `/Files/${name}`])
      expect((await anna.get(address)).status).toBe(404);
    // The same name works for the developer, so the 404s above depend on who asks and not on a
    // file that isn't there.
    expect((await developer.get(`/file?q=${name}&n=table`)).status).toBe(200);
  }
  for (const name of ['tables.json', 'client.json', 'Region.xlsx']) expect((await anna.get(`/file?q=${name}`)).status).toBe(404);
});

test('a known device leads its user to the places that there are, not to what developers keep beside them', async () => {
  // This logon ties phone-1 to anna before checkDevice asks about the two.
  await anna.logon('anna', 'anna', { deviceID: 'phone-1' });
  // Only the solution differs between the calls, so the second result, 1, shows that device and
  // user are accepted and that "#templates" alone brings the 0.
  const enter = (solution: string) =>
    anna.post('/handler/PVQHandler.ashx', {
      ...{ mode: 'checkDevice', userID: 'anna', deviceID: 'phone-1', database: 'DW_CRUD', developerID: '' },
      solution,
    });
  expect((await enter('#templates')).json()).toMatchObject({ LogonResult: 0 });
  expect((await enter('SOLUTION2')).json()).toMatchObject({ LogonResult: 1 });
});
