/*
 * Checks the log-on page from the first press to the main page: what is sent, what is stored, what
 * is shown when something fails, and how a changed password leads back to it. The tests share one
 * app but open their own pages, so storage starts empty in each. Most waits hang on a visible sign
 * such as a message, an address or an enabled button, because logOn only presses the button. Where
 * a request itself matters, the wait for it is set up before the press.
 */
import { constants, generateKeyPairSync, privateDecrypt } from 'node:crypto';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * Does not wait for an outcome, since the callers expect different ones: another address, a
 * message or a request.
 */
async function logOn(page: Page, user: string, password: string): Promise<void> {
  await page.fill('#user', user);
  await page.fill('#password', password);
  await page.click('#ok');
}

/**
 * Gives null for an item that is missing, and also for client if nothing was stored, so that
 * "keeps nothing" can be compared literally.
 */
const kept = (page: Page) =>
  page.evaluate(() => ({
    local: Object.fromEntries(
      ['userID', 'database', 'solution', 'LogonErrorCount', 'pushKey'].map((key) => [key, localStorage.getItem(key)]),
    ),
    client: JSON.parse(sessionStorage.getItem('clientInfo') ?? 'null'),
    cookies: document.cookie,
    everything: JSON.stringify({ ...localStorage }) + document.cookie,
  }));

test('a log-on leads to the main page and keeps what the next start needs, the password never in clear', async () => {
  const page = await app.newPage();
  await page.addInitScript(() => localStorage.setItem('pushKey', 'old'));
  await page.goto('/index.html?x=1');
  // Awaited only after the press, but set up before it; otherwise the request could be gone before
  // anyone listens. Requests without a body yield false.
  const sent = page.waitForRequest((request) => request.postData()?.includes('mode=logon') ?? false);
  // The log-on sends a deviceID that must not be empty, so the page first gets time to store its
  // uuid.
  await page.waitForFunction(() => localStorage.getItem('uuid'));
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('user');
  await logOn(page, 'Demo', 'demo');
  // Keeps the order of the fields, on which the positions below rely: [0] is data and [3] is user.
  const fields = [...new URLSearchParams((await sent).postData() ?? '')];
  expect(fields.map(([name]) => name)).toEqual(['data', 'mode', 'locale', 'user', 'password', 'designer']);
  const data = JSON.parse(fields[0][1]);
  expect(Object.keys(data)).toEqual(['userID', 'password', 'database', 'solution', 'deviceID', 'test']);
  // The name typed as 'Demo' goes out in small letters inside data, while the field user keeps it
  // as typed.
  expect(data).toMatchObject({ userID: 'demo', database: 'DW_CRUD', solution: 'SOLUTION1', test: 'abc' });
  expect(data.deviceID).toBeTruthy();
  expect(fields[3][1]).toBe('Demo');
  await page.waitForURL('**/main.html?x=1');
  const { local, client, cookies, everything } = await kept(page);
  expect(local).toMatchObject({ userID: 'demo', database: 'DW_CRUD', solution: 'SOLUTION1', LogonErrorCount: '0' });
  expect(client).toMatchObject({ LogonResult: 1, Database: 'DW_CRUD' });
  for (const cookie of ['user=demo', 'database=DW_CRUD', 'solution=SOLUTION1']) expect(cookies).toContain(cookie);
  expect(everything).not.toContain('"demo","demo"');
  await page.goto('/index.html');
  // The page fills in the password some time after loading, so its value is waited for and not
  // just read.
  await page.waitForFunction(() => (document.querySelector('#password') as HTMLInputElement).value === 'demo');
  expect(await page.inputValue('#user')).toBe('demo');
});

test('pressed before the page’s scripts are there, the password stays out of the address', async () => {
  const page = await app.newPage();
  // Without this script nothing handles the press, which leaves the form to the browser's own
  // behaviour.
  await page.route('**/logon.js*', (route) => route.abort());
  await page.goto('/index.html');
  await logOn(page, 'demo', 'demo');
  // Gives a submit by the browser time to begin; sent the plain way, the form would put its fields
  // into the address.
  await page.evaluate(() => new Promise(requestAnimationFrame));
  expect(page.url()).toBe(`${app.url}/index.html`);
  expect(await page.inputValue('#password')).toBe('demo');
});

