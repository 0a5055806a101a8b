// Pages made for phones alone: from the app's menu to their own one.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Phone } from '../../src/platform/phone/contract.ts';
import { type App, startApp, tell } from '../support/app.ts';

declare const phonePort: () => Phone;

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const viewport = { width: 390, height: 844 };

async function logOn(page: Page, user: string): Promise<void> {
  // The log-on begins only when the list of solutions has arrived. Waiting for "attached" is
  // enough, since an option in a closed list doesn't count as visible.
  await page.locator('#solution option').first().waitFor({ state: 'attached' });
  // The field may still hold the name of an earlier user, so it is emptied first. The rest is
  // typed with real keys, which also checks that Tab leads to the password and Enter submits.
  await page.fill('#userID', '');
  await page.focus('#userID');
  await page.keyboard.type(user);
  await page.keyboard.press('Tab');
  await page.keyboard.type(user);
  await page.keyboard.press('Enter');
  // Returns only when the menu has an entry, so callers may press its links at once.
  await page.locator('#menu li').first().waitFor();
}

test('who is not logged on comes to the log-on page; the next user finds nothing of the first, also by the back key', async () => {
  const page = await app.newPage({ locale: 'zh-TW', viewport });
  await page.goto('/mobile/main.html?inappbrowser=true');
  await page.waitForURL('**/logon.html');
  await logOn(page, 'demo');
  await expect.poll(() => page.locator('#menu').innerText()).toContain('訂單');
  expect(await page.title()).toBe('選單');

  await page.click('a.password');
  // The old password goes into the first field, and the same new one into the other two.
  for (const field of ['#opassword', '#npassword', '#cpassword']) await page.fill(field, field === '#opassword' ? 'demo' : 'better');
  // Accepted at once: the press does not end before.
  const told = page.waitForEvent('dialog').then((dialog) => dialog.accept().then(() => dialog.message()));
  await page.click('a.ok');
  expect(await told).toContain('密碼已修改');
  await page.locator('#menu li').first().waitFor();

  await page.click('a.logout');
  await page.locator('#logonPage.ui-page').waitFor();
  expect(await page.inputValue('#password')).toBe('');
  // Requests made through page.request carry the cookies of the browser context. This one
  // therefore asks with the user's own session, and status 500 shows that the server no longer
  // accepts it.
  const menuNow = () => page.request.post('/handler/JQMobileHandler.ashx', { form: { mode: 'getMenus' } });
  await expect.poll(async () => (await menuNow()).status()).toBe(500);
  await page.goBack();
  await page.waitForURL('**/logon.html');
  // The next menu is prepared with a single entry. The exact comparison below would then fail if
  // any entry of demo's menu were left on the page.
  await tell(page, 'next', { match: 'mode=getMenus', text: '[{"MENUID":"A","PARENT":"","CAPTION":"Anna","PACKAGE":".","FORM":"a"}]' });
  await logOn(page, 'anna');
  await expect.poll(() => page.locator('#menu').innerText()).toBe('Anna');
  expect(await page.evaluate(() => localStorage.userID)).toBe('anna');
  await page.context().close();
});

test('whoever types on another page by then is not led away when the menu is refused', async () => {
  const page = await app.newPage({ locale: 'en-US', viewport });
  await page.goto('/mobile/logon.html');
  await logOn(page, 'demo');
  // The refusal is prepared before the reload, which asks for the menu, and is held back until
  // "release". In between there is time to go to another page and type.
  await tell(page, 'next', { match: 'mode=getMenus', title: 'Timeout, relogon please', hold: true });
  await page.reload();
  await page.click('a.password');
  await page.fill('#npassword', 'better');
  // The wait is set up before the release and awaited after it, so the refused answer can't slip
  // by unseen.
  const refused = page.waitForResponse(async (answer) => !answer.ok());
  await tell(page, 'release');
  await refused;
  // The loading sign disappears once the page has dealt with the refusal. Checking the field
  // before that would prove nothing.
  await page.locator('.ui-loading').waitFor({ state: 'detached' });
  expect(await page.inputValue('#npassword')).toBe('better');
  await page.context().close();
});

/**
 * Gives the rows themselves and not a number, so a test compares both their contents and how many
 * there are.
 */
const count = async (page: Page, sql: string): Promise<object[]> => tell<object[]>(page, 'query', { sql });

/** Presses where the row has this button, and waits for the page that it opens. */
async function openForm(page: Page, button: string, form: string): Promise<void> {
  await page.locator(button).first().click();
  await page.locator(`${form}.ui-page-active .form-ok`).first().waitFor();
}

/** Somebody logs on to the app, whose menu opens the phone pages in a window of their own. */
async function openFromApp(): Promise<[main: Page, page: Page]> {
  const main = await app.newPage({ locale: 'en-US', viewport });
  main.setDefaultTimeout(20000);
  await main.goto('/index.html');
  // The log-on waits until the app has stored its uuid, as it is not ready before.
  await main.waitForFunction(() => localStorage.uuid);
  await main.fill('#user', 'demo');
  await main.fill('#password', 'demo');
  await main.click('#ok');
  await main.locator('#main_menu .tile', { hasText: 'Links' }).first().click();
  // The wait for the new window starts together with the click, because the window may open before
  // a later wait could begin.
  const [page] = await Promise.all([
    main.context().waitForEvent('page'),
    main.locator('#main_menu .tile', { hasText: 'Mobile pages' }).first().click(),
  ]);
  // Timeouts belong to a single page, so the new window needs its own setting.
  page.setDefaultTimeout(20000);
  return [main, page];
}

