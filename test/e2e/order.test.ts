// An order on its page, as a user works on it: by labels and buttons, at a desk and on a phone.
import type { Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.close());

/**
 * One logged request, with its form fields as pairs of name and value.
 */
interface Sent {
  fields: [string, string][];
}

/**
 * The exact match keeps out dialogs whose name merely contains this word.
 */
const dialogOf = (page: Page): Locator => page.getByRole('dialog', { name: 'Order', exact: true });
const line = (page: Page): Locator => dialogOf(page).locator('#dgDetail tbody tr.in-edit');
/**
 * Needs a line that is being edited. An editor may consist of several inputs, of which the first
 * is taken.
 */
const cell = (page: Page, field: string): Locator => line(page).locator(`[data-field=${field}] input`).first();

/**
 * Above 767 pixels the row has a button for each command; at or below that they sit in a menu
 * behind one button. So 1440 takes the first way and 390 the second. An unknown width counts as 0
 * and takes the menu.
 */
async function command(page: Page, rows: string, name: 'View' | 'Edit'): Promise<void> {
  const row = page.locator(`${rows} tbody tr`).first();
  if ((page.viewportSize()?.width ?? 0) > 767) await row.getByTitle(name).click();
  else {
    await row.locator('[command=showCommand]').click();
    await page.locator('.command-menu').getByText(name).click();
  }
}

/** Picks a row in the dialog of the lookup field whose block this is. */
async function lookUp(page: Page, block: Locator, caption: string, row: string): Promise<void> {
  await block.getByRole('button').click();
  const list = page.getByRole('dialog', { name: caption });
  await list.getByRole('searchbox').fill(row);
  await list.getByRole('searchbox').press('Enter');
  await list.getByRole('cell', { name: row }).click();
  // The backdrop fades after the dialog is gone and would catch the next click. One backdrop
  // stays, that of the order dialog beneath, so this helper needs exactly one dialog open when it
  // is called.
  await list.waitFor({ state: 'detached' });
  await expect.poll(() => page.locator('.modal-backdrop').count()).toBe(1); // its shade has gone too
}

/**
 * Finds the block around a field by the name of the control inside, so buttons, images and
 * canvases beside that control can be reached.
 */
const blockOf = (page: Page, field: string): Locator => dialogOf(page).locator('.form-editor', { has: page.locator(`[name=${field}]`) });

async function sign(page: Page): Promise<void> {
  const pad = blockOf(page, 'SIGNATURE').locator('canvas');
  // The mouse works in coordinates of the viewport, so the pad has to be scrolled into it before
  // its box is measured.
  await pad.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await pad.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  // Fractions of the box keep the stroke inside the pad at either screen size.
  await page.mouse.move(x + width * 0.2, y + height * 0.3);
  await page.mouse.down();
  await page.mouse.move(x + width * 0.6, y + height * 0.7, { steps: 5 });
  await page.mouse.up();
}

async function attach(page: Page): Promise<void> {
  // The wait starts before the click, as an event fired in between would be missed. The file name
  // holds spaces and an ampersand to show that it survives encoding.
  const chooser = page.waitForEvent('filechooser');
  await blockOf(page, 'ATTACHMENT').getByRole('button').click();
  await (await chooser).setFiles({ name: 'crate & lid.png', mimeType: 'image/png', buffer: Buffer.from('picture') });
}

