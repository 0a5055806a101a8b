// Reports on paper: nothing is missing there, and no total reads as that of its page.
import type { Page } from 'playwright';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';
import { printed, type Sheet } from '../support/printed.ts';

let app: App;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.newPage();
});
afterAll(() => app?.close());
// All tests here share one page and its data, and one of them deletes most orders; without the
// reset the next would print what is left.
beforeEach(() => tell(page, 'reset', { user: 'demo' }));

const post = async (address: string, fields: Record<string, string | object>): Promise<string> => {
  // A form carries only text: strings go as they are, everything else as JSON. `{ mode: 'add',
  // datas: { controls: [] } }` sends `datas` as {"controls":[]}.
  const form = Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [name, typeof value === 'string' ? value : JSON.stringify(value)]),
  );
  const answer = await page.request.post(address, { form });
  expect(answer.status()).toBe(200);
  return answer.text();
};

const label = (value: string, column = 0, more = {}): object => ({ type: 'label', row: 0, column, value, ...more });
/**
 * Each value becomes a column, with its heading made by taking '=#' away: '=#TOTAL' is headed
 * TOTAL. `more` is spread last, so a footer given there replaces the empty one.
 */
const table = (id: string, remoteName: string, values: string[], more = {}): object => ({
  ...{ id, type: 'table', remoteName, top: 10, left: 0 },
  ...{ header: values.map((value, i) => label(value.replace('=#', ''), i)), body: values.map((value, i) => label(value, i)) },
  ...{ footer: [], groups: [], ...more },
});

/**
 * The server answers with a name that may begin with 'print:'; what remains is the file to open,
 * and its sheets are read from the page.
 */
const show = async (file: string): Promise<Sheet[]> => {
  await page.goto(`/file?q=${file.replace('print:', '')}&n=report&t=inline`);
  return printed(page);
};

/**
 * A report is printed in two steps: 'add' gives the id under which 'save' then takes the design,
 * and the preview asked for there answers with the file to show. Parts that `report` does not
 * give, such as a header, stay empty.
 */
async function print(report: object): Promise<Sheet[]> {
  const design = (mode: string, fields: object): Promise<string> => post('/design', { type: 'menu', mode, menuType: 'report', ...fields });
  const id = await design('add', { text: 'Printed', overwrite: 'true', datas: { controls: [] } });
  const whole = { type: 'report', name: 'Printed', header: [], footer: [], ...report };
  return show(await design('save', { id, template: '', preview: 'true', datas: { controls: [whole], script: '' } }));
}

const total = async (where = ''): Promise<string> => {
  // The database writes the sum as the paper does, with commas and two decimals: 1234.5 becomes
  // 1,234.50. So it can be looked for as text.
  const [row] = await tell<{ SUM: string }[]>(page, 'query', { sql: `SELECT PRINTF('%,.2f', SUM(TOTAL)) AS SUM FROM ORDERS ${where}` });
  return row.SUM;
};
/**
 * Splitting leaves one piece more than there are occurrences, so a text found twice gives three
 * pieces and counts 2. There is one number for each sheet, in their order.
 */
const count = (sheets: readonly Sheet[], text: string): number[] => sheets.map((sheet) => sheet.text.split(text).length - 1);

const FIELDS = 'ORDER_NO CUSTOMER_ID EMPLOYEE_ID ORDER_DATE REQUIRED_DATE STATUS URGENT PAYMENT TOTAL ATTACHMENT SIGNATURE REMARK'.split(
  ' ',
);

test.each([
  ['portrait', true],
  ['landscape', false],
])('twelve columns fit on paper that lies as it is set: %s', async (layout, isUpright) => {
  const orders = table(
    'Master',
    'sOrders.ORDERS',
    FIELDS.map((field) => `=#${field}`),
    { footer: [label('=Sum("TOTAL")', 8)], showFooter: true },
  );
  const numbers = { type: 'label', value: '="Page "+$page+" of "+$pageCount', left: 470, top: 0, width: 100 };
  const sheets = await print({ layout, header: [numbers], body: [orders] });
  const last = sheets.length;
  // With three sheets or more there is one between the first and the last, where headings and page
  // numbers must appear too.
  expect(last).toBeGreaterThan(2);
  for (const [i, sheet] of sheets.entries()) {
    expect(sheet.isUpright).toBe(isUpright);
    expect(sheet.text).toContain(`Page ${i + 1} of ${last}`);
    // Only the part before the underscore is looked for, so ORDER_NO and ORDER_DATE both ask for
    // ORDER.
    for (const field of FIELDS) expect(sheet.text).toContain(field.split('_')[0]);
  }
  // For three sheets this expects 0, 0, 1: the total stands on the last one and nowhere else.
  expect(count(sheets, await total())).toEqual(sheets.map((_, i) => (i + 1 === last ? 1 : 0)));
  const whole = sheets.map(({ text }) => text).join(' ');
  // All 160 orders must be somewhere, so a row that got lost between two sheets is noticed.
  for (let no = 24001; no <= 24160; no++) expect(whole).toContain(`${no}`);
});

test('an order with more lines than its sheet has room for begins there all the same', async () => {
  await tell(page, 'query', { sql: 'DELETE FROM ORDERS WHERE ORDER_NO > 24002' });
  await tell(page, 'query', { sql: 'UPDATE ORDER_LINES SET LINE_NO = ORDER_NO * 10 + LINE_NO, ORDER_NO = 24002' });
  const lines = table('Detail', 'sOrders.ORDER_LINES', ['="Line "+#LINE_NO'], {
    parentObject: 'Master',
    showFooter: true,
    footer: [label('="Lines: "+Count("LINE_NO")')],
  });
  const sheets = await print({ body: [table('Master', 'sOrders.ORDERS', ['="Order "+#ORDER_NO']), lines] });
  // The first line follows its order on the first sheet, even though the lines go on over later
  // ones.
  expect(sheets[0].text).toMatch(/Order 24001 Order 24002 .*Line \d+/);
  expect(count(sheets, 'Lines: ')).toEqual(sheets.map((_, i) => (i + 1 === sheets.length ? 1 : 0)));
});

test('the order book of the sample has all its columns, and its sum once', async () => {
  const tables = [{ id: 'Master', remoteName: 'sOrders.ORDERS' }];
  const file = await post('/main', { mode: 'exportFile', type: 'report', id: 'orderBook', param: { tables, parameters: {} } });
  const sheets = await show(file);
  expect(sheets[0].text).toMatch(/Order no .* Total Attachment Signature Remark Customer name/);
  // This report writes its sum without commas, so they are taken out of the expected text. Only
  // the last sheet is looked at.
  expect(count(sheets, (await total()).replace(/,/g, '')).at(-1)).toBe(1);
});
