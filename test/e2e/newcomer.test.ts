// Two people at one browser: what one of them was typing is neither stored in the other's name nor lost.
import type { Frame, FrameLocator, Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

type Place = Page | Frame | FrameLocator;

/**
 * The name is typed as the password too, so it suits accounts where both are alike. It returns
 * right after the click; callers wait for a sign that the logon is through.
 */
async function fillLogon(place: Place, user: string): Promise<void> {
  await place.locator('#user').fill(user);
  await place.locator('#password').fill(user);
  await place.locator('#ok').click();
}

/** In a window of its own, up to the menu. */
async function logOn(page: Page, user: string): Promise<Page> {
  page.setDefaultTimeout(30000);
  await page.goto('/index.html');
  // The uuid shows that the page's own scripts have run before the fields are filled.
  await page.waitForFunction(() => localStorage.uuid);
  await fillLogon(page, user);
  await page.locator('#main_menu .tile').first().waitFor();
  return page;
}
const start = async (): Promise<Page> => logOn(await app.newPage({ locale: 'en-US' }), 'demo');
/**
 * A second window in the same context shares cookies and storage with the first. That is what lets
 * a logon here take the session from the page beside it; a page from app.newPage would not do.
 */
const logOnBeside = async (page: Page, user: string): Promise<Page> => logOn(await page.context().newPage(), user);

const question = (page: Page) => page.getByRole('dialog', { name: 'has logged on' });
const logOnPage = (page: Page) => page.locator('dialog iframe[title="Log on as demo"]').contentFrame();

/**
 * Logs on inside the dialog of the waiting page, so that the page and its half-filled form stay
 * loaded. The frame's disappearance marks the end.
 */
async function goBack(page: Page): Promise<void> {
  await question(page).getByRole('button', { name: 'Log on as demo' }).click();
  await fillLogon(logOnPage(page), 'demo');
  await page.locator('dialog iframe').waitFor({ state: 'detached' });
}

const orders = (page: Page) =>
  tell<{ rows: number }[]>(page, 'query', { sql: "select count(*) rows from ORDERS where REMARK = 'of demo'" });

/** Opens a record where it is edited, with a text that says whose it is; what it answers saves it. */
const edit = async (place: Place, grid: string, remark = '[name=REMARK]'): Promise<Locator> => {
  await place.locator(`#${grid} tbody tr`).first().waitFor();
  // evaluate on the body runs in the document that holds it, so `$` is the one of the page in the
  // frame, also where place is a FrameLocator, which has no evaluate. `void` keeps the jQuery
  // object from being handed back.
  await place.locator('body').evaluate((_, name) => void $(`#${name}`).datagrid('edit_row', 0), grid);
  await place.locator(remark).fill('of demo');
  // A locator is looked up anew when it is used, so the button returned here can be clicked after
  // the dialog has come and gone.
  return place.getByRole('button', { name: /(OK|Save)\s*$/ }).first();
};

const editOnPhone = async (page: Page): Promise<Locator> => {
  await page.locator('#orderRows .grid-edit').first().click();
  await page.fill('#REMARK', 'of demo');
  return page.locator('#order .form-ok');
};

const inMainPage = async (page: Page): Promise<Place> => {
  await page.locator('#main_menu .tile').first().waitFor();
  await page.evaluate("addTab('', '', 'PVQ/PVQOrders.html')");
  return page.frameLocator('#home iframe');
};
/**
 * Other tabs may keep their frames in the document; the panel that isn't hidden is the one just
 * opened.
 */
const inTab = async (page: Page): Promise<Place> => {
  await page.locator('#menu').getByRole('treeitem', { name: 'Orders', exact: true }).first().click();
  return page.frameLocator('#tabMain > .tab-panel:not([hidden]) > iframe');
};
const inForm = '[textboxname=REMARK] + * .field-text';

// Each row gives the title for %s, the address, and a function that starts an edit and returns the
// saving button. The test's own parameter `edit` hides the helper of that name. The count starts
// from 0 in each case, so no case may see what another has stored.
test.each<[name: string, address: string, edit: (page: Page) => Promise<Locator>]>([
  ['a page of the app', '/PVQ/PVQOrders.html', (page) => edit(page, 'dgMaster')],
  ['the same in its main page', '/main.html', async (page) => edit(await inMainPage(page), 'dgMaster')],
  ['rows that are edited in place', '/PVQ/PVQGridOrders.html', (page) => edit(page, 'dgOrders', 'tbody [data-field=REMARK] input')],
  ['a page in the edition', '/edition/orders.html', (page) => edit(page, 'dgMaster')],
  ['a page at a desk', '/client/PVQOrders.html', (page) => edit(page, 'orders', inForm)],
  ['the same in a tab', '/main', async (page) => edit(await inTab(page), 'orders', inForm)],
  ['a page made for phones', '/mobile/orders.html', editOnPhone],
])('%s: waits until its user is back, and then saves', async (_, address, edit) => {
  const page = await start();
  await page.goto(address);
  const save = await edit(page);
  await logOnBeside(page, 'anna');
  await question(page).waitFor();
  // Read while the question is open: nothing may have been stored under the newcomer's session.
  expect(await orders(page)).toEqual([{ rows: 0 }]);
  await goBack(page);
  await save.click();
  await expect.poll(() => orders(page)).toEqual([{ rows: 1 }]);
  await page.context().close();
});

test('what was on its way goes out by itself once its user is back, also from another window; who gives it up goes on as the other one', async () => {
  const page = await start();
  await page.goto('/client/PVQOrders.html');
  const save = await edit(page, 'orders', inForm);
  const other = await logOnBeside(page, 'anna');
  await question(page).waitFor();
  // click() would wait for the dialog to stop covering the button; dispatching the event reaches
  // it at once. The save is then held back while the question is open.
  await save.dispatchEvent('click'); // pressed a moment before
  // This time the user comes back in the other window. The question has to close by itself, and
  // the held save must go out without another press.
  await logOn(other, 'demo');
  await question(page).waitFor({ state: 'detached' });
  await expect.poll(() => orders(page)).toEqual([{ rows: 1 }]);

  await page.goto('/PVQ/PVQOrders.html');
  await edit(page, 'dgMaster');
  // A text of its own tells this edit from the row stored above.
  await page.locator('[name=REMARK]').fill('given up');
  await logOn(other, 'anna');
  await question(page).getByRole('button', { name: 'go on as anna' }).click();
  // Going on as the other user closes the form and reads the list again; the checks below wait for
  // both, so that they don't run on the old state.
  await page.locator('#dfMaster').waitFor({ state: 'hidden' });
  await page.locator('#dgMaster tbody tr').first().waitFor();
  expect(await page.evaluate("getClientInfo('_USERCODE')")).toBe('anna');
  expect(await tell(page, 'query', { sql: "select ORDER_NO from ORDERS where REMARK = 'given up'" })).toEqual([]);
  await page.context().close();
});
