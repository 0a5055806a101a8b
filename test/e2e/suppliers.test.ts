// A newcomer in the design console: a table, its module and a page; then work with it at a desk, and a minute later on a phone.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const tab = (page: Page, name: string) => page.locator('#tabMain').getByRole('tab', { name });

async function makeTable(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'New table' }).click();
  const columns = page.locator('#tabMain > .tab-panel:visible');
  for (const [name, type] of [
    ['ID', 'int'],
    ['NAME', 'varchar(40)'],
    ['SINCE', 'datetime'],
  ]) {
    await columns.getByRole('button', { name: 'Add' }).click();
    for (const text of [name, type]) {
      await page.keyboard.type(text);
      await page.keyboard.press('Tab');
    }
    if (name === 'ID') await columns.getByRole('button', { name: 'Key' }).click();
  }
  await page.keyboard.press('Control+s');
  await page.getByRole('alertdialog').getByRole('textbox').fill('SUPPLIERS');
  await page.keyboard.press('Enter');
  await tab(page, 'SUPPLIERS').waitFor();
}

async function makeModule(page: Page): Promise<void> {
  await tab(page, 'Home').click();
  await page.getByRole('button', { name: 'New module' }).click();
  const wizard = page.getByRole('dialog', { name: 'Server Wizard' });
  await wizard.getByLabel('Module name').fill('sSuppliers');
  await wizard.getByRole('button', { name: 'Table', exact: true }).click();
  await page.getByRole('gridcell', { name: 'SUPPLIERS' }).dblclick();
  await wizard.getByRole('treeitem', { name: 'SUPPLIERS' }).waitFor();
  await wizard.getByRole('button', { name: 'Done' }).click();
  await tab(page, 'sSuppliers').waitFor();
}

/** By keyboard, but for the columns. */
async function makePage(page: Page): Promise<void> {
  await tab(page, 'Home').click();
  await page.getByRole('button', { name: 'New page' }).press('Enter');
  const wizard = page.getByRole('dialog', { name: 'WebPage Wizard' });
  const isAt = (name: string): Promise<void> =>
    expect.poll(() => wizard.getByLabel(name).evaluate((field) => field === document.activeElement)).toBe(true);
  await isAt('Page name');
  await page.keyboard.type('Suppliers');
  await page.keyboard.press('Tab');
  await page.keyboard.type('List');
  await wizard.page().getByRole('option', { name: 'its rows open in a form' }).waitFor();
  await page.keyboard.press('Tab');
  await isAt('Rows from');
  await page.keyboard.press('Space');
  const commands = page.getByRole('dialog', { name: 'Commands' });
  await commands.getByRole('treeitem', { name: 'sSuppliers' }).press('ArrowRight');
  await commands.getByRole('treeitem', { name: 'SUPPLIERS', exact: true }).press('Enter');
  await commands.getByRole('button', { name: 'OK' }).press('Enter');
  await wizard.getByRole('button', { name: 'Next' }).click();
  await wizard.getByRole('gridcell', { name: 'NAME' }).first().click();
  await wizard.getByLabel('Caption').first().fill('Company');
  await wizard.getByRole('checkbox', { name: 'Required' }).check();
  await wizard.getByRole('button', { name: 'Done' }).click();
  await tab(page, 'Suppliers').last().waitFor();
}

const suppliers = (page: Page) => tell(page, 'query', { sql: 'SELECT ID, NAME, SINCE FROM SUPPLIERS' });

test('a table of suppliers becomes a page at a desk and on a phone', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 1280, height: 720 } });
  page.setDefaultTimeout(20000);
  await page.goto('/design');
  await makeTable(page);
  await makeModule(page);
  await makePage(page);

  const opened = page.context().waitForEvent('page');
  await page.locator('#layoutMain').getByRole('button', { name: 'Run' }).first().click();
  const desk = await opened;
  await desk.getByRole('treeitem', { name: 'Suppliers' }).click();
  const made = desk.frameLocator('iframe[src*="Suppliers"]');
  await made.getByRole('button', { name: 'Add' }).click();
  await made.getByRole('textbox', { name: 'Company' }).fill('Kaj & Søn');
  await made.getByRole('button', { name: 'OK' }).click();
  await made.getByRole('cell', { name: 'Kaj & Søn' }).waitFor();

  const phone = await page.context().newPage();
  await phone.setViewportSize({ width: 390, height: 844 });
  await phone.goto('/index.html');
  await phone.waitForFunction(() => localStorage.uuid);
  await phone.fill('#user', 'demo');
  await phone.fill('#password', 'demo');
  await phone.click('#ok');
  for (const caption of ['New pages', 'Suppliers']) await phone.locator('#main_menu .tile', { hasText: caption }).first().click();
  const list = phone.frameLocator('#home iframe');
  const row = list.locator('#dgMaster tr', { hasText: 'Kaj & Søn' });
  await row.getByRole('button').last().click();
  await list.getByText('Edit').click();
  await list.getByRole('textbox', { name: 'Company' }).fill('Kaj & Sønner');
  await list.getByRole('button', { name: 'OK' }).click();
  await list.locator('#dgMaster').getByText('Kaj & Sønner').waitFor();
  expect(await suppliers(page)).toEqual([{ ID: 1, NAME: 'Kaj & Sønner', SINCE: null }]);
});
