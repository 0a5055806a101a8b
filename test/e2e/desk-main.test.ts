// The main page at a desk: pages stay open in its tabs, whatever happens meanwhile.
import type { FrameLocator, Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, answered, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const rows = (page: Page | FrameLocator, list: string): Locator => page.locator(`#${list} tbody tr`);
/**
 * Names are compared whole, so a longer entry containing the same word does not match; of several
 * equal ones the first is taken.
 */
const menu = (page: Page, name: string): Locator => page.locator('#menu').getByRole('treeitem', { name, exact: true }).first();
/** The page in the tab that shows. */
const shown = (page: Page): FrameLocator => page.frameLocator('#tabMain > .tab-panel:not([hidden]) > iframe');

/**
 * Serves both the log-on page itself and the one that appears in a frame over the open tabs.
 */
async function logOn(page: Page | FrameLocator): Promise<void> {
  await page.locator('#user').fill('demo '); // phones put a blank behind a name that they complete
  await page.locator('#password').fill('demo');
  await page.locator('#ok').click();
}

test('a half-filled form waits in its tab, also for a new log-on; a closed tab frees its record', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  page.setDefaultTimeout(20000);
  await page.goto('/main');
  await menu(page, 'Customers').click();
  await rows(shown(page), 'customers').first().dblclick();
  // `shown` is resolved at each use, so this finds the field only while the tab of the customers
  // is in front. The element with the name is followed by the box that people type in.
  const name = shown(page).locator('dialog[open] [textboxname=ContactName] + * .field-text');
  await name.fill('Half a na');
  for (const other of ['Orders', 'Products', 'Stock movements', 'Employees', 'Ask for leave', 'Report']) await menu(page, other).click();
  const marked = () => page.locator('#menu [aria-selected=true]').allTextContents();
  // The marked menu entry follows the tab in front. 'Work items' has no entry marked, so the mark
  // must go away there instead of staying on the last one.
  for (const [tab, entries] of [
    ['Products', ['Products']],
    ['Work items', []],
  ] as const) {
    await page.getByRole('tab', { name: tab }).click();
    await expect.poll(marked).toEqual(entries);
  }
  // Choosing the entry again has to return to the open tab. If it loaded the page anew, the
  // half-typed name would be gone.
  await menu(page, 'Customers').click();
  expect(await name.inputValue()).toBe('Half a na');
  await name.fill('Half a name');

  // The session ends between typing and saving, so the save itself meets the missing log-on.
  await tell(page, 'expire');
  await shown(page).getByRole('button', { name: 'OK' }).dispatchEvent('click'); // another tab may have asked for a log-on already
  const again = page.frameLocator('dialog[open] iframe');
  await again.getByText('Login again').click();
  await logOn(again);
  // OK is not pressed a second time: the change has to reach the database by itself once the user
  // has logged on again.
  const stored = { sql: "SELECT CustomerID FROM Customers WHERE ContactName = 'Half a name'" };
  await expect.poll(() => tell(page, 'query', stored)).toEqual([{ CustomerID: 'ALDER' }]);
  // Work items, Customers and the six pages opened after it make eight; the new log-on has closed
  // none of them.
  expect(await page.locator('#tabMain > .tabs-bar [role=tab]').count()).toBe(8);

  // Opening the record again reserves it for this user, which is what the colleague runs into.
  await rows(shown(page), 'customers').first().dblclick();
  await name.waitFor();
  // The copied state holds cookies and local storage but not session storage. A context of its own
  // keeps the colleague's later changes to these apart from the first window.
  const { cookies, origins } = await page.context().storageState();
  const colleague = await (await app.browser.newContext({ baseURL: app.url, storageState: { cookies, origins } })).newPage();
  await tell(colleague, 'user', { user: 'anna' });
  await colleague.goto('/client/customers.html');
  await rows(colleague, 'customers').first().dblclick();
  await colleague.getByText('Data is editing by other').waitFor();
  await colleague.getByRole('button', { name: 'OK' }).click();
  // The form is closed without saving. That alone must free the record, so the colleague's next
  // double click opens it.
  await page.locator('[role=tab][aria-selected=true] .tab-close').first().click();
  await rows(colleague, 'customers').first().dblclick();
  // `attached` is enough: the named element need not be visible, as people see the box beside it.
  await colleague.locator('dialog[open] [textboxname=ContactName]').waitFor({ state: 'attached' });
  await page.context().close();
});

