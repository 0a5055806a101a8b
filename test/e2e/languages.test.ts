// Who reads Chinese finds no English word that belongs to the app, also when he comes by the log-on page first.
import type { Frame, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/** What buttons, fields and columns are called, where that is English. */
const english = (place: Page | Frame): Promise<string[]> =>
  place.evaluate(() => {
    const named = [
      ...document.querySelectorAll<HTMLElement>(
        'button, label, th, h1, h4, [title], [aria-label], a[data-toggle="tab"], .desktop-menu > div',
      ),
    ];
    // Text inside a table body is data and is left out, but titles and aria-labels there still
    // count, as they belong to controls.
    const names = named.flatMap((one) => [one.closest('tbody') ? '' : one.textContent, one.title, one.ariaLabel]);
    // A name is reported when it has two Latin letters in a row and no Chinese character. "OK"
    // would be reported, while a single letter, a Chinese name with an English word in it, or a
    // shortcut that begins with Ctrl+ is not.
    return [document.title, ...names]
      .map((name) => `${name ?? ''}`.trim())
      .filter((name) => /[a-z]{2}/i.test(name) && !/[\u4e00-\u9fff]|^Ctrl\+/.test(name));
  });

test.each(['zh-HK', 'zh-CN'])('%s', async (locale) => {
  // No user is given here, so the log-on page is checked first and the language has to last
  // through the log-on.
  const page = await app.newPage({ locale });
  page.setDefaultTimeout(30000);
  await page.goto('/index.html');
  await page.waitForFunction(() => localStorage.uuid);
  expect(await english(page)).toEqual([]);
  await page.fill('#user', 'demo');
  await page.fill('#password', 'demo');
  await page.click('#ok');
  await page.locator('#main_menu .tile').first().waitFor();
  expect((await english(page)).filter((name) => name !== 'Daniel Mok')).toEqual([]);

  // Each address comes with an element that shows the page has filled itself; checked earlier,
  // names that scripts add could be missed.
  for (const [address, shown] of [
    ['changepassword.html', '[type=submit]'],
    ['worklist.html', '#dgTodo tbody tr'],
    ['PVQ/PVQSingle1Customers.html', '#dgMaster tbody tr'],
    ['PVQ/PVQMovements.html', '.datalist-next'],
    ['edition/visits.html', '#dgMaster tbody tr'],
    ['alternate/products.html', '#dgMaster tbody tr'],
    ['client/PVQOrders.html', '#orders tbody tr'],
    ['inAppBrowser.html', '#lhomepage'],
    ['design', '[role=treeitem]'],
  ]) {
    await page.goto(`/${address}`);
    await page.locator(shown).first().waitFor();
    expect(await english(page), address).toEqual([]);
  }
  await page.context().close();
});

test('pages made for phones: each text of each control', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'zh-HK' });
  for (const [address, shown] of [
    ['customers', '#customerRows tbody tr'],
    ['main', '[data-role=listview] a'],
    ['mainflow', '[data-role=header]'],
  ]) {
    await page.goto(`/mobile/${address}.html`);
    await page.locator(shown).first().waitFor();
    // The texts are read from the defaults of the jQuery plug-ins, so messages that no control is
    // showing at the moment are checked as well.
    const texts = await page.evaluate(() =>
      Object.entries($.fn as unknown as Record<string, { defaults?: object }>).flatMap(([control, { defaults = {} }]) =>
        Object.entries(defaults).flatMap(([name, value]) => (/(Text|Message)$/.test(name) ? [`${control}.${name}: ${value}`] : [])),
      ),
    );
    // Without this lower bound, a page whose plug-ins were not found would pass with an empty
    // list.
    expect(texts.length, address).toBeGreaterThan(5);
    expect(
      texts.filter((text) => /: .*[a-z]{2}/i.test(text) && !/[\u4e00-\u9fff]/.test(text)),
      address,
    ).toEqual([]);
  }
  await page.context().close();
});
