/*
 * Runs the packed app on a simulated phone and checks which files it hands to the phone to open,
 * and which messages and questions it raises. Each test gets its own phone, signed in as demo,
 * whose work items carry the files the test names. The phone records opened files and plugin
 * calls, and the tests mostly poll these records because the app works on after a click returns.
 * Held, refused or expired answers are arranged at the server through tell, and plugin answers are
 * set on the phone itself.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { tell } from '../support/app.ts';
import { open, type Phone, SERVER, startPacked } from '../support/packed.ts';

let packed: Awaited<ReturnType<typeof startPacked>>;
beforeAll(async () => {
  packed = await startPacked();
});
afterAll(() => packed?.close());

/** A phone of demo's, whose items have these files. */
async function startWith(files: Record<string, Buffer>): Promise<Phone> {
  // The order matters: the files and the work items are in place before the app starts, so its
  // first look at the items finds them.
  const phone = await packed.newPhone();
  const { page } = phone;
  await tell(page, 'user', { user: 'demo' });
  for (const [name, buffer] of Object.entries(files)) {
    const multipart = { type: 'pvqFlow', folder: 'WorkFlow', file: { name, mimeType: 'application/octet-stream', buffer } };
    // The server answers with the name it stored. It must equal the given one, because the items
    // below refer to the files by it.
    expect((await (await page.request.post('/handler/file_upload.ashx', { multipart })).json())[0].name).toBe(name);
  }
  // Sets the same list on every work item, each name followed by a semicolon: plan.pdf and
  // model.dwg give "plan.pdf;model.dwg;". Without files the value is a lone semicolon.
  await tell(page, 'query', { sql: 'update WORK_ITEMS set ATTACHMENTS = ?', values: [`${Object.keys(files).join(';')};`] });
  await phone.start();
  await phone.logOn('demo');
  return phone;
}

const namesOf = ({ opened }: Phone): string[] => opened.map(({ name }) => name);

test('a manager reads what he is to approve while his remark stays, and takes the orders along; the next user finds nothing of that', async () => {
  // The eight bytes are repeated up to 2.5 million, enough to notice a file that arrives cut
  // short. The other file tests plain names beside one with Chinese characters and a space.
  const plan = Buffer.alloc(2_500_000, 'a plan. ');
  const phone = await startWith({ '報價 1.pdf': plan, 'site.png': Buffer.from('a picture') });
  const { page } = phone;
  const items = await open(page, 'Workflow', 'Work items');
  await items.locator('#dgTodo [command=showCommand]').first().click();
  await items.locator('.command-menu').getByText('Approve').click();
  const dialog = items.locator('#flowSARModal');
  await dialog.locator('textarea').fill('Fine');
  await dialog.getByText('Attachment', { exact: true }).click();
  for (const name of ['報價 1.pdf', 'site.png']) {
    await dialog.getByRole('link', { name }).click();
    // Waiting for each file before the next click fixes the order of the opened list, on which the
    // index 0 below relies.
    await expect.poll(() => namesOf(phone)).toContain(name);
  }
  expect(phone.opened[0].content.equals(plan)).toBe(true);
  await dialog.locator('#btnOk').click();
  // The message element can be there while still empty, so the wait is for visible text in it.
  await dialog.locator('.flow-message', { hasText: /\S/ }).waitFor();
  // The remark was typed before the files were opened, so finding it stored shows that opening
  // them did not reset the dialog.
  expect(await tell(page, 'query', { sql: "select distinct REMARK from FLOW_REMARKS where REMARK = 'Fine'" })).toHaveLength(1);
  await dialog.locator('#btnClose').click();

  // The back button is pressed twice to get from the work items to the menu level that has Sales.
  await page.locator('.header-icon-1').click();
  await page.locator('.header-icon-1').click();
  const orders = await open(page, 'Sales', /^Orders/);
  await orders.locator('#dgMaster tbody tr').first().waitFor();
  // Index 0 is the page itself and 1 the frame inside it. The void keeps the grid's return value
  // from being passed back to the test.
  await page.frames()[1].evaluate(() => void $('#dgMaster').datagrid('export'));
  await expect.poll(() => phone.opened.length).toBe(3);
  // A workbook is a zip archive, which begins with the letters PK.
  expect([namesOf(phone)[2], phone.opened[2].content.subarray(0, 2).toString()]).toEqual([expect.stringMatching(/\.xlsx$/), 'PK']);

  const [{ path }] = phone.calls('FileViewer.openDocumentFromLocalPath');
  await page.evaluate(() => (window as unknown as { logoff(): void }).logoff());
  await phone.logOn('anna');
  const view = phone.plugins.FileViewer.openDocumentFromLocalPath as (options: object) => void;
  // Once demo has logged off, his files must be gone from the phone, so the path that opened
  // before leads nowhere for anna.
  expect(() => view({ path })).toThrow('does not exist');
  await page.context().close();
});

