/*
 * Runs a browser against sample pages of the app that a single startApp call serves, and checks
 * what the user sees, what the database holds and which requests went out. Every test opens a page
 * of its own with app.newPage, while tell asks the server side for what the page cannot show, such
 * as the rows of a query or the log of requests. The form of the first two tests is the string
 * FORM, put in by a route: openForm brings it to the state in which it can be edited, and save
 * must come after that.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
// If startApp fails, app is still undefined here; the question mark keeps a second error from
// covering the first.
afterAll(() => app?.close());

/**
 * Puts all three texts into the markup unescaped, so more has to be complete attribute text whose
 * quotes fit, such as data-options="geolocation:true". The class in control chooses the kind of
 * input.
 */
const field = (name: string, control = '', more = ''): string => `
  <div><label class="form-field" data-options="field:'${name}'">${name}</label></div>
  <div class="form-editor"><input type="text" id="${name}" class="form-control ${control}" name="${name}" ${more}></div>`;
/**
 * The browser runs plain script tags in document order, so this list is also the order of loading,
 * after settings.js.
 */
const scripts = ['base', 'lib', 'strings', 'cards', 'core', 'adapter', 'expired', 'map'];
/**
 * The doubled backslashes leave one in the HTML, so the filter inside the single-quoted option
 * reads CustomerID = 'ALDER'.
 */
const FORM = `<!doctype html><html><head><link rel="stylesheet" href="../styles/app.css"></head><body>
  <div id="df" class="bootstrap-form" data-options="remoteName:'sBasic.Customers',whereStr:'CustomerID = \\'ALDER\\''">
  <div class="dataform-toolitem"><button type="button" class="btn" data-options="onclick:'edit_row'">Edit</button>
  <button type="button" class="btn" data-options="onclick:'submit'">Save</button></div>
  ${field('CustomerID')}
  ${field('Barcode', 'bootstrap-scan')}
  ${field('Photo', 'bootstrap-capture', `data-options="uploadFolder:'customers'"`)}
  ${field('Position', 'bootstrap-geolocation', 'data-options="geolocation:true"')}
  ${field('Phone', 'bootstrap-call', 'iconStyle="Phone"')}
  </div><script src="../settings.js"></script>${scripts.map((name) => `<script src="../scripts/${name}.js"></script>`).join('')}</body></html>`;

/**
 * The returned messages array keeps growing with later dialogs, so a test can compare it at any
 * moment. The options are spread last and may replace the user.
 */
async function openForm(options: object): Promise<{ page: Page; messages: string[] }> {
  const page = await app.newPage({ user: 'demo', ...options });
  const messages: string[] = [];
  // Once a listener exists, Playwright leaves the answer to it; a dialog that is not accepted
  // would block the page.
  page.on('dialog', (dialog) => {
    messages.push(dialog.message());
    void dialog.accept();
  });
  // The route has to stand before goto. The folder in the address matters, too: from /PVQ/ the
  // path ../scripts/base.js leads to /scripts/base.js.
  await page.route('**/PVQ/form.html', (route) => route.fulfill({ contentType: 'text/html', body: FORM }));
  await page.goto('/PVQ/form.html');
  // The record arrives after the page has loaded; Edit is pressed only when its key is in the
  // field.
  await page.waitForFunction(() => (document.querySelector('#CustomerID') as HTMLInputElement).value === 'ALDER');
  await page.getByRole('button', { name: 'Edit' }).click();
  return { page, messages };
}

/**
 * Takes the disabled Phone field as the sign that the form has left its editing state, then reads
 * the row from the database. The form must be in editing when this is called, or the wait ends at
 * once and proves nothing.
 */
const save = async (page: Page): Promise<unknown> => {
  await page.getByRole('button', { name: 'Save' }).click();
  await page.waitForFunction(() => (document.querySelector('#Phone') as HTMLInputElement).disabled);
  const sql = "SELECT Barcode, Photo, Position, Phone FROM Customers WHERE CustomerID = 'ALDER'";
  return (await tell<unknown[]>(page, 'query', { sql }))[0];
};

