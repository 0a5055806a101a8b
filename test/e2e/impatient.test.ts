// What impatient hands do: press twice, and leave a page in the middle of an edit.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, answered, startApp, tell } from '../support/app.ts';

/**
 * Two tests here expect the next new order to be 24161, so each of them relies on 24160 being the
 * highest stored number when it begins.
 */
let app: App;
beforeAll(async () => {
  app = await startApp();
});
// When startApp fails, app is still undefined; the question mark keeps this hook from adding a
// second error on top of the real one.
afterAll(() => app?.close());

/**
 * Motion stays switched on because several tests act while a form is still fading in or out. With
 * reduced motion there might be no such moment to hit.
 */
async function open(path: string): Promise<Page> {
  const page = await app.newPage({ user: 'demo', reducedMotion: 'no-preference' });
  page.setDefaultTimeout(20000);
  await page.goto(path);
  return page;
}

/** The requests about record locks, in their order. */
async function locks(page: Page): Promise<unknown[]> {
  // Of each logged request only the values of its mode field that contain "lock" in any case are
  // kept, so addLock and removerecordlock both count and all other modes drop out.
  const log = await tell<{ fields: [string, string][] }[]>(page, 'log');
  return log.flatMap(({ fields }) => fields.filter(([name, value]) => name === 'mode' && /lock/i.test(value)).map(([, value]) => value));
}

test('a second press on OK does not add the picked rows again', async () => {
  const page = await open('/PVQ/PVQGridOrders.html');
  await page.getByRole('button', { name: 'For customers' }).click();
  const dialog = page.getByRole('dialog', { name: 'New orders for customers' });
  await dialog.locator('tbody input').first().check();
  await dialog.getByRole('button', { name: 'OK' }).dblclick();
  // Both the dialog and the grid's mask must be gone before the rows are counted, or a second
  // insertion still under way could be missed.
  await dialog.waitFor({ state: 'detached' });
  await page.locator('.datagrid-mask').waitFor({ state: 'detached' });
  await page.locator('#dgOrders > tbody').getByText('24161').waitFor();
  // One picked row makes one order above 24160; a second press that counted would give 2.
  expect(await tell(page, 'query', { sql: 'select count(*) rows from ORDERS where ORDER_NO > 24160' })).toEqual([{ rows: 1 }]);
});

test('a double press on a line opens the line, and not also the look-up whose button comes there', async () => {
  const page = await open('/PVQ/PVQOrders.html');
  const dialog = page.getByRole('dialog', { name: 'Order', exact: true });
  await page.getByRole('button', { name: 'Edit' }).first().click();
  const line = dialog.locator('#dgDetail tbody tr').first();
  // The line is opened for editing just to measure where its look-up button will be. Escape closes
  // it again, so that the double press starts from a closed line.
  await line.locator('[data-field=QUANTITY]').click();
  const button = await line.locator('[data-field=PRODUCT_ID] button').boundingBox();
  await page.keyboard.press('Escape');
  // Raw coordinates are used because the first press hits a closed line and only the second could
  // hit the button. The offset of 15 pixels lies inside the button's top left corner.
  await page.mouse.dblclick((button?.x ?? 0) + 15, (button?.y ?? 0) + 15);
  await answered(page);
  // Playwright clicks only what can receive the pointer, so a look-up dialog lying over the line
  // would make this step time out.
  await line.locator('[data-field=QUANTITY] input').click();
  await dialog.getByRole('button', { name: 'OK' }).click();
  await dialog.waitFor({ state: 'hidden' });
});

test.each([
  ['/PVQ/PVQSingle1Customers.html', 'CustomerID'],
  ['/PVQ/PVQVisits.html', 'PLANNED_AT'], // a date that is half typed when its field is left would be gone
  ['/alternate/products.html', 'ProductName'],
])('%s: whoever types on after "Add" finds all of it in the first field', async (path, field) => {
  const page = await open(path);
  await page.locator('tbody tr').first().waitFor();
  await page.getByRole('button', { name: 'Add' }).first().press('Enter');
  // Nothing waits for the form between Enter and the typing. Eight characters at 80 ms take about
  // 0.6 s, so the first ones come while the form is still opening and the later ones as it
  // settles.
  await page.keyboard.type('20261224', { delay: 80 });
  expect(await page.locator(`#dfMaster [name=${field}]`).inputValue()).toBe('20261224');
});