test('a refused or failed log-on tells why and keeps nothing', async () => {
  const page = await app.newPage();
  await page.goto('/index.html');
  await logOn(page, 'demo', 'wrong');
  await page.waitForFunction(() => document.querySelector('#result')?.textContent === 'User and password does not match');
  // Reasons are shown as plain text, tags included. 'constructor' is a name that every object
  // inherits, so a careless lookup of the message would find a function; the page has to show
  // nothing. The last case drops 30 requests, so that repeated attempts fail too.
  const cases = [
    [{ text: '{"LogonResult":0,"message":"no key","UserPara1":"Locked <b>until</b> 9"}' }, 'Locked <b>until</b> 9'],
    [{ text: '{"LogonResult":0,"message":"constructor"}' }, ''],
    [{ text: 'Closed for today' }, 'Closed for today'],
    [{ title: 'Database is away' }, 'Database is away'],
    [{ drop: true, times: 30 }, 'Lost Internet connection!'],
  ] as const;
  for (const [answer, message] of cases) {
    await tell(page, 'next', { match: 'mode=logon', ...answer });
    // Put back in every round, so that the null at the end shows that a failed log-on removes it.
    await page.evaluate(() => localStorage.setItem('pushKey', 'old'));
    await page.click('#ok');
    // The button is disabled while a log-on is under way; once it is enabled again the message is
    // final.
    await page.waitForFunction(() => !(document.querySelector('#ok') as HTMLButtonElement).disabled);
    expect(await page.textContent('#result')).toBe(message);
  }
  await page.fill('#user', '');
  await page.press('#password', 'Enter');
  // Read without waiting, because the empty field is noticed in the page and no answer is needed.
  expect(await page.textContent('#result')).toBe('User: This field is required.');
  const { local, client } = await kept(page);
  expect([client, local]).toEqual([null, { userID: null, database: null, solution: null, LogonErrorCount: null, pushKey: null }]);
});

test('the page as browsers get it speaks one language, and says when cookies are blocked', async () => {
  const page = await app.newPage({ locale: 'zh-TW' });
  await page.addInitScript(() => Object.defineProperty(Navigator.prototype, 'cookieEnabled', { get: () => false }));
  await page.goto('/logon');
  expect(await page.locator('h1, label, #ok').allTextContents()).toEqual(['登入', '用戶', '密碼', '資料庫', '方案', '登入']);
  await tell(page, 'next', { match: 'IsWorkflow', title: 'Timeout, relogon please' }); // all that the server knows of it
  await logOn(page, 'demo', 'demo');
  await expect.poll(() => page.textContent('#result')).toContain('Cookie');
});

test('when the workflow side does not answer, the log-on stands and the page tells why it stays', async () => {
  const page = await app.newPage();
  await page.goto('/index.html');
  // Only the question about the workflow fails. The log-on before it succeeds, and that is why the
  // userID is kept although the page stays.
  await tell(page, 'next', { match: 'IsWorkflow', title: 'Workflow is away' });
  await logOn(page, 'demo', 'demo');
  await page.waitForFunction(() => document.querySelector('#result')?.textContent === 'Workflow is away');
  expect((await kept(page)).local.userID).toBe('demo');
});

test('the address decides the database, then the client settings, then the last log-on', async () => {
  const databases = JSON.stringify(['DW_CRUD', 'B', 'C'].map((value) => ({ value })));
  // A filled database in the address beats the setting, and the setting beats the stored one. An
  // empty '?database=' counts as none, and the case of the name does not matter. The list is
  // hidden in the two cases with a setting and shown in the three without.
  for (const [address, setting, stored, shown, chosen] of [
    ['?database=B', 'DW_CRUD', 'C', false, 'B'],
    ['', 'DW_CRUD', 'C', false, 'DW_CRUD'],
    ['?database=', '', 'C', true, 'C'],
    ['?DataBase=B', '', 'C', true, 'B'],
    ['', '', '', true, ''],
  ] as const) {
    const page = await app.newPage();
    await tell(page, 'next', { match: 'mode=getDatabases', text: databases });
    await page.addInitScript((value) => localStorage.setItem('database', value), stored);
    await page.route('**/settings.js', async (route) => {
      const body = await (await route.fetch()).text();
      // Appended after the original text, so this assignment has the last word over the one in the
      // settings.
      await route.fulfill({ contentType: 'text/javascript', body: `${body};defaultDatabase='${setting}'` });
    });
    await page.goto(`/index.html${address}`);
    // The three databases have arrived once there are more than two options; before that the
    // chosen value is not settled.
    await page.waitForFunction(() => document.querySelectorAll('#database option').length > 2);
    // The address is compared with itself only so that a failure shows which case it was.
    expect([address, await page.isVisible('#database'), await page.inputValue('#database')]).toEqual([address, shown, chosen]);
    await page.context().close();
  }
});

