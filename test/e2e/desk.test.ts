// Somebody at a desk corrects an order without touching the mouse, while a colleague wants to do the same.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
// Runs also when startApp has failed; app is undefined then, and the optional call keeps a second
// error from covering the first.
afterAll(() => app?.close());

const ORDER = 24150;
const orderOf = (page: Page) =>
  tell<object[]>(page, 'query', { sql: `SELECT ORDER_DATE, CUSTOMER_ID, TOTAL FROM ORDERS WHERE ORDER_NO = ${ORDER}` });
/**
 * Sorted by line number because the test compares by position: the first line read before has to
 * be the first one read after.
 */
const linesOf = (page: Page) =>
  tell<{ PRODUCT_ID: number; QUANTITY: number; PRICE: number; AMOUNT: number }[]>(page, 'query', {
    sql: `SELECT PRODUCT_ID, QUANTITY, PRICE, AMOUNT FROM ORDER_LINES WHERE ORDER_NO = ${ORDER} ORDER BY LINE_NO`,
  });

/** Presses a key until the keyboard is where that leads to. */
async function go(page: Page, key: string, to: string): Promise<void> {
  // The focus is looked at before a key is pressed, so nothing is pressed when it is there
  // already. A target may be at most 59 presses away, since nobody looks again after the sixtieth.
  for (let pressed = 0; pressed < 60; pressed += 1) {
    await page.locator('dialog.progress').waitFor({ state: 'detached' });
    // The focused element itself must match: '#lines td' is met by a cell that has the focus, not
    // by an input inside one.
    if (await page.evaluate((selector) => !!document.activeElement?.matches(selector), to)) return;
    await page.keyboard.press(key);
  }
  throw new Error(`${key} does not lead to ${to}`);
}

async function enter(page: Page, text: string): Promise<void> {
  // Selects what the field holds, so that the text replaces it instead of being added to it.
  await page.keyboard.press('Control+a');
  await page.keyboard.type(text);
}

const status = (page: Page) => page.evaluate("$('#order').form('status')");

/**
 * Returns right after Enter without waiting for the form, because the outcome differs: the first
 * caller gets to edit, the second is told that the order is in use.
 */
async function findOrder(page: Page): Promise<void> {
  await page.goto('/client/PVQOrders.html');
  await page.locator('#orders tbody tr').first().waitFor();
  await go(page, 'Tab', '.datagrid-filter input[name=ORDER_NO]');
  await page.keyboard.type(`${ORDER}`);
  await page.keyboard.press('Enter');
  // A single row means that the filter has been answered; an ArrowDown before that could land in
  // the unfiltered list.
  await expect.poll(() => page.locator('#orders tbody tr').count()).toBe(1);
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
}

test('an order is found, corrected with two of its lines and saved once by keyboard, and locked for others meanwhile', async () => {
  const page = await app.newPage({ user: 'demo' });
  const before = await linesOf(page);
  await findOrder(page);
  await expect.poll(() => status(page)).toBe('updated');
  await expect.poll(() => page.locator('#lines tbody tr').count()).toBe(before.length);

  const storageState = await page.context().storageState();
  const other = await app.browser.newContext({ baseURL: app.url, reducedMotion: 'reduce', storageState });
  await tell(other, 'user', { user: 'anna' });
  const colleague = await other.newPage();
  await findOrder(colleague);
  await colleague.getByText('Data is editing by other').waitFor();
  // Means something only once the message is there: while the form is still loading it is not
  // 'updated' either.
  expect(await status(colleague)).not.toBe('updated');

  await go(page, 'Tab', '.datepicker .field-text');
  await enter(page, '2026-07-01');
  await go(page, 'Tab', '#lines td');
  await page.keyboard.press('Enter');
  await enter(page, '5'); // a code, whose row brings its price along
  await page.keyboard.press('Tab');
  await enter(page, '3');
  await page.keyboard.press('Enter');
  await go(page, 'ArrowDown', '#lines tr:nth-child(2) td');
  await page.keyboard.press('Enter'); // in the same column as before
  await enter(page, '4');
  // The 4 is still in an open field, with neither Tab nor Enter after it, so saving has to take it
  // in as well.
  await page.keyboard.press('Control+s');
  await expect.poll(() => status(page)).toBe('view');

  const [folding] = await tell<{ UnitPrice: number }[]>(page, 'query', { sql: 'SELECT UnitPrice FROM Products WHERE ProductID = 5' });
  const [, second, ...others] = before;
  // The first line is written anew, the second changes in quantity and amount, and the rest must
  // be as before. Amounts use closeTo because multiplying decimal fractions can miss by a tiny
  // part.
  const lines = [
    { PRODUCT_ID: 5, QUANTITY: 3, PRICE: folding.UnitPrice, AMOUNT: expect.closeTo(3 * folding.UnitPrice) },
    { ...second, QUANTITY: 4, AMOUNT: expect.closeTo(4 * second.PRICE) },
    ...others,
  ];
  const now = await linesOf(page);
  expect(now).toEqual(lines);
  // The total is worked out from the lines as stored, so the order and its lines must agree in the
  // database itself.
  const TOTAL = expect.closeTo(now.reduce((sum, { AMOUNT }) => sum + AMOUNT, 0));
  expect(await orderOf(page)).toEqual([expect.objectContaining({ ORDER_DATE: expect.stringMatching(/^2026-07-01/), TOTAL })]);
});

