/*
 * Drives the main page of a logged-on user in a browser, on a phone and at a desk: its menu, its
 * framed pages, its panels, the way out and what a start loads. All tests share one running app,
 * and all but the one that begins at the log-on page get their page from openMain, which returns
 * once the first tile is there. Through tell a test makes the server hold or refuse an answer, end
 * up with new rows, or show its log. Such an order has to be given before the action that it is
 * meant for, and a held answer is released afterwards.
 */
import type { BrowserContextOptions, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, answered, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * The test of the framed page compares its area with these 390 by 844 pixels.
 */
const phone: BrowserContextOptions = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };
const desk: BrowserContextOptions = { viewport: { width: 1440, height: 900 } };

/** The main page of a logged-on user whose phone speaks that language. */
async function openMain(langCode: string, size: BrowserContextOptions): Promise<Page> {
  // The size is spread last, so a caller could also replace the user with it.
  const page = await app.newPage({ user: 'demo', ...size });
  const stored = { langCode, userID: 'demo', uuid: 'device', database: 'DW_CRUD', solution: 'SOLUTION1' };
  // Runs before the page's own scripts at every load, so a reload finds the user logged on as
  // well.
  await page.addInitScript((entries) => {
    // Only missing entries are written: whatever the page itself has changed in localStorage
    // outlives a reload. The sessionStorage entry below is written anew each time.
    for (const [name, value] of Object.entries(entries)) if (!localStorage.getItem(name)) localStorage.setItem(name, value);
    sessionStorage.setItem('clientInfo', '{"LogonResult":1,"UserID":"demo","UserName":"Daniel Mok"}');
  }, stored);
  await page.goto('/main.html');
  await page.waitForSelector('.tile');
  return page;
}

/**
 * Takes the texts as they are at this moment, without waiting; callers first wait for something
 * that proves the list is drawn.
 */
const texts = (page: Page, selector: string) => page.locator(selector).allInnerTexts();

// The first text is the title of the whole menu, the other two are its first entries. The test
// takes them apart as main and first.
test.each([
  ['en-us', ['Main', 'Sales', 'Staff'], 'Change Password'],
  ['zh-tw', ['主頁', '業務', '人事'], '修改密碼'],
  ['zh-hans-cn', ['主页', '销售', '人事'], '修改密码'],
])('tiles, side menu and user menu in %s, also after a reload', async (language, [main, ...first], password) => {
  const page = await openMain(language, phone);
  await page.reload();
  await page.waitForSelector('.tile');
  expect((await texts(page, '.tile')).slice(0, 2)).toEqual(first);
  expect(await page.title()).toBe(main);
  expect(await page.innerText('.header-title')).toBe(main);
  await page.click('.header-icon-1');
  await page.waitForSelector('.active-sidebar-box .menu-item');
  // The child selectors leave out deeper levels, so the first three texts are the root and its
  // first two folders.
  expect((await texts(page, '.sidebar-menu > * > .menu-text, .submenu-block > * > .menu-text')).slice(0, 3)).toEqual([main, ...first]);
  // A click goes to the middle of an element unless told otherwise; this one lands near the right
  // edge of the 390 pixels.
  await page.click('.sidebar-tap-close', { position: { x: 350, y: 400 } });
  await page.click('#btn-user');
  expect((await page.innerText('.user-menu button >> nth=0')).trim()).toBe(password);
});

test('on a phone: folder, page, back to the folder, back to the top; a page from the menu tab comes to the front', async () => {
  const page = await openMain('en-us', phone);
  // Every page opened from here on is changepassword.html, whatever the menu names. The inner
  // function takes hold of the present addTab before it is replaced; calling window.addTab inside
  // would call itself without end.
  await page.evaluate(() =>
    Object.assign(window, {
      addTab: (
        (open) => (id: string, title: string) =>
          open(id, title, 'changepassword.html')
      )(window.addTab),
    }),
  );
  await page.click('text=Sales');
  await page.click('.tile >> text=Customers by credit');
  // A frame locator is looked up anew at each use, so it also serves for the page opened from the
  // menu tab further down.
  const frame = page.frameLocator('#home > iframe');
  await frame.locator('input').first().waitFor();
  const area = await page.locator('#home > iframe').boundingBox();
  const header = (await page.locator('nav').boundingBox())?.height ?? 0;
  // The page fills all that the header leaves: under a header of 44 pixels it would be 800 high.
  expect(area).toEqual({ x: 0, y: header, width: 390, height: 844 - header });
  await page.click('.header-icon-1');
  await page.click('.tile >> text=Products');
  await page.waitForSelector('#home > iframe');
  await page.click('.header-icon-1');
  await page.waitForSelector('.tile >> text=Products');
  await page.click('.header-icon-1');
  await page.waitForSelector('.tile >> text=Staff');

  await page.click('.activate-tab-2');
  await page.click('#menu >> text=Find customers');
  await frame.locator('input').first().waitFor();
  expect(await page.isVisible('#tab-2')).toBe(false);
});

