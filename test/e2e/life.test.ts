/*
 * Drives the main page in a browser through the life of a session: silent renewal, refusal, the
 * back key, resuming, a weak line, unsaved entries and a start without a network. Each test takes
 * a fresh page from openMain, which stores a known user first and returns the texts of the
 * browser's dialogs. From there tell steers the server's answers, and requests reads its log and
 * empties it, so what a check sees depends on when the log was last read. The item 'away' in
 * sessionStorage decides what navigator.onLine says.
 */
import type { Dialog, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Phone } from '../../src/platform/phone/contract.ts';
import { type App, answered, startApp, tell } from '../support/app.ts';

/**
 * These globals belong to the page, not to the test process, so they can be called only inside
 * page.evaluate.
 */
declare const phonePort: () => Phone;
declare const autoLogon2: () => void;
declare const addTab: (id: string, title: string, url: string) => void;

let app: App;
beforeAll(async () => {
  app = await startApp();
});
// If startApp fails, app is still undefined here; the question mark keeps that first error from
// being followed by a second one.
afterAll(() => app?.close());

interface Log {
  path: string;
  status?: number;
  fields: [string, string][];
}

/** The main page of a user who has logged on before; `told` collects the dialogs, which are all agreed to. */
async function openMain(offline = false): Promise<{ page: Page; told: string[] }> {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  page.setDefaultTimeout(20000);
  const told: string[] = [];
  // Once a listener is registered, Playwright leaves the dialog to it, and the page stands still
  // until the dialog is accepted or dismissed.
  page.on('dialog', (dialog: Dialog) => {
    told.push(dialog.message());
    return dialog.accept();
  });
  // Storage belongs to an origin, so some page of the app must be loaded before the user can be
  // stored; the main page then finds everything at its start.
  await page.goto('/timeout.html');
  await page.evaluate(async (away) => {
    Object.assign(localStorage, { userID: 'demo', database: 'DW_CRUD', solution: 'SOLUTION1', uuid: 'phone-1', LogonErrorCount: '0' });
    if (away) sessionStorage.setItem('away', 'true');
    await phonePort().credentials.set('password', 'demo');
  }, offline);
  // Runs ahead of the page's own scripts at every later load, in frames too. The getter looks at
  // sessionStorage on each access, so setAway takes effect without a reload.
  await page.addInitScript(() => Object.defineProperty(Navigator.prototype, 'onLine', { get: () => !sessionStorage.getItem('away') }));
  await page.goto('/main.html');
  // Offline the first sign of a finished start is the frame of the address book, otherwise it is
  // the first tile of the menu.
  await page
    .locator(offline ? '#home iframe' : '#main_menu .tile')
    .first()
    .waitFor();
  // One that comes late would meet what the test has in mind for another, or renew a session that the test has ended.
  const answers = async () => JSON.stringify((await tell<Log[]>(page, 'log')).filter(({ status }) => status));
  // Only entries with a status count as answered. Offline there is nothing to wait for, so the
  // list is empty.
  for (const late of offline ? [] : ['sCONTACT', 'registerDevice']) await expect.poll(answers).toContain(late);
  return { page, told };
}

/**
 * Compares path and query as a whole: '/index.html' without '?relogin' does not pass for
 * '/index.html?relogin'.
 */
const place = (page: Page, path: string) => page.waitForURL((url) => `${url.pathname}${url.search}` === path);
/**
 * Only the event is sent; the page was never really hidden.
 */
const resume = (page: Page) => page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));
/**
 * Changes what navigator.onLine returns, but sends no online or offline event and does not cut the
 * connection.
 */
const setAway = (page: Page, away: boolean) =>
  page.evaluate((value) => (value ? sessionStorage.setItem('away', 'true') : sessionStorage.removeItem('away')), away);

/**
 * Empties the log as it reads, so a call returns only what came in since the previous one. A
 * request becomes its first field named mode or key, such as 'mode=logon', or an empty string if
 * it has neither.
 */
async function requests(page: Page): Promise<string[]> {
  const log = await tell<Log[]>(page, 'log', { clear: true });
  return log.map(({ fields }) => fields.map((field) => field.join('=')).find((field) => /^(mode|key)=/.test(field)) ?? '');
}

