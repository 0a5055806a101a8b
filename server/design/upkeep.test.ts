// What administrators do with databases, keys, locks, fonts, messages and the log.
import { constants, publicEncrypt } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startServer } from '../app.ts';
import { Visitor } from '../testClient.ts';
import { design, developer, startWork } from './testDeveloper.ts';

startWork();

type Row = Record<string, unknown>;
const normal = { type: 'sql', setting: 'normal' };
/**
 * What is given in more comes last, so a test can replace the connection string or any other
 * default.
 */
const connection = (name: string, more: Row = {}) => ({ name, conn_str: 'database=tests', ...normal, ...more });

/**
 * Turns the nodes of the tree back into the flat rows that a save takes, so that a loaded list can
 * be sent again.
 */
async function listed(who = developer): Promise<Row[]> {
  const nodes = (await design('database', 'load', {}, who)).json<{ text: string; attributes: Row }[]>();
  return nodes.map(({ text, attributes }) => ({ name: text, ...attributes }));
}
const offered = async () => (await design('database', 'get')).json<Row[]>().map(({ name }) => name);

// The steps build on each other: which database is chosen and which names are in the list decide
// what the next save may do.
test('the list of databases is saved whole: none in use goes, and a change of name keeps the data', async () => {
  const [system, archive] = await listed();
  // Puts the system database first in each list. The answer is empty when the list was taken, and
  // the reason when it was not.
  const save = async (...others: Row[]) => (await design('database', 'save', { datas: [system, ...others] })).text;
  expect(await save(archive, connection('DW_TEST'))).toBe('');
  expect(await offered()).toEqual(['DW_CRUD', 'DW_ARCHIVE', 'DW_TEST']);
  await design('database', 'set', { value: 'DW_TEST' });
  const columns = { inserted: [{ name: 'NO', dataType: 'int', allowNull: true }], updated: [], deleted: [] };
  await design('table', 'changeSchema', { changeType: 'create', table: 'NOTES', columns, keys: 'NO' });
  // DW_TEST was chosen above and is left out of this list, which would remove it under the one who
  // works there.
  expect(await save(archive)).toBe('Somebody works in "DW_TEST" now.');
  // DW_ARCHIVE comes twice among the others, DW_CRUD once there and once as the system's own
  // entry; both count as duplicates.
  for (const name of ['DW_ARCHIVE', 'DW_CRUD'])
    expect(await save(archive, connection('DW_TEST'), connection(name))).toBe(`There is a database "${name}" already.`);
  // Nobody may be working in DW_TEST when it gets another name below.
  await design('database', 'set', { value: 'DW_CRUD' });
  // A new name with the old connection string is a renaming. Here both differ, so nothing ties
  // DW_NOTES to the missing DW_TEST; the empty list after it drops two databases at once. Both are
  // answered with a request to load again.
  expect(await save(archive, connection('DW_NOTES', { conn_str: 'database=other' }))).toMatch('open the list again');
  expect(await save()).toMatch('open the list again');
  // save holds this same object, so the change goes along with each later list until the
  // connection string names DW_CRUD again.
  Object.assign(system, { conn_str: 'database=other' });
  expect(await save(archive)).toMatch('The system itself works in "DW_CRUD"');
  system.conn_str = 'server=localhost;database=DW_CRUD';
  // DW_NOTES has the connection string that DW_TEST had, "database=tests". It therefore takes over
  // the data, and the table NOTES made above has to be there under the new name.
  await save(archive, connection('DW_NOTES'));
  await design('database', 'set', { value: 'DW_NOTES' });
  expect((await design('menu', 'tree', { id: 'table' })).json()).toMatchObject([{ text: 'NOTES' }]);
  // The choice goes back first, since a database in use can not be left out of the list.
  await design('database', 'set', { value: 'DW_CRUD' });
  await save(archive);
  expect(await offered()).toEqual(['DW_CRUD', 'DW_ARCHIVE']);
  // A connection string without a database fails. The next one shows that the key may be written
  // "Database" and that a quoted name may hold a blank.
  expect((await design('database', 'test', { conn_str: 'server=a;uid=b' })).status).toBe(500);
  expect((await design('database', 'test', { conn_str: 'server=a;Database="b c"' })).text).toBe('');
});

test('a database of the cloud is made and dropped by its name', async () => {
  expect((await design('database', 'addCloud', { name: 'DW_CRUD' })).text).toBe('databaseExist');
  await design('database', 'addCloud', { name: 'CLOUD' });
  await design('database', 'set', { value: 'CLOUD' });
  // CLOUD is still the chosen database here, so it stays until the choice goes back to DW_CRUD.
  expect((await design('database', 'removeCloud', { name: 'CLOUD' })).text).toBe('currentDatabase');
  // The list goes back just as it was loaded, and that must not cost the cloud database its place.
  await design('database', 'save', { datas: await listed() });
  await design('database', 'set', { value: 'DW_CRUD' });
  expect(await offered()).toContain('CLOUD');
  await design('database', 'removeCloud', { name: 'CLOUD' });
  expect(await offered()).not.toContain('CLOUD');
});

