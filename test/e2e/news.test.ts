// What reaches a user by itself or from colleagues: contacts, announcements and push messages.
import type { BrowserContextOptions, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const phone: BrowserContextOptions = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };
/**
 * Entries that openMain puts into localStorage, so that the main page opens without a logon form
 * being filled.
 */
const known = { langCode: 'en-us', userID: 'demo', uuid: 'device', database: 'DW_CRUD', solution: 'SOLUTION1' };

/**
 * Opens the main page as on a phone. Listeners, stored entries and the route are set before goto,
 * since what happens while the page loads would be missed otherwise. `said` gathers dialogs and
 * console lines together, in order of arrival, and keeps growing while a test runs.
 */
async function openMain(more: { news?: boolean; orvoApp?: string } = {}): Promise<{ page: Page; said: string[] }> {
  const page = await app.newPage({ user: 'demo', ...phone, news: more.news });
  page.setDefaultTimeout(20000);
  const said: string[] = [];
  page.on('dialog', (dialog) => {
    said.push(dialog.message());
    void dialog.accept();
  });
  page.on('console', (line) => said.push(line.text()));
  // An init script runs on every load and in every frame. Entries are therefore written just where
  // they are missing, or a reload would undo what the page itself has stored. The function runs in
  // the browser and can't see `known`, which is passed in as its argument.
  await page.addInitScript((entries) => {
    for (const [name, value] of Object.entries(entries)) if (!localStorage.getItem(name)) localStorage.setItem(name, value);
    sessionStorage.setItem('clientInfo', '{"LogonResult":1,"UserID":"demo","DatabaseType":"sqlite"}');
  }, known);
  if (more.orvoApp !== undefined)
    await page.route('**/orvoApp.xml', (route) => route.fulfill({ body: more.orvoApp, contentType: 'text/xml' }));
  await page.goto('/main.html');
  await page.waitForSelector('.tile');
  return { page, said };
}

const frame = (page: Page) => page.frameLocator('#home > iframe');
/**
 * Returns before the tab has loaded, so callers have to wait for something inside the frame.
 */
const openPage = (page: Page, name: string) => page.evaluate((file) => void window.addTab('menu_X', 'X', `VELDMARK/${file}.html`), name);
/**
 * The child signs keep rows of nested tables out of the count.
 */
const rows = (page: Page) => frame(page).locator('#dgMaster > tbody > tr');

test('after one synchronisation a colleague is found without a network, ready to be called and mailed', async () => {
  const { page, said } = await openMain();
  await page.waitForFunction(() => localStorage.lastUpdateTime);
  // Listening starts before the page is opened and is awaited afterwards: awaited here, it would
  // block the opening; begun later, it could miss the response.
  const firstRead = page.waitForResponse((response) => !!response.request().postData()?.includes('queryWord'));
  await openPage(page, 'pvqCONTACT');
  await (await firstRead).finished();
  const field = frame(page).locator('#dgMasterqueryObj_DISPLAYNAME');
  await field.waitFor();
  // A string is evaluated in the main page: the wait lasts until its global `db` is set, and only
  // then is the network cut.
  await page.waitForFunction('db');
  await page.context().setOffline(true);
  // Three letters are enough to start the search without Enter.
  await field.pressSequentially('mok');
  await rows(page).first().waitFor();
  expect(await rows(page).count()).toBe(1);
  expect(
    await rows(page)
      .locator('a')
      .evaluateAll((links) => links.map((link) => link.getAttribute('href'))),
  ).toEqual(['tel:110', 'mailto:daniel@harbourpine.example']);
  await frame(page).locator('#button-update').click();
  await field.fill(' ');
  await frame(page).locator('.form-query').click();
  // The last two entries are compared, in order: first the refused update, then the query for a
  // mere blank. Neither may clear the row that was found, as the next line checks.
  expect(said.slice(-2)).toEqual(['Lost Internet connection!', 'Enter a name or an extension']);
  expect(await rows(page).count()).toBe(1);

  await page.context().setOffline(false);
  // An empty list as the answer to the coming request that matches stands for a synchronisation
  // without news.
  await tell(page, 'next', { match: 'sCONTACT.APP_SQ_AD_USER_V', text: '[]' });
  await frame(page).locator('#button-update').click();
  await expect.poll(() => said.at(-1)).toBe('There is nothing new.');
  // Without the time of the last update, the same button has to load the whole book again, which
  // its message tells.
  await page.evaluate(() => localStorage.removeItem('lastUpdateTime'));
  await frame(page).locator('#button-update').click();
  expect(said.at(-1)).toBe('Address book: Loading... ');
});