test.each([
  ['/PVQ/PVQSingle1Customers.html', "$('#dgMaster').datagrid('insert_row')"],
  ['/alternate/products.html', "$('.datagrid-btn').first().click()"],
])('%s: the key at which a page script opens a form is not typed into that', async (path, opening) => {
  const page = await open(path);
  await page.locator('tbody tr').first().waitFor();
  // The form opens during keydown, which is before the browser inserts the character. If the focus
  // moved at once, the 7 would land in the form's first field instead of in #code.
  await page.evaluate(`$('<input id="code">').prependTo('body').on('keydown', () => void ${opening})`);
  await page.locator('#code').press('7');
  const first = page.locator('#dfMaster :focus');
  expect([await first.inputValue(), await page.locator('#code').inputValue()]).toEqual(['', '7']);
});

test('when a page script locks the first field of a form that still comes in, the keyboard goes on in the next one', async () => {
  const page = await open('/PVQ/PVQSingle1Customers.html');
  await page.locator('tbody tr').first().waitFor();
  await page.evaluate(() =>
    $('#dfMaster').on('show.bs.modal', ({ target }) => void setTimeout(() => $(target).find('[name=CustomerID]').prop('disabled', true))),
  );
  await page.getByRole('button', { name: 'Add' }).first().press('Enter');
  // This wait is the assertion: it fails after 20 seconds unless CompanyName gets the focus.
  await page.locator('#dfMaster [name=CompanyName]:focus').waitFor();
});

test('a form is gone once it has faded out, and nobody waits for the time that this takes at most', async () => {
  const page = await open('/PVQ/PVQSingle1Customers.html');
  // Bootstrap's emulateTransitionEnd is the timer that stands in when no transitionend event
  // arrives. With it disabled, the form can only go by the real end of its fade.
  await page.evaluate(() => void Object.assign($.fn, { emulateTransitionEnd: () => undefined }));
  await page.getByRole('button', { name: 'Edit' }).first().click();
  await page.locator('#dfMaster :focus').waitFor();
  await page.locator('#dfMaster').getByRole('button', { name: 'Cancel' }).click();
  await page.locator('#dfMaster').waitFor({ state: 'hidden' });
});

test('a query that is opened with a key held too long waits for what is to be looked for', async () => {
  const page = await open('/alternate/products.html');
  await page.getByRole('button', { name: 'Query' }).focus();
  await page.keyboard.down('Enter');
  // A second down without an up in between is sent as an automatic repeat, as from a key held too
  // long. It must neither run the query nor close the form that the first one opened.
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await page.keyboard.type('saw');
  expect(await page.locator('#dqMaster [name=ProductName]').inputValue()).toBe('saw');
});

test('a record is free for others when its page is left in the middle of an edit', async () => {
  const page = await open('/PVQ/PVQOrders.html');
  await page.getByRole('button', { name: 'Edit' }).first().click();
  await page.getByRole('dialog', { name: 'Order' }).waitFor();
  await page.goto('/timeout.html');
  // The log is polled because the request that frees the record may arrive only after the next
  // page has loaded.
  await expect.poll(() => locks(page)).toEqual(['addLock', 'removerecordlock']);
});

test('a page that the browser shows again as it was starts anew, when its record is free for others', async () => {
  const page = await open('/PVQ/PVQOrders.html');
  const dialog = page.getByRole('dialog', { name: 'Order' });
  // The page does not really leave: both events are sent by hand with persisted set, which is how
  // a browser announces that it keeps a page and shows it again.
  const leaveAndReturn = (): Promise<void> =>
    page.evaluate(() => {
      for (const name of ['pagehide', 'pageshow']) window.dispatchEvent(new PageTransitionEvent(name, { persisted: true }));
    });
  await page.getByRole('button', { name: 'View' }).first().click();
  await dialog.waitFor();
  await leaveAndReturn();
  // Viewing takes no lock, so the dialog must survive the return. The empty list also proves that
  // the two lock requests expected at the end belong to the edit.
  expect([await dialog.isVisible(), await locks(page)]).toEqual([true, []]);
  await dialog.getByRole('button', { name: 'OK' }).click();
  await dialog.waitFor({ state: 'hidden' });

  await page.getByRole('button', { name: 'Edit' }).first().click();
  await dialog.waitFor();
  await leaveAndReturn();
  await dialog.waitFor({ state: 'hidden' });
  expect(await locks(page)).toEqual(['addLock', 'removerecordlock']);
});

