// What the server answers pages made for phones.
import { unzipSync } from 'fflate';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { type RunningServer, startServer } from './app.ts';
import type { Row } from './database.ts';
import { Visitor } from './testClient.ts';

/**
 * One server and one visitor serve all tests here, so headers set on the visitor last from test to
 * test until they are deleted.
 */
let server: RunningServer;
let demo: Visitor;
beforeAll(async () => {
  // Port 0 lets the system pick a free one, so the tests don't collide with a running server; the
  // visitor learns it from server.url.
  server = await startServer({ port: 0, testMode: true });
  demo = new Visitor(server.url);
});
afterAll(() => server.close());
// Tests delete and change rows, so each begins from a reset with demo as the user.
beforeEach(() => demo.test('reset', { user: 'demo' }));

/**
 * With IncludeRows=true the answer is an object of rows, total and keys; with false it is the bare
 * list of rows.
 */
const address = (remoteName: string, tableName: string, more = 'true'): string =>
  `/handler/jqDataHandle.ashx?RemoteName=${remoteName}&TableName=${tableName}&IncludeRows=${more}`;
const customers = address('sBasic.Customers', 'Customers');
const lines = address('sOrders.ORDER_LINES', 'ORDER_LINES');

/**
 * Fills in the lists that a test leaves out, so that a change set has inserted, updated and
 * deleted even when only one matters.
 */
const set = (tableName: string, changes: object): object => ({ tableName, inserted: [], deleted: [], updated: [], ...changes });
/**
 * Asks the database directly, so that expected values come from the data and not from numbers
 * written down here.
 */
const query = async (sql: string): Promise<Row[]> => (await demo.test('query', { sql })).json<Row[]>();

test('rows come by the source in the address, with blanks written as a word', async () => {
  // Reads as CompanyName <> 'x y' once each markspace is a blank, inside the quotes too. The total
  // below equals the count of all customers, so the condition excludes none.
  const whereString = "CompanyNamemarkspace<>markspace'xmarkspacey'";
  const read = { remoteName: 'sBasic.Customers', page: 2, rows: 3, queryWord: { whereString } };
  const { rows, total, keys } = (await demo.post(`${customers}&p=1`, read)).json<{ rows: Row[]; total: number; keys: string }>();
  const [{ N }] = await query('SELECT COUNT(*) AS N FROM Customers');
  expect([rows.length, total, keys]).toEqual([3, N, 'CustomerID']);
  const bare = await demo.post(address('sBasic.Customers', 'Customers', 'false'), {
    queryWord: { whereString: "CustomerIDmarkspace=markspace'ALDER'" },
  });
  expect(bare.json()).toMatchObject([{ CustomerID: 'ALDER' }]);
});

test('charts get sums over the rows that their condition takes', async () => {
  const read = async (whereString: string) =>
    (await demo.post(address('sSales.REGIONS', 'REGIONS'), { queryWord: { whereString } })).json<{ rows: Row[]; total: number }>();
  // The same sum taken from the order lines themselves, to compare with the chart's first row,
  // Americas. The chart's month '2026/03' corresponds to order dates from 2026-03-01 on.
  const [{ SUM }] = await query(`SELECT ROUND(SUM(l.AMOUNT), 2) AS SUM FROM ORDER_LINES l JOIN ORDERS USING (ORDER_NO)
    JOIN Customers ON CustomerID = CUSTOMER_ID WHERE Region = 5 AND ORDER_DATE >= '2026-03-01'`);
  const { rows, total } = await read("REGION_ID > '3' and MONTH >= '2026/03'");
  expect([rows.map(({ REGION }) => REGION), rows[0].AMOUNT, total]).toEqual([['Americas', 'East Asia 東亞'], SUM, 2]);
  // A condition that no row meets gives an empty list, not an error.
  expect((await read('1=0')).rows).toEqual([]);
});

