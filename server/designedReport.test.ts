// Reports as developers preview them, and as pages show them to users.
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type RunningServer, startServer } from './app.ts';
import { Visitor } from './testClient.ts';

let server: RunningServer;
let demo: Visitor;

beforeAll(async () => {
  // One server serves all tests; the data is reset and a new visitor made before each of them.
  server = await startServer({ port: 0, testMode: true });
});
afterAll(() => server.close());
beforeEach(async () => {
  demo = new Visitor(server.url);
  await demo.test('reset', { user: 'demo' });
});

const label = (column: number, value: string, more = {}) => ({ type: 'label', row: 0, column, value, ...more });
/**
 * Puts each value into a column of row 0: the first in column 0, the second in column 1. What more
 * holds comes last and replaces the defaults, even the whole body.
 */
const table = (id: string, remoteName: string, values: string[], more = {}) => ({
  ...{ id, type: 'table', remoteName, top: 10, left: 0, showHeader: false },
  ...{ header: [], body: values.map((value, i) => label(i, value)), footer: [], groups: [], ...more },
});

/** Answers what the console gets: the name of the file, or of a print job. */
async function preview(name: string, tables: object[], header: object[] = []): Promise<string> {
  const design = (mode: string, fields: object) => demo.post('/design', { type: 'menu', mode, menuType: 'report', ...fields });
  // The page is added empty to get the id that the save needs. With overwrite a name may be used
  // again.
  const { text: id } = await design('add', { text: name, overwrite: 'true', datas: { controls: [] } });
  const controls = [{ type: 'report', name: '', header, body: tables, footer: [] }];
  return (await design('save', { id, template: '', preview: 'true', datas: { controls, script: 'stop()' } })).text;
}

const pageOf = async (file: string): Promise<string> => (await demo.get(`/file?q=${file}&n=preview&t=inline`)).text;

/** The texts of all rows in their order, without empty cells. */
const rowsOf = (page: string): string[] =>
  page
    .split(/<tr\b/)
    .slice(1)
    .map((row) => [...row.matchAll(/<t[dh][^>]*>([^<]+)/g)].map(([, text]) => text.trim()).join('|'))
    .filter(Boolean);

/**
 * Joins the columns with the same sign as rowsOf, so that a printed row and a row of the database
 * can be compared as texts.
 */
const sql = async (text: string): Promise<string[]> =>
  (await demo.test('query', { sql: text })).json<object[]>().map((row) => Object.values(row).join('|'));

const ORDERS = 'sOrders.ORDERS';
/**
 * Writes a sum the way the report prints it: 1234.5 becomes "1,234.50". Blanks are taken out.
 */
const money = "REPLACE(PRINTF('%,.2f', SUM(TOTAL)), ' ', '')";

test('groups stand in their order between their own rows, and all totals agree with the database', async () => {
  // The header prints the value of the field above the rows of a group, and row is what follows
  // them. It is empty unless given, so such a group ends without a line of its own.
  const group = (field: string, more = {}) => ({ field, header: [label(0, `=#${field}`)], showHeader: true, row: [], ...more });
  // The "= " marks the total of a customer, as in "= BAUER|1,234.50", so that those lines can be
  // picked out of the page below.
  const groups = [group('CUSTOMER_ID', { row: [label(0, '="= "+#CUSTOMER_ID'), label(1, '=Sum("TOTAL","N2")')] }), group('STATUS')];
  const footer = [label(0, '=Count("ORDER_NO")'), label(1, '=Sum("TOTAL")')];
  const rows = rowsOf(
    await pageOf(await preview('Groups', [table('Master', ORDERS, ['=#ORDER_NO'], { groups, footer, showFooter: true })])),
  );
  const [all] = await sql(`SELECT COUNT(*), ${money} FROM ORDERS`);
  // The footer of the table is the last row, with the count and the sum over all orders.
  expect(rows.at(-1)).toBe(all);
  expect(rows.filter((row) => row.startsWith('= '))).toEqual(
    await sql(`SELECT '= ' || CUSTOMER_ID, ${money} FROM ORDERS GROUP BY CUSTOMER_ID ORDER BY CUSTOMER_ID`),
  );
  const [customer] = await sql('SELECT MIN(CUSTOMER_ID) FROM ORDERS');
  const of = `FROM ORDERS WHERE CUSTOMER_ID = '${customer}'`;
  // Builds what the page should open with: each status of the first customer, followed by the
  // numbers of its orders. Flattened, it reads customer, status, order, order, next status and so
  // on.
  const parts = await Promise.all(
    (await sql(`SELECT DISTINCT STATUS ${of} ORDER BY STATUS`)).map(async (status) => [
      status,
      ...(await sql(`SELECT ORDER_NO ${of} AND STATUS = '${status}' ORDER BY ORDER_NO`)),
    ]),
  );
  const first = [customer, ...parts.flat()];
  // Compares just the beginning, up to the last order of the first customer; the total of that
  // customer comes after it.
  expect(rows.slice(0, first.length)).toEqual(first);
});

