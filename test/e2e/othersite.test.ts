/*
 * Packs the pages into a temporary folder and runs them in Chromium against a server on a
 * different origin, once over http and once as files. Two servers take part: one hands out the
 * packed folder, the other answers the requests. They and the browser are shared by all tests here
 * and must be started in that order, since the second server needs the address of the first and
 * the packing needs that of the second. The last two tests need no browser and look at the packed
 * files themselves.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type Browser, chromium } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { packPages } from '../../scripts/phone.mjs';
import { type RunningServer, startServer } from '../../server/app.ts';

// The app as a phone has it: its pages come from another site than the server's answers, on an iPhone not even over http.
const root = mkdtempSync(join(tmpdir(), 'pages-'));
/**
 * Lies two levels below the root that the first server hands out, so the pages do not sit at the
 * top of their site.
 */
const folder = join(root, 'apps', 'orders');
let pages: RunningServer;
let server: RunningServer;
let browser: Browser;
let site: string;

beforeAll(async () => {
  pages = await startServer({ port: 0, www: root });
  // Names under localhost lead to the same machine, yet the browser treats this one as another
  // site than 127.0.0.1.
  site = pages.url.replace('127.0.0.1', 'phone.localhost');
  // Lists both places the pages come from, so that requests from either are accepted.
  server = await startServer({ port: 0, origins: [site, 'file://'], www: process.env.WWW || 'dist/www' });
  packPages(server.url, folder);
  // The second flag lets a page opened as a file read other files, which Chromium refuses by
  // default.
  const args = ['--disable-gpu', '--allow-file-access-from-files'];
  browser = await chromium.launch({ executablePath: process.env.CHROMIUM, args });
});
// Each part may be unset if the start failed, hence the optional calls. The folder goes last, when
// nothing serves it any more.
afterAll(async () => {
  await browser?.close();
  await pages?.close();
  await server?.close();
  rmSync(root, { recursive: true, force: true });
});

// The places are functions because the table is built before beforeAll has set the address of the
// site.
test.each([
  ['a folder of another site', () => `${site}/apps/orders`],
  ['a protocol of its own', () => pathToFileURL(folder).href],
])('from %s: log on, open a page with its rows, start again without a password', async (_name, place) => {
  const app = place();
  const page = await browser.newPage({ locale: 'en-US' });
  page.setDefaultTimeout(20000);
  const news = page.locator('.announcement.in');
  // An announcement can appear at any moment and cover the page; Playwright runs this handler
  // whenever it is in the way of an action.
  await page.addLocatorHandler(news, () => news.getByRole('button', { name: 'Close' }).click());
  await page.goto(`${app}/default.htm`);
  await page.waitForURL(`${app}/index.html`);
  await page.waitForFunction(() => localStorage.uuid);
  await page.fill('#user', 'demo');
  await page.fill('#password', 'demo');
  await page.click('#ok');
  await page.waitForURL(`${app}/main.html*`);
  await page.locator('#main_menu .tile', { hasText: 'Sales' }).click();
  await page.locator('#main_menu .tile', { hasText: /^Orders/ }).click();
  await page.frameLocator('#home iframe').locator('#dgMaster tbody tr').first().waitFor();
  expect(await page.evaluate('webSiteUrl')).toBe(server.url);
  // Drops the session cookie but not localStorage, so the next start must get in with what is
  // stored there.
  await page.context().clearCookies();
  await page.goto(`${app}/default.html`);
  await page.waitForURL(`${app}/main.html`);
  await page.locator('#main_menu .tile').first().waitFor();
  // the session is lost, and the stored password brings it back before the next menu is read
  await page.context().clearCookies();
  // Waits from before the click, because the log-on request is sent as a result of it. Requests
  // without a body count as no match.
  const logon = page.waitForRequest((request) => request.postData()?.includes('mode=logon') ?? false);
  await page.locator('#main_menu .tile', { hasText: 'Sales' }).click();
  expect((await logon).url()).toContain(server.url);
  await page.locator('#main_menu .tile', { hasText: /^Orders/ }).waitFor();
  // The session was renewed in place: the address shows no detour over the log-on page.
  expect(page.url()).toBe(`${app}/main.html`);
});

test('a half-filled page of the server is not left without a question', async () => {
  const page = await browser.newPage({ locale: 'en-US' });
  page.setDefaultTimeout(20000);
  const news = page.locator('.announcement.in');
  await page.addLocatorHandler(news, () => news.getByRole('button', { name: 'Close' }).click());
  await page.goto(`${site}/apps/orders/index.html`);
  await page.waitForFunction(() => localStorage.uuid);
  for (const field of ['#user', '#password']) await page.fill(field, 'demo');
  await page.click('#ok');
  await page.locator('#main_menu .tile', { hasText: 'Server pages' }).click();
  await page.locator('#main_menu .tile', { hasText: 'Products' }).click();
  const frame = page.frameLocator('#home iframe');
  await frame.locator('[command=edit_row]').first().click();
  await frame.locator('#dfMaster [name=Unit]').fill('box of 12');
  const asked = page.waitForEvent('dialog');
  const back = page.locator('.header-icon-1');
  // Not awaited here, since the click does not finish while the question is open. The question is
  // dismissed first, then the click is awaited.
  const press = back.click();
  await (await asked).dismiss();
  await press;
  // Dismissing means staying, so the page and the typed text must still be there.
  expect(await frame.locator('#dfMaster [name=Unit]').inputValue()).toBe('box of 12');
  await frame.locator('#dfMaster .form-submit').click();
  await frame.locator('#dfMaster').waitFor({ state: 'hidden' });
  await back.click(); // a dialog would be dismissed, and keep the page
  await page.locator('#main_menu .tile').first().waitFor();
});

test('packing again replaces the earlier pages alone; a folder of somebody else is refused', () => {
  const again = join(root, 'again');
  packPages('https://old.test', again);
  // A file that the packing did not make has to survive the second packing.
  writeFileSync(join(again, 'web.config'), 'theirs');
  packPages('https://new.test', again);
  expect(readFileSync(join(again, 'settings.js'), 'utf8')).toContain('window.webSiteUrl = "https://new.test";');
  expect(existsSync(join(again, 'web.config'))).toBe(true);
  // The scripts folder holds what the pages use and leaves out the console's script.
  expect(['core', 'console'].map((name) => existsSync(join(again, 'scripts', `${name}.js`)))).toEqual([true, false]);
  // The root has content but no sign of an earlier pack, so it is refused before anything is
  // removed; the pack inside it still stands afterwards.
  expect(() => packPages('https://new.test', root)).toThrow('no earlier pack');
  expect(existsSync(folder)).toBe(true);
});

test('the notices of all packages that stand in the pages are packed with them, and no others', () => {
  const notices = readFileSync(join(folder, 'third-party-licenses.txt'), 'utf8');
  // Notices are parted by lines of exactly 80 dashes, and each starts with the name of its
  // package.
  const names = notices.split(/^-{80}$/m).map((notice) => notice.trim().split(' ')[0]);
  expect(names).toEqual(expect.arrayContaining(['jquery', 'bootstrap', 'fomantic-ui-css', 'lucide', 'echarts', 'qrcode-generator']));
  expect(names).not.toContain('express');
  for (const owner of ['OpenJS Foundation', 'Mike Bostock', 'Timmy Willison'])
    expect(notices).toMatch(new RegExp(`^Copyright .*${owner}`, 'm'));
});