test('databases are there again after a new start, and with their data when a deleted connection is added again', async () => {
  // This test needs a data file of its own that outlasts each server, as it closes and starts
  // three of them one after the other.
  const folder = mkdtempSync(join(tmpdir(), 'databases-'));
  const start = () => startServer({ port: 0, dataFile: join(folder, 'server.db') });
  const logon = async (url: string) => {
    const visitor = new Visitor(url);
    await visitor.post('/logon', { mode: 'logon', dev: 'true', locale: 'en', user: 'demo', password: 'demo' });
    return visitor;
  };
  // Both variables are set anew after each start. save and tables read visitor when they are
  // called, so they speak to the server that runs then.
  let running = await start();
  let visitor = await logon(running.url);
  const save = (...datas: Row[]) => design('database', 'save', { datas }, visitor);
  // Looks into a database and goes back to DW_CRUD at once; otherwise the next save could not
  // remove the one just looked at.
  const tables = async (name: string) => {
    await design('database', 'set', { value: name }, visitor);
    const nodes = (await design('menu', 'tree', { id: 'table' }, visitor)).json<{ text: string }[]>();
    await design('database', 'set', { value: 'DW_CRUD' }, visitor);
    return nodes.map(({ text }) => text);
  };
  // The list before anything was added. Saving it alone later removes DW_TEST, saving it with a
  // connection adds one.
  const first = await listed(visitor);
  await save(...first, connection('DW_TEST'));
  await design('database', 'set', { value: 'DW_TEST' }, visitor);
  const columns = { inserted: [{ name: 'NO', dataType: 'int', allowNull: true }], updated: [], deleted: [] };
  await design('table', 'changeSchema', { changeType: 'create', table: 'NOTES', columns, keys: 'NO' }, visitor);
  await design('database', 'set', { value: 'DW_CRUD' }, visitor);
  await save(...first);
  await running.close();
  running = await start();
  visitor = await logon(running.url);
  expect((await listed(visitor)).map(({ name }) => name)).toEqual(['DW_CRUD', 'DW_ARCHIVE']);
  // The old name with another connection string is a different database, so it starts empty.
  await save(...first, connection('DW_TEST', { conn_str: 'database=other' }));
  expect(await tables('DW_TEST')).toEqual([]);
  // The list without DW_TEST drops the empty one. Added again with its first string,
  // "database=tests", it finds the table NOTES from before the restart.
  await save(...first);
  await save(...first, connection('DW_TEST'));
  expect(await tables('DW_TEST')).toEqual(['NOTES']);
  await running.close();
  running = await start();
  visitor = await logon(running.url);
  expect((await listed(visitor)).map(({ name }) => name)).toEqual(['DW_CRUD', 'DW_ARCHIVE', 'DW_TEST']);
  await running.close();
  // The folder goes last, when no server has the data file open any more.
  rmSync(folder, { recursive: true });
});

test('the system database changes with the password of whoever is logged on', async () => {
  // key is the password that was typed. "anna" is not that of the user demo, and the page has to
  // show the old connection string after that attempt.
  const save = async (key: string) =>
    (await design('database', 'saveAdmin', { key, datas: [{ setting: 'system', conn_str: 'server=b;database=x', type: 'sql' }] })).text;
  expect(await save('anna')).toBe('The password is wrong.');
  expect((await developer.get('/design/system')).text).toContain('value="server=localhost;database=DW_CRUD"');
  expect(await save('demo')).toBe('');
  expect((await developer.get('/design/system')).text).toContain('value="server=b;database=x"');
});

test('a new key pair is the one that log-ons are encrypted with', async () => {
  // The answer is the public key as bare base64. The log-on page carries the same text, and the
  // two lines put around it below make it a PEM key that publicEncrypt can read.
  const { text } = await design('global', 'changeKey', { bit: 1024 });
  expect((await developer.get('/design')).text).toContain(`value="${text}"`);
  const key = `-----BEGIN PUBLIC KEY-----\n${text}\n-----END PUBLIC KEY-----`;
  // With 1024 bits a block has 128 bytes, of which this padding takes at least 11, so up to 117
  // bytes can be encrypted. User and password are encrypted separately.
  const secret = (typed: string) => publicEncrypt({ key, padding: constants.RSA_PKCS1_PADDING }, Buffer.from(typed)).toString('base64');
  const fields = { mode: 'logon', dev: 'true', locale: 'en', user: secret('demo'), password: secret('demo') };
  expect((await developer.post('/logon', fields)).json()).toMatchObject({ message: 'LogonSuccess' });
});

