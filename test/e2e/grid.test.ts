// The table of orders as a user works on it, at a desk and on a phone: every change is in the database once.
import { readFileSync } from 'node:fs';
import { strFromU8, unzipSync } from 'fflate';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.close());

async function open(viewport: { width: number; height: number }) {
  const page = await app.newPage({ user: 'demo', viewport });
  page.setDefaultTimeout(20000);
  const query = (sql: string): Promise<Record<string, unknown>[]> => tell(page, 'query', { sql });
  await page.goto('/PVQ/PVQGridOrders.html');
  const rows = page.locator('#dgOrders > tbody > tr');
  // Takes the last child of the cell, leaving out whatever stands before the number in it.
  const numbers = (): Promise<string[]> =>
    rows.locator('[data-field=ORDER_NO]').evaluateAll((all) => all.map((one) => one.lastChild?.textContent ?? ''));
  await rows.first().waitFor();
  // Waits until the first row holds the text, which tells that the list asked for has arrived.
  const first = async (text: string): Promise<void> => rows.first().filter({ hasText: text }).waitFor();
  // Returns at once when no mask is up.
  const idle = (): Promise<void> => page.locator('.datagrid-mask').waitFor({ state: 'detached' });
  return { page, query, rows, numbers, first, idle };
}

const DESK = { width: 1440, height: 900 };
const PHONE = { width: 390, height: 844 };

test('a user pages, sorts and filters by the query row and the query dialog', async () => {
  const { page, query, numbers, first } = await open(DESK);
  await page.locator('.pagination [value=last] a').click();
  await first('24151');
  // Pages hold ten orders and the first begins with 24001, so page 15 begins with 24001 + 140 =
  // 24141 and the last, page 16, with 24151.
  await page.locator('.pagination').getByText('15', { exact: true }).click();
  await first('24141');
  await page.getByRole('button', { name: 'Sort: Total' }).click();
  // The first press sorts upwards, the second downwards; the queries below therefore order by
  // TOTAL desc.
  await page.getByRole('button', { name: 'Sort: Total' }).click();
  await page.locator('.pagination [value=first] a').click();
  const [{ dearest }] = await query('select ORDER_NO dearest from ORDERS order by TOTAL desc limit 1');
  await first(`${dearest}`);
  await page.getByTitle('Auto query').click();
  await page.getByPlaceholder('Status').fill('shi');
  await page.keyboard.press('Enter');
  // Part of a word is enough to filter. When no paid order is left in the table the answer has
  // arrived, and the numbers can be read.
  await page.locator('#dgOrders > tbody').getByText('paid').first().waitFor({ state: 'detached' });
  const shipped = await query("select ORDER_NO from ORDERS where STATUS = 'shipped' order by TOTAL desc limit 10");
  expect(await numbers()).toEqual(shipped.map(({ ORDER_NO }) => `${ORDER_NO}`));

  await page.locator('.datagrid-toolitem').getByRole('button', { name: 'Query' }).click();
  const dialog = page.getByRole('dialog', { name: 'Find orders' });
  const wanted = "ORDER_DATE >= '2026-03-01' and STATUS = 'paid'";
  // The customer is taken from an order that meets the other two conditions, so the dialog is sure
  // to find at least one.
  const [{ customer }] = await query(`select CUSTOMER_ID customer from ORDERS where ${wanted} limit 1`);
  await dialog.getByLabel('Customer').fill(`${customer}`);
  await dialog.getByLabel('Ordered from').fill('2026/03/01');
  await dialog.getByLabel('Status').selectOption('Paid');
  await dialog.locator('.form-query').click();
  await dialog.waitFor({ state: 'hidden' });
  // The sorting by total must outlast the dialog, but not the status typed in the query row: no
  // paid order would match 'shi'.
  const found = await query(`select ORDER_NO from ORDERS where CUSTOMER_ID = '${customer}' and ${wanted} order by TOTAL desc`);
  await page.waitForFunction((count) => document.querySelectorAll('#dgOrders > tbody > tr').length === count, found.length);
  expect(await numbers()).toEqual(found.map(({ ORDER_NO }) => `${ORDER_NO}`));
  await page.context().close();
});

