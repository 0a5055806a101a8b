// The page of charts, as a manager opens it on the phone.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const CHARTS = ['aim', 'months', 'regions', 'categories'];

test('four charts follow a turned phone and a region, and an ended session', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 390, height: 844 } });
  const drawn = (): Promise<number[]> =>
    page.evaluate((ids) => ids.map((id) => document.querySelector(`#${id} svg`)?.getBoundingClientRect().width ?? 0), CHARTS);
  const months = page.locator('#months');
  await page.goto('/mobile/main.html');
  await page.getByText('Sales at a glance').click();
  await expect.poll(drawn).toEqual([326, 326, 326, 326]);
  await months.getByText('60,000').waitFor();

  await page.setViewportSize({ width: 844, height: 390 });
  await expect.poll(drawn).toEqual([764, 764, 764, 764]);
  await page.locator('#region').selectOption('Americas');
  await months.getByText('12,000').waitFor();
  await page.locator('#categories').getByText('Furniture').waitFor();

  await tell(page, 'expire');
  await page.locator('#region').selectOption('Western Europe');
  await page.waitForURL('**/MobileTimeout.aspx');
  await page.context().close();
});