test('at a desk without a camera, fields of the phone fill, save and show again', async () => {
  const { page, messages } = await openForm({ geolocation: { latitude: 51.5, longitude: -2.25 }, permissions: ['geolocation'] });
  await page.getByTitle('Scan a code').click();
  await page.getByRole('textbox', { name: 'Code', exact: true }).fill('4006381333931');
  await page.keyboard.press('Enter');
  // The promise is made before the click and awaited after it; a listener added later could miss
  // the event.
  const chooser = page.waitForEvent('filechooser');
  await page.getByTitle('Take a picture').click();
  // A screenshot of the page provides real PNG bytes, so no picture file is needed.
  await (await chooser).setFiles({ name: 'desk.png', mimeType: 'image/png', buffer: await page.screenshot() });
  // The chosen file is desk.png, but the field must end up with a name of digits and word
  // characters ending in .jpg, so 'desk.png' itself does not pass.
  await page.waitForFunction(() => /^\d+\w+\.jpg$/.test((document.querySelector('#Photo') as HTMLInputElement).value));
  expect(messages).toEqual(['Messages\n\nThe picture is stored.']);
  await page.evaluate("$('#Position').geolocation('load')");
  await page.waitForFunction(() => (document.querySelector('#Position') as HTMLInputElement).value === '51.5,-2.25');
  await page.locator('#Phone').fill('+44 1');
  // Photo is left out of the comparison because its name cannot be foretold; it is compared with
  // the field after the reload instead.
  const saved = await save(page);
  expect(saved).toMatchObject({ Barcode: '4006381333931', Position: '51.5,-2.25', Phone: '+44 1' });
  await page.reload();
  await page.waitForFunction(() => (document.querySelector('#CustomerID') as HTMLInputElement).value === 'ALDER');
  expect(await page.locator('#Photo').inputValue()).toBe((saved as { Photo: string }).Photo);
});

test('a refused position is told, and the row keeps the one it had', async () => {
  const { page } = await openForm({ permissions: [] });
  await page.getByText('User denied the request for Geolocation.').waitFor();
  // The first test stores '51.5,-2.25' in this same row, so the expected value relies on each new
  // page starting from fresh data.
  expect(await save(page)).toMatchObject({ Position: '51.4491,-2.5959' });
});

test('the page of window messages hears its own frame alone', async () => {
  const page = await app.newPage({ user: 'demo' });
  const messages: string[] = [];
  page.on('dialog', (dialog) => {
    messages.push(dialog.message());
    void dialog.accept();
  });
  await page.goto('/PVQ/page.html');
  const other = page.frameLocator('#other');
  await other.getByRole('button').waitFor();
  // Here the window writes to itself: the text is right, but the sender is not a frame.
  await page.evaluate(() => window.postMessage('hi', '*'));
  // Index 0 is the main frame, so 1 is a child. The texts differ from 'hi' in case, by a blank and
  // in type; ['hi'] == 'hi' is true in JavaScript, so only a strict comparison turns the array
  // away.
  await page.frames()[1].evaluate(() => {
    for (const text of ['Hi', 'hi ', ['hi']]) parent.postMessage(text, '*');
  });
  expect(messages).toEqual([]);
  await page.getByRole('button', { name: 'push' }).click();
  // The whole list is compared, so a late 'Hi' would give ['Hi', 'hi'] and fail here.
  await expect.poll(() => messages).toEqual(['hi']);
});

test('low credit is marked: by an empty sign on one customer page, by the colour of its cell on the other', async () => {
  const page = await app.newPage({ user: 'demo' });
  // A locator is looked up anew at each use, so this one serves both pages.
  const row = page.locator('#dgMaster tbody tr', { hasText: 'Brandt' });
  await page.goto('/PVQ/PVQSingle1Customers.html');
  expect(await row.locator('.low-credit').textContent()).toBe('');
  await page.goto('/PVQ/PVQSingle1Customers2.html');
  const cell = row.locator('td', { has: page.locator('.colorful') });
  // Reads the inline style, which keeps the word 'pink'; the computed style would give an rgb
  // value.
  await expect.poll(() => cell.evaluate((element) => element.style.backgroundColor)).toBe('pink');
  expect(await row.locator('.colorful').textContent()).toBe('0');
});

