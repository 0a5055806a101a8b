// A session that ends while its user works: nobody loses what was typed.
import type { Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Phone } from '../../src/platform/phone/contract.ts';
import { type App, startApp, tell } from '../support/app.ts';

/**
 * Declares a global of the page for the type checker alone; it exists only inside page.evaluate,
 * not in the test process.
 */
declare const phonePort: () => Phone;

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/** The orders' page, standing alone in a folder of the web server; its device knows the user. */
async function openOrders(): Promise<Page> {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  page.setDefaultTimeout(20000);
  // Serves /sub/PVQ/PVQOrders.html with the answer for /PVQ/PVQOrders.html, so the pages run in a
  // folder that the server need not have.
  await page.route('**/sub/**', async (route) =>
    route.fulfill({ response: await route.fetch({ url: route.request().url().replace('/sub/', '/') }) }),
  );
  // The device id has to equal the uuid put into localStorage below; together with the stored
  // password it lets the page log on again without asking.
  await tell(page, 'query', { sql: "insert into DEVICES (USERID, DEVICEID) values ('demo', 'device-1')" });
  // Storage belongs to an origin, so some page of the app must be open before it can be filled.
  // This one also offers phonePort, and the orders' page opened afterwards finds everything in
  // place.
  await page.goto('/sub/timeout.html');
  await page.evaluate(async () => {
    Object.assign(localStorage, { userID: 'demo', database: 'DW_CRUD', solution: 'SOLUTION1', uuid: 'device-1' });
    await phonePort().credentials.set('password', 'demo');
  });
  await page.goto('/sub/PVQ/PVQOrders.html');
  await page.locator('#dgMaster tbody tr').first().waitFor();
  return page;
}

/**
 * Reading also empties the log, so each call returns the modes since the call before. Some tests
 * call it just for that and drop the result. A request without a mode gives undefined.
 */
const modes = async (page: Page): Promise<(string | undefined)[]> => {
  const log = await tell<{ fields: [string, string][] }[]>(page, 'log', { clear: true });
  return log.map(({ fields }) => Object.fromEntries(fields).mode);
};
/**
 * The exact match keeps '2' from finding '12'.
 */
const openPage = (page: Page, number: string) => page.locator('.pagination').getByText(number, { exact: true }).first().click();

/** Opens the first order, which is then locked for others, and types a remark. */
async function edit(page: Page, remark: string): Promise<Locator> {
  // Needs the list to be loaded. The returned dialog is still open and unsaved, so the caller
  // decides when to press OK or Cancel.
  await page.getByRole('button', { name: 'Edit' }).first().click();
  const dialog = page.getByRole('dialog', { name: 'Order', exact: true });
  await dialog.locator(':focus').waitFor(); // a dialog that opens takes the focus to its first field
  await dialog.locator('[name=REMARK]').fill(remark);
  return dialog;
}

test('requests that find the session ended go out again in a new one, after one log-on for all', async () => {
  const page = await openOrders();
  const first = page.locator('#dgMaster tbody tr').first();
  const before = await first.textContent();
  await tell(page, 'expire', { text: 'logoned' });
  await openPage(page, '2');
  // Different text in the first row proves that the second page was loaded although the session
  // had ended.
  await expect.poll(() => first.textContent()).not.toBe(before);

  const dialog = await edit(page, 'after lunch');
  await tell(page, 'expire');
  // Drops what the first half of the test has logged, so that its log-on is not counted below.
  await modes(page);
  // Nothing waits for these two loads, so together with the save that follows, several requests
  // can meet the ended session at about the same time. They must share one log-on.
  await page.evaluate(() => {
    for (const name of ['ALDER', 'DAHLB']) $.loadData('sBasic.Customers', { whereStr: `CustomerID='${name}'` });
  });
  await dialog.getByRole('button', { name: 'OK' }).click();
  await dialog.waitFor({ state: 'hidden' });
  expect((await modes(page)).filter((mode) => mode === 'logon')).toHaveLength(1);
  expect(await tell(page, 'query', { sql: "select count(*) rows from ORDERS where REMARK = 'after lunch'" })).toEqual([{ rows: 1 }]);
});

