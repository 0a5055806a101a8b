// Pages that the server delivers in its alternate style, opened from the menu.
import type { Frame } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const PICTURE = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64');

test.each([
  ['desk', { width: 1280, height: 860 }],
  ['phone', { width: 390, height: 844 }],
] as const)('a product is added with its picture, once, from the menu: %s', async (_, viewport) => {
  const page = await app.newPage({ locale: 'en-US', viewport });
  page.setDefaultTimeout(20000);
  await page.goto('/index.html');
  await page.waitForFunction(() => localStorage.uuid);
  await page.fill('#user', 'demo');
  await page.fill('#password', 'demo');
  await page.click('#ok');
  // The second caption is a pattern bound to the start of the text, so a tile that has these words
  // further on does not match. The loop awaits each press, because the second tile belongs to the
  // level that the first one opens.
  for (const caption of ['Server pages', /^Products and/]) await page.locator('#main_menu .tile', { hasText: caption }).first().click();
  await page.frameLocator('#home iframe').locator('#dgMaster tbody tr').first().waitFor();
  // page.frames() lists what is there at this moment and does not wait. So the line above first
  // waits for a row inside the frame, and after that the frame is sure to be found.
  const frame = page.frames().find((one) => one.url().includes('/alternate/')) as Frame;

  await frame.getByRole('button', { name: 'Add' }).click();
  const form = frame.locator('#dfMaster');
  // The name holds an apostrophe and tags on purpose: both have to pass through the form into the
  // database as plain text. The query below writes the apostrophe twice, which is how SQL spells
  // one within a string.
  await form.locator('[name=ProductName]').fill("O'Neil's <b>drill</b>");
  await form.locator('[name=UnitPrice]').fill('12.5');
  await form.locator('.field', { hasText: 'Category' }).getByRole('button').click();
  const picker = frame.locator('.lookup-dialog');
  await picker.locator('tbody tr').nth(1).waitFor();
  // A cell starts with its caption in a `b` element, so the text of the whole cell would be
  // caption and value together. The last child is the value alone. It is read before the row is
  // pressed, since the picker then leaves the document.
  const code = await picker
    .locator('tbody tr')
    .nth(1)
    .locator('td[data-field=CategoryID]')
    .evaluate((cell) => cell.lastChild?.textContent);
  await picker.locator('tbody tr').nth(1).click();
  await picker.waitFor({ state: 'detached' });
  // The wait begins before the press and is awaited after it. Begun later, it could miss the
  // event.
  const chooser = page.waitForEvent('filechooser');
  await form.locator('.field', { hasText: 'Picture' }).getByRole('button').click();
  await (await chooser).setFiles({ name: 'drill.png', mimeType: 'image/png', buffer: PICTURE });
  await form.getByText('No longer').click();
  // The double click is the point of 'once' in the title: the list expected below has a single
  // row, so a second product from the second click fails the test. UnitsInStock is not filled in
  // and is stored as 0, and the box 'No longer' gives the 'Y'.
  await form.getByRole('button', { name: 'OK' }).dblclick();
  await form.waitFor({ state: 'hidden' });
  const stored = await tell<Record<string, unknown>[]>(page, 'query', {
    sql: "select CategoryID, UnitPrice, UnitsInStock, Discontinued, Photo from Products where ProductName like 'O''Neil%'",
  });
  expect(stored).toEqual([
    { CategoryID: code, UnitPrice: 12.5, UnitsInStock: 0, Discontinued: 'Y', Photo: expect.stringMatching(/^drill.*png$/) },
  ]);
  await page.context().close();
});

test('captions are in the language of the user, also those that the controls write', async () => {
  const page = await app.newPage({ user: 'demo' });
  // The language is stored before the page is opened, so that its scripts find it when they write
  // their captions.
  await page.addInitScript(() => localStorage.setItem('langCode', 'zh-hans-cn'));
  await page.goto('/alternate/products.html');
  const row = page.locator('#dgMaster tbody tr').first();
  expect(await row.locator('td[data-field=CategoryID] > b').textContent()).toBe('类别');
  await row.locator('[command=viewRow]').click();
  await page.locator('#dfMaster').getByText('已停售').waitFor();
  expect(await page.locator('#dfMaster .header').textContent()).toBe('产品');
  await page.context().close();
});
