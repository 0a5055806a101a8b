// An administrator at work in the design console, and what the others find in the app.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

async function openConsole(): Promise<Page> {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 1280, height: 720 } });
  page.setDefaultTimeout(20000);
  await page.goto('/design');
  await page.getByRole('treeitem', { name: 'Tables' }).waitFor();
  return page;
}

/** Opens a page of the administration by the words that lead to it. */
async function open(page: Page, ...entries: string[]): Promise<void> {
  // The last entry is both the menu item that is pressed and the name of the dialog that opens:
  // 'System', 'Record locks' presses two items and then waits for the dialog 'Record locks'. The
  // items are pressed one after another, since a later one may show just when the one before it is
  // open.
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  for (const name of entries) await page.getByRole('menuitem', { name, exact: true }).click();
  await page
    .getByRole('dialog', { name: entries.at(-1) })
    .locator('.admin')
    .waitFor();
}
const close = async (page: Page): Promise<void> => {
  // With several dialogs open, the last Close button in the document is taken. The wait until the
  // dialog has left the document keeps the next call of open from meeting the old one.
  await page.getByRole('button', { name: 'Close' }).last().click();
  await page.locator('#dialogDesign').waitFor({ state: 'detached' });
};

/**
 * The name has to match in full, because the form 'User' opens over the list 'Users', and a
 * partial match would find both.
 */
const dialog = (page: Page, name: string) => page.getByRole('dialog', { name, exact: true });
const press = (page: Page, within: string, name: string) => dialog(page, within).getByRole('button', { name, exact: true }).click();

async function fill(page: Page, name: string, fields: Record<string, string>): Promise<void> {
  // Fields are filled in the order in which they are given. With an empty record nothing is filled
  // and the dialog is just saved. A save that is refused leaves the dialog open, and the wait for
  // it to hide then fails the test.
  for (const [label, value] of Object.entries(fields)) await dialog(page, name).getByLabel(label, { exact: true }).fill(value);
  await press(page, name, 'Save');
  await dialog(page, name).waitFor({ state: 'hidden' });
}

async function choose(page: Page, field: string, entry: string, role: 'option' | 'treeitem' = 'option'): Promise<void> {
  await page.getByRole('combobox', { name: field, exact: true }).click();
  await page.getByRole(role, { name: entry, exact: true }).click();
}

/** Somebody else, on a phone unless it is wider, with the same data on the server. */
async function deviceOf(page: Page, width = 390): Promise<Page> {
  // A context of its own has its own cookies and storage, so this device does not share the log-on
  // of the administrator, and several of them can be logged on as different users at once.
  const phone = await app.browser.newContext({
    baseURL: app.url,
    reducedMotion: 'reduce',
    locale: 'en-US',
    viewport: { width, height: 844 },
  });
  // Of all the cookies just `world` goes along, before the first page is opened. Copying the rest
  // would make this device the administrator's.
  await phone.addCookies((await page.context().cookies()).filter(({ name }) => name === 'world'));
  return phone.newPage();
}

async function logOn(page: Page, user: string, password: string): Promise<void> {
  await page.goto('/index.html');
  // The form is filled after the page's script has stored its uuid, which shows that the script
  // has run. The function returns right after the press without waiting for the outcome, since one
  // caller expects the menu and another a refusal.
  await page.waitForFunction(() => localStorage.uuid);
  await page.fill('#user', user);
  await page.fill('#password', password);
  await page.click('#ok');
}