test("a page's own request that finds the session ended can be repeated", async () => {
  const page = await openOrders();
  await tell(page, 'expire');
  // jQuery's request object is thenable, and evaluate would wait for it and fail along with it;
  // void returns nothing instead.
  await page.evaluate(
    () => void $.ajax($.url_JqDataHandle, { method: 'POST', data: { mode: 'databasetype' }, error: (request) => $.showError(request) }),
  );
  await page.getByRole('dialog', { name: 'You are logged on again' }).waitFor();
  expect(await modes(page)).toContain('logon');
});

test('another window of the same user leaves an open record alone', async () => {
  const page = await openOrders();
  const order = await edit(page, 'with two windows');
  // A page of the same context shares cookies and storage with the first, as a second window of
  // one browser does.
  const other = await page.context().newPage();
  await other.goto('/main.html');
  // The name in the header shows that the second window has finished starting while the order is
  // still open in the first.
  await expect.poll(() => other.textContent('#btn-user')).toBe('Daniel Mok');
  await order.getByRole('button', { name: 'OK' }).click();
  await order.waitFor({ state: 'hidden' });
  expect(await tell(page, 'query', { sql: "select count(*) rows from ORDERS where REMARK = 'with two windows'" })).toEqual([{ rows: 1 }]);
});

test('a record that somebody else has changed since the session ended is not overwritten unasked', async () => {
  const page = await openOrders();
  const order = await edit(page, 'mine');
  await tell(page, 'expire');
  // Without a where clause this changes every order, the open one included, so the distinct
  // remarks shrink to ['theirs'].
  await tell(page, 'query', { sql: "update ORDERS set REMARK = 'theirs'" });
  const stored = async () =>
    (await tell<{ REMARK: string }[]>(page, 'query', { sql: 'select distinct REMARK from ORDERS' })).map(({ REMARK }) => REMARK);
  // The first OK only brings up the message, and closing that must leave the database as it is.
  // The second OK, pressed knowingly, stores the record.
  await order.getByRole('button', { name: 'OK' }).click();
  const message = page.getByRole('dialog', { name: 'This record has been changed' });
  await message.getByRole('button', { name: 'OK' }).click();
  await message.waitFor({ state: 'detached' });
  expect(await stored()).toEqual(['theirs']);
  await order.getByRole('button', { name: 'OK' }).click();
  await order.waitFor({ state: 'hidden' });
  // One order now holds 'mine' and the others keep 'theirs'. Sorting is needed because the query
  // promises no order.
  expect((await stored()).sort()).toEqual(['mine', 'theirs']);
});

/**
 * Waits for the question by itself, since click waits for its button; a test in which the question
 * never comes fails here.
 */
const refuse = (page: Page): Promise<void> =>
  page.getByRole('dialog', { name: 'Your session has ended' }).getByRole('button', { name: 'Not now' }).click();

test('without a new session the time-out page beside the main page comes at once, but never over unsaved entries', async () => {
  const page = await openOrders();
  const dialog = await edit(page, 'half typed');
  // Prepares a failing answer for the log-on that the page tries by itself with the stored
  // password; otherwise the question that refuse answers would not come up.
  await tell(page, 'next', { match: 'mode=logon', text: '{"LogonResult":0}' });
  await tell(page, 'expire');
  await dialog.getByRole('button', { name: 'OK' }).click();
  await refuse(page);
  const message = page.getByRole('dialog', { name: 'What you entered is not saved' });
  await message.getByRole('button', { name: 'OK' }).click();
  await message.waitFor({ state: 'detached' });
  // After both dialogs the order is still open with its text. Only Cancel, which gives the entries
  // up, lets the time-out page come.
  expect(await dialog.locator('[name=REMARK]').inputValue()).toBe('half typed');
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await page.waitForURL('**/sub/timeout.html');
});

/**
 * Leaves the page on /design with a session of demo, so the caller has to go back to its own page
 * afterwards.
 */
async function logOnAsDeveloper(page: Page): Promise<void> {
  await page.goto('/design');
  const logon = page.getByRole('dialog', { name: 'Log on' });
  await logon.getByLabel('User').fill('demo');
  await logon.getByLabel('Password').fill('demo');
  await page.keyboard.press('Enter');
  await logon.waitFor({ state: 'hidden' });
}

