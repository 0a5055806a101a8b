/*
 * Walks through a user's session from the start page over log-on to the main page, whose iframe
 * shows the opened pages, and through the ways it can end. Most steps are checked by the address
 * the browser arrives at, and the remembered user is read from localStorage. The tests share one
 * app, but each log-on gets a page of its own, and the tests close its context when done. Server
 * answers are arranged before the press that triggers the request, since they apply to requests
 * still to come.
 */
import type { Dialog, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const openTile = (page: Page, caption: string | RegExp) => page.locator('#main_menu .tile', { hasText: caption }).first().click();
/**
 * The query string is compared too, so /index.html?relogin does not pass for /index.html.
 */
const place = (page: Page, path: string) => page.waitForURL((url) => `${url.pathname}${url.search}` === path);
const frame = (page: Page) => page.frameLocator('#home iframe');
const stored = (page: Page, name: string) => page.evaluate((key) => localStorage.getItem(key), name);

/** Start page, log-on, main page. */
async function logOn(): Promise<Page> {
  const page = await app.newPage({ locale: 'en-US' });
  page.setDefaultTimeout(20000);
  await page.goto('/default.htm');
  await place(page, '/index.html');
  await page.waitForFunction(() => localStorage.uuid);
  await page.fill('#user', 'demo '); // phones put a blank behind a name that they complete
  await page.fill('#password', 'demo');
  await page.click('#ok');
  await page.waitForURL('**/main.html*');
  return page;
}

/** Folder, tile, and the page in its frame with its rows. */
async function showOrders(page: Page): Promise<void> {
  await openTile(page, 'Sales');
  await openTile(page, /^Orders/);
  await frame(page).locator('#dgMaster tbody tr').first().waitFor();
}

test('from the start to a page, an ended session, and back; the next start asks for nothing', async () => {
  const page = await logOn();
  await showOrders(page);
  // The session ends on the server while the page knows nothing of it. The next log-on is answered
  // with LogonResult 0, so turning to page 2 cannot quietly renew the session and leads to the
  // time-out page.
  await tell(page, 'expire');
  await tell(page, 'next', { match: 'mode=logon', text: '{"LogonResult":0}' });
  await frame(page).locator('.pagination').getByText('2', { exact: true }).first().click();
  await place(page, '/timeout.html');
  expect(await page.textContent('.description')).toBe('Time out');
  await page.click('[name=Continue]');
  await place(page, '/main.html');
  await showOrders(page);
  await page.goto('/default.htm');
  await place(page, '/main.html');
  await page.context().close();
});

test('the main page opened by its own address in another tab knows its user', async () => {
  const page = await logOn();
  // A tab in the same context shares cookies and localStorage but has its own sessionStorage, so
  // the user's name must not depend on the latter.
  const tab = await page.context().newPage();
  await tab.goto('/main.html');
  await tab.locator('#main_menu .tile').first().waitFor();
  expect(await tab.textContent('#btn-user')).toBe('Daniel Mok');
  await page.context().close();
});

test('the time-out page forgets the user when asked to, and when the log-on fails', async () => {
  // Only the refusal that the server itself states raises the error count to 1; a status 500 or a
  // dropped connection leaves it at 0. The server's "Locked." is put before the usual message, the
  // text "Away" behind it.
  const cases: [name: string, answer: object | undefined, message: string | undefined, count: string][] = [
    ['LoginAgain', undefined, undefined, '0'],
    ['Continue', { text: '{"LogonResult":0,"UserPara1":"Locked."}' }, 'Locked.Please login again', '1'],
    ['Continue', { text: 'Away', status: 500 }, 'Please login again, Away', '0'],
    ['Continue', { drop: true, times: 9 }, 'Please login again', '0'],
  ];
  for (const [button, answer, message, count] of cases) {
    const page = await logOn();
    await page.goto('/timeout.html');
    if (answer) await tell(page, 'next', { match: 'mode=logon', ...answer });
    const told: string[] = [];
    // Once a listener exists, Playwright leaves dialogs to it, and the page stands still until
    // each is accepted.
    page.on('dialog', (dialog: Dialog) => {
      told.push(dialog.message());
      return dialog.accept();
    });
    await page.click(`[name=${button}]`);
    await place(page, '/index.html?relogin');
    expect([told, await stored(page, 'userID'), await stored(page, 'database'), await stored(page, 'LogonErrorCount')]).toEqual([
      message ? [message] : [],
      null,
      'DW_CRUD',
      count,
    ]);
    expect(await page.inputValue('#password')).toBe('');
    // With one failure on record, the time-out page goes back to the log-on by itself, without a
    // press. Its message is the second one told, after "Locked.Please login again".
    if (count === '1') {
      await page.goto('/timeout.html');
      await place(page, '/index.html?relogin');
      expect(told[1]).toBe('Auto login failed!');
    }
    await page.context().close();
  }
});

test('the in-app browser shows web pages, never a script, and leads back to the main page', async () => {
  const page = await logOn();
  // The address is passed unescaped: %20 is decoded to a blank, and &d=2 counts as a parameter of
  // the outer page, so it is cut off. Script and data addresses become about:blank, whatever the
  // case of their letters.
  for (const [url, shown] of [
    ['http://127.0.0.1/a%20b?c=1&d=2', 'http://127.0.0.1/a b?c=1'],
    ['timeout.html', 'timeout.html'],
    ['JavaScript:top.document.title=1', 'about:blank'],
    ['data:text/html,x', 'about:blank'],
  ]) {
    // Waiting only for the commit keeps the test from depending on whether the framed address ever
    // loads.
    await page.goto(`/inAppBrowser.html?url=${url}`, { waitUntil: 'commit' });
    expect(await page.locator('iframe').getAttribute('src')).toBe(shown);
  }
  expect(await page.textContent('#lhomepage')).toBe('Homepage ');
  await page.locator('#lhomepage').click();
  await place(page, '/main.html');
  await page.context().close();
});