test('a session that is still the user’s is left alone; another one is replaced without a question', async () => {
  const { page, told } = await openMain();
  // Throws away what the start of the page has sent, so that the next reading holds the requests
  // of autoLogon2 alone.
  await requests(page);
  await page.evaluate(() => autoLogon2());
  expect(await requests(page)).toEqual(['key=checkSession']);
  // 'Demo' differs from the stored 'demo' only in its capital, yet it counts as another user and a
  // log-on follows.
  await tell(page, 'next', { match: 'key=checkSession', text: 'Demo' });
  await page.evaluate(() => autoLogon2());
  expect(await requests(page)).toEqual(['key=checkSession', 'mode=logon']);
  expect(await page.evaluate(() => JSON.parse(sessionStorage.clientInfo).LogonResult)).toBe(1);
  await setAway(page, true);
  await page.evaluate(() => autoLogon2());
  expect([await requests(page), told]).toEqual([[], []]);
  await page.context().close();
});

test('a silent log-on that fails tells why, forgets the user and asks for a new log-on', async () => {
  // The second case answers with the string "1": only the number 1 passes for success. Where the
  // answer brings no reason of its own, the message is the bare first line.
  const cases: [answer: object, message: string][] = [
    [{ text: '{"LogonResult":0,"UserPara1":"Locked."}' }, 'Auto login failed!\n\nLocked.'],
    [{ text: '{"LogonResult":"1"}' }, 'Auto login failed!'],
    [{ title: 'Away' }, 'Auto login failed!'],
  ];
  for (const [answer, message] of cases) {
    const { page, told } = await openMain();
    await tell(page, 'expire');
    // Must be set before the press on the tile, since that press meets the ended session and sets
    // off the silent log-on.
    await tell(page, 'next', { match: 'mode=logon', ...answer });
    await page.locator('#main_menu .tile').first().click();
    await place(page, '/index.html?relogin');
    expect(told).toEqual([message]);
    // Spreading localStorage copies just the items that exist, so a removed userID comes out as
    // undefined.
    const left = await page.evaluate(
      (): Record<string, unknown> => ({
        ...localStorage,
        client: sessionStorage.clientInfo,
        password: phonePort().credentials.password,
      }),
    );
    expect(left).toMatchObject({ database: 'DW_CRUD', solution: 'SOLUTION1', LogonErrorCount: '0', password: '' });
    expect([left.userID, left.client]).toEqual([undefined, undefined]);
    await page.context().close();
  }
});

test('the back key goes from a page to its folder, to the top, and out of the app', async () => {
  const { page, told } = await openMain();
  const tiles = () => page.locator('#main_menu .tile').allTextContents();
  const top = await tiles();
  // Presses on links that are nothing but a hash. The steps back below rely on these adding none
  // of their own.
  await page.evaluate(() => {
    for (const href of ['#', '#', '#home']) Object.assign(document.createElement('a'), { href }).click();
  });
  await page.locator('.tile', { hasText: 'Overviews' }).click();
  await page.locator('.tile', { hasText: 'Reports' }).waitFor();
  const folder = await tiles();
  await page.locator('.tile', { hasText: 'Reports' }).click();
  await page.locator('#home iframe').waitFor();
  await page.goBack();
  await page.locator('.tile', { hasText: 'Reports' }).waitFor();
  expect(await tiles()).toEqual(folder);
  await page.goBack();
  await page.locator('.tile', { hasText: 'Overviews' }).waitFor();
  expect([await tiles(), told]).toEqual([top, []]);
  // At the top the next step back asks first; the listener of openMain agrees, and so the page is
  // left.
  await page.goBack();
  await page.waitForURL('about:blank');
  expect(told).toEqual([expect.stringContaining('Close the APP?')]);
  await page.context().close();
});

