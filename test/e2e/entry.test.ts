// Whoever enters the lines of an order by keyboard looks at the paper, not at the screen: what is stored is what was typed, however long
// look-ups and locks take.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const ORDER = 24150;
const COUNT = 20;
/** So many lines are there before; the others are new. */
const STORED = 12;
const PLACE = `ORDER_NO = ${ORDER} order by LINE_NO`;

interface Line {
  PRODUCT_ID: number;
  QUANTITY: number;
  /** Nothing for that of the product. */
  PRICE?: number;
}
/**
 * Products run from 1 to 9 and repeat. Where i is a multiple of 3, the spread of 0 adds nothing
 * and the line has no price; i = 1 gives product 2, quantity 11, price 70.25. Quarters are exact
 * in binary, so prices can be compared without rounding.
 */
const LINES: Line[] = Array.from({ length: COUNT }, (_, i) => ({
  PRODUCT_ID: 1 + (i % 9),
  QUANTITY: 10 + i,
  ...(i % 3 && { PRICE: 70 + i / 4 }),
}));

/** The page as it is, but that each line is locked for itself. */
async function openOrder(page: Page): Promise<void> {
  // Set before the page is opened, so that its markup is changed on the way. Status and headers
  // stay those of the real answer; the text replaced must occur in the page exactly like this, or
  // the lines would get no locks of their own.
  await page.route('**/client/PVQOrders.html', async (route) => {
    const answer = await route.fetch();
    const body = (await answer.text()).replace("parentObject:'order'", "parentObject:'order',recordLock:true");
    await route.fulfill({ response: answer, body });
  });
  await page.goto('/client/PVQOrders.html');
  await page.locator('.datagrid-filter input[name=ORDER_NO]').fill(`${ORDER}`);
  await page.keyboard.press('Enter');
  await expect.poll(() => page.locator('#orders tbody tr').count()).toBe(1);
  await page.locator('#orders tbody td').first().dblclick();
  await expect.poll(() => page.evaluate("$('#order').form('status')")).toBe('updated');
  // The lines arrive after the form, and typing may start only when the twelve are there.
  await expect.poll(() => page.locator('#lines tbody tr').count()).toBe(STORED);
}

/**
 * Types without looking or waiting, which is the point of these tests. A missing price types
 * nothing and Tab passes the field; the third Tab has to lead to the next line's product, where
 * the following call goes on at once.
 */
async function write(page: Page, { PRODUCT_ID, QUANTITY, PRICE }: Line): Promise<void> {
  for (const entry of [PRODUCT_ID, QUANTITY, PRICE]) {
    await page.keyboard.type(`${entry ?? ''}`);
    await page.keyboard.press('Tab');
  }
}

test.each<[what: string, delay: number, refused?: number]>([
  ['quick answers', 0],
  ['look-ups and locks that take their time', 600],
  ['one of them in use by somebody else', 600, 5],
])('twenty lines are stored as they were typed, without a look at the screen: %s', async (_, delay, refused) => {
  const page = await app.newPage({ user: 'demo' });
  const query = <T = Line>(sql: string): Promise<T[]> => tell(page, 'query', { sql });
  // The runs share one order, so each begins by putting it back to twelve lines of product 20,
  // which is not among those typed: a line left unchanged by mistake shows.
  await query(`delete from ORDER_LINES where ORDER_NO = ${ORDER}`);
  for (let i = 1; i <= STORED; i += 1)
    await query(`insert into ORDER_LINES (ORDER_NO, LINE_NO, PRODUCT_ID, QUANTITY, PRICE) values (${ORDER}, ${i}, 20, 1, 1)`);
  await openOrder(page);
  const remoteName = 'sOrders.ORDER_LINES';
  if (refused !== undefined) await tell(page, 'lock', { user: 'anna', remoteName, row: { ORDER_NO: ORDER, LINE_NO: refused + 1 } });
  // Slows down the answers to locks and product look-ups, so that typing runs far ahead of them;
  // 999 is more than the test needs.
  if (delay) for (const match of ['mode=addLock', 'command=Products']) await tell(page, 'next', { match, delay, times: 999 });

  await page.locator('#lines td').first().press('Enter');
  for (const line of LINES.slice(0, STORED)) await write(page, line);
  // The stored lines are used up here. Insert is pressed once for eight new lines, so a Tab out of
  // the last field must itself begin the next one.
  for (const key of ['Shift+Tab', 'Shift+Tab', 'Enter']) await page.keyboard.press(key); // "Insert"
  for (const line of LINES.slice(STORED)) await write(page, line);
  await page.keyboard.press('Control+s');

  // Saving has to wait for the delayed locks and look-ups, hence far more time than a poll usually
  // gets.
  await expect.poll(() => page.evaluate("$('#order').form('status')"), { timeout: 90000 }).toBe('view');
  const prices = await query<{ ProductID: number; UnitPrice: number }>('select ProductID, UnitPrice from Products');
  const priceOf = (product: number): number | undefined => prices.find(({ ProductID }) => ProductID === product)?.UnitPrice;
  // The line in use keeps its stored values, though others were typed over it; a line without a
  // typed price has that of its product.
  const expected = LINES.map((line, i) =>
    i === refused ? { PRODUCT_ID: 20, QUANTITY: 1, PRICE: 1 } : { ...line, PRICE: line.PRICE ?? priceOf(line.PRODUCT_ID) },
  );
  expect(await query(`select PRODUCT_ID, QUANTITY, PRICE from ORDER_LINES where ${PLACE}`)).toEqual(expected);
  const sum = expected.reduce((all, { QUANTITY }) => all + QUANTITY, 0);
  expect(await page.locator('#lines tfoot').innerText()).toContain(`${sum}`);
  expect(await page.getByText('Data is editing by other (anna)').count()).toBe(refused === undefined ? 0 : 1);
  await page.context().close();
});

