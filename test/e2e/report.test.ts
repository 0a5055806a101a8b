// An author has the wizard write a report of the orders with their lines, and adds to it; users see that of one customer.
import type { Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';
import { accept, enter, property, windowNamed } from '../support/designer.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * `text` is needed when the entry in the list reads differently from what is typed, as with the
 * template, which is found by its description. Entries are looked for in the whole page, since the
 * list may open outside the dialog.
 */
async function choose(within: Locator, name: string, option: string, text = option): Promise<void> {
  const field = within.getByRole('combobox', { name });
  await field.click();
  await field.fill(option);
  await within.page().getByRole('option', { name: text }).click();
}

async function makeReport(page: Page): Promise<void> {
  await page.goto('/design');
  await page.getByRole('treeitem', { name: 'Reports', exact: true }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'New by wizard' }).click();
  const wizard = page.getByRole('dialog', { name: 'Report Wizard' });
  await wizard.getByLabel('Page name').fill('Orders');
  await wizard.getByLabel('Heading').fill('Orders of our customers');
  await choose(wizard, 'Template', 'List with details', 'below each row its details');
  await wizard.getByLabel('Rows from').click();
  const commands = page.getByRole('dialog', { name: 'Commands' });
  // The node has to be opened before its tables can be chosen. `exact` is needed for the next
  // click, because a name matches in part and regardless of case, so 'ORDERS' would also find
  // 'sOrders'.
  await commands.getByRole('treeitem', { name: 'sOrders' }).dblclick();
  await commands.getByRole('treeitem', { name: 'ORDERS', exact: true }).click();
  await accept(commands);
  await choose(wizard, 'Details from', 'ORDER_LINES');
  await wizard.getByRole('button', { name: 'Next' }).click();
  // Later steps address cells by their position, so another choice of columns here would move the
  // fifth one, in which the sum is placed.
  for (const name of ['EMPLOYEE_ID', 'REQUIRED_DATE', 'URGENT', 'PAYMENT', 'ATTACHMENT', 'SIGNATURE', 'REMARK'])
    await wizard.getByRole('row', { name }).first().getByRole('checkbox').uncheck();
  await wizard.getByRole('button', { name: 'Next' }).click();
  await wizard.getByRole('button', { name: 'Done' }).click();
  await page.locator('.report-table').first().waitFor();
}

/**
 * Columns count from 1, and `row` is a selector such as '.group.header'.
 */
const cellOf = (page: Page, row: string, column: number): Locator =>
  page.locator('.report-table').first().locator(`${row} > :nth-child(${column})`);

/**
 * Waiting for the text of the new item makes sure that it exists before its properties are set.
 */
async function drop(page: Page, tool: string, target: Locator, shown: string, more = {}): Promise<void> {
  await page.locator('.designer-tool .tree-node', { hasText: tool }).dragTo(target, more);
  await page.locator('.report-item', { hasText: shown }).first().waitFor();
}

async function groupByCustomer(page: Page): Promise<void> {
  // The properties shown are those of the chosen control, so 'Master' must be chosen before its
  // groups can be edited.
  await page.getByRole('combobox', { name: 'Controls' }).click();
  await page.getByRole('option', { name: 'Master' }).click();
  await property(page, 'groups').click();
  const groups = windowNamed(page, 'Collection Editor');
  await groups.getByRole('button', { name: 'Add' }).click();
  await enter(page, groups, { field: 'CUSTOMER_ID' });
  // Without a header for the group there would be no cell to drop the customer on below.
  await property(groups, 'showHeader').getByRole('checkbox').check();
  await accept(groups);
  await drop(page, 'CUSTOMER_ID', cellOf(page, '.group.header', 1), '=#CUSTOMER_ID');
}

/**
 * This sets the value of whichever control is selected, so it is called right after a drop. The
 * names are clicked in the order given: TOTAL, then Sum, then N2 for two decimals.
 */
async function chooseValue(page: Page, ...names: string[]): Promise<void> {
  await property(page, 'value').click();
  const value = windowNamed(page, 'Report Value Editor');
  for (const name of names) await value.getByRole('treeitem', { name, exact: true }).click();
  await accept(value);
}

/** The tree folds away for the paper, and is there again beside all other tabs. */
async function seePaper(page: Page): Promise<void> {
  const tree = page.getByRole('treeitem', { name: 'Reports', exact: true });
  // 'Orders' comes last, so that the report is in front again for the steps that follow.
  for (const [name, state] of [
    ['Home', 'visible'],
    ['Orders', 'hidden'],
  ] as const) {
    await page.getByRole('tab', { name }).click();
    await tree.waitFor({ state });
  }
}

const texts = async (parts: Locator): Promise<string[]> => (await parts.allInnerTexts()).map((text) => text.trim());

test('the orders with their lines get a group, a total and a picture; a page shows those of one customer', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 1280, height: 860 } });
  page.setDefaultTimeout(20000);
  await makeReport(page);
  await seePaper(page);
  await groupByCustomer(page);
  await drop(page, 'Label', cellOf(page, '.group.footer', 5), '[label]');
  await chooseValue(page, 'TOTAL', 'Sum', 'N2');
  // The session ends in the middle of the work. Preview then asks for the password, and the
  // picture dropped afterwards shows that the unsaved design can still be worked on.
  await tell(page, 'expire');
  await page.getByRole('button', { name: 'Preview' }).click();
  await windowNamed(page, 'Log on').getByLabel('Password').fill('demo');
  await page.keyboard.press('Enter');
  await windowNamed(page, 'Log on').waitFor({ state: 'hidden' });
  await drop(page, 'Picture', page.locator('.report-band').first(), '[image]', { targetPosition: { x: 500, y: 70 } });
  await chooseValue(page, 'drill.svg');

  await page.getByRole('button', { name: 'Preview' }).click();
  const preview = page.frameLocator('.preview iframe');
  await preview.getByText('Orders of our customers').waitFor();
  // An image that could not be loaded has a natural width of 0, so finding the element alone would
  // not be enough.
  expect(await preview.locator('img').evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
  // The sums are formatted as in the report and sorted by customer, since the two lists are
  // compared in order.
  const sql = "SELECT PRINTF('%,.2f', SUM(TOTAL)) AS SUM FROM ORDERS GROUP BY CUSTOMER_ID ORDER BY CUSTOMER_ID";
  const sums = (await tell<{ SUM: string }[]>(page, 'query', { sql })).map(({ SUM }) => SUM);
  // Rows of a group's header share the class with those of its footer but have no fifth cell,
  // which is how the sums are picked out here and the customers at the end.
  expect(await texts(preview.locator('.total:has(td:nth-child(5))'))).toEqual(sums);

  await page.route('**/client/report.html', async (route) => {
    const answer = await route.fetch();
    // The sample page is made to show the report written above. Without `preload` it has no need
    // to load all orders before the condition is set.
    await route.fulfill({ response: answer, body: (await answer.text()).replace('orderBook', 'Orders').replace('preload:true', '') });
  });
  await page.goto('/client/report.html');
  // The script is passed as text, so it runs in the page, where `$` is known, and not in the test.
  await page.evaluate(`$('#book').reportviewer('setWhere', [{ field: 'CUSTOMER_ID', operator: '=', value: 'BAUER' }])`);
  const report = page.frameLocator('#book iframe');
  await report.getByText('Orders of our customers').waitFor();
  // One heading is left, which shows that the condition reached the report and did not just hide
  // some rows of it.
  expect(await texts(report.locator('.total:not(:has(td:nth-child(5)))'))).toEqual(['BAUER']);
});
