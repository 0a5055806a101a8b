// Pages made for phones alone, in the hand: rows on a narrow screen, and a session that ends while somebody types.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

test('what a page makes of a value stays in one piece within its card, and the next page begins with its first row', async () => {
  // Requests that a service worker handles don't reach page.route, so it is blocked; otherwise the
  // altered page below might not be the one shown.
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 320, height: 568 }, serviceWorkers: 'block' });
  page.setDefaultTimeout(20000);
  await page.route('**/customers.html', async (route) => {
    const answer = await route.fetch();
    // The script goes in before the end of the head, so that `linked` exists by the time the grid
    // formats its rows.
    const own = `<script>window.linked = (city) => 'In <b>' + city + '</b> <a href="#">map</a>, a long way from here'</script>`;
    const body = (await answer.text())
      .replace("field:'City'", "field:'City',nowrap:true,formatter:linked")
      .replace('</head>', `${own}</head>`);
    await route.fulfill({ response: answer, body });
  });
  await page.goto('/mobile/customers.html');
  const city = page.locator('#customerRows td[field=City]').first();
  await city.waitFor();
  // A box is null if its element isn't shown. The fallbacks make that fail: two missing boxes
  // would agree in y, undefined with undefined, but 0 > 0 is false, and 999 is beyond 288.
  const [cell, name, link] = await Promise.all([city, city.locator('b'), city.locator('a')].map((part) => part.boundingBox()));
  // Equal y and a greater x put the link on the same line as the bold name, to its right.
  expect([name?.y, (link?.x ?? 0) > (name?.x ?? 0), (cell?.width ?? 999) <= 288]).toEqual([link?.y, true, true]);
  // No overflow, although the column asks for nowrap and the sentence is long for a screen of 320
  // pixels.
  expect(await city.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);

  const first = page.locator('#customerRows tbody tr').first();
  const before = await first.innerText();
  // The screen has to be scrolled down before the page is turned: if it stayed there, the new
  // first row would lie above the upper edge, with a y below 0.
  await page.locator('#customerRows tbody tr').last().scrollIntoViewIfNeeded();
  await page.locator('#customers .grid-next').click();
  await expect.poll(() => first.innerText()).not.toBe(before);
  expect((await first.boundingBox())?.y).toBeGreaterThan(0);
  await page.context().close();
});

test('whoever finds the session ended in a half-filled form logs on beside it, and OK works', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 390, height: 844 } });
  page.setDefaultTimeout(20000);
  await page.goto('/mobile/orders.html');
  await page.locator('#orderRows .grid-edit').first().click();
  await page.fill('#REMARK', 'half a remark');
  await tell(page, 'expire');
  await page.locator('#order .form-ok').click();
  const logon = page.locator('.ui-popup-active').getByText('Log on');
  // The wait for the new window begins before the click, as a window that opened at once could
  // otherwise be missed.
  const [beside] = await Promise.all([page.context().waitForEvent('page'), logon.click()]);
  await beside.getByText('Log on again').click();
  await beside.locator('#solution option').first().waitFor({ state: 'attached' });
  await beside.fill('#userID', 'demo');
  await beside.fill('#password', 'demo');
  await beside.click('a.logon');
  // The menu shows that the logon is through; closing the window earlier could cut it off.
  await beside.locator('#menu li').first().waitFor();
  await beside.close();
  // The form was not reloaded or filled again, so the stored remark must be the text typed before
  // the session ended.
  await page.locator('#order .form-ok').click();
  const stored = (): Promise<object[]> => tell(page, 'query', { sql: "SELECT COUNT(*) AS N FROM ORDERS WHERE REMARK = 'half a remark'" });
  await expect.poll(stored).toEqual([{ N: 1 }]);
  await page.context().close();
});

test('whoever leaves a half-filled form by the arrow in its head or closes its tab is asked first, and finds all as it was', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 390, height: 844 } });
  page.setDefaultTimeout(20000);
  await page.goto('/mobile/customers.html');
  await page.locator('#customerRows .grid-edit').first().click();
  const [arrow, question] = [page.locator('#customer [data-role=header] a'), page.locator('.ui-popup-active')];
  await page.fill('#City', 'Half');
  // Given as a string, the call is evaluated in the page and needs no declaration of hasUnsaved
  // here.
  expect(await page.evaluate('hasUnsaved()')).toBe(true); // as the desk's main page asks before it closes a tab
  await arrow.click();
  await question.getByText('Cancel').click();
  // Cancel must leave the address at the form as well as the text in it, or a later step back
  // would start from the wrong place.
  await expect.poll(() => page.url()).toMatch(/#customer$/);
  expect(await page.inputValue('#City')).toBe('Half');
  await arrow.click();
  // Without `exact`, getByText also finds longer texts that contain "ok" in any case.
  await question.getByText('OK', { exact: true }).click();
  await page.locator('#customers.ui-page-active').waitFor();
  // Giving up the changes must clear the mark too, not just show the list again.
  expect(await page.evaluate('hasUnsaved()')).toBe(false);
  await page.context().close();
});
