// A developer at work in the design console: what is open and typed survives an ended session, another database and another name.
import type { BrowserContextOptions, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, answered, startApp, tell } from '../support/app.ts';
import { accept, boxOf, openInDesigner, property, windowNamed } from '../support/designer.ts';
import { design, makeModule, makePage } from '../support/made.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const node = (page: Page, name: string) => page.getByRole('treeitem', { name, exact: true });
const tab = (page: Page, name: string) => page.locator('#tabMain').getByRole('tab', { name, exact: true });
/**
 * Reads what is stored on the server, not what the grid shows, so it tells whether a save has
 * arrived.
 */
const regions = async (page: Page) =>
  (await tell<{ RegionDescription: string }[]>(page, 'query', { sql: 'SELECT RegionDescription FROM Region' })).map(
    (row) => row.RegionDescription,
  );

async function openConsole(options: BrowserContextOptions = {}): Promise<Page> {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', ...options });
  await page.goto('/design');
  // Being in the document is enough here. On a phone the tree starts out hidden, and a wait for it
  // to be visible would not end.
  await page.locator('#treeMenu [role=treeitem]').first().waitFor({ state: 'attached' });
  return page;
}

/**
 * Leaves the table Region open with the first column of a row changed but not saved. The mark on
 * the tab shows that the console has taken note of the typing, and the callers then go on to save
 * it, give it up or lose the session over it.
 */
async function editRegion(page: Page, text: string): Promise<void> {
  await node(page, 'Tables').dblclick();
  await node(page, 'Region').click();
  await page.locator('#tabMain td', { hasText: 'Western Europe' }).click();
  await page.keyboard.press('Control+a');
  await page.keyboard.type(text);
  await page.locator('.tab-unsaved').waitFor();
}

/**
 * Returns as soon as the entry is pressed. The box shows the new choice later, so callers that
 * depend on it poll its value, and one that expects a question first does not.
 */
const choose = async (page: Page, selector: string, text: string): Promise<void> => {
  await page.getByRole('combobox', { name: selector }).click();
  await page.getByRole('option', { name: text }).click();
};

test('whoever comes without a session logs on first, and is told of none that has ended', async () => {
  const page = await app.newPage({ locale: 'en-US' });
  await page.goto('/design');
  const dialog = page.getByRole('dialog', { name: 'Log on' });
  await dialog.waitFor();
  await dialog.getByLabel('User').fill('demo '); // phones put a blank behind a name that they complete
  // Escape closes a dialog as a rule, but without a session there is nothing behind this one. It
  // has to stay, or the password below would find no field.
  await page.keyboard.press('Escape');
  await dialog.getByLabel('Password').fill('demo');
  await answered(page);
  // count() looks once and does not wait. So the pending requests are let through first, since a
  // message that came just after the look would go unnoticed.
  expect(
    await page
      .getByText(/session has ended|could not be read/)
      .filter({ visible: true })
      .count(),
  ).toBe(0);
  await page.keyboard.press('Enter');
  await dialog.waitFor({ state: 'hidden' });
  await node(page, 'Tables').waitFor();
  await expect.poll(() => page.getByRole('combobox', { name: 'Solution' }).inputValue()).toBe('Harbour & Pine');
  await expect.poll(() => page.getByRole('combobox', { name: 'Database' }).inputValue()).toBe('DW_CRUD');
  // Now a session did exist. The next request to the server, here the one for the tables, has to
  // bring up the very sentence that was not allowed to show at the start.
  await tell(page, 'expire');
  await node(page, 'Tables').dblclick();
  await dialog.getByText('Your session has ended.').waitFor();
});

