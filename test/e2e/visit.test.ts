// A service visit: every kind of field filled as a user fills it, stored, and shown again.
import { deflateSync } from 'node:zlib';
import type { Locator } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, sign, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.close());

/**
 * `hasTouch` also decides below how the date is entered: in the calendar dialog, or in the
 * device's own picker.
 */
const desk = { viewport: { width: 1440, height: 900 }, hasTouch: false };
const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };

test.each([
  ['desk', desk],
  ['phone', phone],
])('a visit is filled in, signed, stored and shown: %s', async (name, device) => {
  const page = await app.newPage({ user: 'demo', ...device });
  page.setDefaultTimeout(20000);
  await page.goto('/PVQ/PVQVisits.html');
  await page.getByRole('button', { name: 'Add' }).click();
  const dialog = page.getByRole('dialog', { name: 'Service visit' });
  // Finds a field by its whole caption, so a caption that merely contains the word does not match.
  // The locator covers the field's group with its buttons, not only the input.
  const field = (caption: string): Locator => dialog.locator('.form-group').filter({ has: page.getByText(caption, { exact: true }) });
  const button = (caption: string): Locator => field(caption).getByRole('button');

  await button('Planned for').click();
  // The device's picker cannot be operated by a test, so its input is given the value directly, in
  // the ISO form such inputs demand.
  if (device.hasTouch) await field('Planned for').locator('.device-picker').fill('2027-03-01T08:15');
  else {
    const calendar = page.getByRole('dialog', { name: 'Datetime' });
    // Three clicks select the year that is there, so typing replaces it.
    await calendar.locator('.cur-year').click({ clickCount: 3 });
    await page.keyboard.type('2027');
    await calendar.getByLabel('Month').selectOption('March');
    await calendar.getByLabel('March 1, 2027').click();
    await calendar.getByLabel('Hour').fill('08');
    await calendar.getByLabel('Minute').fill('15');
    await calendar.getByRole('button', { name: 'OK' }).click();
    await calendar.waitFor({ state: 'detached' });
  }
  await dialog.getByLabel('Engineer').selectOption('黃');
  await button('Customer').click();
  const lookup = page.getByRole('dialog', { name: 'Customers' });
  await lookup.getByRole('searchbox').fill('uppsala');
  await lookup.getByRole('searchbox').press('Enter');
  await lookup.getByText('Dahlberg Bygg AB').click();
  await lookup.waitFor({ state: 'detached' });
  await dialog.getByLabel('Arrived').click();
  // Digits without a colon are accepted: 815 is stored as 08:15. The two Tabs then lead to the
  // time of leaving, TIME_TO.
  await page.keyboard.type('815');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await page.keyboard.type('10:05');
  await dialog.getByText('Repair').click();
  // Three boxes make up one column: DR, 20 and 7 are stored as 'DR-20-7'.
  for (const [i, part] of ['DR', '20', '7'].entries()) await field('Machine no.').getByRole('textbox').nth(i).fill(part);
  await field('Built').getByLabel('Year').selectOption('99');
  await field('Built').getByLabel('Month').selectOption('2');
  await field('Built').getByLabel('Day').selectOption('28');
  await dialog.getByRole('switch', { name: 'Warranty' }).click();
  // The second tick must not undo the first; both are stored in one column as 'filter;bearing'.
  await dialog.getByText('Filters').click();
  await dialog.getByText('Bearings').click();
  await dialog.getByRole('slider').fill('7');
  await dialog.getByLabel('Next check').fill('20270901');
  // Deliberately not awaited yet: the listener has to exist before the click that opens the
  // chooser, and waiting here would block that click.
  const chooser = page.waitForEvent('filechooser');
  await button('Photo').click();
  // The content is no real picture, which is enough because only the file's name and address are
  // checked.
  await (await chooser).setFiles({ name: 'new bearing.png', mimeType: 'image/png', buffer: deflateSync('x') });
  // The field gets its name only after the upload; submitting sooner could store the visit without
  // it.
  await expect.poll(() => dialog.getByLabel('Photo').inputValue()).toMatch(/\.png$/);
  await sign(field('Signature').locator('canvas'));
  await dialog.getByRole('button', { name: 'OK' }).click();
  await dialog.waitFor({ state: 'hidden' });

  // The new visit is expected as the one row above number 4. Comparing whole rows also shows
  // columns nobody filled, such as POSITION.
  const stored = await tell<Record<string, unknown>[]>(page, 'query', { sql: 'select * from VISITS where VISIT_NO > 4' });
  expect(stored).toEqual([
    {
      VISIT_NO: 5,
      PLANNED_AT: '2027-03-01T08:15:00',
      TIME_FROM: '08:15',
      TIME_TO: '10:05',
      CUSTOMER_ID: 'DAHLB',
      ADDRESS: 'Storgatan 9',
      ENGINEER: 6,
      REASON: 'repair',
      WORK: 'filter;bearing',
      MACHINE: 'DR-20-7',
      BUILT: '99/02/28',
      WARRANTY: 'Y',
      RATING: 7,
      PHOTO: expect.stringMatching(/\.png$/),
      NEXT_CHECK: '20270901',
      REMARK: expect.anything(),
      SIGNATURE: expect.stringMatching(/^PHN2Zy[\w%]+$/),
      POSITION: null,
    },
  ]);
  // The column holds base64 that is also URL-encoded, so the percent signs have to be undone
  // first. A `<path` inside proves that strokes were stored and not just an empty drawing.
  expect(Buffer.from(decodeURIComponent(`${stored[0].SIGNATURE}`), 'base64').toString()).toContain('<path');

  const row = page.locator('#dgMaster tbody tr').filter({ hasText: 'DR-20-7' });
  // On the phone a row offers its commands in a menu; at the desk it has a button, under either of
  // two names.
  if (name === 'phone') {
    await row.locator('[command=showCommand]').click();
    await page.locator('.command-menu').getByText('View').click();
  } else await row.locator('[command=view_row], [command=viewRow]').click();
  await expect.poll(() => dialog.getByLabel('Customer').inputValue()).toBe('Dahlberg Bygg AB');
  expect(await field('Photo').locator('img').getAttribute('src')).toContain(`q=${encodeURIComponent(`${stored[0].PHOTO}`)}&f=Images`);
  expect(await field('Signature').locator('img').getAttribute('src')).toMatch(/^data:image\/svg\+xml;base64,PHN2Zy/);
  await page.context().close();
});