test('an order that is saved in a hurry is stored with its file and with what the code of a product brings', async () => {
  const page = await open('/PVQ/PVQOrders.html');
  const dialog = page.getByRole('dialog', { name: 'Order' });
  await page.getByRole('button', { name: 'Edit' }).first().click();
  await dialog.getByRole('button', { name: 'Add' }).click();
  // The wait for the file chooser has to begin before the click that opens it, or the event could
  // be missed.
  const chooser = page.waitForEvent('filechooser');
  await tell(page, 'next', { match: 'file_upload', hold: true });
  await dialog
    .locator('.form-editor', { has: page.locator('[name=ATTACHMENT]') })
    .getByRole('button')
    .click();
  await (await chooser).setFiles({ name: 'crate.png', mimeType: 'image/png', buffer: Buffer.from('picture') });
  const line = dialog.locator('#dgDetail .in-edit');
  await line.locator('[data-field=QUANTITY] input').fill('2');
  // The product requests are held like the upload before them, so OK is pressed while the file and
  // the price are both still outstanding. Saving has to wait for both.
  await tell(page, 'next', { match: 'TableName=Products', hold: true, times: 9 });
  await line.locator('[data-field=PRODUCT_ID] input').fill('3');
  await dialog.getByRole('button', { name: 'OK' }).click();
  await tell(page, 'release');
  await dialog.waitFor({ state: 'hidden' });
  // The comparisons yield 1 when true. With a quantity of 2 the amount must be twice the product's
  // UnitPrice, and the highest LINE_NO picks the line just added.
  const sql = `select ATTACHMENT like '%.png' file, QUANTITY, PRICE = UnitPrice price, AMOUNT = 2 * UnitPrice amount from ORDERS o
    join ORDER_LINES l on l.ORDER_NO = o.ORDER_NO join Products on ProductID = PRODUCT_ID
    where o.ORDER_NO = (select max(ORDER_NO) from ORDERS) order by LINE_NO desc limit 1`;
  expect(await tell(page, 'query', { sql })).toEqual([{ file: 1, QUANTITY: 2, price: 1, amount: 1 }]);
});

test('a new order whose answer got lost is stored once, with its lines, when OK is pressed again', async () => {
  const page = await open('/PVQ/PVQOrders.html');
  const dialog = page.getByRole('dialog', { name: 'Order', exact: true });
  await page.getByRole('button', { name: 'Add' }).first().click();
  await dialog.getByLabel('Customer', { exact: true }).fill('OAKHI');
  await dialog.getByRole('button', { name: 'Add' }).click();
  await dialog.locator('#dgDetail .in-edit [data-field=PRODUCT_ID] input').fill('3');
  // The saving request does its work but its answer is lost, so the page cannot know whether the
  // order exists. The second OK must not make an order 24162.
  await tell(page, 'next', { match: 'mode=update', lose: true });
  await dialog.getByRole('button', { name: 'OK' }).click();
  const message = page.getByRole('dialog', { name: 'your changes may have been saved' });
  await message.getByRole('button', { name: 'OK' }).click();
  await message.waitFor({ state: 'detached' });
  await dialog.getByRole('button', { name: 'OK' }).click();
  await dialog.waitFor({ state: 'hidden' });
  // The join gives one row per line: a doubled order or line would show as a second row, and an
  // order without lines as none.
  const sql =
    'select o.ORDER_NO, CUSTOMER_ID, PRODUCT_ID from ORDERS o join ORDER_LINES l on l.ORDER_NO = o.ORDER_NO where o.ORDER_NO > 24160';
  expect(await tell(page, 'query', { sql })).toEqual([{ ORDER_NO: 24161, CUSTOMER_ID: 'OAKHI', PRODUCT_ID: 3 }]);
  await page.locator('#dgMaster').getByText('24161').waitFor();
});

test('a list is covered until its record opens: a second press would open that again, over what has been typed', async () => {
  const page = await app.newPage({ user: 'demo', viewport: { width: 1280, height: 900 } });
  page.setDefaultTimeout(10000);
  await page.goto('/PVQ/PVQMovements.html');
  await page.locator('.list-item [command=showCommand]').first().click();
  // Holding the lock request keeps the record from opening, which gives the test time to see the
  // cover.
  await tell(page, 'next', { match: 'mode=addLock', hold: true });
  await page.locator('.command-menu').getByText('edit').click();
  const cover = page.locator('#dlMovements > .datagrid-mask');
  await cover.waitFor();
  await tell(page, 'release');
  await page.locator('#dfMovement.in').waitFor();
  // count() does not wait, so the cover must already be gone at the moment the form is shown.
  expect(await cover.count()).toBe(0);
  await page.context().close();
});