test('without a network a known user goes on to the main page, an unknown one stays', async () => {
  for (const [database, place] of [
    ['DW_CRUD', '/main.html'],
    ['', '/index.html'],
  ]) {
    const page = await app.newPage();
    await page.addInitScript((value) => {
      Object.defineProperty(Navigator.prototype, 'onLine', { get: () => false });
      Object.assign(localStorage, { userID: 'demo', database: value, solution: 'SOLUTION1', onLineState: 'true' });
    }, database);
    await page.goto('/index.html');
    await page.waitForFunction(
      (path) => location.pathname === path && (path === '/main.html' || !localStorage.getItem('onLineState')),
      place,
    );
    await page.context().close();
  }
});

test('with a public key the user and the password go encrypted', async () => {
  const { publicKey, privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });
  const page = await app.newPage();
  await page.goto('/index.html');
  const key = publicKey.export({ type: 'spki', format: 'pem' });
  // The key is added after the page has loaded, so the page has to look for it when the button is
  // pressed.
  await page.evaluate((value) => {
    document.body.append(Object.assign(document.createElement('input'), { type: 'hidden', id: '_PUBLICKEY', value }));
  }, `${key}`);
  const sent = page.waitForRequest((request) => request.postData()?.includes('mode=logon') ?? false);
  await logOn(page, 'Demo', 'Pass & wörd');
  const fields = new URLSearchParams((await sent).postData() ?? '');
  const decrypt = (name: string) => {
    // Without padding the decryption returns the whole block: a 0, a 2, random bytes other than 0,
    // another 0 and then the text. Searching from index 2 skips the leading 0 and finds the one
    // before the text.
    const bytes = privateDecrypt({ key: privateKey, padding: constants.RSA_NO_PADDING }, Buffer.from(fields.get(name) ?? '', 'base64'));
    return bytes.subarray(bytes.indexOf(0, 2) + 1).toString();
  };
  expect([decrypt('user'), decrypt('password')]).toEqual(['Demo', 'Pass & wörd']);
});

test('changed inside the main page, the password leads to a new log-on there, and on to one main page', async () => {
  const page = await app.newPage();
  await page.goto('/index.html');
  await page.waitForFunction(() => localStorage.getItem('uuid'));
  await logOn(page, 'demo', 'demo');
  await page.waitForURL('**/main.html');
  await page.locator('.tile').first().waitFor();
  await page.click('#btn-user');
  await page.locator('.user-menu button').first().click();
  const frame = page.frameLocator('#home iframe');
  await frame.locator('#opassword').fill('demo');
  for (const field of ['#password', '#cpassword']) await frame.locator(field).fill('new one');
  await frame.locator('button').click();
  await frame.locator('#user').fill('demo');
  await frame.locator('#password').fill('new one');
  await frame.locator('#ok').click();
  await page.waitForEvent('load');
  await page.locator('.tile').first().waitFor();
  // A single frame with the main page's address: the log-on inside the frame has replaced the
  // whole page instead of opening a second main page within it.
  expect(page.frames().map((one) => one.url())).toEqual([`${app.url}/main.html`]);
});