test('a detail is read by its own name, and saved behind its master', async () => {
  const [order] = await query('SELECT * FROM ORDERS LIMIT 1');
  // The detail's rows are chosen by the master row sent along, here a whole order.
  const queryWord = { parentRow: order, parentTableName: 'ORDERS' };
  const { rows } = (await demo.post(lines, { remoteName: 'sOrders.ORDER_LINES', page: 1, rows: 50, queryWord })).json<{ rows: Row[] }>();
  // Comparing sets checks two things: no line belongs to another order, and there is at least one
  // line, since an empty set would differ.
  expect(new Set(rows.map(({ ORDER_NO }) => ORDER_NO))).toEqual(new Set([order.ORDER_NO]));
  const changed = { ...rows[0], QUANTITY: 77 };
  // The master goes first, unchanged, and the line after it. The answer then holds just the
  // changed line, not the order.
  const data = [set('ORDERS', { updated: [order] }), set('ORDER_LINES', { updated: [changed] })];
  const saved = await demo.post(address('sOrders.ORDERS', 'ORDERS'), { mode: 'update', data });
  expect(saved.json<Row[]>()).toEqual([changed]);
});

describe('one request, one text', () => {
  // In duplicate mode "true" means that the key is still free: ALDER exists and gives "false",
  // NOBODY gives "true".
  const known = [set('Customers', { inserted: [{ CustomerID: 'ALDER' }] })];
  const fresh = [set('Customers', { inserted: [{ CustomerID: 'NOBODY' }] })];
  const seq = { mode: 'seq', numDig: 6, startValue: 5, step: 10, field: 'RegionID', queryWord: '' };
  // The checks themselves may answer "True", "False" or a message, but this page reads lower-case
  // true or false: the sentence that checkCity has for "B3" arrives as "false".
  test.each([
    [customers, { data: known, mode: 'duplicate' }, 'false'],
    [customers, { data: fresh, mode: 'duplicate' }, 'true'],
    ['/mobile/customers.aspx', { mode: 'validate', method: 'checkCustomerID', value: 'NOBODY' }, 'true'],
    ['/mobile/customers.aspx', { mode: 'validate', method: 'checkCustomerID', value: 'ALDER' }, 'false'],
    ['/mobile/customers.aspx', { mode: 'validate', method: 'checkCity', value: 'B3' }, 'false'],
    ['/mobile/customers.aspx', { mode: 'default', method: { A: 'currentUser' } }, '{"A":"demo"}'],
  ])('%s %j: %s', async (path, fields, text) => expect((await demo.post(path, fields)).text).toBe(text));

  test('the next number goes on from the highest one, and begins where the page says', async () => {
    const next = async (): Promise<string> => (await demo.post(address('sBasic.Region', 'Region'), seq)).text;
    const [{ N }] = await query('SELECT MAX(RegionID) AS N FROM Region');
    // Highest number plus the step of 10, padded to the six digits of numDig: a maximum of 5 would
    // give 000015.
    expect(await next()).toBe(`${Number(N) + 10}`.padStart(6, '0'));
    await query('DELETE FROM Region');
    // With the table empty there is no highest number, so startValue 5 is used as it is, without
    // the step.
    expect(await next()).toBe('000005');
  });
});

test('an export is fetched as a file, with texts in the place of looked-up values, and the values where a column shows these', async () => {
  const options = { remoteName: 'sBasic.Categories', tableName: 'Categories', textField: 'CategoryName', valueField: 'CategoryID' };
  // CategoryID stands here twice: with options it is exported as the category's name, without them
  // as the stored number.
  const columns = [
    { field: 'ProductName', title: 'Product' },
    { field: 'CategoryID', title: 'Category', options },
    { field: 'CategoryID', title: 'Number' },
  ];
  // This answer is only the file's name; a second request fetches the file by it.
  const file = await demo.post(address('sBasic.Products', 'Products'), { mode: 'export', title: '', columns, queryWord: {} });
  const answer = await demo.fetch(`/handler/JqFileHandler.ashx?File=${encodeURIComponent(file.text)}`);
  expect(answer.headers.get('content-disposition')).toMatch(/^attachment; .*\.xlsx$/);
  // The columns are selected in the order of the export's columns, because Object.values below
  // compares them by position.
  const [first] = await query(
    'SELECT ProductName, CategoryName, CategoryID FROM Products JOIN Categories USING (CategoryID) ORDER BY ProductID',
  );
  const sheet = unzipSync(new Uint8Array(await answer.arrayBuffer()))['xl/worksheets/sheet1.xml'];
  // The piece before the first closing row tag holds the titles, so the second piece is the first
  // product.
  const [, line] = new TextDecoder().decode(sheet).split('</row>');
  // Splitting after each cell leaves a rest behind the last one, which is empty once its tags are
  // gone; hence the extra '' at the end.
  expect(line.split('</c>').map((cell) => cell.replace(/<[^>]*>/g, ''))).toEqual([...Object.values(first).map(String), '']);
  expect((await demo.get('/handler/JqFileHandler.ashx?File=none.xlsx')).status).toBe(404);
});