test.each([
  ['desk', DESK],
  ['phone', PHONE],
])('a user edits, adds, copies, moves and deletes orders in place, and each is stored once: %s', async (_, viewport) => {
  const { page, query, rows, idle } = await open(viewport);
  // Taken before any change: rows above top are the new ones, and count is what the final number
  // is measured against.
  const [{ count, top }] = await query('select count(*) count, max(ORDER_NO) top from ORDERS');
  const command = async (row: number, name: string): Promise<void> => {
    // Compares the object itself, so the cases must pass DESK and not a copy with the same
    // numbers.
    if (viewport === DESK) await rows.nth(row).getByRole('button', { name }).click();
    else {
      await rows.nth(row).locator('[command=showCommand]').click();
      await page.locator('.command-menu').getByText(name).click();
    }
  };
  const cell = (field: string) => page.locator(`.in-edit [data-field=${field}]`);
  const press = (name: string): Promise<void> => page.locator('.datagrid-toolitem').getByRole('button', { name }).click();

  await command(1, 'Edit');
  await cell('CUSTOMER_ID').locator('input').fill('OAKHI');
  await cell('ORDER_DATE').locator('input').first().fill('2026/02/03');
  await cell('STATUS').locator('select').selectOption('Shipped');
  await cell('URGENT').locator('.switch-box').check();
  await cell('TOTAL').locator('input').fill('12.5');
  // Enter in a field saves the row, without a press on Save.
  await cell('TOTAL').locator('input').press('Enter');
  await idle();
  const fields = 'CUSTOMER_ID, substr(ORDER_DATE, 1, 10) day, STATUS, URGENT, TOTAL from ORDERS';
  // What is stored differs from what is entered: the date with dashes, the status as its value
  // instead of its caption, and the switch as Y.
  const changed = { CUSTOMER_ID: 'OAKHI', day: '2026-02-03', STATUS: 'shipped', URGENT: 'Y', TOTAL: 12.5 };
  expect(await query(`select ${fields} where ORDER_NO = 24002`)).toEqual([changed]);
  await rows.nth(1).getByText('Oak Hill Furniture Co.').waitFor();

  await press('Copy');
  // Only the total is typed. The customer OAKHI has to come from the row copied, while the status
  // is expected to be 'new'.
  await cell('TOTAL').locator('input').fill('20');
  await press('Save');
  await idle();
  await press('Add');
  await press('Save');
  // Without a customer the row is refused but stays in edit, so the same row is completed through
  // the look-up and saved afterwards.
  await page.getByText('Customer - This field is required.').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  await cell('CUSTOMER_ID').getByRole('button').click();
  const lookup = page.getByRole('dialog', { name: 'Customers' });
  await lookup.getByRole('searchbox').fill('Bauer');
  await lookup.getByRole('searchbox').press('Enter');
  await lookup.locator('tbody tr').filter({ hasText: 'Bauer Werkzeuge' }).click();
  await lookup.waitFor({ state: 'hidden' });
  await press('Save');
  await idle();

  await press('For customers');
  const move = page.getByRole('dialog', { name: 'New orders for customers' });
  for (const name of ['ALDER', 'ANKER', 'BIANC']) await move.locator('tbody tr').filter({ hasText: name }).getByRole('checkbox').check();
  await move.getByRole('button', { name: 'OK' }).click();
  await move.waitFor({ state: 'detached' });
  await idle();
  // Ten rows of the page, then the copy at index 10 and the order for Bauer at 11, then three for
  // customers: 15 rows. Deleting index 11 removes Bauer's order and leaves the 14 awaited below.
  await command(11, 'Delete');
  await page.getByRole('button', { name: 'OK' }).click();
  await page.waitForFunction(() => document.querySelectorAll('#dgOrders > tbody > tr').length === 14);
  await idle();

  const added = await query(`select CUSTOMER_ID, STATUS, TOTAL from ORDERS where ORDER_NO > ${top} order by ORDER_NO`);
  expect(added).toEqual([
    { CUSTOMER_ID: 'OAKHI', STATUS: 'new', TOTAL: 20 },
    ...['ALDER', 'ANKER', 'BIANC'].map((CUSTOMER_ID) => ({ CUSTOMER_ID, STATUS: 'new', TOTAL: null })),
  ]);
  // Five orders were added and one of them deleted, hence four more; an order stored twice would
  // show here.
  expect(await query('select count(*) count from ORDERS')).toEqual([{ count: Number(count) + 4 }]);
  await page.context().close();
});

