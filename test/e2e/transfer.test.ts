// Pages and tables of the design console go to another solution and database, and out into files and back.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

/**
 * Works the design console as a developer would, through its tree, context menus and dialogs, to
 * copy pages and tables elsewhere and to carry a page through export, deletion and import. The
 * small helpers each do one such step and mostly wait for its visible result, so that the next one
 * does not act on a tree or dialog that is still loading. Both tests create a page named Visits
 * through addPage and then follow it.
 */
let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * Names are matched exactly, because a role is otherwise found by any part of its name.
 */
const node = (page: Page, name: string) => page.locator('#treeMenu').getByRole('treeitem', { name, exact: true });
const question = (page: Page, text: string) => page.getByRole('alertdialog').filter({ hasText: text });

async function openConsole(): Promise<Page> {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 1280, height: 720 } });
  page.setDefaultTimeout(20000);
  await page.goto('/design');
  // The tree is filled after the page has loaded; its entries can be used only from here on.
  await node(page, 'Responsive pages').waitFor();
  return page;
}

async function fromMenu(page: Page, name: string, entry: string): Promise<void> {
  await node(page, name).click({ button: 'right' });
  await page.getByRole('menuitem', { name: entry, exact: true }).click();
}

async function addPage(page: Page, name: string): Promise<void> {
  await fromMenu(page, 'Responsive pages', 'New and empty');
  await page.getByRole('alertdialog').getByRole('textbox').fill(name);
  await page.keyboard.press('Enter');
  // A new page opens in a tab of its own, which shows that it has been created.
  await page.locator('#tabMain').getByRole('tab', { name }).waitFor();
}

async function choose(page: Page, selector: string, text: string): Promise<void> {
  await page.getByRole('combobox', { name: selector, exact: true }).click();
  await page.getByRole('option', { name: text }).click();
  // The box must show the choice before the caller goes on. The option is found by part of its
  // text, but the value has to equal it in full.
  await expect.poll(() => page.getByRole('combobox', { name: selector, exact: true }).inputValue()).toBe(text);
}

/**
 * Expands the folder on the source side, ticks the entry, moves it over with the arrow button and
 * confirms once it appears on the target side. The target is the one that the dialog offers at
 * first.
 */
async function deploy(page: Page, what: string, folder: string, name: string): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('menuitem', { name: what }).click();
  const [source, target] = [page.locator('.tarn-deploy .region-west'), page.locator('.tarn-deploy .region-east')];
  await source.getByRole('treeitem', { name: folder }).press('ArrowRight');
  await target.getByRole('treeitem', { name: folder }).waitFor();
  await source.getByRole('treeitem', { name }).press('Space');
  if (what === 'Deploy tables') await page.getByLabel('Include Data').check();
  await page.getByRole('button', { name: '>' }).click();
  // This question is awaited without a condition. The caller has an unsaved change in the page
  // when it gets here.
  if (what === 'Deploy pages')
    await question(page, `${name}: The copy holds what was saved last`).getByRole('button', { name: 'OK' }).click();
  await target.getByRole('treeitem', { name }).waitFor();
  await page.locator('.tarn-deploy').getByRole('button', { name: 'OK' }).click();
}

test('a page and a table with its rows are copied to the other solution and database', async () => {
  const page = await openConsole();
  await addPage(page, 'Visits');
  await page.locator('.designer-tool').getByRole('treeitem', { name: 'Grid', exact: true }).dblclick();
  // The added grid makes the page unsaved, which the deployment of pages below counts on.
  await page.locator('.tab-unsaved').waitFor();
  await deploy(page, 'Deploy pages', 'Responsive pages', 'Visits');
  await page.keyboard.press('Control+s');
  await page.locator('.tab-unsaved').waitFor({ state: 'detached' });
  await deploy(page, 'Deploy tables', 'Tables', 'Region');
  await choose(page, 'Solution', 'Training');
  await choose(page, 'Database', 'DW_ARCHIVE');
  await page.getByText('Pages read the database DW_CRUD, whichever is chosen here.').waitFor();
  await node(page, 'Visits').waitFor();
  await node(page, 'Tables').dblclick();
  await node(page, 'Region').click();
  // A value from a row, not just the name of the table, proves that the data came along.
  await page.locator('#tabMain td', { hasText: 'Western Europe' }).waitFor();
});

test('a page is exported, deleted and imported again; one that is there is overwritten only when the developer agrees', async () => {
  const page = await openConsole();
  await addPage(page, 'Visits');
  await fromMenu(page, 'Responsive pages', 'Export');
  await page.getByRole('gridcell', { name: 'Visits' }).waitFor();
  for (const key of ['v', 'Tab', 'Space']) await page.keyboard.press(key);
  // The wait starts before the click, or a quick download could be missed.
  const started = page.waitForEvent('download');
  await page.getByRole('button', { name: 'OK' }).click();
  // Asking for the path waits until the download is complete. The same file serves all three
  // imports below.
  const file = await (await started).path();

  // Ends with OK and leaves the answer to the caller, because what follows depends on whether the
  // page exists and what the developer decides.
  const bring = async (): Promise<void> => {
    await fromMenu(page, 'Responsive pages', 'Import');
    const dialog = page.getByRole('dialog', { name: 'Import' });
    const chooser = page.waitForEvent('filechooser');
    await dialog.getByRole('textbox', { name: 'File' }).press('Space');
    await (await chooser).setFiles(file);
    await dialog.getByRole('button', { name: 'OK' }).click();
  };
  await bring();
  await question(page, 'Visits Exists, Overwrite it').getByRole('button', { name: 'Cancel' }).click();
  const tab = page.locator('#tabMain').getByRole('tab', { name: 'Visits' });
  // After Cancel the open tab is still there; after Overwrite it has to close.
  await tab.waitFor();
  await bring();
  await question(page, 'Visits Exists, Overwrite it').getByRole('button', { name: 'Overwrite' }).click();
  await question(page, 'Import Successfully').getByRole('button', { name: 'OK' }).click();
  await tab.waitFor({ state: 'detached' });
  await fromMenu(page, 'Visits', 'Delete');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await node(page, 'Visits').waitFor({ state: 'detached' });
  // The page has been deleted, so this time the import goes through without the question about
  // overwriting.
  await bring();
  await question(page, 'Import Successfully').getByRole('button', { name: 'OK' }).click();
  await node(page, 'Visits').waitFor();
  // Exactly one row: the imports have left no duplicate, and the content is that of the empty page
  // at the time of the export.
  expect(await tell(page, 'query', { sql: 'SELECT NAME, KIND, CONTENT FROM PAGES' })).toEqual([
    { NAME: 'Visits', KIND: 'bootstrap', CONTENT: '{"controls":[]}' },
  ]);
});
