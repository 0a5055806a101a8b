// A newcomer in the design console: a table, its module and a page; then work with it at a desk, and a minute later on a phone.
import type { Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * A text name matches as part of the caption and regardless of case, so callers add first or last
 * where several tabs may fit.
 */
const tab = (page: Page, name: string) => page.locator('#tabMain').getByRole('tab', { name });
const suppliers = (page: Page) => tell(page, 'query', { sql: 'SELECT ID, NAME, SINCE FROM SUPPLIERS' });

async function openConsole(): Promise<Page> {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 1280, height: 720 } });
  page.setDefaultTimeout(20000);
  await page.goto('/design');
  return page;
}

/**
 * Shares the browser context with the desk, and so its cookies and storage; just the window is as
 * small as a phone's.
 */
async function openPhone(page: Page): Promise<Page> {
  const phone = await page.context().newPage();
  await phone.setViewportSize({ width: 390, height: 844 });
  await phone.goto('/index.html');
  await phone.waitForFunction(() => localStorage.uuid);
  return phone;
}

/** Presses one thing after the other, and notes each. */
const presser = () => {
  const pressed: string[] = [];
  const press = async (...places: Locator[]): Promise<void> => {
    for (const place of places) {
      // Noted before the click, so a press that fails is on the list as well. Only clicks made
      // through press count; typing, fill and focus do not.
      pressed.push(`${place}`);
      await place.click();
    }
  };
  return { pressed, press };
};
type Press = ReturnType<typeof presser>['press'];

/**
 * Polls, because the focus may arrive some time after the element appears.
 */
const hasKeyboard = (place: Locator): Promise<void> =>
  expect.poll(() => place.evaluate((element) => element === document.activeElement)).toBe(true);

/** Each text, and on to the next field. */
async function enter(page: Page, ...texts: string[]): Promise<void> {
  // The keys go to whatever has the focus, so the texts must come in the order of the fields, and
  // the first field must have the focus already.
  for (const text of texts) {
    await page.keyboard.type(text);
    await page.keyboard.press('Tab');
  }
}

async function makeTable(page: Page, press: Press): Promise<void> {
  await press(page.getByRole('button', { name: 'New table' }));
  // Looked up anew at each use, so it follows whichever panel is visible at that moment.
  const columns = page.locator('#tabMain > .tab-panel:visible');
  const add = columns.getByRole('button', { name: 'Add' });
  // The button has to receive the focus by itself, without a press.
  await hasKeyboard(add);
  await press(add);
  await enter(page, 'ID', 'int');
  // Key is pressed while the row for ID is the current one; the Add after it begins the row for
  // NAME.
  await press(columns.getByRole('button', { name: 'Key' }), add);
  await enter(page, 'NAME', 'varchar(40)');
  await press(add);
  await enter(page, 'SINCE', 'datetime');
  await press(page.getByRole('button', { name: 'Save' }));
  const question = page.getByRole('alertdialog');
  await question.waitFor();
  // Typed without a click, so the question must have put the focus into its field.
  await page.keyboard.type('SUPPLIERS');
  await press(question.getByRole('button', { name: 'OK' }));
  // The tab carries the name of the table only once it is saved; what follows relies on that.
  await tab(page, 'SUPPLIERS').waitFor();
}

test('whoever presses only what he is offered has a row on a phone after 17 presses', async () => {
  const page = await openConsole();
  const { pressed, press } = presser();
  await makeTable(page, press);
  const offered = page.locator('#tabMain > .tab-panel:visible');
  const wizard = page.getByRole('dialog');
  await offered.getByText('The module says which rows').waitFor();
  await press(offered.getByRole('button', { name: 'New module' }));
  // The table made before is already in the wizard, so nobody has to choose it and Done is enough.
  await wizard.getByRole('treeitem', { name: 'SUPPLIERS' }).waitFor();
  await press(wizard.getByRole('button', { name: 'Done' }), offered.getByRole('button', { name: 'New page' }));
  await press(wizard.getByRole('button', { name: 'Next' }), wizard.getByRole('button', { name: 'Done' }));
  await offered.getByText('The page stands in the menu under “New pages”').waitFor();
  await hasKeyboard(offered.getByRole('button', { name: 'Run' }));

  const phone = await openPhone(page);
  // Focus is set directly, so it does not count as a press.
  await phone.locator('#user').focus();
  await enter(phone, 'demo', 'demo');
  await press(phone.locator('#ok'));
  for (const caption of ['New pages', 'Suppliers']) await press(phone.locator('#main_menu .tile', { hasText: caption }).first());
  const list = phone.frameLocator('#home iframe');
  await press(list.getByRole('button', { name: 'Add' }).first());
  await list.getByRole('textbox', { name: 'Name' }).fill('Kaj & Søn');
  await press(list.getByRole('button', { name: 'OK' }));
  await list.locator('#dgMaster').getByText('Kaj & Søn').waitFor();
  // Only the name was typed: the ID of 1 was filled in for the user, and SINCE stayed empty.
  expect(await suppliers(page)).toEqual([{ ID: 1, NAME: 'Kaj & Søn', SINCE: null }]);
  // The count: 7 for the table, 2 for the module, 3 for the page, 1 to log on, 2 in the menu, and
  // Add and OK make 17. If there are more, the failure lists the presses.
  expect(pressed.length, pressed.join('\n')).toBeLessThanOrEqual(17);
});