test('without a session it leads to the log-on and back; a theme colours all desktop pages, and is there again the next day', async () => {
  const page = await app.newPage({ locale: 'en-US' });
  page.setDefaultTimeout(20000);
  await page.goto('/main');
  await page.waitForURL('**/logon?desktop=true');
  await logOn(page);
  await page.waitForURL('**/main');
  await menu(page, 'Products').click();
  await rows(shown(page), 'products').first().waitFor();

  const colour = (part: Page | FrameLocator) => part.locator('body').evaluate((body) => getComputedStyle(body).color);
  // The first is the main page and the second the page in the front tab, so a theme that reaches
  // only one of them is noticed.
  const colours = (): Promise<string[]> => Promise.all([colour(page), colour(shown(page))]);
  const light = await colours();
  await page.getByRole('combobox', { name: 'Theme' }).click();
  await page.getByRole('option', { name: 'Dark' }).click();
  // The list holds those new colours that were also among the old. If the main page turned dark
  // and the frame stayed light, one would remain and the poll would go on.
  await expect.poll(async () => (await colours()).filter((one) => light.includes(one))).toEqual([]);
  const [dark] = await colours();

  await page.getByRole('button', { name: 'Log off' }).click();
  await page.waitForURL('**/logon?desktop=true');
  await logOn(page);
  await page.waitForURL('**/main');
  await menu(page, 'Products').click();
  await rows(shown(page), 'products').first().waitFor();
  // Read once, without polling: after the new log-on the theme must already be there when the rows
  // are, in the window and in the frame alike.
  expect(await colours()).toEqual([dark, dark]);
  await page.context().close();
});

test('an item opens without its list, and with the keyboard on what is to be decided; its tab tells what is not saved, and what has no page', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 1280, height: 800 } });
  // Changed before the main page loads, so its list already carries the form that has no page.
  await tell(page, 'query', { sql: "UPDATE WORK_ITEMS SET WEBFORM_NAME = 'FORMS.Gone' WHERE FORM_PRESENT_CT = 'Order 24157'" });
  await page.goto('/main');
  const open = (order: number) => page.locator('#gridTodo td', { hasText: `Order ${order}` }).dblclick();
  // Nothing is ticked yet, so the three buttons for ticked items must be disabled.
  expect(await page.getByRole('button', { name: 'ticked' }).evaluateAll((all) => all.map((one) => one.ariaDisabled))).toEqual(
    Array(3).fill('true'),
  );

  await open(24155);
  const item = shown(page);
  await item.locator('.flow_approve:focus').waitFor();
  expect(await item.locator('#orders').isVisible()).toBe(false);
  // The lower edge of this heading must lie above 790 in a window 800 high. Without a box the sum
  // is 800 + 0, so a heading that is not shown fails too.
  const last = await item.locator('#deliveries thead').boundingBox(); // the whole order can be seen
  expect((last?.y ?? 800) + (last?.height ?? 0)).toBeLessThan(790);
  const tab = page.getByRole('tab', { name: 'Order approval' });
  // The mark is a pseudo-element, which no locator can find, so its computed content is read:
  // `none` without the mark, a pair of quotes with it.
  const dots = () => tab.evaluate((one) => getComputedStyle(one.querySelector('.tab-title') as Element, '::before').content);
  expect(await dots()).toBe('none');
  await item.locator('#order textarea').fill('Looked at');
  await expect.poll(dots).toBe('""');
  // Leaving the tab must not clear the mark, since nothing has been saved.
  await page.getByRole('tab', { name: 'Work items' }).click();
  await answered(page);
  expect(await dots()).toBe('""');
  await tab.click();
  // Keys go to the focused element, and the click on the tab has taken the focus out of the frame;
  // without this line the shortcut would not reach the form.
  await item.locator('#order textarea').focus();
  await page.keyboard.press('Control+s');
  await expect.poll(dots).toBe('none');

  await page.getByRole('tab', { name: 'Work items' }).click();
  await open(24157);
  // The path in the message comes from the stored name: of 'FORMS.Gone' the part after the dot is
  // looked for under /client.
  await page.getByText('This item has no page here that could be opened. (/client/Gone)').waitFor();
  await page.context().close();
});