// The first column only completes the title. The second decides whether the test waits for the
// folder between the two halves.
test.each([
  ['has come', true],
  ['is on its way', false],
])('a double press on the back arrow leads up two levels, also when the folder %s at the second half', async (_, waits) => {
  const page = await openMain('en-us', phone);
  await page.click('text=Sales');
  await page.click('.tile >> text=Customers by credit');
  await page.waitForSelector('#home > iframe');
  await page.hover('.header-icon-1');
  // The hold has to stand before the first press, or the folder's menu could arrive before the
  // second one.
  if (!waits) await tell(page, 'next', { match: 'mode=getMenus', hold: true });
  // Bare mouse events go to wherever the pointer rests and wait for nothing, unlike click. The
  // counts 1 and 2 make the browser take them for one double click.
  for (const clickCount of [1, 2]) {
    await page.mouse.down({ clickCount });
    await page.mouse.up({ clickCount });
    if (waits) await page.waitForSelector('.tile');
  }
  // Staff is a tile of the top level. It has to show while the answer is still held, since the
  // release comes only after this wait.
  await page.waitForSelector('.tile >> text=Staff');
  await tell(page, 'release');
  // At the top level the same button opens the side panel, so a press too many would have left it
  // open.
  expect(await page.locator('.active-sidebar-box').count()).toBe(0);
});

test('a start without a menu says why, and can be tried again', async () => {
  const page = await openMain('en-us', phone);
  // Given only after openMain, which could not return without a menu.
  await tell(page, 'next', { match: 'getMenus', title: 'The menu is away', times: 2 });
  await page.reload();
  await page.getByRole('alert').getByText('The menu is away').waitFor();
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.waitForSelector('.tile');
});

test('at a desk the menu stays beside the page', async () => {
  const page = await openMain('en-us', desk);
  await page.click('#menu >> text=Products');
  await page.waitForSelector('#home > iframe');
  expect(await page.isVisible('#menu >> text=Products')).toBe(true);
  await page.click('#menu >> text=Main');
  await page.waitForSelector('.tile >> text=Sales');
});

test('by keyboard the panels, the tools and the user menu can be reached, stay in front and give the keyboard back', async () => {
  const page = await openMain('en-us', desk);
  // The title goes before the text, so a button that shows only an icon can be told by name too.
  const focused = () => page.evaluate(() => (document.activeElement as HTMLElement).title || document.activeElement?.textContent?.trim());
  // Each row holds what opens the panel, what has the focus first, and what Tab then reaches in
  // this order.
  for (const [opener, first, ...others] of [
    ['.open-left-sidebar', 'Close', 'Main'],
    ['.header .footer-menu-open', 'Main', 'Address book'],
    ['#btn-user', 'Daniel Mok', 'Change Password', 'Messages', 'Logoff'],
  ]) {
    // Focus and Enter instead of a click: the opener has to hold the keyboard if it is to get it
    // back after Escape.
    await page.focus(opener);
    await page.keyboard.press('Enter');
    await expect.poll(focused).toBe(first);
    for (const entry of others) {
      await page.keyboard.press('Tab');
      await expect.poll(focused).toBe(entry);
    }
    await page.keyboard.press('Escape');
    await page.locator(`${opener}:focus`).waitFor();
    // Waits until none of the three kinds of panel is visible, so the next round does not start
    // under an old one.
    await page.locator('.user-menu, .footer-menu-close, .active-sidebar-box').filter({ visible: true }).waitFor({ state: 'hidden' });
  }
  // An element left inert would keep its part of the page out of reach after the last panel has
  // gone.
  expect(await page.locator('[inert]').count()).toBe(0);
});