/**
 * A function, so that each test gets objects of its own. The detail finds its master by the id in
 * parentObject.
 */
const withLines = () => [
  table('Master', ORDERS, ['="Order "+#ORDER_NO']),
  table('Detail', 'sOrders.ORDER_LINES', ['=#LINE_NO'], {
    parentObject: 'Master',
    showFooter: true,
    footer: [label(0, '="Lines: "+Count("LINE_NO")')],
  }),
];

test('a page with a report viewer shows the rows of one customer, each with its own details; a long report is a print job', async () => {
  // This also leaves the report "Lines" behind, which show asks for by its name.
  expect(await preview('Lines', withLines())).toMatch(/^print:/);
  // The condition is meant for the table with this id, so an id that the report does not have is
  // refused instead of printing everything.
  const show = (tableId: string) => {
    const asked = {
      id: tableId,
      remoteName: ORDERS,
      whereItems: JSON.stringify([{ field: 'CUSTOMER_ID', operator: '=', value: 'BAUER' }]),
    };
    return demo.post('/main', { mode: 'exportFile', type: 'report', id: 'Lines', param: { tables: [asked], parameters: {} } });
  };
  const page = rowsOf(await pageOf((await show('Master')).text));
  // One row for an order, such as "Order 24001|Lines: 3". It is split at the bar below, because
  // the page prints the order and the footer of its lines as two rows.
  const wanted = await sql(
    `SELECT 'Order ' || o.ORDER_NO || '|Lines: ' || COUNT(*) FROM ORDERS o JOIN ORDER_LINES l ON l.ORDER_NO = o.ORDER_NO
      WHERE o.CUSTOMER_ID = 'BAUER' GROUP BY o.ORDER_NO ORDER BY o.ORDER_NO`,
  );
  // With fewer orders the comparison would hardly show that each master gets its own details.
  expect(wanted.length).toBeGreaterThan(2);
  // Rows of details start with their number, so the pattern leaves them out and keeps "Order" and
  // "Lines".
  expect(page.filter((row) => /^[OL]/.test(row))).toEqual(wanted.flatMap((row) => row.split('|')));
  expect(await show('Other')).toMatchObject({ status: 500, text: expect.stringContaining('has no table "Other"') });
});

test('details whose master is gone are not printed for everybody', async () => {
  // Takes the detail without its master. It still names "Master", while the other table here has
  // the id "Orders".
  const [, lines] = withLines();
  expect(await preview('Lost', [table('Orders', ORDERS, ['=#ORDER_NO']), lines])).toMatch('there is no table "Master"');
});

test('what stands right below a table follows its last row', async () => {
  const below = { type: 'label', value: 'below', left: 0, top: 40 };
  const page = await pageOf(await preview('Below', [table('Master', ORDERS, ['=#ORDER_NO']), below]));
  // The first part is what precedes the first line and the next one is that line, so index 2
  // begins with the second line, the one after the table.
  expect(page.split('class="line"')[2]).toContain('below');
});

test('markup in data and in the design stays text; pictures are part of the page', async () => {
  await demo.test('query', { sql: `UPDATE Customers SET CompanyName = '<img src=x onerror=alert(1)>' WHERE CustomerID = 'BAUER'` });
  const free = (type: string, more: object) => ({ type, top: 0, left: 0, ...more });
  // The label tries to break out through a color and to load a background from elsewhere. Of the
  // pictures, the second path leads to a file that is no picture.
  const header = [
    free('label', { value: '=$reportName+" <b>"', color: 'red"><script>', background: 'url(//elsewhere/a.png)' }),
    free('image', { value: '../Files/products/drill.svg' }),
    free('image', { value: '../../../package.json' }),
  ];
  // The huge span must not keep the page from being made.
  const names = table('Master', 'sBasic.Customers', [], { body: [label(0, '=#CompanyName', { span: 1e9 })] });
  const page = await pageOf(await preview('Marks', [names], header));
  expect(page).toContain('&lt;img src=x onerror=alert(1)&gt;');
  expect(page).toContain('Marks &lt;b&gt;');
  expect(page).not.toMatch(/background(-image)?: *url/);
  // Takes a tag and up to 20 characters after it, which is why the match stops at "svg". Escaped
  // markup starts with "&lt;" and does not count, so a single picture is left, with its data in
  // the page.
  expect(page.match(/<(script|b|img)\b.{0,20}/g)).toEqual(['<img src="data:image/svg']);
});