// The sizes lie on either side of the width at which the command helper changes its way, so both
// ways of reaching a command are used.
test.each([
  ['desk', { width: 1440, height: 900 }],
  ['phone', { width: 390, height: 844 }],
])(
  'an order and its lines are changed and added, and everything is stored once: %s',
  async (_, viewport) => {
    const page = await app.newPage({ user: 'demo', viewport });
    page.setDefaultTimeout(20000);
    const failures: string[] = [];
    page.on('response', (response) => response.ok() || failures.push(response.url()));
    page.on('pageerror', ({ message }) => failures.push(message));
    const query = (sql: string): Promise<Record<string, unknown>[]> => tell(page, 'query', { sql });
    // Counts the logged requests that have a field mode with the value update, which is how a save
    // is told from a read.
    const saves = async (): Promise<number> =>
      (await tell<Sent[]>(page, 'log')).filter(({ fields }) => fields.some(([name, value]) => name === 'mode' && value === 'update'))
        .length;
    const dialog = dialogOf(page);
    // Presses OK twice in quick succession on purpose; the counts of saves below show that the
    // second press stores nothing more.
    const confirm = async (): Promise<void> => {
      await dialog.getByRole('button', { name: 'OK' }).dblclick();
      await dialog.waitFor({ state: 'hidden' });
    };
    await page.goto('/PVQ/PVQOrders.html');
    // The highest number belongs to the order in the grid's first row, which the commands below
    // act on.
    const [{ top }] = await query('select max(ORDER_NO) top from ORDERS');
    const linesOf = (order: unknown): ReturnType<typeof query> =>
      query(`select PRODUCT_ID, QUANTITY, PRICE, AMOUNT from ORDER_LINES where ORDER_NO = ${order} order by LINE_NO`);
    // The first line is about to be changed, so just the others are kept for comparison.
    const [, ...otherLines] = await linesOf(top);

    await command(page, '#dgMaster', 'View');
    // Viewing shows the same dialog with its fields locked.
    expect(await dialog.getByLabel('Remark').isDisabled()).toBe(true);
    expect(await blockOf(page, 'ATTACHMENT').locator('img:visible').count()).toBe(0); // there is no file yet
    await dialog.getByRole('button', { name: 'OK' }).click();
    await dialog.waitFor({ state: 'hidden' });

    await command(page, '#dgMaster', 'Edit');
    await lookUp(page, blockOf(page, 'CUSTOMER_ID'), 'Customers', 'Brandt');
    await dialog.getByLabel('Date', { exact: true }).fill('2026-07-01');
    await dialog.getByLabel('Needed by').fill('2026-07-15');
    await dialog.getByLabel('Sold by').selectOption('Strand');
    await dialog.getByLabel('Payment').selectOption('card');
    await dialog.getByText('Confirmed').click();
    await dialog.getByRole('switch', { name: 'Urgent' }).check();
    await attach(page);
    await dialog.getByLabel('Remark').fill('Ring "twice" & <wait>');
    // A click on a line puts it into editing, which the cell helper relies on.
    await dialog.locator('#dgDetail tbody tr').first().click();
    await cell(page, 'QUANTITY').fill('7');
    await dialog.getByRole('button', { name: 'Add' }).click();
    // The product's button lies in the line being edited, so the lookup is given that cell instead
    // of a block of the form.
    await lookUp(page, line(page).locator('[data-field=PRODUCT_ID]'), 'Products', 'Paper tape 50 mm');
    await cell(page, 'QUANTITY').fill('3');
    await sign(page);
    await confirm();
    expect(await saves()).toBe(1);
    // Signature and attachment are checked apart further down, because their values are not known
    // beforehand; the other columns are compared exactly.
    const [{ SIGNATURE, ATTACHMENT, ...order }] = await query(`select * from ORDERS where ORDER_NO = ${top}`);
    // The two dates are stored in different forms, one as a date with time and one as eight
    // digits. TOTAL is the sum of the lines: 7 × 328 = 2296 and 3 × 13.9 = 41.7 make 2337.7.
    expect(order).toEqual({
      ORDER_NO: top,
      CUSTOMER_ID: 'BRAND',
      EMPLOYEE_ID: 1,
      ORDER_DATE: '2026-07-01T00:00:00',
      REQUIRED_DATE: '20260715',
      STATUS: 'confirmed',
      URGENT: 'Y',
      PAYMENT: 'card',
      TOTAL: 2337.7,
      REMARK: 'Ring "twice" & <wait>',
    });
    // The changed line keeps its place, the untouched ones follow, and the added one comes last by
    // LINE_NO.
    expect(await linesOf(top)).toEqual([
      { PRODUCT_ID: 14, QUANTITY: 7, PRICE: 328, AMOUNT: 2296 },
      ...otherLines,
      { PRODUCT_ID: 26, QUANTITY: 3, PRICE: 13.9, AMOUNT: 41.7 },
    ]);

    // Opened again to show that the file and the signature come back from the server, not just
    // from the form that sent them.
    await command(page, '#dgMaster', 'View');
    await blockOf(page, 'ATTACHMENT')
      .getByRole('img', { name: `${ATTACHMENT}` })
      .waitFor();
    const signed = Buffer.from(decodeURIComponent(`${SIGNATURE}`), 'base64').toString();
    expect(signed).toContain('<path');
    // The image takes the base64 text after URI decoding, so the comparison decodes the stored
    // value too.
    expect(await blockOf(page, 'SIGNATURE').locator('img').getAttribute('src')).toContain(decodeURIComponent(`${SIGNATURE}`));
    await dialog.getByRole('button', { name: 'OK' }).click();
    await dialog.waitFor({ state: 'hidden' });

    await page.getByRole('button', { name: 'Add' }).first().click();
    // An empty order is refused in the page. The total of two saves below confirms that this
    // attempt sent no update.
    await dialog.getByRole('button', { name: 'OK' }).click();
    await dialog.getByText('Customer - This field is required.').waitFor();
    // Types the key directly, where the first part of the test went through the lookup dialog.
    await dialog.getByLabel('Customer', { exact: true }).fill('OAKHI');
    for (const product of ['3', '4']) {
      await dialog.getByRole('button', { name: 'Add' }).click();
      await cell(page, 'PRODUCT_ID').fill(product);
      await cell(page, 'QUANTITY').fill('2');
      // The amount turns from 0 once the product's price is there. Going on earlier could store a
      // line without it.
      await expect.poll(() => cell(page, 'AMOUNT').inputValue()).not.toBe('0');
    }
    await confirm();
    expect(await saves()).toBe(2);
    const added = await query(`select ORDER_NO, CUSTOMER_ID, STATUS from ORDERS where ORDER_NO > ${top}`);
    // Exactly one new order may exist after the double press, numbered one above the former
    // highest.
    expect(added).toEqual([{ ORDER_NO: Number(top) + 1, CUSTOMER_ID: 'OAKHI', STATUS: 'new' }]);
    // The expected lines are worked out by the database from Products, with quantity 2 and twice
    // the unit price.
    expect(await linesOf(added[0].ORDER_NO)).toEqual(
      await query('select ProductID PRODUCT_ID, 2 QUANTITY, UnitPrice PRICE, UnitPrice * 2 AMOUNT from Products where ProductID in (3, 4)'),
    );
    await page.context().close();
  },
  60000,
);

