// A visit on a page made for phones alone, recorded with what the phone has: its camera, its scanner, its position and a finger.
import type { Locator } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const PICTURE = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64');

// The last column is what the table must hold: latitude and longitude with a comma, or NULL when
// the phone refuses.
test.each([
  ['allowed', ['geolocation'], '25.0339,121.5645'],
  ['refused', [], null],
])('a visit is signed where it happens, with the position %s', async (_, permissions, position) => {
  // Both cases have the same position; only the permission decides whether the page gets it.
  const geolocation = { latitude: 25.0339, longitude: 121.5645 };
  const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };
  const page = await app.newPage({ user: 'demo', locale: 'en-US', ...phone, permissions, geolocation });
  page.setDefaultTimeout(20000);
  // Accepts every dialog at once. Further down, waitForEvent only listens for one that is answered
  // here.
  page.on('dialog', (dialog) => void dialog.accept());
  await page.goto('/mobile/customers.html');
  await page.locator('#customerRows tbody tr', { hasText: 'Bauer' }).locator('.grid-edit').click();
  const visits = page.locator('#visitRows tbody tr');
  await visits.first().locator('.grid-edit').click();

  // When refused, the field shows the browser's reason, yet the row is expected to hold NULL and
  // not that sentence.
  const told = position ?? 'User denied the request for Geolocation.';
  await page.waitForFunction((text) => document.querySelector<HTMLInputElement>('#POSITION')?.value === text, told);
  await page.locator('#MACHINE + a').click();
  await page.locator('dialog input').fill('AB-99');
  await page.locator('dialog').getByText('OK').click();
  // The wait starts before the click, or the chooser could open unnoticed.
  const chooser = page.waitForEvent('filechooser');
  await page.locator('#PHOTO + a').click();
  const stored = page.waitForEvent('dialog'); // a stroke that begins while it opens is lost
  await (await chooser).setFiles({ name: 'x.png', mimeType: 'image/png', buffer: PICTURE });
  await stored;
  const pad = page.locator('#SIGNATURE canvas');
  // The touches below use coordinates of the window, so the pad has to be in sight before it is
  // measured.
  await pad.scrollIntoViewIfNeeded();
  // With this style the browser leaves the finger's moves to the page. Before it is set, a stroke
  // could scroll instead of draw.
  await page.waitForFunction(() => document.querySelector<HTMLElement>('#SIGNATURE canvas')?.style.touchAction === 'none');
  const middle = async (place: Locator): Promise<{ x: number; y: number }> => {
    const { x, y, width, height } = (await place.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
    return { x: x + width / 2, y: y + height / 2 };
  };
  // Both places are measured beforehand, so that nothing comes between the end of the stroke and
  // the press on OK.
  const [from, ok] = [await middle(pad), await middle(page.locator('#visit .form-ok'))];
  // A stroke needs its start, moves and end one by one, so they are sent through Chromium's own
  // protocol.
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', from);
  // The line ends 60 pixels to the right of the middle and 30 below it.
  for (const by of [20, 40, 60]) await touch('touchMove', { x: from.x + by, y: from.y + by / 2 });
  // No points are given: at the end of a touch the protocol wants an empty list.
  await touch('touchEnd');
  // Whoever has signed presses OK at once.
  await touch('touchStart', ok);
  await touch('touchEnd');

  await visits.first().locator('.grid-signature img').waitFor();
  const sql = "SELECT MACHINE, PHOTO, POSITION, SIGNATURE FROM VISITS WHERE CUSTOMER_ID = 'BAUER'";
  // The photo went in as x.png; the stored name has to start with digits and end in .jpg.
  expect(await tell(page, 'query', { sql })).toEqual([
    { MACHINE: 'AB-99', PHOTO: expect.stringMatching(/^\d+.*\.jpg$/), POSITION: position, SIGNATURE: expect.stringMatching(/^PHN2Zy/) },
  ]);
  await page.context().close();
});

// Without service workers each request passes through page.route, which could otherwise miss those
// that a worker makes.
test('rows are asked for before the parts for photos and signatures have come, and are drawn when forms can open with them', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 390, height: 844 }, serviceWorkers: 'block' });
  page.setDefaultTimeout(20000);
  // The promise hands out its resolver as soon as it is made, so release is the real one before
  // the route can need it.
  let release = (): void => undefined;
  const held = new Promise<void>((done) => {
    release = done;
  });
  await page.route('**/lazy/devices.js*', async (route) => {
    await held;
    await route.continue();
  });
  const rows = page.waitForResponse((answer) => answer.url().includes('TableName=Customers'));
  await page.goto('/mobile/customers.html');
  await (await rows).finished();
  // The answer with the customers is complete, but no row may be drawn while the script is held.
  expect(await page.locator('#customerRows tbody tr').count()).toBe(0);
  release();
  await page.locator('#customerRows .grid-edit').first().click();
  await page.locator('#visitRows ~ .grid-footer .grid-insert').click();
  await page.locator('#SIGNATURE canvas').waitFor();
  await page.context().close();
});

test('scripts call controls that no markup names', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  await page.goto('/mobile/products.html');
  // Listens before the script runs, because the request may go out during evaluate.
  const sent = page.waitForRequest('**/PushHandler.ashx');
  await page.evaluate(`
    $('<div id="town"></div>').appendTo('#products').geomap({ address: true });
    $('#town').geomap('setValue', 'Ulm');
    $('#town').msgPush('send', { body: 'Coming' });`);
  expect((await sent).postData()).toContain('body=Coming');
  // The class in the selector proves that the call has made a control of the bare div, and the
  // value that it keeps its state.
  expect(await page.evaluate(`$('#town.tarn-map').geomap('getValue')`)).toBe('Ulm');
  await page.context().close();
});

test('rows are read without a word where the part that draws their codes cannot be had', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', serviceWorkers: 'block' });
  await page.goto('/mobile/products.html');
  const next = page.locator('#products .grid-next');
  await next.waitFor();
  // Cut off only after the first rows are there; the wait for the next button above sees to that.
  await page.route('**/lazy/devices.js*', (route) => route.abort());
  const missed = page.waitForEvent('console', (message) => message.text().includes('devices.js'));
  // The changed format makes the next page of rows need the script that cannot be had.
  await page.evaluate(`$('#productRows').datagrid('options').columns[0].format = 'Q-40'`);
  await next.click();
  await missed;
  // Read after the console has named the script, when a popup about it would have had its cause.
  expect(await page.locator('.ui-popup-active').count()).toBe(0);
  await page.context().close();
});

test('the map on which a place is chosen is 300 pixels wide on a phone', async () => {
  const here = { permissions: ['geolocation'], geolocation: { latitude: 25.0339, longitude: 121.5645 } };
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 390, height: 844 }, ...here });
  await page.goto('/mobile/products.html');
  await page.evaluate(`
    google = { maps: { Map: class {}, Marker: class {}, places: { PlacesService: class { nearbySearch() {} } } } };
    $('#products').append('<input id="spot"><div id="spot_popup"><div id="spot_map"></div><ul></ul></div>');
    $('#spot').place('open');`);
  // Only the size is compared; where the map stands is left open.
  expect(await page.locator('#spot_map .map-canvas').boundingBox()).toMatchObject({ width: 300, height: 200 });
  await page.context().close();
});