test('on resume an ended session is renewed, or leads to the time-out page, but never over unsaved entries; an old version leads to the offer of a new one', async () => {
  const { page, told } = await openMain();
  await tell(page, 'expire');
  await requests(page);
  await resume(page);
  // Every try of the poll empties the log, which does no harm because one reading with the log-on
  // in it is enough.
  await expect.poll(() => requests(page)).toContain('mode=logon');
  await page.evaluate(() => addTab('', '', 'PVQ/PVQOrders.html'));
  await page.frameLocator('#home iframe').locator('#dgMaster tbody tr').first().waitFor();
  await tell(page, 'set', { minVersion: '2' });
  await resume(page);
  // The list holds this one message only, so the renewal before it went by without a dialog.
  await expect.poll(() => told).toEqual([expect.stringContaining('Minimum version number required: 2')]);
  await setAway(page, true);
  await tell(page, 'expire');
  await requests(page);
  await resume(page);
  await answered(page);
  expect([await requests(page), page.url()]).toEqual([[], `${app.url}/main.html`]);
  await setAway(page, false);
  // Nine refusals outlast both resumes below, so neither of them can renew the session.
  await tell(page, 'next', { match: 'mode=logon', text: '{"LogonResult":0}', times: 9 });
  // frames()[0] is the main page and [1] the orders in its frame. The replaced function lasts only
  // until that frame loads another page.
  const hold = (unsaved: boolean) =>
    page.frames()[1].evaluate((answer) => void Object.assign(window, { hasUnsaved: () => answer }), unsaved);
  await hold(true);
  await resume(page);
  await page.getByRole('button', { name: 'Not now' }).click();
  await expect.poll(() => told).toContainEqual(expect.stringContaining('What you entered is not saved'));
  expect(page.url()).toBe(`${app.url}/main.html`);
  await hold(false);
  await resume(page);
  await place(page, '/timeout.html');
  await page.context().close();
});

test('back on a weak line, the page takes presses while the server is still asked', async () => {
  const { page } = await openMain();
  // Both questions of a resume stay open until 'release'; the presses on the tiles have to work in
  // between.
  await tell(page, 'next', { match: 'key=checkSession', hold: true });
  await tell(page, 'next', { match: 'key=minVersion', hold: true });
  await resume(page);
  await page.locator('.tile', { hasText: 'Overviews' }).click();
  await page.locator('.tile', { hasText: 'Reports' }).waitFor();
  await tell(page, 'release');
  await page.context().close();
});

test('who stays with a half-filled order stays, and nobody asks the server, which does not answer', async () => {
  const { page } = await openMain();
  await page.evaluate(() => addTab('', '', 'PVQ/PVQOrders.html'));
  const frame = page.frameLocator('#home iframe');
  await frame.getByRole('button', { name: 'Edit' }).first().click();
  const remark = frame.locator('#dfMaster [name=REMARK]');
  await remark.fill('half');
  await remark.press('Tab');
  // The listener of openMain would accept the dialogs, and a dialog can be handled only once, so
  // it has to go before the dismissing one is added.
  page.removeAllListeners('dialog');
  const asked: string[] = [];
  page.on('dialog', (dialog) => {
    asked.push(dialog.message());
    return dialog.dismiss();
  });
  await tell(page, 'next', { match: 'handler/', drop: true, times: 9 });
  await requests(page);
  await page.evaluate(() => addTab('', '', 'PVQ/PVQVisits.html'));
  await page.goBack();
  // One question comes from opening another page and one from the back key; both are dismissed,
  // which makes 2.
  await expect.poll(() => asked.length).toBe(2);
  expect([await requests(page), await remark.inputValue(), await page.evaluate(() => localStorage.userID)]).toEqual([[], 'half', 'demo']);

  await page.evaluate(() => localStorage.removeItem('userID')); // he has logged off in another window
  await page.evaluate(() => addTab('', '', 'https://elsewhere.test/?inappbrowser=true'));
  await page.getByRole('dialog', { name: 'Your session has ended' }).waitFor();
  // The new question is an element of the page and not a browser dialog, hence the count stays at
  // 2.
  expect([asked.length, await remark.inputValue()]).toEqual([2, 'half']);
  await page.context().close();
});

test('offline there is the address book; with a network again a panel’s button starts the page anew', async () => {
  const { page, told } = await openMain(true);
  expect(await page.getAttribute('#home iframe', 'src')).toBe('VELDMARK/pvqCONTACT.html');
  await page.goBack();
  await expect.poll(() => told).toEqual(['Lost Internet connection!']);
  await page.locator('.open-left-sidebar').first().click();
  await expect.poll(() => told).toHaveLength(2);
  // The button was pressed without a network: it brings a second message and leaves the address
  // book where it is.
  expect(await page.locator('#home iframe').count()).toBe(1);
  await setAway(page, false);
  await page.locator('.open-left-sidebar').first().click();
  await page.locator('#main_menu .tile').first().waitFor();
  await page.context().close();
});