test('orders are found by the names that their list shows; those of one customer stay his while they are searched', async () => {
  const list = await app.newPage({ user: 'demo', locale: 'en-US' });
  await list.goto('/client/customers.html');
  // The wait for the popup begins before the click; begun afterwards, it could miss a window that
  // is open already.
  const [page] = await Promise.all([list.waitForEvent('popup'), list.locator('.drilldown-link').first().click()]);
  // Repeated names fall together, so a list of one name says that each row shows that customer; a
  // list still empty gives [] and is polled again.
  const names = async (): Promise<string[]> => [...new Set(await page.locator('#orders tbody td:nth-child(3)').allTextContents())];
  await expect.poll(names).toEqual(['Alder & Sons Joinery']);
  const all = await page.locator('#orders tbody tr').count();
  const search = async (field: string, value: string): Promise<void> => {
    await page.locator(`.datagrid-filter [name=${field}]`).fill(value);
    await page.keyboard.press('Enter');
  };
  const [{ STATUS }] = await tell<{ STATUS: string }[]>(page, 'query', { sql: "SELECT STATUS FROM ORDERS WHERE CUSTOMER_ID = 'ALDER'" });
  await search('STATUS', STATUS);
  // Needs orders of ALDER in more than one status, or the count could not fall. Once it has fallen
  // the search is answered, and the names can be read without polling.
  await expect.poll(() => page.locator('#orders tbody tr').count()).toBeLessThan(all);
  expect(await names()).toEqual(['Alder & Sons Joinery']);
  await page.goto('/client/PVQOrders.html');
  await search('CUSTOMER_NAME', 'bauer');
  await expect.poll(names).toEqual(['Bauer Werkzeuge GmbH']);
  await page.locator('#orders tbody td').first().click();
  await page.locator('#ordersTools').getByText('Edit').click();
  await expect.poll(() => status(page)).toBe('updated');
  await page.locator('[textboxname=CUSTOMER_ID] + * .field-text').click(); // it shows the code from then on
  await enter(page, 'OAKHI');
  await page.keyboard.press('Control+s');
  await expect.poll(() => page.locator('#orders tbody tr.selected td:nth-child(3)').textContent()).toBe('Oak Hill Furniture Co.');
});

test('in a window of its own nothing typed gets lost: its user is asked before it closes, and logs on beside it when the session has ended', async () => {
  const list = await app.newPage({ user: 'demo', locale: 'en-US' });
  await list.goto('/client/customers.html');
  await list.evaluate(() => localStorage.setItem('userID', 'Demo')); // as a phone's page notes who is typed so
  const [page] = await Promise.all([list.waitForEvent('popup'), list.locator('.drilldown-link').first().click()]);
  await page.locator('#orders tbody td').first().dblclick();
  await expect.poll(() => status(page)).toBe('updated');
  await page.locator('#order textarea').fill('typed alone');
  const question = page.waitForEvent('dialog');
  // The timer lets evaluate return before the reload begins; otherwise the call would hang on the
  // question that the next line answers. Dismissing it means staying, with the text still in the
  // form.
  await page.evaluate(() => setTimeout(() => window.location.reload()));
  await (await question).dismiss();
  await tell(page, 'expire');
  await page.locator('#orderTools').getByText('Save').click();
  const [beside] = await Promise.all([page.context().waitForEvent('page'), page.getByRole('button', { name: 'Login again' }).click()]);
  await beside.getByRole('button', { name: 'Login again' }).click();
  for (const field of ['#user', '#password']) await beside.locator(field).fill('demo');
  await beside.locator('#ok').click();
  // The new session has to exist before Save is pressed again in the first window, whose form
  // still holds the text.
  await beside.waitForURL(/main/);
  await page.locator('#orderTools').getByText('Save').click();
  const stored = () => tell<object[]>(page, 'query', { sql: "SELECT COUNT(*) N FROM ORDERS WHERE REMARK = 'typed alone'" });
  await expect.poll(stored).toEqual([{ N: 1 }]);
});