test('a new colleague finds the page that is open to the new group, and nobody else does; once disabled, nobody gets in', async () => {
  const page = await openConsole();
  const controls = [
    { id: 'grid', type: 'datagrid', remoteName: 'sBasic.Region', columns: [{ field: 'RegionDescription', title: 'Region' }] },
  ];
  // The page is made by a request, not in the designer. Its definition travels as JSON text within
  // a form field, so it is turned into a string first.
  const made = { type: 'menu', mode: 'add', text: 'Regions', menuType: 'bootstrap', overwrite: '', datas: JSON.stringify({ controls }) };
  await page.request.post('/design', { form: made });

  await open(page, 'Users');
  await press(page, 'Users', 'Add');
  await fill(page, 'User', { User: 'mia', 'Full name': 'Mia Berg', 'New password': 'secret' });
  await dialog(page, 'Users').getByText('Mia Berg').waitFor();
  await close(page);

  await open(page, 'Groups');
  await press(page, 'Groups', 'Add');
  await fill(page, 'Group', { Group: 'NIGHT', Name: 'Night shift' });
  await press(page, 'Groups', 'Members');
  const members = page.getByRole('dialog', { name: 'Members' });
  await members.getByRole('row', { name: 'mia' }).getByRole('checkbox').check();
  await members.getByRole('button', { name: 'Save' }).click();
  await members.waitFor({ state: 'hidden' });
  await page.locator('#gridGroupUser').getByText('Mia Berg').waitFor();
  await close(page);

  await open(page, 'App menu');
  await dialog(page, 'App menu').getByRole('treeitem', { name: 'Staff' }).click();
  await press(page, 'App menu', 'Add below');
  await page.getByLabel('Caption', { exact: true }).fill('Where we sell');
  await page.getByRole('textbox', { name: 'Page' }).click();
  await page.getByRole('treeitem', { name: 'Regions' }).last().click();
  await choose(page, 'Icon', 'truck');
  await press(page, 'App menu', 'Save');
  // Access concerns the entry that is selected. So the test waits until the tree shows the saved
  // entry, and shows it as the selected one, in place of 'Staff'.
  await dialog(page, 'App menu').getByRole('treeitem', { name: 'Where we sell', selected: true }).waitFor();
  await press(page, 'App menu', 'Access');
  const access = page.getByRole('dialog', { name: 'Access' });
  // These three groups lose the page, while the box of NIGHT is left as it is. That is what lets
  // mia see the tile further down and keeps it from anna. uncheck does nothing to a box that is
  // already empty.
  for (const name of ['OFFICE', 'SALES', 'WAREHOUSE']) await access.getByRole('row', { name }).getByRole('checkbox').uncheck();
  await access.getByRole('button', { name: 'Save' }).click();
  await access.waitFor({ state: 'hidden' });
  await close(page);

  // Opens the tile 'Staff' and returns the captions of what is there then. allInnerTexts reads at
  // once and does not wait, so the tile 'Employees' has to show first; otherwise the list could
  // still be that of the level above.
  const staff = async (phone: Page): Promise<string[]> => {
    await phone.waitForURL('**/main.html*');
    await phone.locator('#main_menu .tile', { hasText: 'Staff' }).click();
    await phone.locator('#main_menu .tile', { hasText: 'Employees' }).waitFor();
    return phone.locator('#main_menu .tile').allInnerTexts();
  };
  await tell(page, 'query', { sql: "INSERT INTO ANNOUNCEMENT_LOG SELECT ANNOUNCEMENT_ID, 'mia' FROM ANNOUNCEMENTS" });
  const [mia, anna] = [await deviceOf(page), await deviceOf(page)];
  await logOn(mia, 'mia', 'secret');
  expect(await staff(mia)).toContain('Where we sell');
  const tile = mia.locator('#main_menu .tile', { hasText: 'Where we sell' });
  await tile.click();
  // This text is a row of the table Region. It shows that the page made at the start is reached
  // through the new menu entry and delivers its data.
  await mia.frameLocator('#home iframe').getByText('Western Europe').waitFor();
  await logOn(anna, 'anna', 'anna');
  expect(await staff(anna)).not.toContain('Where we sell');

  await open(page, 'Users');
  await dialog(page, 'Users').getByText('Mia Berg').click();
  await press(page, 'Users', 'Edit');
  await choose(page, 'Type', 'Disabled');
  // The type has been chosen already, so no field is left to fill, and the call just saves and
  // waits for the form to close.
  await fill(page, 'User', {});
  // The first device of mia is still logged on. A fresh one has to go through the form, where the
  // refusal is expected.
  const again = await deviceOf(page);
  await logOn(again, 'mia', 'secret');
  await again.getByText('User is disabled').waitFor();
});

