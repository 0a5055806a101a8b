// Whoever logs off may have left other tabs open.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * Returns only when the main page shows its menu, so whatever follows can count on an open
 * session.
 */
async function logOn(page: Page, password = 'demo'): Promise<void> {
  await page.goto('/index.html');
  await page.fill('#user', 'demo');
  await page.fill('#password', password);
  await page.click('#ok');
  await page.locator('#main_menu .tile').first().waitFor();
}

async function changePassword(page: Page): Promise<void> {
  await page.fill('#opassword', 'demo');
  for (const field of ['#password', '#cpassword']) await page.fill(field, 'demo2');
  await page.click('[type=submit]');
  await page.waitForURL('**/index.html?relogin');
}

/** Each way that ends a session, and whether its user has logged off by it. */
const ways: [address: string, end: (page: Page) => Promise<unknown>, isLogoff: boolean][] = [
  ['/main.html', (page) => page.evaluate('logoff()'), true],
  ['/mobile/main.html', (page) => page.click('a.logout'), true],
  ['/main', (page) => page.getByRole('button', { name: 'Log off' }).click(), true],
  [
    '/design',
    async (page) => {
      await page.getByRole('button', { name: 'Menu' }).click();
      await page.getByRole('menuitem', { name: 'Log off' }).click();
    },
    true,
  ],
  ['/changepassword.html', changePassword, false],
];

test.each(ways)(
  '%s: after a log-off no other tab shows rows, after a change of the password all do; what was typed in one can still be saved',
  async (address, end, isLogoff) => {
    // The buttons and menu entries are looked up by their English names, so the language must be
    // fixed.
    const page = await app.newPage({ locale: 'en-US' });
    await logOn(page);
    const open = async (path: string): Promise<Page> => {
      // A page of the same context shares cookies and localStorage with the first one, as a second
      // tab of the same browser does.
      const tab = await page.context().newPage();
      tab.setDefaultTimeout(20000);
      await tab.goto(path);
      return tab;
    };
    const list = await open('/client/customers.html');
    const row = list.getByRole('link', { name: 'ALDER' });
    await row.waitFor();
    const desk = await open('/main');
    await desk.locator('#menu').getByText('Customers', { exact: true }).first().click();
    await desk.frameLocator('iframe[title=Customers]').getByRole('link', { name: 'ALDER' }).waitFor();
    const form = await open('/alternate/products.html');
    await form.locator('[command=edit_row]').first().click();
    // Waits until the form has taken the focus, so the text is entered into a form that has
    // finished opening.
    await form.locator('#dfMaster :focus').first().waitFor();
    await form.locator('#dfMaster [name=ProductName]').fill('late');

    await page.goto(address);
    await end(page);
    // Only a log-off sends the other tabs away. After a change of the password there is no event
    // to wait for, so the check comes after the new log-on.
    if (isLogoff) {
      await desk.waitForURL('**/logon?desktop=true');
      await row.waitFor({ state: 'detached' });
    }
    await logOn(page, isLogoff ? 'demo' : 'demo2');
    // Looked at after the new log-on, which must not bring back the rows of the tabs that were
    // cleared.
    expect([await row.count(), new URL(desk.url()).pathname]).toEqual(isLogoff ? [0, '/logon'] : [1, '/main']);
    // The form was opened under the session that has ended; its entry has to reach the database
    // through the new one.
    await form.locator('#dfMaster').getByText('OK', { exact: true }).click();
    await form.locator('#dfMaster').waitFor({ state: 'hidden' });
    expect(await tell(page, 'query', { sql: "select count(*) rows from Products where ProductName = 'late'" })).toEqual([{ rows: 1 }]);
    await page.context().close();
  },
);

test("what lay in the browser's history meanwhile, where nothing is heard, begins afresh when somebody goes back to it", async () => {
  const page = await app.newPage({ locale: 'en-US' });
  await logOn(page);
  const list = await page.context().newPage();
  // Registered before any script of the page, this listener runs first and keeps the storage event
  // from all later ones, so the tab does not hear of the log-off.
  await list.addInitScript(() => window.addEventListener('storage', (event) => event.stopImmediatePropagation(), true));
  await list.goto('/client/customers.html');
  const row = list.getByRole('link', { name: 'ALDER' });
  await row.waitFor();
  await page.evaluate('logoff()');
  await page.waitForURL('**/index.html?relogin');
  // The row is still there, which shows that the tab really heard nothing.
  expect(await row.count()).toBe(1);
  // Browsers send pageshow with persisted set when they bring a page back from their history
  // cache; here it is sent by hand.
  await list.evaluate(() => void window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })));
  await row.waitFor({ state: 'detached' });
  await page.context().close();
});