test('with a key in the settings the vendor draws the maps and knows the address of this place', async () => {
  const page = await app.newPage({ user: 'demo', geolocation: { latitude: 51.5, longitude: -2.25 }, permissions: ['geolocation'] });
  // Replaces the settings entirely. The blank in the key shows that it is encoded: 'a b' must
  // arrive as 'a%20b'.
  const settings = "window.webSiteUrl = location.origin; window.MAP_TYPE = 'google'; window.MAP_KEY = 'a b';";
  const vendor = `google = { maps: { Marker: class {}, Map: class { constructor(element, { center }) { element.textContent = 'Map of ' + center.lat } } } }`;
  const asked: string[] = [];
  await page.route('**/settings.js', (route) => route.fulfill({ contentType: 'text/javascript', body: settings }));
  // One route answers both the library and the address lookup, told apart by 'geocode' in the
  // address. The header lets a page of another origin read the answer.
  await page.route('https://maps.googleapis.com/**', (route, request) => {
    asked.push(request.url());
    const headers = { 'Access-Control-Allow-Origin': '*' };
    const body = request.url().includes('geocode') ? '{"status":"OK","results":[{"formatted_address":"1 Mill Lane"}]}' : vendor;
    return route.fulfill({ headers, body, contentType: 'text/javascript' });
  });
  await page.goto('/PVQ/PVQSingle1Customers.html');
  await page.locator('#dgMaster tbody tr', { hasText: 'Alder' }).getByTitle('Edit').click();
  await page.getByText('Map of 51.4491').waitFor();
  await page.getByTitle('Where I am').click();
  await expect.poll(() => page.locator('#dfMaster_Address').inputValue()).toBe('1 Mill Lane');
  // The comparison covers order and number: the library is loaded once, and one press causes one
  // lookup with the position given to newPage.
  expect(asked).toEqual([
    'https://maps.googleapis.com/maps/api/js?key=a%20b',
    'https://maps.googleapis.com/maps/api/geocode/json?&key=a%20b&latlng=51.5,-2.25&sensor=true',
  ]);
});

test('a page may have a map vendor and a key of its own', async () => {
  const page = await app.newPage({ user: 'demo' });
  // Only this page gets the variables. They stand directly behind the head tag, so they are set
  // before any later script of the page runs.
  await page.route('**/PVQSingle1Customers.html', async (route) => {
    const own = "<head><script>var MAP_TYPE = 'baidu', MAP_KEY = 'mine';</script>";
    await route.fulfill({ contentType: 'text/html', body: (await (await route.fetch()).text()).replace('<head>', own) });
  });
  // The request is reported even though the route aborts it, so nothing has to come back from the
  // vendor.
  const asked = page.waitForRequest('https://api.map.baidu.com/**');
  await page.route('https://api.map.baidu.com/**', (route) => route.abort());
  await page.goto('/PVQ/PVQSingle1Customers.html');
  expect((await asked).url()).toContain('ak=mine');
});

interface Asked {
  path: string;
  fields: [string, string][];
}

// Each row gives an address, an element whose appearance shows that the page has got that far, and
// a text its body must then hold.
test.each([
  ['/PVQ/PVQDashboard.html', '#cdStatus li:nth-child(4)', /new\s+23\s+confirmed\s+27\s+shipped\s+50\s+paid\s+60/],
  ['/PVQ/PVQReport.html', '.report iframe', /Customer/],
  ['/mobile/sales/order.html', '#orderRows tbody tr:nth-child(10)', /24010/],
])('%s reads no whole table of orders or customers', async (address, last, text) => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  await page.goto(address);
  await page.locator(last).waitFor();
  expect(await page.innerText('body')).toMatch(text);
  // Joins the query string and the posted fields of each request into one object; a posted field
  // wins over a query parameter of the same name.
  const reads = (await tell<Asked[]>(page, 'log'))
    .map(({ path, fields }) => ({ ...Object.fromEntries(new URL(path, app.url).searchParams), ...Object.fromEntries(fields) }))
    .filter(({ TableName }) => ['ORDERS', 'Customers'].includes(TableName));
  // Keeps the reads that are neither limited nor filtered. rows '10' passes; a missing rows
  // becomes NaN, for which NaN > 0 is false, so it counts as unlimited. A missing queryWord is
  // tested as the text 'undefined' and matches nothing.
  expect(reads.filter(({ rows, queryWord }) => !(Number(rows) > 0) && !/=|markspacein/.test(queryWord))).toEqual([]);
  await page.context().close();
});

