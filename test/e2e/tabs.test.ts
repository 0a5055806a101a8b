// Somebody works at a desk with several pages in tabs: whatever happens around them, what was typed there stays.
import type { FrameLocator, Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

/**
 * Puts the main page through ended sessions, log-offs, theme changes and shifts of focus, and
 * checks what becomes of the work in its tabs. One app is started for all tests here, and a test
 * takes its own browser page from it. Where unsaved input matters, edit leaves a customer form
 * open with a typed remark, and the test then disturbs it. The helper tell goes round the screen
 * to end a session, read rows or ask for a lock, so that outcomes are checked in the database as
 * well as in the page.
 */
let app: App;
beforeAll(async () => {
  app = await startApp();
});
// If startApp fails, app was never set; the optional call keeps the clean-up from adding a second
// error to the first.
afterAll(() => app?.close());

const REMARK = '#customer textarea.field-text';
/**
 * The filter finds only what these tests have entered, so a remark passed to edit has to begin
 * with "typed". A test that expects an exact list also relies on no such remark being left from an
 * earlier one.
 */
const remarks = (page: Page) =>
  tell<{ Remark: string }[]>(page, 'query', { sql: "SELECT Remark FROM Customers WHERE Remark LIKE 'typed%'" }).then((rows) =>
    rows.map(({ Remark }) => Remark),
  );
/**
 * The child selector counts the bar of the main page alone. A count of 1 means that the tab opened
 * from the menu is gone.
 */
const tabs = (page: Page) => page.locator('#tabMain > .tabs-bar [role=tab]');

async function openMain(): Promise<Page> {
  // With a user given, the main page opens at once; without one the browser is sent to the log-on
  // page, see start. The locale is fixed because buttons and menu entries are found by their
  // English text.
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  page.setDefaultTimeout(20000);
  await page.goto('/main');
  return page;
}

/** Opens the customers in a tab, the first one for an edit, and types a remark. */
async function edit(page: Page, remark: string): Promise<FrameLocator> {
  await page.locator('#menu').getByText('Customers', { exact: true }).first().click();
  const frame = page.frameLocator('iframe[title=Customers]');
  await frame.locator('#customers tbody tr').first().click();
  await frame.locator('#customersTools').getByText('Edit').click();
  await frame.locator(REMARK).fill(remark);
  // The form is still open and unsaved here. The frame is looked up anew at each use, so the
  // returned locator would also find a frame that has been loaded again.
  return frame;
}

/** Comes to the main page by way of the log-on page. */
async function start(page: Page, user: string): Promise<void> {
  await page.waitForURL('**/logon?desktop=true');
  await page.locator('#user').fill(user);
  await page.locator('#password').fill(user);
  await page.locator('#ok').click();
  await page.waitForURL('**/main');
}

/** Logs on in the dialog over the tabs. */
async function logOn(page: Page, user: string): Promise<void> {
  const frame = page.frameLocator('dialog[open] iframe');
  await frame.getByRole('button', { name: 'Login again' }).click();
  await frame.locator('#user').fill(user);
  await frame.locator('#password').fill(user);
  await frame.locator('#ok').click();
}

test('a form that is half filled when the session ends is saved after a log-on in place; no tab loads anew', async () => {
  const page = await openMain();
  const frame = await edit(page, 'typed before lunch');
  // A mark that exists only in the live document. A reload would lose it, so finding it at the end
  // proves that the tab was kept and not merely opened again.
  await frame.locator('body').evaluate((body) => body.setAttribute('data-stays', ''));
  // The session ends before OK is pressed, so it is the saving itself that meets the ended
  // session.
  await tell(page, 'expire');
  await frame.getByRole('button', { name: 'OK' }).click();
  await logOn(page, 'demo');
  await page.locator('dialog[open]').waitFor({ state: 'detached' });
  await frame.locator('#customer').waitFor({ state: 'hidden' });
  expect([await remarks(page), await frame.locator('body[data-stays]').count()]).toEqual([['typed before lunch'], 1]);
});

test('what one user has typed is not sent in the name of the next', async () => {
  const page = await openMain();
  const frame = await edit(page, 'typed by Daniel');
  await tell(page, 'expire');
  await frame.getByRole('button', { name: 'OK' }).click();
  await logOn(page, 'anna');
  // Reading the label can fail while the page is being replaced. A failure counts as empty text,
  // and the poll goes on.
  await expect.poll(() => page.textContent('#labelUser').catch(() => '')).toBe('User: Anna Lindqvist');
  expect([await remarks(page), await tabs(page).count()]).toEqual([[], 1]);
});

test('unsaved work goes only after a question, and the lock of its record with it', async () => {
  const page = await openMain();
  await edit(page, 'typed');
  // Tries to lock the record as another user; a row comes back only when the lock is granted. The
  // key must be that of the record edit opens, the first in the grid.
  const isFree = () =>
    tell<{ row?: object }>(page, 'lock', { user: 'anna', remoteName: 'sBasic.Customers', row: { CustomerID: 'ALDER' } }).then(
      ({ row }) => !!row,
    );
  expect(await isFree()).toBe(false);
  const question = page.getByRole('alertdialog');
  await page.getByRole('button', { name: 'Log off' }).click();
  await question.getByRole('button', { name: 'Keep editing' }).click();
  const leaving = page.waitForEvent('dialog');
  // The reload is put off by a timer so that evaluate can return first; otherwise it would be
  // caught up in the browser's own question. The wait for that question is set up before, or the
  // event could be missed.
  await page.evaluate(() => setTimeout(() => window.location.reload()));
  const browsers = await leaving;
  expect(browsers.type()).toBe('beforeunload');
  await browsers.dismiss();
  await tabs(page).last().locator('.tab-close').click();
  await question.getByRole('button', { name: 'Discard changes' }).click();
  await expect.poll(() => tabs(page).count()).toBe(1);
  // The lock may be given back a little after the tab has closed, hence a poll and not a single
  // look.
  await expect.poll(isFree).toBe(true);
  await page.getByRole('button', { name: 'Log off' }).click();
  await page.waitForURL('**/logon?desktop=true');
});

test('a theme changes the page and those in its tabs, and is there again after the next log-on', async () => {
  const page = await openMain();
  // Takes the page or a frame, as both have a locator method, and reads the text colour of the
  // body around whichever of the two grids is there.
  const ground = (where: { locator(selector: string): Locator }) =>
    where
      .locator('#customers, #gridTodo')
      .first()
      .evaluate((grid) => getComputedStyle(grid.closest('body') as Element).color);
  await page.locator('#menu').getByText('Customers', { exact: true }).first().click();
  const frame = page.frameLocator('iframe[title=Customers]');
  const before = await ground(frame);
  await page.locator('.workspace-head .field-button').click();
  await page.getByRole('option', { name: 'Dark' }).click();
  await expect.poll(() => ground(frame)).not.toBe(before);
  const after = await ground(frame);
  await expect.poll(() => ground(page)).toBe(after);
  await page.getByRole('button', { name: 'Log off' }).click();
  // Another user logs on, so the theme has to outlast the session in which it was chosen.
  await start(page, 'anna');
  await expect.poll(() => ground(page)).toBe(after);
});

test('a stored log-on renews the session unseen, also with a password that was changed in a tab, and goes with the log-off', async () => {
  const page = await app.newPage({ locale: 'en-US' });
  page.setDefaultTimeout(20000);
  await page.goto('/main');
  await start(page, 'demo');
  await page.getByRole('button', { name: 'Change password' }).click();
  const account = page.frameLocator('iframe[title="Change Password"]');
  await account.locator('#opassword').fill('demo');
  await account.locator('#password').fill('another');
  await account.locator('#cpassword').fill('another');
  const told: string[] = [];
  // Once a listener is there, Playwright leaves the browser's dialogs to it, and the page would
  // hang on one that is not answered.
  page.on('dialog', (dialog) => {
    told.push(dialog.message());
    void dialog.accept();
  });
  await account.getByRole('button').click();
  await expect.poll(() => tabs(page).count()).toBe(1);
  expect(told).toEqual(['Password Change Successfully ']);

  const frame = await edit(page, 'typed with a new password');
  // No log-on is done by hand after this. The save gets through only if the stored password is
  // already the new one.
  await tell(page, 'expire');
  await frame.getByRole('button', { name: 'OK' }).click();
  await frame.locator('#customer').waitFor({ state: 'hidden' });
  expect(await remarks(page)).toEqual(['typed with a new password']);
  await tell(page, 'expire');
  await page.evaluate("openForm('s', 'Shop', '', { form: '../alternate/shop.html' })"); // another family's page
  await page.frameLocator('iframe[title=Shop]').locator('img').first().waitFor();
  // Prepares a failing answer for the coming log-off request, so that the first attempt does not
  // end the session.
  await tell(page, 'next', { match: 'mode=logoff', title: 'Out of order' });
  await page.getByRole('button', { name: 'Log off' }).click();
  await page.getByText('Out of order').waitFor(); // who leaves the desk knows that the session goes on
  await page.getByRole('button', { name: 'OK' }).click();
  // Looks at the names of the stored entries only: two must survive the failed log-off, and none
  // the one that succeeds.
  const kept = () => page.evaluate(() => Object.keys(localStorage).filter((name) => /userID|password/.test(name)));
  expect(await kept()).toHaveLength(2);
  await page.getByRole('button', { name: 'Log off' }).click();
  await page.waitForURL('**/logon?desktop=true');
  expect(await kept()).toEqual([]);
});

test('what happens in a hidden tab takes no keys, and who comes back to it goes on where he was', async () => {
  const page = await openMain();
  const customers = await edit(page, 'typed');
  await page.locator('#menu').getByText('Stock movements', { exact: true }).first().click();
  const movements = page.frameLocator('iframe[title="Stock movements"]');
  const search = movements.locator('.datagrid-filter input[name=WAREHOUSE]');
  await search.click();
  await page.keyboard.type('K');
  // Focus is set by script, since a field in a hidden tab cannot be clicked. The visible tab must
  // win it back before the next key is typed.
  await customers
    .locator('#customer .field-text')
    .first()
    .evaluate((field) => field.focus());
  await expect.poll(() => search.evaluate((field) => field.ownerDocument.hasFocus())).toBe(true);
  await page.keyboard.type('i');
  await tabs(page).filter({ hasText: 'Customers' }).click();
  await customers.locator(REMARK).click();
  await tabs(page).filter({ hasText: 'Stock movements' }).click();
  // No field is clicked after the change of tab: K, i and e make "Kie" only if the focus returns
  // to the search field by itself.
  await page.keyboard.type('e');
  await tabs(page).filter({ hasText: 'Customers' }).click();
  // The earlier click may have put the caret in the middle of the text; End makes sure that the
  // mark is added after "typed".
  await page.keyboard.press('End');
  await page.keyboard.type('!');
  expect([await search.inputValue(), await customers.locator(REMARK).inputValue()]).toEqual(['Kie', 'typed!']);
});