test('an order that is held open stands among the locks, and is free once released', async () => {
  const page = await openConsole();
  // Both colleagues take the first row, and so the same order. There is no wait for the form here,
  // because for the second of them it must not open while the first holds it.
  const openOrder = async (device: Page) => {
    await device.goto('/PVQ/PVQOrders.html');
    await device.locator('#dgMaster [command=edit_row]').first().click();
  };
  const [anna, emi] = [await deviceOf(page, 1280), await deviceOf(page, 1280)];
  await tell(anna, 'user', { user: 'anna' });
  await tell(emi, 'user', { user: 'emi' });
  await openOrder(anna);
  await anna.locator('#dfMaster').waitFor();
  await open(page, 'System', 'Record locks');
  const lock = dialog(page, 'Record locks').getByRole('row', { name: 'anna' });
  // The text is read again until it holds the name of the table and a number, such as 'ORDERS' and
  // '12' with a tab between. The cells of a row come out of innerText with white space between
  // them, hence \s+.
  await expect.poll(() => lock.innerText()).toMatch(/ORDERS\s+\d+/);
  await openOrder(emi);
  await emi.getByText('Data is editing by other').waitFor();
  await lock.getByRole('checkbox').check();
  await press(page, 'Record locks', 'Release');
  // The row has to leave the list before the order is opened again, or the second try could come
  // ahead of the release and be refused like the first.
  await lock.waitFor({ state: 'detached' });
  await openOrder(emi);
  await emi.locator('#dfMaster').waitFor();
});

test('a new database is offered at once and takes a copied table', async () => {
  const page = await openConsole();
  await open(page, 'System', 'Databases');
  await press(page, 'Databases', 'Add');
  const prompt = page.getByRole('alertdialog');
  await prompt.getByRole('textbox').fill('DW_TEST');
  await prompt.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('textbox', { name: 'Connection' }).fill('database=DW_TEST');
  await press(page, 'Databases', 'Save');
  await page.locator('#divAED').waitFor();
  await close(page);
  const copy = { deployType: 'table', from: 'DW_CRUD', to: 'DW_TEST', pages: '[{"id":"Region","type":"table"}]', includeData: 'true' };
  // The copy has to be done before the new database is chosen, as the tree is then expected to
  // show Region with its rows. ok() is true for a status from 200 to 299.
  expect((await page.request.post('/design', { form: { type: 'database', mode: 'deploy', ...copy } })).ok()).toBe(true);
  await choose(page, 'Database', 'DW_TEST');
  await page.getByRole('treeitem', { name: 'Tables' }).dblclick();
  await page.getByRole('treeitem', { name: 'Region' }).click();
  await page.locator('#tabMain').getByText('Western Europe').waitFor();
});

test('a button that a server adds opens a page of the administration with its handlers', async () => {
  const page = await openConsole();
  // The dialog takes its name from the first argument and its content from the second. So the list
  // of users stands here under 'People', and a double click in it must still open the form 'User'.
  await page.evaluate("design.openDialog('People', 'users', { width: 900 })");
  await dialog(page, 'People').getByRole('gridcell', { name: 'anna', exact: true }).dblclick();
  await dialog(page, 'User').waitFor();
});

test('on a phone, too, fields have room for what is entered', async () => {
  const page = await openConsole();
  // The window gets narrow just now, because openConsole waits for an entry of the tree to be
  // visible, and at this width the tree starts out hidden.
  await page.setViewportSize({ width: 390, height: 844 });
  // clientWidth counts the inside of the field with its padding, without the border. More than 200
  // of the 390 pixels means that the field takes over half of the screen.
  const widthOf = (name: string) => page.getByRole('textbox', { name, exact: true }).evaluate((field) => field.clientWidth);
  await open(page, 'App menu');
  expect(await widthOf('Caption')).toBeGreaterThan(200);
  await close(page);
  await open(page, 'Users');
  await press(page, 'Users', 'Add');
  expect(await widthOf('Full name')).toBeGreaterThan(200);
});
