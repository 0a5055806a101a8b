// The page of charts, as a manager opens it on the phone.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * The ids of the chart holders. areDrawn is content only when each of them holds an svg of the
 * wanted width.
 */
const CHARTS = ['aim', 'months', 'regions', 'categories'];

test('four charts follow a turned phone and a region, and an ended session', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 390, height: 844 } });
  /** Each chart as wide as its part of the page. */
  const areDrawn = (width: number) =>
    page.waitForFunction(
      ([ids, width]) => ids.every((id) => document.querySelector(`#${id} svg`)?.getBoundingClientRect().width === width),
      [CHARTS, width] as const,
    );
  const months = page.locator('#months');
  await page.goto('/mobile/main.html');
  await page.getByText('Sales at a glance').click();
  // Upright, 390 less 326 leaves 64 pixels beside a chart; turned, 844 less 764 leaves 80. The
  // comparison is exact, so a change of margins shows here.
  await areDrawn(326);
  await months.getByText('60,000').waitFor();

  await page.setViewportSize({ width: 844, height: 390 });
  await areDrawn(764);
  await page.locator('#region').selectOption('Americas');
  await months.getByText('12,000').waitFor();
  await page.locator('#categories').getByText('Furniture').waitFor();

  // The session ends before the region is chosen, so the requests of that choice are the ones that
  // meet it.
  await tell(page, 'expire');
  await page.locator('#region').selectOption('Western Europe');
  await expect.poll(() => page.url()).toContain('/MobileTimeout.aspx'); // each chart leads there
  await page.context().close();
});
