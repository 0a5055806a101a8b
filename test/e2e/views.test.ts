// The views of rows other than the grid, as a user meets them in the running app.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const PHONE = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };
const query = <T>(page: Page, sql: string, values: unknown[] = []): Promise<T[]> => tell<T[]>(page, 'query', { sql, values });

test('a user scrolls a long list, edits a row and deletes one', async () => {
  const page = await app.newPage({ user: 'demo', ...PHONE });
  await page.goto('/PVQ/PVQMovements.html');
  const items = page.locator('.list-item');
  await expect.poll(() => items.count()).toBe(20);
  await page.tap('.datalist-next');
  await expect.poll(() => items.count()).toBe(40);

  const command = async (name: string): Promise<void> => {
    await items.nth(1).locator('[command=showCommand]').tap();
    await page.locator('.command-menu').getByText(name).tap();
  };
  await command('Edit');
  await page.fill('[name=QUANTITY]', '3');
  await page.fill('[name=PRICE]', '19.9');
  await page.press('[name=PRICE]', 'Tab');
  await expect.poll(() => page.inputValue('[name=AMOUNT]')).toBe('59.7');
  await page.tap('.form-submit');
  await expect.poll(() => items.count()).toBe(20);
  expect(await items.nth(1).textContent()).toContain('$59.70');
  expect(await query(page, 'SELECT QUANTITY, AMOUNT FROM MOVEMENTS WHERE MOVE_NO = 2')).toEqual([{ QUANTITY: 3, AMOUNT: 59.7 }]);

  await command('Delete');
  await page.tap('#alertModal .btn-ok');
  await expect.poll(() => items.count()).toBe(19);
  expect(await query(page, 'SELECT MOVE_NO FROM MOVEMENTS WHERE MOVE_NO = 2')).toEqual([]);
  await page.tap('.datalist-next');
  await expect.poll(() => items.count()).toBe(20);
});

test('a user moves an appointment, edits it and deletes it', async () => {
  const page = await app.newPage({ user: 'demo', viewport: { width: 1200, height: 900 } });
  await page.goto('/PVQ/PVQSchedule.html');
  const today = await page.evaluate(() => new Date().Format('yyyyMMdd'));
  const stored = (): Promise<object[]> =>
    query(page, 'SELECT TITLE, MEET_DATE, TIME_FROM, TIME_TO FROM APPOINTMENTS WHERE APPOINTMENT_NO = 5');
  await query(page, 'DELETE FROM APPOINTMENTS WHERE APPOINTMENT_NO <> 5');
  await query(page, `UPDATE APPOINTMENTS SET TITLE = '<b>Visit', MEET_DATE = ?, MEET_DATE_TO = ?, TIME_FROM = '09:00', TIME_TO = '10:00'`, [
    today,
    today,
  ]);
  await page.reload();
  await page.click('[data-view=week]');
  await page.locator('.schedule-date', { hasText: `${Number(today.slice(4, 6))} / ${Number(today.slice(6))}` }).click();
  await expect.poll(() => page.getAttribute('[data-view=day]', 'class')).toContain('active');
  const event = page.locator('.schedule-item');
  expect(await event.textContent()).toContain('<b>Visit');

  const box = (await event.boundingBox()) as { x: number; y: number };
  await page.mouse.move(box.x + 60, box.y + 12);
  await page.mouse.down();
  await page.mouse.move(box.x + 60, box.y + 50, { steps: 4 });
  await page.mouse.move(box.x + 60, box.y + 132, { steps: 8 });
  await page.mouse.up();
  await expect.poll(stored).toEqual([{ TITLE: '<b>Visit', MEET_DATE: today, TIME_FROM: '11:00', TIME_TO: '12:00' }]);

  await event.click();
  const dialog = page.locator('#scAppointments_modal');
  expect(await dialog.locator('label').allTextContents()).toEqual(['Title', 'Text', 'Start Datetime', 'End Datetime']);
  expect(await dialog.locator('[name=start]').inputValue()).toMatch(/^\d{4}\/\d\d\/\d\d 11:00$/);
  await dialog.locator('[name=title]').fill('Call');
  await dialog.locator('[command=submit]').click();
  await expect.poll(() => event.textContent()).toContain('Call');
  expect(await stored()).toEqual([{ TITLE: 'Call', MEET_DATE: today, TIME_FROM: '11:00', TIME_TO: '12:00' }]);

  await event.click();
  await dialog.locator('[command=delete_row]').click();
  await page.click('#alertModal .btn-ok');
  await expect.poll(() => event.count()).toBe(0);
  expect(await stored()).toEqual([]);
});

test('on a phone the schedule opens on the day, with what lies outside its hours', async () => {
  const page = await app.newPage({ user: 'demo', ...PHONE });
  await page.goto('/PVQ/PVQSchedule.html');
  const today = await page.evaluate(() => new Date().Format('yyyyMMdd'));
  await query(page, `UPDATE APPOINTMENTS SET TITLE = 'Early', MEET_DATE = ?, MEET_DATE_TO = ?, TIME_FROM = '06:30', TIME_TO = '07:00'`, [
    today,
    today,
  ]);
  await page.reload();
  await page.locator('.schedule-early .schedule-event').first().tap();
  await expect.poll(() => page.locator('#scAppointments_modal [name=title]').inputValue()).toBe('Early');
});

test('a user walks the organisation and reads reports, one of them printed in steps', async () => {
  const page = await app.newPage({ user: 'demo', ...PHONE });
  await page.goto('/PVQ/PVQUnits.html');
  await page.tap('text=Sales Europe');
  expect(await page.textContent('#unitManager')).toBe('Marie Laurent');

  await page.goto('/PVQ/PVQReport.html');
  const report = page.frameLocator('.report iframe');
  await report.getByText('24160').waitFor();
  await page.tap('text=Order book');
  await page.locator('.print-progress').waitFor();
  await report.getByRole('heading', { name: 'Order book' }).first().waitFor();
  expect(await page.locator('.print-progress').count()).toBe(0);
});
