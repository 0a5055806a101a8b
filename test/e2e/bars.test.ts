// On a phone pages reach below its clock and its home bar. Nothing that is read or pressed lies there, and each page leads home.
import type { BrowserContext, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const screen = { width: 390, height: 844 };
/**
 * On the screen of 844 pixels this leaves the space from 47 to 810 for what is read and pressed.
 */
const bars = { top: 47, bottom: 34 };

async function openApp(): Promise<BrowserContext> {
  const context = (await app.newPage({ user: 'demo', locale: 'en-US', viewport: screen, hasTouch: true, isMobile: true })).context();
  await context.addInitScript(() => {
    // Scripts added to a context run in frames as well. A framed page returns here and gets no
    // bridge, so just the outermost page takes itself for one inside the app.
    if (window !== window.top) return;
    const bridge = { isNativePlatform: () => true, getPlatform: () => 'ios', Plugins: {}, convertFileSrc: (path: string) => path };
    Object.assign(window, { Capacitor: bridge });
    Object.assign(localStorage, { userID: 'demo', database: 'DW_CRUD', solution: 'SOLUTION1', uuid: 'phone-1' });
  });
  return context;
}

async function open(context: BrowserContext, address: string): Promise<Page> {
  const page = await context.newPage();
  // The insets belong to one page and are set through the protocol of Chromium. They have to be
  // there before goto, so that the page is laid out with them from the start.
  const devtools = await context.newCDPSession(page);
  await devtools.send('Emulation.setSafeAreaInsetsOverride', { insets: { ...bars, left: 0, right: 0 } });
  await page.goto(address);
  return page;
}

/** What can be read or pressed and lies below the upper bar or, for parts that stay there, below the lower one. */
const covered = (page: Page): Promise<string[]> =>
  page.evaluate(
    ([top, bottom]) => {
      // This runs in the browser, so the two limits come in as an argument. The lower limit
      // concerns parts that stay in place: a button in .home-tabs that ends at 820 is reported,
      // while a table cell at 820 is not, as it can be scrolled up. Boxes at most one pixel wide
      // are skipped, since text for screen readers is often kept in such a box.
      const parts = [...document.querySelectorAll<HTMLElement>('a, button, input, h1, h4, label, td')];
      const isShown = (part: HTMLElement) => part.checkVisibility({ visibilityProperty: true, opacityProperty: true });
      const stays = (part: HTMLElement) => part.closest('.home-tabs, .form-buttons') !== null;
      return parts
        .filter(isShown)
        .map((part) => ({ part, box: part.getBoundingClientRect() }))
        .filter(({ part, box }) => box.width > 1 && (box.top < top || (stays(part) && box.bottom > bottom)))
        .map(({ part }) => part.outerHTML.slice(0, 120));
    },
    [bars.top, screen.height - bars.bottom],
  );

test('pages that a message opens lie between the bars and lead home, by a button of their own or by the app’s', async () => {
  const context = await openApp();
  for (const address of ['/PVQ/PVQSingleEmpl.html', '/PVQ/page.html', '/inAppBrowser.html', '/PVQ/PVQOrders.html']) {
    const page = await open(context, address);
    const home = page.getByRole('button', { name: 'Homepage' });
    await home.waitFor();
    // The address stands on both sides so that a failure tells which page it was. The count has to
    // be exactly one: a page with its own way home must not get the app's button as well.
    expect([address, await home.count(), await covered(page)]).toEqual([address, 1, []]);
    await home.click();
    await page.waitForURL('**/main.html');
    await page.close();
  }
  await context.close();
});

test('the app’s own pages and their dialogs lie between the bars, and framed pages have the main page’s', async () => {
  const context = await openApp();
  for (const address of ['/index.html', '/timeout.html']) {
    const page = await open(context, address);
    expect([address, await covered(page)]).toEqual([address, []]);
    await page.close();
  }
  const page = await open(context, '/main.html');
  await page.locator('#main_menu .tile').first().waitFor();
  expect(await covered(page)).toEqual([]);
  // `void` keeps evaluate from waiting for what addTab returns. The wait is for the button inside
  // the frame.
  await page.evaluate(() => void window.addTab('menu_1', 'Orders', 'PVQ/PVQOrders.html'));
  const frame = page.frameLocator('#home iframe');
  await frame.getByRole('button', { name: 'Add' }).first().click();
  await frame.locator('#dfMaster .form-submit').waitFor();
  // Playwright measures the box from the corner of the main window even for an element in a frame,
  // so it can be compared with the limit of 810 as it is.
  const box = await frame.locator('#dfMaster .form-submit').boundingBox();
  expect((box?.y ?? 0) + (box?.height ?? 0)).toBeLessThan(screen.height - bars.bottom);
  expect(await frame.getByRole('button', { name: 'Homepage' }).count()).toBe(0);
  await context.close();
});