/** Opens the wizard of a folder in the tree, which knows nothing of what has been made. */
async function openWizard(page: Page, folder: string): Promise<void> {
  await page.getByRole('treeitem', { name: folder, exact: true }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'New by wizard' }).click();
}

async function makeModule(page: Page): Promise<void> {
  await openWizard(page, 'Server modules');
  const wizard = page.getByRole('dialog', { name: 'Server Wizard' });
  await wizard.getByRole('button', { name: 'Table', exact: true }).click();
  await page.getByRole('gridcell', { name: 'SUPPLIERS' }).dblclick();
  await wizard.getByRole('treeitem', { name: 'SUPPLIERS' }).waitFor();
  // The name is suggested from that of the table: SUPPLIERS becomes sSuppliers.
  expect(await wizard.getByLabel('Module name').inputValue()).toBe('sSuppliers');
  await wizard.getByRole('button', { name: 'Done' }).click();
  await tab(page, 'sSuppliers').waitFor();
}

/** By keyboard, but for the columns. */
async function makePage(page: Page): Promise<void> {
  await openWizard(page, 'Responsive pages');
  const wizard = page.getByRole('dialog', { name: 'WebPage Wizard' });
  await hasKeyboard(wizard.getByLabel('Page name'));
  await page.keyboard.type('Firms');
  await page.keyboard.press('Tab');
  await page.keyboard.type('List');
  // The typed 'List' must have brought up its option before Tab leaves the field.
  await wizard.page().getByRole('option', { name: 'its rows open in a form' }).waitFor();
  await page.keyboard.press('Tab');
  await hasKeyboard(wizard.getByLabel('Rows from'));
  await page.keyboard.press('Space');
  const commands = page.getByRole('dialog', { name: 'Commands' });
  // The arrow opens the branch of the module, so that its table can be reached.
  await commands.getByRole('treeitem', { name: 'sSuppliers' }).press('ArrowRight');
  // Exact, because otherwise 'SUPPLIERS' would be found inside 'sSuppliers' as well, case being
  // ignored.
  await commands.getByRole('treeitem', { name: 'SUPPLIERS', exact: true }).press('Enter');
  await commands.getByRole('button', { name: 'OK' }).press('Enter');
  await wizard.getByRole('button', { name: 'Next' }).click();
  await wizard.getByRole('gridcell', { name: 'NAME' }).first().click();
  // This caption becomes the name of the field and is what the test later looks for at the desk
  // and on the phone.
  await wizard.getByLabel('Caption').first().fill('Company');
  await wizard.getByRole('checkbox', { name: 'Required' }).check();
  await wizard.getByRole('button', { name: 'Done' }).click();
  await tab(page, 'Firms').last().waitFor();
}

test('a table of suppliers becomes a page at a desk and on a phone, whoever chooses everything himself', async () => {
  const page = await openConsole();
  // Presses are not counted in this test, so the list kept by presser is dropped.
  await makeTable(page, presser().press);
  await makeModule(page);
  await makePage(page);

  // Listens before the press on Run, which opens the page in a new tab; afterwards the event could
  // already be over.
  const opened = page.context().waitForEvent('page');
  await page.locator('#tabMain').getByRole('button', { name: 'Run' }).first().click();
  const desk = await opened;
  await desk.getByRole('treeitem', { name: 'Firms' }).click();
  const made = desk.frameLocator('iframe[src*="Firms"]');
  await made.getByRole('button', { name: 'Add' }).click();
  await made.getByRole('textbox', { name: 'Company' }).fill('Kaj & Søn');
  await made.getByRole('button', { name: 'OK' }).click();
  // The cell in the list shows that the row is stored, so the phone can be opened next.
  await made.getByRole('cell', { name: 'Kaj & Søn' }).waitFor();

  const phone = await openPhone(page);
  await phone.fill('#user', 'demo');
  await phone.fill('#password', 'demo');
  await phone.click('#ok');
  for (const caption of ['New pages', 'Firms']) await phone.locator('#main_menu .tile', { hasText: caption }).first().click();
  const list = phone.frameLocator('#home iframe');
  // Finds the row by the name entered at the desk; it stops matching once the new name is shown,
  // hence the look at the whole list below.
  const row = list.locator('#dgMaster tr', { hasText: 'Kaj & Søn' });
  await row.getByRole('button').last().click();
  await list.getByText('Edit').click();
  await list.getByRole('textbox', { name: 'Company' }).fill('Kaj & Sønner');
  await list.getByRole('button', { name: 'OK' }).click();
  await list.locator('#dgMaster').getByText('Kaj & Sønner').waitFor();
  // Still one row with ID 1: the phone has changed the record made at the desk and added none.
  expect(await suppliers(page)).toEqual([{ ID: 1, NAME: 'Kaj & Sønner', SINCE: null }]);
});