// Uses two browser contexts, because two users in one context would share a session.
test('a second user is told that the order is being edited, and may edit it when the first has left', async () => {
  const first = await app.newPage({ user: 'demo' });
  const others = await app.browser.newContext({ baseURL: app.url });
  // Copies the one cookie that makes both contexts work on the same data; the session cookie stays
  // behind, so the second user needs a log-on of her own.
  await others.addCookies((await first.context().cookies()).filter(({ name }) => name === 'world'));
  const data = { userID: 'anna', password: 'anna', database: 'DW_CRUD', solution: 'SOLUTION1' };
  // Requests of a context share its cookies, so this log-on without a page also holds for the page
  // opened next.
  await others.request.post('/handler/PVQHandler.ashx', {
    form: { data: JSON.stringify(data), mode: 'logon', locale: 'en', user: 'anna', password: 'anna', designer: '' },
  });
  const second = await others.newPage();
  const edit = async (page: Page): Promise<void> => {
    await page.goto('/PVQ/PVQOrders.html');
    await page.locator('#dgMaster [command=edit_row]').first().click();
  };
  await edit(first);
  // The first dialog has to be open before the second user tries, or it would not be settled who
  // holds the record.
  await dialogOf(first).waitFor();
  await edit(second);
  await second.getByText('Data is editing by other').waitFor();
  expect(await dialogOf(second).isVisible()).toBe(false);
  // Cancel gives the lock back by a request. The wait is set up before the click and finished
  // before the second try, which could otherwise still meet the lock.
  const released = first.waitForResponse((response) => !!response.request().postData()?.includes('removerecordlock'));
  await dialogOf(first).getByRole('button', { name: 'Cancel' }).click();
  await released;
  await edit(second);
  await dialogOf(second).waitFor();
  await others.close();
  await first.context().close();
});