test('texts stand in both tables in four languages, lists of captions at the places that pages count on', async () => {
  const [controls, messages] = [await demo.get('/sysmsg.mobile.xml'), await demo.get('/sysmsg.xml')];
  expect(controls.text).toMatch(
    /<tarn-logon>[\s\S]*<logonText><ENG>Logon<\/ENG>\s*<HKG>登入<\/HKG>\s*<SIM>登入<\/SIM>\s*<TRA>登入<\/TRA><\/logonText>/,
  );
  // Pages pick these captions by position, so adding or removing one in the middle would shift the
  // rest. If the text is missing, the empty list makes the comparison fail with a readable
  // difference.
  const captions = /<NavText><ENG>([^<]*)/.exec(messages.text)?.[1].split(';') ?? [];
  expect([captions[16], captions[22], captions.length]).toEqual(['Submit', 'Plus', 25]);
});

test('people log on with one record, and read why they may not', async () => {
  const shell = (mode: string, fields: object = {}) => demo.post('/handler/JQMobileHandler.ashx', { mode, ...fields });
  // The hook before each test names demo as the user; this reset names nobody, because the test
  // logs on by itself.
  await demo.test('reset');
  expect((await shell('getDatabases')).json<string[]>()).toContain('DW_CRUD');
  const data = { userID: 'Demo', password: 'wrong', deviceID: 'phone', database: 'DW_CRUD', solution: 'SOLUTION1' };
  const device = { userID: 'Demo', deviceID: 'phone', database: 'DW_CRUD', solution: 'SOLUTION1', developerID: '' };
  expect(await shell('logon', { data })).toMatchObject({ status: 500, message: 'User and password does not match' });
  // The failed log-on has not made the device known; only the successful one below does, and
  // logging out makes it unknown again.
  expect((await shell('checkDevice', device)).text).toBe('This device is not known. Please log on.');
  expect(await shell('logon', { data: { ...data, password: 'demo' } })).toMatchObject({ status: 200, text: '' });
  expect((await shell('getMessageCount')).text).toMatch(/^\d+$/);
  // The visitor is shared, so the header has to go again after the menus are read, or later
  // answers would come in Chinese.
  demo.headers['accept-language'] = 'zh-TW';
  expect((await shell('getMenus')).json()).toContainEqual(expect.objectContaining({ MENUID: 'ORDERS', PARENT: 'SALES', CAPTION: '訂單' }));
  delete demo.headers['accept-language'];
  const change = { UserID: 'Demo', OPassword: 'demo', NPassword: 'other' };
  expect((await demo.post('/handler/SystemHandle.ashx?Type=ChangePassword', change)).text).toBe('o');
  // A changed password leaves the device known.
  expect((await shell('checkDevice', device)).text).toBe('');
  await shell('logout');
  expect((await shell('getMessageCount')).status).toBe(500);
  expect((await shell('checkDevice', device)).text).toBe('This device is not known. Please log on.');
});

test('who comes too late reads so in the own language', async () => {
  demo.headers['accept-language'] = 'zh-TW';
  expect((await demo.get('/MobileTimeout.aspx')).text).toContain('重新登入');
  delete demo.headers['accept-language'];
});