test('a released lock lets somebody else edit, whose work its former holder can not overwrite; one that is shown no more stays', async () => {
  // Asks for the same order whoever calls, so two visitors compete for one lock.
  const lock = (who: Visitor) =>
    who.post('/main', { mode: 'addLock', module: 'sOrders', command: 'ORDERS', row: { ORDER_NO: 24001 }, lockType: 'edit' });
  const anna = developer.copy();
  await anna.test('user', { user: 'anna' });
  await lock(anna);
  const locks = async () => (await design('recordlock', 'load')).json<{ rows: Row[] }>().rows;
  // The entry is kept as it is now, with anna as the holder, and is sent twice: once while it is
  // true and once when it is out of date.
  const [held] = await locks();
  expect(held).toMatchObject({ TABLE_NAME: 'ORDERS', KEYS: '24001', USERID: 'anna', LOCKTYPE: 'updating' });
  expect((await lock(developer)).text).toBe('lockEdit');
  await design('recordlock', 'release', { datas: [held] });
  expect((await lock(developer)).json()).toMatchObject([{ ORDER_NO: 24001 }]);
  // The order is now locked by demo. The old entry still names anna, so releasing it again must
  // leave the new lock alone.
  await design('recordlock', 'release', { datas: [held] });
  expect(await locks()).toMatchObject([{ USERID: 'demo' }]);

  const save = async (who: Visitor, REMARK: string) => {
    const datas = [{ table: 'ORDERS', inserted: [], updated: [{ ORDER_NO: 24001, REMARK }], deleted: [] }];
    const { text } = await who.post('/main', { mode: 'updateDataset', module: 'sOrders', command: 'ORDERS', datas });
    return text;
  };
  const remark = async () =>
    (await developer.test('query', { sql: 'select REMARK from ORDERS where ORDER_NO = 24001' })).json<Row[]>()[0].REMARK;
  await save(developer, 'new');
  // Two attempts, because the first refusal must not use up the memory of the released lock and
  // let the second one through.
  for (const old of ['old', 'older']) expect(await save(anna, old)).toContain('Your lock was released, please open the record again');
  expect(await remark()).toBe('new');
  // Taking the lock anew ends the refusals, and her next save has to arrive.
  await lock(anna);
  await save(anna, 'newer');
  expect(await remark()).toBe('newer');
});

test('settings, fonts and messages are kept as they were saved', async () => {
  expect((await design('global', 'load')).json()).toMatchObject({ assignDatabase: 'true' });
  await design('global', 'save', { data: { assignDatabase: 'false', email: null } });
  // assignSolution was not sent and still comes back, so a save changes the settings it names and
  // keeps the others. An explicit null is kept as null.
  expect((await design('global', 'load')).json()).toEqual({ assignDatabase: 'false', assignSolution: 'true', email: null });
  const fonts = (await design('font', 'get')).json<Row[]>();
  // Leaves out the first font, so the saved list differs from the one that reset brings back.
  await design('font', 'save', { datas: fonts.slice(1) });
  expect((await design('font', 'get')).json()).toEqual(fonts.slice(1));
  await design('font', 'reset');
  expect((await design('font', 'get')).json()).toEqual(fonts);
  const found = async (value: string) => (await design('message', 'load', { value })).json<Row[]>();
  const [paused] = await found('item is PAUSED');
  await design('message', 'save', { datas: [{ ...paused, ENG: 'It rests.' }] });
  // The changed text is found although the search is in lower case, and it has replaced the old
  // one without adding a second entry.
  expect(await found('it rests')).toEqual([{ ...paused, ENG: 'It rests.' }]);
});

test('the log names time, user, kind and outcome of each request and what was asked, but nothing that it holds', async () => {
  await developer.post('/main', { mode: 'callMethod', module: 'sBasic', method: 'none', parameters: { word: 'secret' } });
  const rows = async (fields: Row = {}) => (await design('log', 'rows', fields)).json<{ rows: Row[]; total: number }>();
  // The newest request comes first, so the call made just before is on top.
  const [call] = (await rows()).rows;
  expect(call).toMatchObject({ USERID: 'demo', TYPE: '3', STYLE: '2', TITLE: 'POST /main callMethod sBasic none' });
  expect(JSON.stringify((await rows()).rows)).not.toContain('secret');
  await design('log', 'save', { data: { level: 'errors' } });
  // Reading the log is a request as well. That the total stands still between two reads shows that
  // requests which succeed are no longer written at this level.
  const { total } = await rows();
  expect((await rows()).total).toBe(total);
  // The total counts what the condition leaves, not the whole log: one row of type 3, although the
  // log holds other requests.
  expect(await rows({ page: 1, rows: 1, whereItems: [{ field: 'TYPE', value: '3', operator: '=' }] })).toMatchObject({
    rows: [call],
    total: 1,
  });
});

test('the terminal says why a save was refused, and what was asked', async () => {
  // The server runs in this same process, so its output can be caught here. The empty
  // implementation keeps it off the terminal of the test run.
  const said = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const server = await startServer({ port: 0 });
  const visitor = new Visitor(server.url);
  await visitor.post('/logon', { mode: 'logon', dev: 'true', locale: 'en', user: 'demo', password: 'demo' });
  await design('table', 'save', { rows: { table: 'Region', inserted: [{ RegionID: 'six' }] } }, visitor);
  // Taken before the spy is restored, since restoring may clear the recorded calls.
  const [line] = said.mock.calls;
  said.mockRestore();
  await server.close();
  expect(line).toEqual(['POST /design table save Region, demo: "RegionID" of Region takes a number, not "six".']);
});