/** As a hand does it: what the first half has moved by then meets the second one. */
async function pressTwice(page: Page, selector: string): Promise<void> {
  await page.hover(selector); // once it stands still
  for (const clickCount of [1, 2]) {
    await page.mouse.down({ clickCount });
    await page.mouse.up({ clickCount });
    // Gives the page time to react, so that the second half falls on whatever the first has
    // brought under the pointer.
    await page.waitForTimeout(120);
  }
}

test('a double press opens one folder, and one entry of the tools, whatever stands in its place by then', async () => {
  const page = await openMain('en-us', desk);
  const { url } = app;
  const opened: string[] = [];
  // Counts only frames directly inside the main page, and cuts off the address of the app, which
  // leaves the bare path.
  page.on('framenavigated', (frame) => void (frame.parentFrame() === page.mainFrame() && opened.push(frame.url().replace(url, ''))));
  await pressTwice(page, '.tile >> text=Sales');
  await page.waitForSelector('.tile >> text=Products');
  for (const entry of ['Address book', 'Announcement']) {
    await page.click('.header .footer-menu-open');
    await page.locator('.footer-menu-item:focus').waitFor(); // all entries stand in their places
    await pressTwice(page, `.footer-menu-item >> text=${entry}`);
    await page.locator('.footer-menu-close').waitFor({ state: 'hidden' });
    await page.locator('#home > iframe').waitFor();
  }
  await answered(page);
  // Two paths in this order and no third: a second half that opened a tile of the folder, or an
  // entry twice, would lengthen the list.
  expect(opened).toEqual(['/VELDMARK/pvqCONTACT.html', '/VELDMARK/pvqANNOUNCEMENT.html']);
});

test('whoever logs off is gone at once, also when the server takes its time', async () => {
  const page = await openMain('en-us', desk);
  await tell(page, 'next', { match: 'mode=logout', hold: true });
  // Both are read in one go, left to right, so no answer can come between them: the body must be
  // hidden when logoff returns.
  expect(await page.evaluate(() => [window.logoff(), document.body.checkVisibility()])).toEqual([undefined, false]);
  // The log-on page has to come while the answer to the logout is still held.
  await page.waitForURL('**/index.html?relogin');
  await tell(page, 'release');
});

test('whoever has typed something into an order or a work item is asked before the page goes', async () => {
  const page = await openMain('en-us', desk);
  const asked: string[] = [];
  // The handler reads this at each dialog, so turning it later changes the answer from then on.
  let agrees = false;
  page.on('dialog', (dialog) => {
    asked.push(dialog.message());
    void (agrees ? dialog.accept() : dialog.dismiss());
  });
  const frame = page.frameLocator('#home > iframe');
  const remark = frame.locator('#dfMaster [name=REMARK]');
  await page.click('text=Sales');
  await page.click('.tile >> text=/^Orders/');
  await frame.getByRole('button', { name: 'Add' }).click();
  await remark.fill('Half');
  await page.click('.header-icon-1');
  await page.click('#menu >> text=Find customers');
  // The arrow and the menu entry have each asked once and were refused, so there are two messages
  // and the form still has its text.
  expect([asked, await remark.inputValue()]).toEqual([Array(2).fill(expect.stringContaining('is not saved')), 'Half']);
  // The timer lets evaluate return first. A reload from within it would hold up the call with the
  // browser's question.
  await page.evaluate(() => void setTimeout(() => window.location.reload()));
  await expect.poll(() => asked.length).toBe(3); // in the browser's own words
  expect(await remark.inputValue()).toBe('Half');
  agrees = true;
  // This press asks for the fourth time and is now agreed to; the next one goes from the folder to
  // the top and asks nothing.
  await page.click('.header-icon-1');
  await page.click('.header-icon-1');

  await page.click('.tile >> text=Workflow');
  await page.click('.tile >> text=Work items');
  await frame.locator('#dgTodo tbody tr', { hasText: 'Order' }).first().locator('[command=open]').click();
  await remark.fill('Half');
  await page.click('#btn-user');
  // Counted from 0, this is the entry after the password and the messages: Logoff.
  await page.click('.user-menu button >> nth=2');
  await page.waitForURL(/index/);
  // Three refusals, one agreed step back and one log-off make five. A question by the browser on
  // top would be the sixth.
  expect(asked).toHaveLength(5); // the browser has not asked once more
});