test('a session that ends while a table is edited costs nothing', async () => {
  const page = await openConsole();
  await choose(page, 'Solution', 'Training');
  await expect.poll(() => page.getByRole('combobox', { name: 'Solution' }).inputValue()).toBe('Training');
  await editRegion(page, 'West');
  await design(page, 'global', 'changeKey', { bit: '1024' }); // as a new start of the server does it
  await tell(page, 'expire');
  await page.keyboard.press('Control+s');
  const dialog = page.getByRole('dialog', { name: 'Log on' });
  await dialog.waitFor();
  expect(await dialog.getByLabel('User').inputValue()).toBe('demo');
  await dialog.getByText('Your work is still here.').waitFor();
  // Nothing is clicked before the typing: with the user already filled in, the dialog has to put
  // the cursor into the password field by itself.
  await page.keyboard.type('wrong');
  await page.keyboard.press('Enter');
  await dialog.getByText('User and password does not match').waitFor();
  await dialog.getByLabel('Password').fill('demo');
  await page.keyboard.press('Enter');
  await dialog.waitFor({ state: 'hidden' });
  // Logging on does not repeat the save that failed. The tab is still marked, and the same keys
  // have to be pressed once more.
  await page.locator('.tab-unsaved').waitFor();
  await page.keyboard.press('Control+s');
  await page.locator('.tab-unsaved').waitFor({ state: 'detached' });
  expect(await regions(page)).toContain('West');
  // the new session stands where the console does
  await page.reload();
  await expect.poll(() => page.getByRole('combobox', { name: 'Solution' }).inputValue()).toBe('Training');
});

test('a session that ends while a query is typed costs nothing', async () => {
  const page = await openConsole();
  await makeModule(page);
  await openInDesigner(page, 'Server modules', 'sSuppliers');
  // Selects the box of SUPPLIERS and hands back its property. The selection is made anew at each
  // call, because the module is opened a second time further down.
  const query = async () => {
    await boxOf(page, 'SUPPLIERS').click();
    return property(page, 'commandText');
  };
  await (await query()).click();
  const editor = windowNamed(page, 'SQL Command Text Editor');
  await editor.getByLabel('SQL', { exact: true }).fill('SELECT NO, NAME FROM SUPPLIERS');
  await tell(page, 'expire');
  // The first press meets the ended session and brings up the log-on over the editor. After that
  // the same press has to work with the text that was typed before, so NAME shows as a column of
  // the result.
  await editor.getByRole('button', { name: 'View' }).click();
  await windowNamed(page, 'Log on').getByLabel('Password').fill('demo');
  await page.keyboard.press('Enter');
  await editor.getByRole('button', { name: 'View' }).click();
  await editor.getByText('NAME', { exact: true }).waitFor();
  await accept(editor);
  await page.keyboard.press('Control+s');
  await page.locator('.tab-unsaved').waitFor({ state: 'detached' });
  await openInDesigner(page, 'Server modules', 'sSuppliers');
  expect(await (await query()).textContent()).toBe('SELECT NO, NAME FROM SUPPLIERS');
});

test('what is saved reaches the database that its window shows, whatever another window has chosen; nobody else saves it', async () => {
  const page = await openConsole();
  await editRegion(page, 'West');
  // A second window of the same context shares the session of the first. The database chosen there
  // changes what the session holds, while the first window still shows its own and has to save to
  // that.
  const other = await page.context().newPage();
  await other.goto('/design');
  await choose(other, 'Database', 'DW_ARCHIVE');
  await expect.poll(() => other.getByRole('combobox', { name: 'Database' }).inputValue()).toBe('DW_ARCHIVE');
  await page.keyboard.press('Control+s');
  await page.locator('.tab-unsaved').waitFor({ state: 'detached' });
  expect(await regions(page)).toContain('West');
  // a choice whose answer got lost has been taken, and shows nowhere
  await tell(page, 'next', { match: 'mode=set&value=DW_ARCHIVE', lose: true });
  await choose(page, 'Database', 'DW_ARCHIVE');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await page.locator('#tabMain td', { hasText: 'Asia' }).click();
  // Here no key selects the old text, and yet the stored value has to be 'East' and not
  // 'AsiaEast'. A click into a cell thus has to select what it holds.
  await page.keyboard.type('East');
  await page.keyboard.press('Control+s');
  await page.locator('.tab-unsaved').waitFor({ state: 'detached' });
  expect(await regions(page)).toContain('East');
  // The shared session now belongs to anna, while the first window was opened by demo. Its save
  // must not go through under her name: the log-on has to ask for demo, and the tab stays marked
  // as unsaved.
  await tell(other, 'user', { user: 'anna' });
  await other.reload();
  await page.locator('#tabMain td', { hasText: 'Americas' }).click();
  await page.keyboard.type('South');
  await page.keyboard.press('Control+s');
  expect(await page.getByRole('dialog', { name: 'Log on' }).getByLabel('User').inputValue()).toBe('demo');
  await page.locator('.tab-unsaved').waitFor();
});

