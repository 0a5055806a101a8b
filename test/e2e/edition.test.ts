// Pages that the server delivers in its handler edition, opened from the menu and for a work item.
import type { Frame, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { fillTag } from '../../scripts/tag.mjs';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const sizes = [
  ['desk', { width: 1280, height: 860 }],
  ['phone', { width: 390, height: 844 }],
] as const;

/** Presses a command of the first row, or its entry in the menu that phones have instead. */
async function command(page: Page | Frame, rows: string, name: string): Promise<void> {
  // The row has to be there before isVisible is asked, which answers at once: for a list still
  // loading it would say no and send a desk looking for the phone's menu.
  const row = page.locator(`${rows} tbody tr`).first();
  await row.waitFor();
  if (await row.getByTitle(name).isVisible()) await row.getByTitle(name).click();
  else {
    await row.locator('[command=showCommand]').click();
    // Looked up from the page and not from the row, since the menu is not sought inside the table.
    await page.locator('.command-menu').getByText(name).click();
  }
}

/** What was asked for with these words among its fields, in order. */
const asked = async (page: Page, ...words: string[]): Promise<string[]> =>
  (await tell<{ fields: [string, string][] }[]>(page, 'log')).flatMap(({ fields }) =>
    fields.filter(([name, value]) => ['mode', 'Active'].includes(name) && words.includes(value)).map(([, value]) => value),
  );

test.each(sizes)('an order is changed with its lines, once, from the menu, also when the session has ended: %s', async (_, viewport) => {
  const page = await app.newPage({ locale: 'en-US', viewport });
  page.setDefaultTimeout(20000);
  await page.goto('/index.html');
  // The login waits until the page has put its uuid into local storage, so the fields are not
  // filled in while it is still starting.
  await page.waitForFunction(() => localStorage.uuid);
  await page.fill('#user', 'demo');
  await page.fill('#password', 'demo');
  await page.click('#ok');
  for (const caption of ['Server pages', /^Orders and/]) await page.locator('#main_menu .tile', { hasText: caption }).first().click();
  await page.frameLocator('#home iframe').locator('#dgMaster tbody tr').first().waitFor();
  // frames() is a look at one moment and does not wait; the row awaited before it makes sure that
  // the frame has its address by now.
  const frame = page.frames().find((one) => one.url().includes('/edition/')) as Frame;

  await command(frame, '#dgMaster', 'Edit');
  const [form, line] = [frame.locator('#dfMaster'), frame.locator('#dfDetail')];
  // The lines are loaded on their own after the form opens; they have to be there before one is
  // added and the first one deleted.
  await form.locator('#dgDetail tbody tr').first().waitFor();
  await form.getByRole('button', { name: 'Add' }).click();
  await line.locator('[name=PRODUCT_ID]').selectOption({ label: 'Jigsaw 650 W' });
  // No quantity is entered: the stored line is expected with QUANTITY 1, and so with an AMOUNT of
  // 1 * 99.5.
  await line.locator('[name=PRICE]').fill('99.5');
  await line.getByRole('button', { name: 'OK' }).click();
  await line.waitFor({ state: 'hidden' });
  await command(frame, '#dgDetail', 'Delete');
  await frame.locator('#alertModal .btn-ok').click();
  // The quote and the tags must arrive in the database exactly as typed, neither breaking the
  // statement nor turning into entities.
  await form.locator('[name=REMARK]').fill("it's <b>new</b>");
  // The session ends while the form is full of changes, so the save that follows meets a server
  // that no longer knows the user.
  await tell(page, 'expire');
  // Two presses in a row must make one save; a second one could add the new line again and the
  // count of three below would fail.
  await form.getByRole('button', { name: 'OK' }).dblclick();
  await form.waitFor({ state: 'hidden' });
  // REST is the order's total less the sum of the amounts over the rows found, so 0 says that the
  // total was brought up to date with the added and the deleted line.
  const stored = await tell<object[]>(page, 'query', {
    sql: `select ORDERS.REMARK, PRODUCT_ID, QUANTITY, AMOUNT, round(TOTAL - sum(AMOUNT) over (), 2) REST
      from ORDERS join ORDER_LINES using (ORDER_NO) where ORDERS.REMARK like 'it''s%'`,
  });
  expect(stored).toContainEqual({ REMARK: "it's <b>new</b>", PRODUCT_ID: 10, QUANTITY: 1, AMOUNT: 99.5, REST: 0 });
  expect(stored).toHaveLength(3);
  await page.context().close();
});

test('the page of a work item has its buttons, and approving saves first', async () => {
  const page = await app.newPage({ user: 'demo' });
  // The record of a work item as the page reads it; its key condition names order 24155, which the
  // form is expected to open with.
  const item = {
    LISTID: 'F24155',
    FLOWPATH: 'order;approve',
    STATUS: 'N',
    FLNAVIGATOR_MODE: '1',
    NAVIGATOR_MODE: '2',
    PROVIDER_NAME: 'sOrders.ORDERS',
    FORM_KEYS: 'ORDER_NO',
    FORM_PRESENTATION: "ORDER_NO='24155'",
    SENDTO_KIND: '2',
    SENDTO_ID: 'demo',
  };
  // An init script runs before the page's own scripts, so the record is in session storage when
  // they look for it. Its key is the value of p in the address; storage holds strings, hence the
  // JSON.
  await page.addInitScript((record) => sessionStorage.setItem('0a1b2c3d', record), JSON.stringify(item));
  await page.goto('/edition/orders.html?p=0a1b2c3d');
  // The page's own address answers for the client and for the values that the server computes.
  expect(await page.evaluate(`[getClientInfo('_USERCODE'), $.getDefaultValue("remote['currentUser']")]`)).toEqual(['demo', 'demo']);
  const form = page.locator('#dfMaster');
  // A field with the focus is the sign that the form is ready; its values are read only after
  // that.
  await form.locator(':focus').waitFor();
  expect(await form.locator('[name=ORDER_NO]').inputValue()).toBe('24155');
  expect(await form.locator('.form-submit').isVisible()).toBe(false);
  await form.locator('[name=REMARK]').fill('agreed');
  await form.locator('.flow-approve').click();
  const dialog = page.locator('#flowSARModal');
  await dialog.locator('#taRemark').fill('Fine');
  await dialog.locator('#btnOk').click();
  // The message's element may be there while still empty, so the wait is for one that holds
  // something other than white space.
  await dialog.locator('.flow-message', { hasText: /\S/ }).waitFor();
  // The list keeps the order of the log: 'update' is found in a mode field, 'Approve' in an Active
  // field. The remark is thus saved once, and before the approval is sent.
  expect(await asked(page, 'update', 'Approve')).toEqual(['update', 'Approve']);
  expect(await tell(page, 'query', { sql: "select ORDER_NO from ORDERS where REMARK = 'agreed'" })).toEqual([{ ORDER_NO: 24155 }]);
  await page.context().close();
});

/** A map vendor that knows the address of every place. */
async function mapVendor(page: Page): Promise<void> {
  // Has to be called before the page is opened, because a route catches only requests made after
  // it is set.
  const settings = "window.webSiteUrl = location.origin; window.MAP_TYPE = 'google'; window.MAP_KEY = 'key';";
  await page.route('**/settings.js', (route) => route.fulfill({ contentType: 'text/javascript', body: settings }));
  await page.route('https://maps.googleapis.com/**', (route, request) => {
    // One route serves two kinds of request: an address look-up gets JSON with a fixed place,
    // anything else a script that defines just enough of google to create a map.
    const isAddress = request.url().includes('geocode');
    const body = isAddress ? '{"status":"OK","results":[{"formatted_address":"1 Mill Lane"}]}' : 'google = { maps: { Map: class {} } }';
    return route.fulfill({ headers: { 'Access-Control-Allow-Origin': '*' }, body, contentType: 'text/javascript' });
  });
}

test("a page whose own formatter alone writes maps has the vendor's script for them", async () => {
  const page = await app.newPage({ user: 'demo' });
  await mapVendor(page);
  // The only map comes from what place() returns when the table is drawn; nothing in the markup
  // itself announces one. The doubled backslashes leave \' in the page, which its script reads as
  // a plain quote.
  const body = fillTag(`<!doctype html><div><table class="bootstrap-datagrid" data-options="remoteName:'sBasic.Region'"><thead><tr>
    <th data-options="field:'RegionID',formatter:place"></th></tr></thead></table></div><script src="../scripts/page.js" data-page="edition"></script>
    <script>function place() { return '<div class="bootstrap-geomap" data-options="value:\\'51.5,-2.25\\'"></div>'; }</script>`);
  await page.route('**/edition/own.html', (route) => route.fulfill({ contentType: 'text/html', body }));
  await page.goto('/edition/own.html');
  // The value 51.5,-2.25 is named with two decimals each. Being attached is enough, as the picture
  // need not be visible.
  await page.getByRole('img', { name: '51.50,-2.25' }).first().waitFor({ state: 'attached' });
  expect(await page.evaluate('typeof google')).toBe('object');
  await page.context().close();
});

test.each(sizes)(
  'a visit is signed, with its photo, code and place; visits that are only looked at stay as they are: %s',
  async (_, viewport) => {
    const page = await app.newPage({
      user: 'demo',
      viewport,
      geolocation: { latitude: 51.5, longitude: -2.25 },
      permissions: ['geolocation'],
    });
    page.setDefaultTimeout(20000);
    // Once there is a listener, Playwright no longer dismisses dialogs by itself, so each must be
    // answered here or the page would stand still.
    page.on('dialog', (dialog) => void dialog.accept());
    await mapVendor(page);
    await page.goto('/edition/visits.html');
    const form = page.locator('#dfMaster');
    const end = async (): Promise<void> => {
      await form.getByRole('button', { name: 'OK' }).click();
      await form.waitFor({ state: 'hidden' });
    };
    const visits = (): Promise<Record<string, unknown>[]> => tell(page, 'query', { sql: 'select * from VISITS' });
    const before = await visits();
    await command(page, '#dgMaster', 'Edit');
    await form.locator('canvas').waitFor();
    // Confirms without a change. The comparison that follows fails if merely opening the form
    // stored something, such as an empty signature.
    await end();
    expect(await visits()).toEqual(before);

    await command(page, '#dgMaster', 'Edit');
    await form.locator(':focus').waitFor(); // by then it shows the row
    const pad = form.locator('canvas');
    // The mouse works with coordinates of the visible window, so the pad must be scrolled into it
    // before its box is measured.
    await pad.scrollIntoViewIfNeeded();
    const { x, y } = (await pad.boundingBox()) ?? { x: 0, y: 0 };
    await expect.poll(() => pad.evaluate((canvas) => canvas.style.touchAction)).toBe('none'); // it can be written on
    await page.mouse.move(x + 20, y + 40);
    await page.mouse.down();
    // Twelve steps make a stroke of many points, each 15 pixels further right and about 4 lower,
    // instead of one jump to its end.
    await page.mouse.move(x + 200, y + 90, { steps: 12 });
    await page.mouse.up();
    const chooser = page.waitForEvent('filechooser');
    await form.getByTitle('Take a picture').click();
    await (await chooser).setFiles({ name: 'desk.png', mimeType: 'image/png', buffer: await page.screenshot() });
    // The field is filled once the picture has been sent; the stored name ends in .jpg although a
    // PNG was chosen.
    await expect.poll(() => form.locator('[name=PHOTO]').inputValue()).toMatch(/^\d+\w+\.jpg$/);
    await form.getByTitle('Scan a code').click();
    await page.getByRole('textbox', { name: 'Code', exact: true }).fill('4006381333931');
    await page.keyboard.press('Enter');
    await form.getByTitle('Where I am').click();
    await expect.poll(() => form.locator('[name=ADDRESS]').inputValue()).toBe('1 Mill Lane');
    await end();
    const [changed, ...others] = await visits();
    const filled = {
      PHOTO: expect.stringMatching(/jpg$/),
      MACHINE: '4006381333931',
      ADDRESS: '1 Mill Lane',
      SIGNATURE: expect.stringMatching(/^PHN2Zy/),
    };
    // Built on what was read before, so it holds for the second viewport too, which finds the
    // first one's changes: four fields of the first visit may differ, and nothing else.
    expect([changed, ...others]).toEqual([{ ...before[0], ...filled }, ...before.slice(1)]);
    await page.locator('#dgMaster tbody tr').first().locator('img.format-signature').waitFor();
    await page.context().close();
  },
);