test('cards are dragged with the mouse, or with a finger that held still; any other touch scrolls', async () => {
  const page = await app.newPage({ user: 'demo', viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true });
  // Installed before goto so that the timers of the page run on this clock from the start.
  await page.clock.install();
  await page.goto('/PVQ/PVQDashboard.html');
  // The slice drops the first two letters of the id: 'cdStatus' becomes 'Status'.
  const order = () => page.evaluate("$('.tarn-card').sortByIndex().map((card) => card.id.slice(2)).join()");
  const middle = async (id: string, y: number): Promise<{ x: number; y: number }> => {
    const box = await page.locator(`#${id}`).boundingBox();
    return { x: (box?.x ?? 0) + 120, y: (box?.y ?? 0) + y };
  };
  await page.locator('#cdCredit:not(.card-hidden)').waitFor();
  /** Between two looks no card moves. */
  const atRest = async (): Promise<void> => {
    // Starts undefined, so the first look can never pass; at least two looks, 300 ms apart, have
    // to agree.
    let last: unknown;
    const stays = async (): Promise<boolean> => {
      const before = last;
      last = await page.evaluate("$('.tarn-card').get().map((card) => JSON.stringify(card.getBoundingClientRect())).join()");
      return last === before;
    };
    await expect.poll(stays, { interval: 300 }).toBe(true);
  };
  await atRest();
  const [today, status] = [await middle('cdToday', 20), await middle('cdStatus', 60)];

  await page.mouse.move(today.x, today.y);
  await page.mouse.down();
  await page.mouse.move(status.x, status.y, { steps: 4 });
  await page.mouse.up();
  expect(await order()).toBe('Status,Today,Orders,New,Stock,Credit');

  // Playwright's own touchscreen only taps, so the moves go through the DevTools protocol, which
  // needs Chromium.
  const touches = await page.context().newCDPSession(page);
  let now = Date.now() / 1000;
  /** So many seconds after the last one, whenever it really comes: a finger that lifts in its stride gives the page a push. */
  const touch = (later: number, type: string, ...touchPoints: { x: number; y: number }[]) => {
    now += later;
    return touches.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: now } as never);
  };
  // Moves from status towards today after holding for that many milliseconds of the page's clock.
  // With today.y 100 and status.y 300 the finger passes 280, 220, 160 and 120.
  const swipe = async (holds: number): Promise<void> => {
    await touch(1, 'touchStart', status);
    await page.clock.runFor(holds);
    for (const part of [0.9, 0.6, 0.3, 0.1]) await touch(0.05, 'touchMove', { x: today.x, y: today.y + (status.y - today.y) * part });
    await touch(1, 'touchEnd');
  };
  await atRest();
  // The point lay 60 px below the top of where cdStatus stood at first; now it is 20 px.
  status.y -= 40;
  await page.clock.pauseAt(Date.now() + 60_000); // from here on a finger is held as long as it says, however busy the machine is
  await swipe(0);
  expect(await order()).toBe('Status,Today,Orders,New,Stock,Credit');
  expect(await page.evaluate('scrollY')).toBeGreaterThan(50);
  await page.evaluate('scrollTo(0, 0)');
  // The points are relative to the viewport, so the second swipe would start elsewhere if the page
  // were still scrolled.
  await expect.poll(() => page.evaluate('scrollY')).toBe(0);
  // Same path as before, but 400 ms of holding turns the scroll into a drag, which puts Today
  // first again.
  await swipe(400);
  expect(await order()).toBe('Today,Status,Orders,New,Stock,Credit');
});

test('a corrected record is stored at the first press on OK, though the message above goes away', async () => {
  const page = await app.newPage({ user: 'demo', viewport: { width: 1200, height: 1400 } });
  await page.goto('/PVQ/PVQSingle1Customers.html');
  await page.getByRole('button', { name: 'Edit' }).first().click();
  const dialog = page.getByRole('dialog');
  const company = dialog.locator('[name=CompanyName]');
  await company.fill('');
  await dialog.getByRole('button', { name: 'OK' }).click();
  await dialog.getByRole('alert').waitFor();
  await company.fill('Corrected Ltd');
  // Pressed once only: if this press were lost while the message disappears, the dialog would stay
  // and the next wait would fail.
  await dialog.getByRole('button', { name: 'OK' }).click();
  await dialog.waitFor({ state: 'hidden' });
  expect(await tell(page, 'query', { sql: "SELECT count(*) n FROM Customers WHERE CompanyName = 'Corrected Ltd'" })).toEqual([{ n: 1 }]);
});