test('what is made reaches the solution that shows, also after another page has begun a new session', async () => {
  const page = await openConsole();
  await choose(page, 'Solution', 'Training');
  await expect.poll(() => page.getByRole('combobox', { name: 'Solution' }).inputValue()).toBe('Training');
  await answered(page);
  const other = await page.context().newPage();
  // Ends the session and begins a new one from another page of the same context, so the console
  // finds itself with a session that it has not started. The users here have their own name as
  // password, hence one argument for both fields.
  const logOn = async (user: string): Promise<void> => {
    await tell(page, 'expire');
    await other.goto('/index.html');
    await other.waitForFunction(() => localStorage.uuid);
    await other.fill('#user', user);
    await other.fill('#password', user);
    await other.click('#ok');
    await other.locator('#main_menu .tile').first().waitFor();
  };
  // Ends with the Enter key and waits for nothing, as the first call leads to an open page and the
  // second to the log-on.
  const add = async (name: string): Promise<void> => {
    await node(page, 'Responsive pages').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'New and empty' }).click();
    await page.getByRole('alertdialog').getByRole('textbox').fill(name);
    await page.keyboard.press('Enter');
  };
  await logOn('demo');
  await add('first');
  await page.locator('.outline').waitFor(); // nothing is asked any more
  await logOn('anna');
  await add('second');
  await page.getByRole('dialog', { name: 'Log on' }).waitFor();
  // Both names are asked for and one row is expected. 'first' was made after demo had logged on
  // again and lies in the solution that the console shows, although the new session had not chosen
  // it. 'second' was tried under anna's session and must not exist.
  const pages = await tell(page, 'query', { sql: "SELECT NAME, SOLUTION FROM PAGES WHERE NAME IN ('first', 'second')" });
  expect(pages).toEqual([{ NAME: 'first', SOLUTION: 'SOLUTION2' }]);
});

test('another database closes the tables of the former one, but not before the developer gives up what is typed there', async () => {
  const page = await openConsole();
  const database = page.getByRole('combobox', { name: 'Database' });
  const question = page.getByRole('alertdialog');
  await editRegion(page, 'lost');
  await choose(page, 'Database', 'DW_ARCHIVE');
  await question.getByRole('button', { name: 'Keep editing' }).click();
  // Choosing to keep editing has to undo both halves: the box goes back to the former database,
  // and the tab of the table is still there.
  expect([await database.inputValue(), await tab(page, 'Region').count()]).toEqual(['DW_CRUD', 1]);
  await choose(page, 'Database', 'DW_ARCHIVE');
  await question.getByRole('button', { name: 'Discard changes' }).click();
  await tab(page, 'Region').waitFor({ state: 'detached' });
  await expect.poll(() => database.inputValue()).toBe('DW_ARCHIVE');
  await node(page, 'Region').waitFor({ state: 'detached' });
  // Had the typed text been saved on the way, 'lost' would stand in place of this row.
  expect(await regions(page)).toContain('Western Europe');
});

