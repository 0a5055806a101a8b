// The lines of an order: their amounts and the sums are right on screen and on the server, however an edit ends.
import type { Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, answered, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.close());

/**
 * Without exact, a name is matched as a part and regardless of case, so a dialog called 'Orders'
 * would fit as well.
 */
const dialogOf = (page: Page): Locator => page.getByRole('dialog', { name: 'Order', exact: true });
/**
 * Looks inside the dialog only, because the check of the sums reads a #dgDetail from the page
 * itself.
 */
const linesOf = (page: Page): Locator => dialogOf(page).locator('#dgDetail');
const ORDER = 24158; // it has four lines

/**
 * Works only on a line that is already in edit. Selecting all first makes the text replace the old
 * value, and real key strokes let the page react as it does to a user.
 */
async function type(page: Page, field: string, text: string): Promise<void> {
  const input = linesOf(page).locator(`.in-edit [data-field=${field}] input`);
  await input.click();
  await input.press('Control+A');
  await page.keyboard.type(text);
}

/** The number that a cell shows after its title. */
const numberIn = (cell: Locator): Promise<number> => cell.evaluate(({ lastChild }) => Number(lastChild?.textContent?.replace(',', '')));

/** What is typed into a line one after the other, how late the lookups answer, and what the line then holds. */
const LINES: [entries: Record<string, string>, delay: number, line: object][] = [
  [{ QUANTITY: '3', DISCOUNT: '10', PRICE: '5.5' }, 0, { QUANTITY: 3, PRICE: 5.5, AMOUNT: 14.85 }],
  [{ QUANTITY: '2', PRODUCT_ID: '3' }, 0, { QUANTITY: 2, PRICE: 52.9, AMOUNT: 105.8 }],
  [{ QUANTITY: '3', PRODUCT_ID: '3' }, 500, { QUANTITY: 3, PRICE: 52.9, AMOUNT: 158.7 }],
  [{ PRODUCT_ID: '3', QUANTITY: '2', PRICE: '5.5' }, 500, { QUANTITY: 2, PRICE: 5.5, AMOUNT: 11 }],
];

// The last way does nothing by itself: the line is still in edit when the test presses OK, as it
// does after every way.
test.each<[string, (page: Page) => unknown]>([
  ['the enter key', (page) => page.keyboard.press('Enter')],
  ['the tab key', (page) => page.keyboard.press('Tab')],
  ['a press on another line', (page) => linesOf(page).locator('tbody tr').nth(1).locator('td').last().click()],
  ['OK', () => undefined],
])('the amounts of lines and orders are right when an edit ends by %s', async (_, end) => {
  const page = await app.newPage({ user: 'demo' });
  page.setDefaultTimeout(20000);
  await page.goto('/PVQ/PVQOrders.html');
  const query = (sql: string): Promise<Record<string, number>[]> => tell(page, 'query', { sql });
  for (const [entries, delay, line] of LINES) {
    // The cases share one stored line, so each starts from the same product, price, discount and
    // amount. The quantity is not reset, which is why every case types one.
    await query(`update ORDER_LINES set PRODUCT_ID = 4, PRICE = 7, DISCOUNT = 0, AMOUNT = 7 where ORDER_NO = ${ORDER} and LINE_NO = 1`);
    const order = page.locator('#dgMaster tr', { hasText: `${ORDER}` });
    await order.locator('[command=edit_row]').click();
    await linesOf(page).locator('tbody tr').first().click();
    // Set after the line has been opened and before anything is typed, so that the late answers
    // fall to the lookups that the typing causes.
    if (delay) await tell(page, 'next', { match: 'TableName=Products', delay, times: 3 });
    // Entries are typed in the order in which LINES writes them, and the order matters. Product 3
    // brings the price 52.9, so 2 pieces make 105.8; a price of 5.5 typed after the product must
    // survive the late lookup, and 2 pieces make 11.
    for (const [field, text] of Object.entries(entries)) await type(page, field, text);
    await end(page);
    await dialogOf(page).getByRole('button', { name: 'OK' }).click();
    await dialogOf(page).waitFor({ state: 'hidden' });
    const [first, ...others] = await query(`select * from ORDER_LINES where ORDER_NO = ${ORDER} order by LINE_NO`);
    // The first case takes the discount off as a percentage: 3 × 5.5 = 16.5, less 10 % = 14.85.
    // The 3 are the lines that were not edited.
    expect([first, others.length]).toEqual([expect.objectContaining(line), 3]);
    const sum = others.reduce((all, { AMOUNT }) => all + AMOUNT, first.AMOUNT);
    const [{ TOTAL }] = await query(`select TOTAL from ORDERS where ORDER_NO = ${ORDER}`);
    const shown = [page.locator('#dgDetail tfoot [data-field=AMOUNT]'), order.locator('[data-field=TOTAL]')];
    // The stored total, the foot of the lines and the row of the order must all agree with the sum
    // of the stored amounts. They are compared to about two decimals, as sums of fractions are
    // seldom exact.
    expect([TOTAL, ...(await Promise.all(shown.map(numberIn)))]).toEqual([sum, sum, sum].map((value) => expect.closeTo(value)));
  }
  await page.context().close();
});

test('Cancel gives back a line that was deleted', async () => {
  const page = await app.newPage({ user: 'demo' });
  await page.goto('/PVQ/PVQOrders.html');
  // Takes the amounts together with the order's total, so a change in either would show up after
  // Cancel.
  const stored = (): Promise<unknown> =>
    tell(page, 'query', { sql: `select LINE_NO, AMOUNT, TOTAL from ORDER_LINES join ORDERS using (ORDER_NO) where ORDER_NO = ${ORDER}` });
  const before = await stored();
  const edit = page.locator('#dgMaster tr', { hasText: `${ORDER}` }).locator('[command=edit_row]');
  await edit.click();
  await linesOf(page).locator('[command=delete_row]').first().click();
  await page.locator('#alertModal').getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => linesOf(page).locator('tbody tr').count()).toBe(3);
  await dialogOf(page).getByRole('button', { name: 'Cancel' }).click();
  await edit.click();
  // Opening the order again shows four lines, so the deletion was dropped with the dialog and not
  // merely left unsaved.
  await expect.poll(() => linesOf(page).locator('tbody tr').count()).toBe(4);
  expect(await stored()).toEqual(before);
  await page.context().close();
});

test('a line whose code could not be looked up keeps its order open: nothing is asked nor saved behind the message', async () => {
  const page = await app.newPage({ user: 'demo' });
  await page.goto('/PVQ/PVQOrders.html');
  await page
    .locator('#dgMaster tr', { hasText: `${ORDER}` })
    .locator('[command=edit_row]')
    .click();
  await linesOf(page).locator('tbody tr').first().click();
  await answered(page);
  await tell(page, 'next', { match: 'TableName=Products', title: 'Busy', times: 2 });
  await type(page, 'PRODUCT_ID', '3');
  // Cleared after the typing, so that the log holds only what the press on the button sets off.
  await tell(page, 'log', { clear: true });
  await dialogOf(page).locator('.form-submit').click();
  await page.locator('#alertModal', { hasText: 'could not be looked up' }).waitFor();
  await answered(page);
  const sent = await tell<{ fields: string[][] }[]>(page, 'log');
  // A field turns into text with a comma, such as 'TableName,Products'. Lookups and updates are
  // counted together: one more lookup or a save on top of the two would make it 3.
  expect(sent.filter(({ fields }) => fields.some((field) => /^(TableName,Products|mode,update)$/.test(`${field}`))).length).toBe(2);
  await page.context().close();
});