test('the exported workbook opens and holds the orders that were found', async () => {
  const { page, first } = await open(DESK);
  await page.getByTitle('Auto query').click();
  await page.getByPlaceholder('Order', { exact: true }).fill('2415');
  await page.keyboard.press('Enter');
  // The export may start only when the list is filtered, or the workbook could hold other orders.
  await first('24150');
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Export' }).click();
  const file = readFileSync(await (await download).path());
  const parts = unzipSync(file);
  // Without such a sheet the empty array leads to no match, and the count below fails plainly
  // instead of the decoding.
  const sheet = Object.entries(parts).find(([name]) => /sheet1\.xml$/.test(name))?.[1] ?? new Uint8Array();
  // A workbook may keep its texts in a shared part and refer to them from the sheet, so both are
  // searched together.
  const text = Object.entries(parts)
    .filter(([name]) => /sharedStrings|sheet1/.test(name))
    .map(([, part]) => strFromU8(part))
    .join('');
  // The ten orders 24150 to 24159 and one row of headings.
  expect(strFromU8(sheet).match(/<row/g)?.length).toBe(11);
  for (const one of ['Customer', '24150', '24159']) expect(text).toContain(one);
  await page.context().close();
});

test('in a long list the row in edit shows its fields whole, also in narrow columns', async () => {
  const page = await app.newPage({ user: 'demo', viewport: { width: 1280, height: 900 } });
  await page.goto('/PVQ/PVQGridMovements.html');
  const row = page.locator('#dgMovements.long-table > tbody > tr').nth(10);
  // Placed in the middle of the window, so that the press on its command need not scroll and the
  // position measured next can be compared with the later one.
  await row.evaluate((one) => one.scrollIntoView({ block: 'center' }));
  const place = await row.boundingBox();
  await row.locator('[command=edit_row]').click();
  const cells = page.locator('#dgMovements .in-edit > .is-edited');
  await cells.first().waitFor();
  // Counts the cells whose content is wider than their box; the wait before it is needed because
  // evaluateAll takes whatever is there at that moment.
  expect(await cells.evaluateAll((all) => all.filter((one) => one.scrollWidth > one.clientWidth).length)).toBe(0);
  const date = page.locator('#dgMovements .in-edit [data-field=MOVE_DATE] input');
  expect(await date.evaluate((field) => field.scrollWidth - field.clientWidth)).toBe(0);
  expect(Math.abs(((await row.boundingBox())?.y ?? 0) - (place?.y ?? 0))).toBeLessThan(5); // a second press meets no other row
  await page.context().close();
});

test.each([390, 800])('what must be entered can be, also where a screen of %i pixels has no room for its column', async (width) => {
  const page = await app.newPage({ user: 'demo', viewport: { width, height: 844 } });
  await page.route('**/PVQGridOrders.html', async (route) => {
    const answer = await route.fetch();
    // In the replacement $& stands for the text found, so the column keeps its field and becomes
    // required as well.
    await route.fulfill({ response: answer, body: (await answer.text()).replace("field:'REMARK',", '$&required:true,') });
  });
  await page.goto('/PVQ/PVQGridOrders.html');
  const remark = page.locator('#dgOrders > tbody > tr:nth-child(3) > [data-field=REMARK]');
  await remark.waitFor({ state: 'attached' });
  expect(await remark.isVisible()).toBe(false);
  // The row index counts from 0 and nth-child from 1: 2 is the third row, order 24003.
  await page.evaluate("$('#dgOrders').datagrid('edit_row', 2)");
  await page.keyboard.press('Enter');
  await page.getByText('Remark - This field is required.').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  // The column without room has to appear for this row and take the focus, or its value could not
  // be entered; after saving it is hidden again.
  await remark.locator('input:focus').waitFor();
  await page.keyboard.type('seen');
  await page.keyboard.press('Enter');
  await remark.waitFor({ state: 'hidden' });
  await expect.poll(() => tell(page, 'query', { sql: 'select REMARK from ORDERS where ORDER_NO = 24003' })).toEqual([{ REMARK: 'seen' }]);
  await page.context().close();
});