test('an address book that could not be read at the start is read when somebody opens it, or asks for what is new', async () => {
  const { page } = await openMain();
  const isRead = () => page.waitForFunction(() => localStorage.lastUpdateTime);
  await isRead();
  // The order counts: the second way presses a button in the frame that the first has opened. The
  // time is removed before each, or isRead would be satisfied by the old one.
  for (const ask of [() => openPage(page, 'pvqCONTACT'), () => frame(page).locator('#button-update').click()]) {
    await page.evaluate(() => localStorage.removeItem('lastUpdateTime'));
    await ask();
    await isRead();
  }
});

test('in a long address book every value stands below its title', async () => {
  const page = await app.newPage({ user: 'demo' });
  // Counts i from 1 to 200, which gives the USER_IDs 9001 to 9200. They are inserted before the
  // main page opens, so its first synchronisation brings them along.
  const people = `WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 200)
    INSERT INTO CONTACTS (USER_ID, FULL_NAME, DISPLAYNAME, ACCOUNT_TYPE, ENABLED) SELECT i + 9000, 'P' || i, 'Person', 1, 1 FROM n`;
  await tell(page, 'query', { sql: people });
  await page.addInitScript(() => localStorage.setItem('userID', 'demo'));
  await page.goto('/main.html');
  await page.waitForFunction(() => localStorage.lastUpdateTime);
  await openPage(page, 'pvqCONTACT');
  await frame(page).locator('#dgMasterqueryObj_DISPLAYNAME').pressSequentially('person');
  // nth counts from 0, so this waits for the 151st row, by which time the long table is well
  // filled.
  await frame(page).locator('.long-table > tbody > tr').nth(150).waitFor({ state: 'attached' });
  // Left edges of the cells in the first row of a table part, in pixels.
  const edges = (part: string) =>
    frame(page)
      .locator(`${part} > tr:first-child > *`)
      .evaluateAll((cells) => cells.map((cell) => cell.getBoundingClientRect().x));
  const titles = await edges('thead');
  // sort needs the comparison, as it would otherwise order numbers as text, with 100 before 20.
  expect(titles).toEqual([...titles].sort((one, other) => one - other)); // side by side
  expect(await edges('tbody')).toEqual(titles);
});

test('typing searches from the third letter on, and for the same text once; Enter searches for any', async () => {
  const { page } = await openMain();
  await page.evaluate(() => {
    const searched: string[] = [];
    // Puts a recorder in the place of the main page's selectRecords, so the test sees which texts
    // are searched without depending on rows.
    Object.assign(window, { searched, selectRecords: (value: string) => searched.push(value) });
  });
  await openPage(page, 'pvqCONTACT');
  const field = frame(page).locator('#dgMasterqueryObj_DISPLAYNAME');
  // Enter in the empty field records nothing, `a` and `ab` are too short, and `abc` is searched.
  // Backspace leaves `ab`, again too short; `c` restores `abc`, the text searched last, so nothing
  // happens. After one more Backspace, Enter searches for `ab` in spite of its length.
  await field.press('Enter');
  await field.pressSequentially('abc');
  await field.press('Backspace');
  await field.press('c');
  await field.press('Backspace');
  await field.press('Enter');
  await expect.poll(() => page.evaluate('searched')).toEqual(['abc', 'ab']);
  // Enter also moves the focus from the field to the query button.
  expect(await frame(page).locator('.form-query:focus').count()).toBe(1);
  // Unlike typing, the button searches on each press, also for an unchanged text: two presses add
  // `ab` twice.
  await frame(page).locator('.form-query').click();
  await frame(page).locator('.form-query').click();
  expect(await page.evaluate('searched')).toEqual(['abc', 'ab', 'ab', 'ab']);
});