test('from the menu of the app: a customer is found and corrected, with an order and a visit more and one visit less, each once', async () => {
  const [, page] = await openFromApp();
  await page.locator('#menu a', { hasText: 'Customers' }).click();
  await page.fill('#findCompany', 'bauer');
  await page.press('#findCompany', 'Enter');
  await expect.poll(() => page.locator('#customerRows tbody tr').count()).toBe(1);

  await openForm(page, '#customerRows .grid-edit', '#customer');
  // The existing visit has to be loaded before anything is added, as the counts below build on it:
  // 1 at first, 2 with the new one, 1 after the deletion.
  await page.locator('#visitRows tbody tr').waitFor();
  await openForm(page, '#orderRows ~ .grid-footer .grid-insert', '#order');
  await page.fill('#TOTAL', '77');
  // OK is pressed twice in quick succession, here and for the visit and the customer. The queries
  // at the end would show a second row if both presses had been sent.
  await page.locator('#order .form-ok').dblclick();
  await page.locator('#customer.ui-page-active').waitFor();
  await openForm(page, '#visitRows ~ .grid-footer .grid-insert', '#visit');
  await page.fill('#PLANNED_AT', '2027-01-05T10:00');
  // The quote in the name has to come back from the database unchanged, as part of the text.
  await page.fill('#MACHINE', "X'1");
  await page.locator('#visit .form-ok').dblclick();
  await expect.poll(() => page.locator('#visitRows tbody tr').count()).toBe(2);
  await page.locator('#visitRows .grid-delete').first().dblclick();
  await page.locator('.popup-ok:visible').click();
  await expect.poll(() => page.locator('#visitRows tbody tr').count()).toBe(1);
  await page.fill('#Address', 'Neue Straße 1');
  await page.locator('#customer .tarn-form .form-ok').dblclick();
  await page.locator('#customers.ui-page-active').waitFor();

  // Only the address was edited. The contact name must still have some text, and the photo must
  // still be null and not an empty text.
  expect(await count(page, "select Address, ContactName, Photo from Customers where CustomerID = 'BAUER'")).toEqual([
    { Address: 'Neue Straße 1', ContactName: expect.stringMatching(/./), Photo: null },
  ]);
  expect(await count(page, "select STATUS from ORDERS where CUSTOMER_ID = 'BAUER' and TOTAL = 77")).toEqual([{ STATUS: 'new' }]);
  // The visit that is left is the new one, so the deletion hit the first row and hit it only once,
  // despite the double click.
  expect(await count(page, "select MACHINE, REASON from VISITS where CUSTOMER_ID = 'BAUER'")).toEqual([
    { MACHINE: "X'1", REASON: 'check' },
  ]);
  await page.context().close();
});

test('who logs off on a phone page is asked for name and password by the app, too', async () => {
  const [main, page] = await openFromApp();
  await page.click('a.logout');
  await page.locator('#logonPage.ui-page').waitFor();
  // The log-off happens in the phone page's window, yet the app's window has to leave its main
  // page as well.
  await main.waitForURL('**/index.html?relogin');
  await main.goto('/');
  await main.waitForURL('**/index.html');
  // Waits until the app reports that it has started. Empty fields before that would not show
  // whether it fills in a remembered name or password.
  await main.evaluate(() => new Promise((done) => phonePort().lifecycle.ready(() => done(undefined))));
  expect([await main.inputValue('#user'), await main.inputValue('#password')]).toEqual(['', '']);
  await main.context().close();
});

test.each(['/main.html', '/mobile/main.html'])(
  'who logs off on %s while the server refuses leaves his session to nobody',
  async (address) => {
    const page = await app.newPage({ locale: 'en-US' });
    await page.goto('/mobile/main.html?inappbrowser=true');
    await logOn(page, 'demo');
    await page.goto(address);
    // A second window shows customers before the log-off, to see whether its rows vanish too.
    const before = await page.context().newPage();
    await before.goto('/client/customers.html');
    await before.getByRole('link', { name: 'ALDER' }).waitFor();
    // The server answers the next log-off with a failure, so the page must get rid of the session
    // in spite of it.
    await tell(page, 'next', { match: 'mode=logout', title: 'Busy' });
    if (address.includes('mobile')) await page.click('a.logout');
    else await page.evaluate(() => (window as unknown as { logoff(): void }).logoff());
    // Asks with the cookies of the same context; an empty answer means that no session is left.
    const session = async () => (await page.request.post('/handler/readConfig.ashx', { form: { key: 'checkSession' } })).text();
    await expect.poll(session).toBe('');
    await expect.poll(() => before.getByRole('link', { name: 'ALDER' }).count()).toBe(0);
    await page.goto('/main');
    expect(new URL(page.url()).pathname).toBe('/logon');
    await page.context().close();
  },
);

test('a page that is fetched into another brings the scripts of its fields', async () => {
  const page = await app.newPage({ locale: 'en-US', viewport });
  await page.goto('/mobile/logon.html');
  await logOn(page, 'demo');
  // A link inside the active page lets the framework fetch the target and merge it, instead of
  // loading a new document. The id on the body is a marker that a full load would wipe out.
  await page.evaluate(() => {
    const link = Object.assign(document.createElement('a'), { href: 'orders.html', id: 'fetched', textContent: 'Orders' });
    document.querySelector('.ui-page-active .ui-content')?.prepend(link);
    document.body.id = 'same';
  });
  const isThere = (): Promise<boolean> => page.evaluate(() => 'mdatebox' in (window as unknown as { $: { fn: object } }).$.fn);
  // The plugin must be absent at first, or finding it later would not show that the fetched page
  // brought it.
  expect(await isThere()).toBe(false);
  await page.click('#fetched');
  await page.locator('#orderRows tbody tr').first().waitFor();
  expect([await isThere(), await page.locator('body#same').count()]).toEqual([true, 1]);
  await page.context().close();
});