test('while twenty orders are entered with their lines it shows at each moment what is stored, also when one is refused, and one in use', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  const press = async (...keys: string[]): Promise<void> => {
    // A capital followed by a small letter is taken for a key, such as Tab or Control+s; the rest
    // is typed, like OAKHI, 5 or paper 7. A text such as Bauer could not be typed this way.
    for (const key of keys) await (/^[A-Z][a-z]/.test(key) ? page.keyboard.press(key) : page.keyboard.type(key));
  };
  /** How many lines are marked, and whether there is something to save. */
  const shown = (): Promise<[lines: number, saves: number]> =>
    page.evaluate(() => [document.querySelectorAll('#lines tr.is-unsaved').length, document.querySelectorAll('.button.is-unsaved').length]);
  const stored = async (remark: string): Promise<number> => {
    // The join counts lines, so an order without any gives 0. The remark is compared whole: paper
    // 1 does not count paper 10.
    const sql = `select count(*) N from ORDERS join ORDER_LINES using (ORDER_NO) where ORDERS.REMARK = '${remark}'`;
    return (await tell<{ N: number }[]>(page, 'query', { sql }))[0].N;
  };
  await page.goto('/client/PVQOrders.html');
  await page.locator('#orders tbody tr').first().waitFor();
  for (let order = 1; order <= COUNT; order += 1) {
    const remark = `paper ${order}`;
    while (!(await page.locator('#ordersTools button:focus', { hasText: 'Insert' }).count())) await press('Tab');
    await press('Enter', 'Tab', 'OAKHI', 'Tab', 'Tab', 'Tab', remark, 'Tab', 'Enter');
    // Two lines: three of product 5, then as many of product 6 as the order's number. The second
    // Tab after the quantity passes the price.
    await press('5', 'Tab', '3', 'Tab', 'Tab', '6', 'Tab', `${order}`, 'Enter');
    await expect.poll(shown).toEqual([2, 1]);
    expect(await stored(remark)).toBe(0);
    if (order === 7) {
      // The save of the seventh order fails once. Nothing may be stored, the marks must stay, and
      // after the message is closed the same entries are saved by the next Control+s.
      await tell(page, 'next', { match: 'mode=updateDataset', status: 500, title: 'The credit is used up' });
      await press('Control+s');
      await page.getByText('The credit is used up').waitFor();
      await press('Enter');
      expect([await shown(), await stored(remark)]).toEqual([[2, 1], 0]);
    }
    await press('Control+s');
    await expect.poll(shown).toEqual([0, 0]);
    expect(await stored(remark)).toBe(2);
  }

  await tell(page, 'lock', { user: 'anna', remoteName: 'sOrders.ORDERS', row: { ORDER_NO: ORDER } });
  await page.locator('.datagrid-filter input[name=ORDER_NO]').focus();
  await press(`${ORDER}`, 'Enter');
  await expect.poll(() => page.locator('#orders tbody tr').count()).toBe(1);
  await press('ArrowDown', 'Enter');
  await page.getByText('Data is editing by other (anna)').waitFor();
  // Enter closes the message; the x typed after it must neither appear in the form nor mark
  // anything as changed.
  await press('Enter', 'x');
  expect([await shown(), await page.locator('#order').getByText('x', { exact: true }).count()]).toEqual([[0, 0], 0]);
  await page.context().close();
});