test('nobody but the user of the page is logged on without a question, and nothing is stored in the name of another', async () => {
  const page = await openOrders();
  // From here the stored name and password belong to another user than the one the orders' page is
  // opened for, which is what a log-on without a question must not make use of.
  await page.evaluate(async () => {
    Object.assign(localStorage, { userID: 'anna' });
    await phonePort().credentials.set('password', 'anna');
  });
  await tell(page, 'user', { user: 'anna' });
  await logOnAsDeveloper(page);

  await page.goto('/sub/PVQ/PVQOrders.html');
  const order = await edit(page, 'by demo');
  await tell(page, 'expire');
  // Empties the log, so the check for 'logon' at the end covers the whole time from the expiry on.
  await modes(page);
  await order.getByRole('button', { name: 'OK' }).click();
  const logon = page.getByRole('dialog', { name: 'Your session has ended' }).frameLocator('iframe');
  // The form must offer the user of the page with an empty password: neither the stored name nor
  // the stored password may show up. It is polled because the frame fills its fields after
  // loading.
  const offered = () => Promise.all(['#user', '#password'].map((field) => logon.locator(field).inputValue()));
  await expect.poll(offered).toEqual(['demo', '']);
  await refuse(page);
  const message = page.getByRole('dialog', { name: 'What you entered is not saved' });
  await message.getByRole('button', { name: 'OK' }).click();
  await message.waitFor({ state: 'detached' });
  await order.getByRole('button', { name: 'Cancel' }).click();
  await page.waitForURL('**/sub/timeout.html');
  // Without a listener Playwright dismisses native dialogs; from here on they are accepted.
  page.on('dialog', (dialog) => dialog.accept());
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.waitForURL('**/index.html?relogin');
  expect(await modes(page)).not.toContain('logon');
  expect(await tell(page, 'query', { sql: "select count(*) rows from ORDERS where REMARK = 'by demo'" })).toEqual([{ rows: 0 }]);
});

test('the main page shows whose session it is, also where a developer was the last to log on', async () => {
  const page = await app.newPage({ locale: 'en-US' });
  await page.goto('/index.html');
  // The page stores its uuid while starting; typing waits for that.
  await page.waitForFunction(() => localStorage.uuid);
  for (const field of ['#user', '#password']) await page.fill(field, 'anna');
  await page.click('#ok');
  await expect.poll(() => page.textContent('#btn-user')).toBe('Anna Lindqvist');
  await logOnAsDeveloper(page);
  // The last log-on was that of demo in the console, yet the header must still name the user who
  // logged on at the start page.
  await page.goto('/main.html');
  await expect.poll(() => page.textContent('#btn-user')).toBe('Anna Lindqvist');
});

// Each row names a page, the field to change and its table. The last two also go into the SQL
// below as identifiers, so they must be spelled as in the database.
test.each([
  ['/edition/orders.html', 'REMARK', 'ORDERS'],
  ['/alternate/products.html', 'ProductName', 'Products'],
])('the session of %s ends in a tab of its own: its user logs on over the record, which is then stored', async (path, field, table) => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  page.setDefaultTimeout(20000);
  await page.goto(path);
  await page.locator('[command=edit_row]').first().click();
  await page.locator('#dfMaster :focus').first().waitFor();
  await page.locator(`#dfMaster [name=${field}]`).fill('late');
  await tell(page, 'expire');
  await page.locator('#dfMaster').getByText('OK', { exact: true }).click();
  const logon = page.getByRole('dialog', { name: 'Your session has ended' }).frameLocator('iframe');
  for (const name of ['#user', '#password']) await logon.locator(name).fill('demo');
  await logon.locator('#ok').click();
  // OK in the form is not pressed again: it closes because the save that was held up goes out
  // after the log-on.
  await page.locator('#dfMaster').waitFor({ state: 'hidden' });
  expect(await tell(page, 'query', { sql: `select count(*) rows from ${table} where ${field} = 'late'` })).toEqual([{ rows: 1 }]);
});

test('where a family has no time-out page, a list asks for the password, too, and then goes on', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  page.setDefaultTimeout(20000);
  await page.goto('/alternate/products.html');
  const rows = page.locator('#dgMaster tbody tr');
  await rows.first().waitFor();
  await tell(page, 'expire');
  await page.getByRole('button', { name: 'Next' }).click();
  const logon = page.getByRole('dialog', { name: 'Your session has ended' }).frameLocator('iframe');
  for (const name of ['#user', '#password']) await logon.locator(name).fill('demo');
  // Read while the question is still open, so this is the text of the old page of the list.
  const before = await rows.first().textContent();
  await logon.locator('#ok').click();
  // The list moves on without a second press on Next.
  await expect.poll(() => rows.first().textContent()).not.toBe(before);
});