test('an announcement is shown until the user has read it, as text with its lines', async () => {
  const { page } = await openMain({ news: true });
  const dialog = page.locator('.announcement.in');
  // Waiting for the title tells one announcement from the next, as they share a locator. The text
  // is read before the button takes the dialog away.
  const answer = async (title: string, button: string) => {
    await dialog.getByRole('heading', { name: title }).waitFor();
    const text = await dialog.locator('p').innerText();
    await dialog.getByRole('button', { name: button }).click();
    return text;
  };
  // The line break must survive between the two sentences; in the third announcement, the signs of
  // markup must appear as text.
  expect(await answer('Warehouse closed on Friday', 'Have read')).toMatch(/count\.\nOrders/);
  await answer('新版型錄', 'Close');
  expect(await answer('Prices of <paper & boxes>', 'Have read')).toContain('"Old" prices');
  await page.waitForSelector('.announcement', { state: 'detached' });

  await page.reload();
  // Closing is not reading: the announcement that was closed returns after a reload, while the two
  // marked as read stay away.
  await answer('新版型錄', 'Close');
  await openPage(page, 'pvqANNOUNCEMENT');
  await rows(page).first().waitFor();
  expect(await rows(page).allInnerTexts()).toEqual([expect.stringContaining('新版型錄已上線。\n請於本週內通知您的客戶。')]);
  await rows(page).locator('button:visible').click();
  await expect.poll(() => rows(page).count()).toBe(0);
  // The log now names the three announcements once each: two read in the dialog, the last through
  // the button in its row.
  expect(await tell(page, 'query', { sql: 'SELECT * FROM ANNOUNCEMENT_LOG ORDER BY 1' })).toEqual(
    [1, 2, 3].map((id) => ({ ANNOUNCEMENT_ID: id, SENDING_TARGET_ID: 'demo' })),
  );
});

/**
 * Sends the page a push event. `more` is spread last and replaces whole entries, so an
 * additionalData given there is not merged with the default.
 */
const push = (page: Page, more: object) =>
  page.evaluate((detail) => window.dispatchEvent(new CustomEvent('push', { detail })), {
    message: 'Please approve',
    title: 'Unseen',
    additionalData: { foreground: true },
    ...more,
  });

test('a push message opens its workflow item, whatever signs the item holds', async () => {
  const { page, said } = await openMain();
  await page.waitForFunction(() => localStorage.pushKey);
  const item = { FLOWPATH: 'a;"b"&c', FORM_PRESENTATION: `NAME='O''Hara & "Co"'`, WEBFORM_NAME: 'PVQ.my.page' };
  // The first entry is a decoy with another FLOWPATH. From the PARAMETERS of the second, `note`
  // becomes a field and `FLOWPATH=new` replaces the item's own value; the empty part, `x` without
  // a sign of equality and `a=1=2` with two of them leave nothing behind. The percent sign stays
  // as it is.
  const items = [
    { ...item, FLOWPATH: 'other' },
    { ...item, PARAMETERS: `note=it's "50%" <b>&&x&a=1=2&FLOWPATH=new` },
  ];
  await page.route('**/PVQ/my.page.html*', (route) => route.fulfill({ body: 'The item', contentType: 'text/html' }));
  const answer = (list: object) => tell(page, 'next', { match: 'SystemHandle_Flow2', text: JSON.stringify(list) });

  for (const more of [{}, { listID: 'L', additionalData: { foreground: false } }]) await push(page, more);
  // A WEBFORM_NAME that forms a script address must lead to a message instead of being opened.
  await answer([{ ...item, WEBFORM_NAME: 'javascript:alert(1)//' }]);
  await push(page, { listID: 'L', flowpath: item.FLOWPATH });
  await expect.poll(() => said.at(-1)).toContain('name no page of this site');
  // Three pushes so far, with a list or without, in the foreground or not: each shows its message
  // once.
  expect(said.filter((line) => line.includes('approve'))).toEqual(Array(3).fill('Please approve'));
  // Here the answer carries a title instead of a list, and that title is what the user gets to
  // read.
  await tell(page, 'next', { match: 'SystemHandle_Flow2', title: 'No list' });
  await push(page, { listID: 'L', flowpath: item.FLOWPATH });
  await expect.poll(() => said.at(-1)).toBe('No list');

  await answer(items);
  await push(page, { listID: 'L&1', flowpath: item.FLOWPATH });
  // Just the first dot of `PVQ.my.page` parts folder and file; the second stays in the name. The
  // address carries a key of eight hexadecimal digits, not the item.
  await page.waitForURL(/\/PVQ\/my\.page\.html\?p=[0-9a-f]{8}$/);
  // slice(3) cuts off `?p=`; what remains is the key under which sessionStorage keeps the item.
  const kept = await page.evaluate(() => sessionStorage.getItem(location.search.slice(3)));
  expect(JSON.parse(kept ?? '')).toEqual({ ...item, FLOWPATH: 'new', note: `it's "50%" <b>` });
  const log = await tell<{ path: string; fields: string[][] }[]>(page, 'log');
  // The last call is the one for `L&1`; its id must arrive as one field, not split at the sign.
  expect(log.filter(({ path }) => path.includes('Flow2')).pop()?.fields).toEqual([
    ['Type', 'ToDoList'],
    ['listID', 'L&1'],
  ]);
});