test('a page that takes the name of another closes the tab in which that was open', async () => {
  const page = await openConsole();
  const answer = async (text: string): Promise<void> => {
    await page.getByRole('alertdialog').getByRole('textbox').fill(text);
    await page.keyboard.press('Enter');
  };
  // 'second' is opened last, so its designer is the visible one when the grid is added below. That
  // makes it the page with unsaved work when 'first' asks for its name.
  for (const name of ['first', 'second']) {
    await node(page, 'Responsive pages').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'New and empty' }).click();
    await answer(name);
    await tab(page, name).waitFor();
  }
  await page.locator('.designer-tool:visible').getByRole('treeitem', { name: 'Grid', exact: true }).dblclick();
  await page.locator('.tab-unsaved').waitFor();
  await node(page, 'first').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Rename' }).click();
  await answer('second');
  // Two questions follow each other: whether the page of that name may be overwritten, and whether
  // the unsaved work in its tab may go. After both, the tabs of the two pages are closed and a
  // single page named 'second' is left in the tree.
  await page.getByRole('alertdialog', { name: 'second Exists, Overwrite it' }).getByRole('button', { name: 'Overwrite' }).click();
  await page.getByRole('alertdialog', { name: 'second' }).getByRole('button', { name: 'Discard changes' }).click();
  await node(page, 'first').waitFor({ state: 'detached' });
  expect([await tab(page, 'first').count(), await tab(page, 'second').count(), await node(page, 'second').count()]).toEqual([0, 0, 1]);
  // a deletion whose answer got lost may have been done
  await tell(page, 'next', { match: 'mode=remove', lose: true });
  await node(page, 'second').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  // The console cannot tell whether the page is gone, so it says that no answer came. It must then
  // also ask the server for the tree again, as the entry is expected to leave it.
  await page.getByRole('alertdialog', { name: 'No answer came' }).waitFor();
  await node(page, 'second').waitFor({ state: 'detached' });
});

test('a page that a colleague has renamed keeps its tab, and goes only under its new name', async () => {
  const page = await openConsole();
  const fromMenu = async (name: string, entry: string): Promise<void> => {
    await node(page, name).click({ button: 'right' });
    await page.getByRole('menuitem', { name: entry, exact: true }).click();
  };
  const add = async (): Promise<void> => {
    await fromMenu('Responsive pages', 'New and empty');
    await page.getByRole('alertdialog').getByRole('textbox').fill('Tours');
    await page.keyboard.press('Enter');
  };
  const pages = () => design<{ id: string; text: string }[]>(page, 'menu', 'get', { id: 'bootstrap' });
  // Stands for the colleague: the name is changed by a request past the console, whose tree and
  // tabs go on showing 'Tours'. The page is looked up by its name at that moment, so there must be
  // one called 'Tours' when this is called.
  const rename = async (text: string): Promise<void> => {
    const { id } = (await pages()).find((one) => one.text === 'Tours') ?? {};
    await design(page, 'menu', 'rename', { id, text, menuType: 'bootstrap', overwrite: '' });
  };
  await add();
  await page.locator('.designer-tool:visible').getByRole('treeitem', { name: 'Grid', exact: true }).dblclick();
  await page.locator('.tab-unsaved').waitFor();
  await rename('Tours backup');
  await add();
  // Two tabs now bear the same name: the first page, which is 'Tours backup' on the server, and
  // the new one that took the freed name. A tab thus has to be known by the id of its page and not
  // by its name.
  await expect.poll(() => tab(page, 'Tours').count()).toBe(2);
  await page.locator('.tab-unsaved').click();
  await page.keyboard.press('Control+s');
  await page.locator('.tab-unsaved').waitFor({ state: 'detached' });
  const [backup] = (await pages()).filter(({ text }) => text === 'Tours backup');
  // The grid added before the renaming is the one control expected here. It shows that the save
  // went to the renamed page and not to the new one called 'Tours'.
  expect((await design<{ controls: object[] }>(page, 'menu', 'load', { id: backup.id, menuType: 'bootstrap' })).controls).toHaveLength(1);
  await rename('Tours of spring');
  await fromMenu('Tours', 'Delete');
  // The tree still says 'Tours', but the question has to give the present name, so that nobody
  // deletes a page under a name it no longer has.
  await page.getByRole('alertdialog').filter({ hasText: 'Delete Tours of spring ?' }).getByRole('button', { name: 'Cancel' }).click();
  // The tab is closed first, so that the click on the entry has to open the page anew. That is
  // when the tab and the tree take over the new name.
  await page.locator('.tab-close').last().click();
  await node(page, 'Tours').click();
  await tab(page, 'Tours of spring').waitFor();
  await node(page, 'Tours of spring').waitFor();
  // a colleague deletes the page on which somebody is at work
  await page.locator('.designer-tool:visible').getByRole('treeitem', { name: 'Grid', exact: true }).dblclick();
  await page.locator('.tab-unsaved').waitFor();
  // The id is taken before the page is deleted. Saving the work afterwards makes a page with a new
  // id, which is why the page is looked up by its name again below, and it has to hold the grid
  // once more without a second tab being opened.
  const [{ id }] = (await pages()).filter(({ text }) => text === 'Tours of spring');
  await design(page, 'menu', 'remove', { id, menuType: 'bootstrap' });
  await page.keyboard.press('Control+s');
  await page.getByRole('alertdialog').filter({ hasText: 'Save yours as a new page?' }).getByRole('button', { name: 'Save' }).click();
  await page.locator('.tab-unsaved').waitFor({ state: 'detached' });
  const [anew] = (await pages()).filter(({ text }) => text === 'Tours of spring');
  expect((await design<{ controls: object[] }>(page, 'menu', 'load', { id: anew.id, menuType: 'bootstrap' })).controls).toHaveLength(1);
  expect(await tab(page, 'Tours of spring').count()).toBe(1);
});