test('a file that does not come says why, can be given up while it is on its way, and leaves the page as it was', async () => {
  const phone = await startWith({ 'plan.pdf': Buffer.from('a plan'), 'model.dwg': Buffer.from('a model') });
  const { page } = phone;
  const items = await open(page, 'Workflow', 'Work items');
  const press = (name: string): Promise<void> => items.locator('#dgTodo').getByRole('link', { name }).first().click();
  // Reads the messages anew at each call, so it can be polled.
  const told = (): unknown[] => phone.calls('Dialog.alert').map(({ message }) => message);
  await press('model.dwg');
  await expect.poll(told).toEqual(['This phone has no app for such a file: model.dwg']);
  // The refusal carries its reason in the title, which must reach the user word for word, the
  // ampersand included.
  await tell(page, 'next', { match: 'plan.pdf', title: 'Only for those who take part & their deputies', status: 403 });
  await press('plan.pdf');
  await expect.poll(told).toHaveLength(2);
  expect(told()[1]).toBe('Only for those who take part & their deputies');

  const wait = page.getByRole('dialog');
  // Both ways of giving up, the button in the dialog and the phone's back key, must behave alike.
  for (const giveUp of [() => wait.getByRole('button', { name: 'Cancel' }).click(), () => phone.tell('App', 'backButton')]) {
    await tell(page, 'next', { match: 'plan.pdf', hold: true });
    await press('plan.pdf');
    await wait.getByText('Loading').waitFor();
    await giveUp();
    await wait.waitFor({ state: 'detached' });
    // The held answer is let go after the user gave up. It must not open the file late, which the
    // single entry expected at the end confirms.
    await tell(page, 'release');
  }
  await tell(page, 'expire'); // the app renews the session by itself
  await press('plan.pdf');
  await expect.poll(() => namesOf(phone)).toEqual(['plan.pdf']);
  // Still two messages: neither giving up nor the ended session has raised another.
  expect([told().length, await page.locator('.header-title').textContent()]).toEqual([2, 'Work items']);
  await page.context().close();
});

// Each row is a page of a different kind with its own export button. Where the file name is not
// fixed, just its ending is compared.
test.each([
  ['edition/orders.html', '[data-options*=export]', expect.stringMatching(/\.xlsx$/)],
  ['alternate/products.html', '[data-options*=export]', 'Products.xlsx'],
  ['client/customers.html', '[data-options*=export]', 'Customers.xlsx'],
  ['mobile/orders.html', '.grid-export:visible', expect.stringMatching(/\.xlsx$/)],
])('a page of the server in the frame of the app has it open its files: %s', async (address, button, name) => {
  const phone = await startWith({});
  const { page } = phone;
  // Calls the app's own function for opening a tab, so the page stands in its frame without a menu
  // entry for it.
  await page.evaluate(
    (url) => (window as unknown as { addTab(...given: string[]): void }).addTab('menu_x', 'X', url),
    `${SERVER}/${address}`,
  );
  const frame = page.frameLocator('#home iframe');
  await frame.locator(button).first().click();
  await expect.poll(() => phone.opened.length).toBe(1);
  // A size above 500 bytes rules out an empty file or a short error text under the right name.
  expect([phone.opened[0].name, phone.opened[0].content.length > 500]).toEqual([name, true]);
  // The frame must still show the page: a download that navigated would have replaced it.
  expect(page.frames()[1].url()).toContain(address);
  await page.context().close();
});

test('a link to a page of the server opens that above the app, with the rows that it names', async () => {
  const { page } = await startWith({});
  await page.evaluate(
    (url) => (window as unknown as { addTab(...given: string[]): void }).addTab('menu_x', 'X', url),
    `${SERVER}/client/customers.html`,
  );
  await page.frameLocator('#home iframe').getByRole('link', { name: 'ALDER' }).click();
  // The page opened by the link is found by the address of its frame, apart from the one in the
  // tab.
  const orders = page.frameLocator('iframe[src*=PVQOrders]').locator('.datagrid-main').first();
  await orders.getByText('Alder').first().waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  // Closing the upper page must bring back the tab beneath it.
  expect(await page.locator('#home iframe').isVisible()).toBe(true);
  await page.context().close();
});

test("a page that lies above the app's own can be closed after an export, and asks before what was typed there is lost", async () => {
  const phone = await startWith({});
  const { page } = phone;
  await page.evaluate(
    (url) => (window as unknown as { showBeside(kind: string, address: string): void }).showBeside('page', url),
    `${SERVER}/edition/orders.html`,
  );
  const above = page.getByRole('dialog');
  const frame = page.frameLocator('iframe[src*=orders]');
  // The export comes first, so that closing is tried on a page that has already handed over a
  // file.
  await frame.locator('[data-options*=export]').first().click();
  await expect.poll(() => phone.opened.length).toBe(1);
  await frame.getByRole('button', { name: 'Add' }).click();
  await frame.locator('#dfMaster [name=REMARK]').fill('Half');
  // The app has to know of the typed text before a close is tried, or it would have no reason to
  // ask.
  await page.waitForFunction(() => (window as unknown as { hasUnsaved(): boolean }).hasUnsaved());

  const asked = (): number => phone.calls('Dialog.confirm').length;
  // Sets what the phone answers to the next questions: no at first, so both the close button and
  // the back key must leave the page open.
  phone.plugins.Dialog.confirm = { value: false };
  await above.getByRole('button', { name: 'Close' }).click();
  await expect.poll(asked).toBe(1);
  await phone.tell('App', 'backButton');
  await expect.poll(asked).toBe(2);
  expect(await frame.locator('#dfMaster [name=REMARK]').inputValue()).toBe('Half');
  phone.plugins.Dialog.confirm = { value: true };
  await phone.tell('App', 'backButton');
  await above.waitFor({ state: 'detached' });
  // Three questions in all, two answered with no and one with yes, after which the menu is in
  // sight again.
  expect([asked(), await page.locator('#main_menu .tile').first().isVisible()]).toEqual([3, true]);
  await page.context().close();
});