test('the link of a message asks whoever has typed something, once', async () => {
  const page = await openMain('en-us', desk);
  await tell(page, 'query', { sql: "INSERT INTO MESSAGES VALUES ('demo', 'Look', '20260102030405', 'N', 'PVQ/PVQSchedule.html')" });
  const asked: string[] = [];
  // The length is read after the push: the first question is refused and every later one accepted.
  page.on('dialog', (dialog) => {
    // The type tells the page's own question, "confirm", from the browser's, "beforeunload".
    asked.push(dialog.type());
    void (asked.length > 1 ? dialog.accept() : dialog.dismiss());
  });
  const frame = page.frameLocator('#home > iframe');
  await page.click('text=Sales');
  await page.click('.tile >> text=/^Orders/');
  await frame.getByRole('button', { name: 'Add' }).click();
  await frame.locator('#dfMaster [name=REMARK]').fill('Half');
  await page.evaluate(() => window.showMsg());
  const link = page.locator('#message').getByText('Look');
  await link.click();
  await expect.poll(() => asked).toEqual(['confirm']);
  await link.click();
  await page.waitForURL('**/PVQSchedule.html');
  expect(asked).toEqual(['confirm', 'confirm']);
});

/**
 * One request in the server's log. Entries without a status are left out when the test counts.
 */
interface Asked {
  path: string;
  fields: [string, string][];
  status?: number;
}

/** Waits until the page has fetched what the next one loads. */
const fetchedAhead = (page: Page) =>
  page.waitForFunction(() => {
    const ahead = [...document.querySelectorAll<HTMLLinkElement>('[rel=prefetch]')];
    // The minimum matters: every() is true for an empty list, so a page that has not yet added its
    // links would pass at once.
    return ahead.length > 3 && ahead.every(({ href }) => performance.getEntriesByName(href).length);
  });

/** The files of the release that a page had to ask the server for; "lazy" ones come when they are needed. */
const loadedAnew = () => {
  const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  // Keeps addresses with "?v=" and without "lazy". A transferSize of 0 means that the file came
  // from the cache, so those drop out. The function runs inside the page and can use nothing from
  // this module.
  return files.filter(({ name, transferSize }) => /^(?!.*lazy).*\?v=/.test(name) && transferSize).map(({ name }) => name);
};

test('the main page finds its scripts and sheets there when the log-on page has rested', async () => {
  const page = await app.newPage(desk);
  await page.goto('/index.html?relogin');
  // Logging on earlier would leave before the files are there, and the main page would have to
  // load them itself.
  await fetchedAhead(page);
  await page.fill('#user', 'demo');
  await page.fill('#password', 'demo');
  await page.click('#ok');
  await page.waitForURL('**/main.html?relogin');
  await page.waitForSelector('.tile');
  expect((await page.evaluate(loadedAnew)).filter((name) => /main|menu/.test(name))).toEqual([]);
});

test('a start asks for each thing once, without a database; the first framed page then finds its scripts and sheets there', async () => {
  const page = await openMain('en-us', desk);
  // The first start has to be over before the log is cleared; what is counted belongs to the
  // reload alone.
  await page.waitForFunction(() => localStorage.lastUpdateTime);
  await tell(page, 'log', { clear: true });
  await page.reload();
  // Makes one line of each request. A field is a pair and joins with a comma, which is why the
  // parts below read "MODULETYPE,PVQ".
  const asked = async () =>
    (await tell<Asked[]>(page, 'log')).filter(({ status }) => status).map(({ path, fields }) => `${path} ${fields.join('&')}`);
  const count = async (...parts: string[]) => {
    const all = await asked();
    return parts.map((part) => all.filter((one) => one.includes(part)).length);
  };
  await fetchedAhead(page);
  // The parts are found anywhere in a line, so "MODULETYPE,PVQ" also matches the request for
  // PVQApp. Its 2 therefore stands for one request each.
  await expect.poll(() => count('checkSession', 'MODULETYPE,PVQApp', 'MODULETYPE,PVQ', 'sCONTACT')).toEqual([1, 1, 2, 1]);
  expect(await page.evaluate(() => performance.getEntriesByType('resource').filter(({ name }) => name.includes('/lazy/')).length)).toBe(0);

  await page.click('text=Sales');
  await page.click('.tile >> text=/^Orders/');
  await page.frameLocator('#home > iframe').locator('tbody td').first().waitFor();
  // The main frame is number 0, so this asks the framed page what it had to load.
  expect(await page.frames()[1].evaluate(loadedAnew)).toEqual([]);
});