test('whoever renames or deletes a module, a table or its columns reads before which pages that costs', async () => {
  const page = await openConsole();
  await makeModule(page);
  await makePage(page, 'bootstrap');
  // The text names the page that was made above, so an alert without that warning does not match,
  // and the test stops there.
  const question = page.getByRole('alertdialog').filter({ hasText: 'Pages and reports that will no longer work: Who delivers' });
  const answer = async (name: string): Promise<void> => {
    // Several of these questions follow one another. Each has to be gone before the next step, or
    // its buttons could be taken for those of the next one.
    await question.getByRole('button', { name }).click();
    await question.waitFor({ state: 'detached' });
  };
  const fromMenu = async (name: string, entry: string): Promise<void> => {
    await node(page, name).click({ button: 'right' });
    await page.getByRole('menuitem', { name: entry, exact: true }).click();
  };
  await node(page, 'Tables').dblclick();
  await fromMenu('SUPPLIERS', 'Columns');
  await page.locator('#tabMain td', { hasText: 'NAME' }).click();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('FIRM');
  await page.keyboard.press('Control+s');
  await answer('Cancel');
  await page.locator('.tab-unsaved').waitFor();
  // Cancelling has kept the typed column name and the mark on the tab. Saving again asks again,
  // and this time the answer lets the change through.
  await page.keyboard.press('Control+s');
  await answer('Save');
  await page.locator('.tab-unsaved').waitFor({ state: 'detached' });
  await fromMenu('SUPPLIERS', 'Delete');
  await answer('Cancel');
  await node(page, 'Server modules').dblclick();
  await fromMenu('sSuppliers', 'Rename');
  await answer('Cancel');
  await fromMenu('sSuppliers', 'Delete');
  await answer('Delete');
  await node(page, 'sSuppliers').waitFor({ state: 'detached' });
});

test('on a phone the tree gives its room to what it has opened', async () => {
  const page = await openConsole({ viewport: { width: 390, height: 844 } });
  const tree = page.getByRole('tree', { name: 'Solution' });
  expect(await tree.isVisible()).toBe(false);
  // At this width the tree starts out hidden, and this button brings it out.
  await page.getByRole('button', { name: 'Hide' }).click();
  await node(page, 'Tables').dblclick();
  // Unfolding a branch leaves the tree in place, since the developer is still looking for
  // something. Opening the table is what makes it give way, and in a wide window it comes back
  // without being asked for.
  expect(await tree.isVisible()).toBe(true);
  await node(page, 'Region').click();
  await tree.waitFor({ state: 'hidden' });
  await page.locator('#tabMain td', { hasText: 'Western Europe' }).waitFor();
  await page.setViewportSize({ width: 1280, height: 800 });
  await tree.waitFor();
});