/**
 * The keys become element names in the file, so their spelling counts, apn_acvive included.
 */
const settings = {
  sender_id: '7',
  server_api_key: 'key-of-the-server',
  p12_file_path: 'push.p12',
  p12_file_password: 'word-of-the-file',
  apn_acvive: 'true',
  apn_type: 'production',
  gcm_active: 'true',
};
/**
 * Values go in unescaped, so a setting with `<` or `&` would make the file unreadable as XML.
 */
const xml = (entries: object) =>
  `<push>${Object.entries(entries)
    .map(([name, value]) => `<${name}>${value}</${name}>`)
    .join('')}</push>`;

test('the push settings are kept, the secrets out of sight, and travel with a message that is sent', async () => {
  const { page, said } = await openMain({ orvoApp: xml(settings) });
  await page.waitForFunction(() => localStorage.pushKey);
  const stored = await page.evaluate(() => ({ ...localStorage }));
  expect(stored).toMatchObject({ sender_id: '7', p12_file_path: 'push.p12', apn_type: 'production' });
  // The request is awaited from before the send, or a quick one would be missed.
  const sent = page.waitForRequest('**/PushHandler.ashx');
  await page.evaluate(() => {
    Object.assign(window, { text: () => 'Hello & "you"' });
    // The function named by getBodyFunction supplies the body and takes precedence over `old` from
    // the data-options, while `users` is taken from there.
    $("<p data-options=\"users:'anna',body:'old'\">").msgPush('send', { getBodyFunction: 'text' });
  });
  // The spread pairs keep order and duplicates, so an additional field or a wrong sequence would
  // fail as well.
  expect([...new URLSearchParams((await sent).postData() ?? '')]).toEqual([
    ['users', 'anna'],
    ['body', 'Hello & "you"'],
    ['getBodyFunction', 'text'],
    ['server_api_key', settings.server_api_key],
    ['p12_file_path', 'push.p12'],
    ['p12_file_password', settings.p12_file_password],
    ['apn_type', 'production'],
  ]);
  // The pattern matches a piece of each of the two secrets: neither may turn up in localStorage, a
  // dialog or the console, though both went along with the message.
  expect(JSON.stringify([stored, said])).not.toMatch(/key-of|word-of/);
});

test('a file that lacks a setting registers nothing', async () => {
  // Taking apn_type out of the copy leaves a file with one setting too few.
  const { apn_type, ...others } = settings;
  const { page, said } = await openMain({ orvoApp: xml(others) });
  await expect.poll(() => said.join()).toContain('lacks a setting');
  // Nothing is kept by halves: sender_id stands in the file, yet it must not be stored either.
  expect(await page.evaluate(() => [localStorage.pushKey, localStorage.sender_id])).toEqual([undefined, undefined]);
  expect(apn_type).toBeTruthy();
});