test('a changed password logs the user off; what went wrong is told, and a second press sends nothing', async () => {
  const page = await app.newPage();
  await page.goto('/index.html');
  await logOn(page, 'demo', 'demo');
  await page.waitForURL('**/main.html');
  await page.goto('/changepassword.html');
  // The confirmation equals the new password unless a third value is given.
  const change = async (old: string, password: string, confirmation = password) => {
    await page.fill('#opassword', old);
    await page.fill('#password', password);
    await page.fill('#cpassword', confirmation);
    await page.click('button');
  };
  const message = (text: string) =>
    page.waitForFunction((expected) => document.querySelector('#pwdMessage')?.textContent === expected, text);
  await change('demo', 'a', 'b');
  expect(await page.textContent('.formErrorMesg')).toBe('Password not match');
  await change('wrong', 'a');
  await message('ChangeError');
  // The note about the mismatch has to vanish with the next attempt, or it would stand beside the
  // server's message.
  expect(await page.isVisible('.formErrorMesg')).toBe(false);
  await tell(page, 'next', { match: 'ChangePassword', text: 'Too <short>' });
  await change('demo', 'a');
  await message('Too <short>');
  // The change takes effect but its answer gets lost: the log-on with 'made' further down works.
  await tell(page, 'next', { match: 'ChangePassword', lose: true });
  await change('demo', 'made');
  // The lost attempt is over when the button can be pressed again; a press before that would send
  // nothing.
  await page.waitForFunction(() => !document.querySelector<HTMLButtonElement>('[type=submit]')?.disabled);
  await change('demo', 'made'); // the old password is not in force any more
  await message('Password Change Successfully ');
  await page.waitForURL('**/index.html?relogin');
  await logOn(page, 'demo', 'made');
  await page.waitForURL('**/main.html?relogin');
  await page.goto('/changepassword.html');
  const sent: string[] = [];
  page.on('request', (request) => request.url().includes('ChangePassword') && sent.push(request.url()));
  // Full of characters with a meaning of their own in an address: unencoded, '+' would arrive as a
  // space, '%41' as 'A', and '&' would end the value. The log-on below shows that it was stored as
  // typed.
  await change('made', 'a&b=c+d %41');
  await page.press('#cpassword', 'Enter');
  await message('Password Change Successfully ');
  await page.waitForURL('**/index.html?relogin');
  expect(sent).toHaveLength(1);
  expect((await kept(page)).local.userID).toBeNull();
  await logOn(page, 'demo', 'a&b=c+d %41');
  await page.waitForURL('**/main.html?relogin');
});

test('the log-on page that the server delivers ends the session that was open', async () => {
  const page = await app.newPage();
  await page.goto('/logon');
  await logOn(page, 'demo', 'demo');
  await page.waitForURL('**/main.html');
  // Set up before the page is opened, because the page sends this request by itself while it
  // loads.
  const ended = page.waitForResponse((response) => response.url().endsWith('/logon') && response.request().method() === 'POST');
  await page.goto('/logon');
  expect((await ended).status()).toBe(200);
  await expect.poll(() => page.evaluate(() => sessionStorage.getItem('clientInfo'))).toBeNull();
  await page.goto('/main');
  // Asking for the main page and landing on the log-on shows that the session is gone on the
  // server too, not just in the tab.
  expect(new URL(page.url()).pathname).toBe('/logon');
});

test('the main page takes the menu over from the log-on, once, and asks for neither the menu nor the session itself', async () => {
  const page = await app.newPage();
  await page.goto('/index.html');
  await page.waitForFunction(() => localStorage.uuid);
  const asked = async (): Promise<string[]> => {
    await page.locator('#main_menu .tile').first().waitFor();
    // Clears the log as it reads, so the second call sees only what the reload has sent.
    const log = await tell<{ fields: [string, string][] }[]>(page, 'log', { clear: true });
    // Joins the values of a request without their names, giving for example 'getMenus,PVQ'. The
    // sorting further down makes the result independent of which request came first.
    const values = log.map(({ fields }) => fields.map(([, value]) => value).join());
    return values.filter((value) => ['getMenus,PVQ', 'checkSession'].includes(value)).sort();
  };
  await logOn(page, 'demo', 'demo');
  // One request for the menu across both pages, so the main page did not ask again.
  expect(await asked()).toEqual(['getMenus,PVQ']);
  // The handed-over menu is removed once it is used, and therefore the reload has to ask for the
  // menu and the session itself.
  expect(await page.evaluate(() => sessionStorage.getItem('menu'))).toBe(null);
  await page.reload();
  expect(await asked()).toEqual(['checkSession', 'getMenus,PVQ']);
});
