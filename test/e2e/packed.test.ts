// The packed app, run as phones run it: through the runtime's own bridge, across origins, in one window.
import type { FrameLocator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Phone as Port } from '../../src/platform/phone/contract.ts';
import { sign, tell } from '../support/app.ts';
import { APP, open, SERVER, startPacked } from '../support/packed.ts';

/**
 * Only a type for the compiler: the callbacks given to evaluate run inside the browser page, and
 * the name is looked up there, not in the test process.
 */
declare const phonePort: () => Port;

/**
 * Started once for all tests here. Each of them takes a phone of its own from it and closes that
 * phone's browser context as its last step.
 */
let packed: Awaited<ReturnType<typeof startPacked>>;
beforeAll(async () => {
  packed = await startPacked();
});
// If startPacked failed, nothing is assigned yet; the question mark then keeps the teardown from
// adding an error of its own to the real one.
afterAll(() => packed?.close());

test('the phone takes a photo for a customer, and keeps the password where no page can read it', async () => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('demo');
  // The password is looked for on both sides: the native store must have received it, and the
  // page's localStorage must not even contain its key.
  expect(phone.calls('SecureStorage.internalSetItem')).toContainEqual(
    expect.objectContaining({ prefixedKey: 'orvo_password', data: 'demo' }),
  );
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('orvo_password');

  const frame = await open(page, 'Sales', /^Customers$/);
  await frame.locator('[command=showCommand]').first().click();
  await frame.locator('.command-menu').getByText('Edit').click();
  await frame.getByRole('button', { name: 'Take a picture' }).click();
  // The name of the photo arrives some time after the click, so the field is polled until it is no
  // longer empty; an immediate read could give an empty name.
  await expect.poll(() => frame.locator('#dfMaster [name=Photo]').inputValue()).not.toBe('');
  const name = await frame.locator('#dfMaster [name=Photo]').inputValue();
  await frame.locator('#dfMaster .form-submit').click();
  await frame.locator('#dfMaster').waitFor({ state: 'hidden' });
  const stored = await tell(page, 'query', { sql: 'select count(*) rows from Customers where Photo = ?', values: [name] });
  // Both results stand in one array, so a failure shows them together: one call of the camera, and
  // exactly one customer row with the photo's name.
  expect([phone.calls('Camera.getPhoto').length, stored]).toEqual([1, [{ rows: 1 }]]);
  await page.context().close();
});

/**
 * The address goes in as the third argument of the page's own addTab. The cast is needed because
 * TypeScript knows nothing of the page's globals.
 */
const openAddress = (page: Page, address: string): Promise<void> =>
  page.evaluate((url) => (window as unknown as { addTab(...given: string[]): void }).addTab('', '', url), address);

interface Logged {
  /**
   * The fields are a list of pairs, so a name may occur twice; logons turns them into an object,
   * in which the last pair of a name wins.
   */
  status?: number;
  fields: [string, string][];
}

/** Who has logged on since the last look. */
async function logons(page: Page): Promise<string[]> {
  // Clearing makes each look start where the last one ended, which is why tests also call this and
  // drop the result: it sets a fresh starting point. A request with mode logon and user demo gives
  // ['demo'], one with any other mode gives nothing.
  const log = await tell<Logged[]>(page, 'log', { clear: true });
  return log.map(({ fields }) => Object.fromEntries(fields)).flatMap(({ mode, user }) => (mode === 'logon' ? [user] : []));
}

/** Writes a remark for the first visit. */
async function remark(frame: FrameLocator, text: string): Promise<void> {
  await frame.locator('[command=showCommand]').first().click();
  await frame.locator('.command-menu').getByText('Edit').click();
  // A focused element inside the form is the sign that the form has opened; only then is the
  // remark filled in.
  await frame.locator('#dfMaster :focus').waitFor();
  await frame.locator('#dfMaster [name=REMARK]').fill(text);
}

/**
 * Pressing and waiting are two steps because some tests expect the save to be held up: they press
 * here, deal with a dialog, and call saved later or not at all.
 */
const ok = (frame: FrameLocator): Promise<void> => frame.locator('#dfMaster .form-submit').click();
const saved = (frame: FrameLocator): Promise<void> => frame.locator('#dfMaster').waitFor({ state: 'hidden' });
/**
 * Counts the visits with this remark in the database itself, so the result doesn't depend on what
 * the page shows.
 */
const stored = async (page: Page, text: string): Promise<number> =>
  (await tell<object[]>(page, 'query', { sql: 'select 1 from VISITS where REMARK = ?', values: [text] })).length;

/** As an app of former times left it there. */
async function leavePassword(page: Page, user: string): Promise<void> {
  // Frame 0 is the app's own page, so frame 1 is the first page inside it. The callback runs there
  // and reaches the localStorage of that frame's origin, not the app's.
  await page.frames()[1].evaluate(async (userID) => {
    Object.assign(localStorage, { userID, database: 'DW_CRUD', solution: 'SOLUTION1', uuid: 'device-1' });
    await phonePort().credentials.set('password', userID);
  }, user);
}

// Three sessions end in this test: one of demo's and one of anna's while a form is open, and one
// before a blocking request. Each time the log must name whoever has the phone at that moment.
test("a day of a field engineer: a visit on the server's page, with photo and signature, whose session ends; then somebody else has the phone", async () => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('demo');
  const frame = await open(page, 'Server pages', 'Visits to sign');
  await remark(frame, 'after lunch');
  // The wait begins before the click and is awaited after it; begun later, it could miss the
  // event.
  const chooser = page.waitForEvent('filechooser');
  await frame.getByRole('button', { name: 'Take a picture' }).click();
  await (await chooser).setFiles('app/images/icon-1024.png');
  await expect.poll(() => frame.locator('[name=PHOTO]').inputValue()).toMatch(/\.jpg$/);
  await sign(frame.locator('#dfMaster canvas'));
  // The session ends while the form is filled. The log is then emptied, so that the next look
  // shows only the log-on that the save itself brings about.
  await tell(page, 'expire');
  await logons(page);
  await ok(frame);
  await saved(frame);
  const visit = "select 1 from VISITS where REMARK = 'after lunch' and PHOTO like '%.jpg' and SIGNATURE like 'PHN2Zy%'";
  // A column without an alias is named after its expression, so a match of "select 1" comes back
  // as { 1: 1 }.
  expect([await logons(page), await tell(page, 'query', { sql: visit })]).toEqual([['demo'], [{ 1: 1 }]]);

  // Demo's name and password are put into the frame's storage before he logs off, so that the next
  // user meets real leftovers.
  await leavePassword(page, 'demo');
  await page.evaluate(() => (window as unknown as { logoff(): void }).logoff());
  await phone.logOn('anna');
  await open(page, 'Server pages', 'Visits to sign');
  // The frame locator from demo's session still serves here, because Playwright looks its elements
  // up anew at each action.
  await remark(frame, 'by anna');
  expect(await page.frames()[1].evaluate(() => Object.keys(localStorage))).not.toContain('orvo_password');
  await tell(page, 'expire');
  await logons(page);
  await ok(frame);
  await saved(frame);
  // Had the leftover password been used for the renewal, the log would name demo instead of anna.
  expect([await logons(page), await stored(page, 'by anna')]).toEqual([['anna'], 1]);

  // A blocking request can't wait: the next one finds the new session.
  await tell(page, 'expire');
  // The evaluation gives no usable value to check here, as the session has just ended; what counts
  // is the log-on that follows from it.
  await page.frames()[1].evaluate(() => $.getDefaultValue("remote['nextCustomerID']"));
  // Each look of the poll clears the log. That does no harm, since the single log-on appears whole
  // in one of the looks, and that look ends the poll.
  await expect.poll(() => logons(page)).toEqual(['anna']);
  await page.context().close();
});

test("whoever logs off with a half-filled record on the server's page is asked by the app, and not once more by the browser", async () => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('demo');
  await remark(await open(page, 'Server pages', 'Visits to sign'), 'half');
  // The outer window has to know of the half-filled form first. A log-off before that would find
  // nothing unsaved, and no question would come.
  await page.waitForFunction(() => (window as unknown as { hasUnsaved(): boolean }).hasUnsaved());
  const asked: string[] = [];
  // This catches only the browser's own dialogs; the app's question goes through the Dialog plugin
  // and is counted there. With a listener in place Playwright no longer answers dialogs itself, so
  // each one must be accepted here or the page would hang.
  page.on('dialog', (dialog) => {
    asked.push(dialog.type());
    void dialog.accept();
  });
  await page.evaluate(() => (window as unknown as { logoff(): void }).logoff());
  await page.waitForURL(/index/);
  expect([phone.calls('Dialog.confirm').length, asked]).toEqual([1, []]);
  await page.context().close();
});

test.each([
  ['anna', 'Server pages', 'Visits to sign'],
  ['demo', 'Server pages', 'Visits to sign'],
  ['anna', 'Sales', 'Service visits'],
  ['demo', 'Sales', 'Service visits'],
])('without the right password the app asks for it over the page; there logs on: %s, on %s', async (user, folder, entry) => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('anna');
  page.on('dialog', (question) => question.dismiss()); // whoever is asked again stays
  const frame = await open(page, folder, entry);
  await remark(frame, 'by anna');
  await tell(page, 'expire');
  // The next log-on request gets this prepared answer instead of a real one, so the silent renewal
  // doesn't succeed and the app has to ask the user.
  await tell(page, 'next', { match: 'mode=logon', text: '{"LogonResult":0}' });
  await ok(frame);
  const dialog = page.getByRole('dialog', { name: 'Your session has ended' });
  await dialog.frameLocator('iframe').locator('#password:focus').waitFor();
  // The two ways out of the dialog without logging on are shared among the cases: anna takes the
  // button, demo the phone's back key. Both must end in the same message in the frame.
  if (user === 'anna') await dialog.getByRole('button', { name: 'Not now' }).click();
  else await phone.tell('App', 'backButton');
  const message = frame.getByRole('dialog', { name: 'What you entered is not saved' });
  await message.getByRole('button', { name: 'OK' }).click();
  await message.waitFor({ state: 'detached' });

  // The entry is still in the form after the refusal, so pressing OK once more brings the dialog
  // back, this time to be filled in.
  await ok(frame);
  const logon = dialog.frameLocator('iframe');
  await logon.locator('#password:focus').waitFor();
  await logon.locator('#user').fill(user);
  await logon.locator('#password').fill(user);
  await logon.locator('#password').press('Enter');
  // If the same user returns, the waiting save goes through. If somebody else logs on, the app
  // goes to its main menu, and the entry must not be stored under his name.
  if (user === 'anna') await saved(frame);
  else await page.locator('#main_menu .tile', { hasText: 'Sales' }).waitFor();
  await dialog.waitFor({ state: 'detached' });
  // For anna the remark is stored once; for demo there are 0 rows, and the button shows the new
  // user's name.
  expect([await stored(page, 'by anna'), await page.locator('#btn-user').textContent()]).toEqual(
    user === 'anna' ? [1, 'Anna Lindqvist'] : [0, 'Daniel Mok'],
  );
  await page.context().close();
});

test.each([
  ['edition/orders.html', "$.loadData('sBasic.Customers', {})"],
  ['alternate/products.html', "$.loadData('sBasic.Customers', {})"],
  ['client/customers.html', "$.loadData('sBasic.Customers', {})"],
  ['mobile/customers.html', "$('#customerRows').datagrid('load')"],
])('in each format of the server a page that finds the session ended asks the app: %s', async (address, read) => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('anna');
  await openAddress(page, `${SERVER}/${address}`);
  await page.frameLocator('#home iframe').locator('tbody tr').first().waitFor();
  await tell(page, 'expire');
  await logons(page);
  // The second value of each case is source text, run in the frame. The void drops its result, so
  // evaluate neither waits for it nor tries to pass it back.
  await page.frames()[1].evaluate(`void ${read}`);
  // This reads the log without clearing it. With clear, the poll would throw away the very log-on
  // that logons has to find afterwards.
  const done = async () => (await tell<Logged[]>(page, 'log')).filter(({ status }) => status === 200);
  await expect.poll(async () => (await done()).length).toBeGreaterThan(1); // the log-on, and what was refused
  // The list of frames shows that nobody was led away: the app still stands on its main page, and
  // the frame on the address opened at the start.
  expect([await logons(page), page.frames().map((frame) => frame.url())]).toEqual([['anna'], [`${APP}/main.html`, `${SERVER}/${address}`]]);
  await page.context().close();
});

test("the server's pages know whose session it is: new records name him, and a change that the line has swallowed waits for him alone", async () => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('anna');
  const frame = page.frameLocator('#home iframe');
  const rows = frame.locator('#customerRows tbody tr');
  await openAddress(page, `${SERVER}/edition/visits.html`);
  await frame.locator('tbody tr').first().waitFor();
  expect(await page.frames()[1].evaluate(() => $.getDefaultValue("varaible['UserID']"))).toBe('anna');

  // The route below reads this variable at each request, so assigning it later cuts or restores
  // the line without a new route.
  let isCut = true;
  // Only requests whose body has mode=update are cut; reading goes on. A request without a body
  // has null as its data, hence the question mark.
  await page.route('**/jqDataHandle.ashx**', (route) =>
    isCut && route.request().postData()?.includes('mode=update') ? route.abort() : route.fallback(),
  );
  await openAddress(page, `${SERVER}/mobile/customers.html`);
  await frame.locator('.grid-edit:visible').first().click();
  await frame.locator('#Phone:visible').fill('0800');
  await frame.locator('.form-ok:visible').first().click();
  await frame.getByText('Press OK again').first().waitFor();
  // Clicks beside the popup until its shade is gone. A single click might come while the popup is
  // still opening and have no effect.
  await expect.poll(() => page.mouse.click(10, 800).then(() => frame.locator('.ui-popup-shade').isVisible())).toBe(false);
  await frame.locator('.form-ok:visible').first().click();
  // The new number stands in the list although the update was aborted, so it can only come from
  // what the page itself has kept.
  await rows.getByText('0800').waitFor();

  // First demo has the phone, then anna again. Demo must see nothing of her change, and it must
  // reach the server once she is back.
  for (const user of ['demo', 'anna']) {
    await page.waitForFunction(() => !(window as unknown as { hasUnsaved(): boolean }).hasUnsaved()); // the frame's form has closed
    await page.evaluate(() => (window as unknown as { logoff(): void }).logoff());
    await phone.logOn(user);
    // The same single message is expected in both rounds: anna is warned of one unsent change when
    // she leaves, and demo's own log-off must not bring a second warning.
    expect(phone.calls('Dialog.confirm').map(({ message }) => message)).toEqual([expect.stringContaining('not sent: 1.')]);
    // Updates stay cut in demo's round and pass in anna's. This is set before the page opens, so
    // it already holds for the first request there.
    isCut = user === 'demo';
    await openAddress(page, `${SERVER}/mobile/customers.html`);
    await rows.first().waitFor();
    if (isCut) expect(await rows.getByText('0800').count()).toBe(0);
  }
  // Nothing on the page tells when the kept change has been sent, so the database is polled until
  // exactly one customer has the number.
  await expect.poll(() => tell(page, 'query', { sql: "select 1 from Customers where Phone = '0800'" })).toHaveLength(1);
  await page.context().close();
});

/** The app's former versions don't tell whose session it is. */
const beFormer = (): void =>
  window.addEventListener('message', (event) => event.data?.question === 'clientInfo' && event.stopImmediatePropagation());

test('where neither the app nor the server says whose session it is, a phone page stands all the same, and keeps nothing for a stranger', async () => {
  const phone = await packed.newPhone();
  const { page } = phone;
  // An init script runs in every frame before the page's own scripts. Its listener is therefore
  // registered first, and stopping the event there hides the clientInfo question from listeners
  // added later.
  await page.addInitScript(beFormer);
  let isCut = true;
  // A handler that neither answers nor aborts leaves the request pending. The server thus says
  // nothing at all, not even that it failed, as long as isCut is true.
  await page.route('**/*type=ClientInfo', (route) => (isCut ? undefined : route.fallback()));
  await phone.start();
  await phone.logOn('anna');
  await openAddress(page, `${SERVER}/mobile/customers.html`);
  const frame = page.frameLocator('#home iframe');
  await frame.locator('#customerRows tbody tr').first().waitFor();
  const kept = (): Promise<string[]> =>
    page.frames()[1].evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('answer ')));
  // The rows are already visible at this point, so the page did get its answers and chose not to
  // keep them.
  expect(await kept()).toEqual([]);
  isCut = false;
  await openAddress(page, `${SERVER}/mobile/customers.html`);
  // Once the server tells the user, answers are kept under keys that contain his name. They may be
  // written after the rows appear, hence the poll.
  await expect.poll(async () => (await kept()).filter((key) => key.includes('anna')).length).toBeGreaterThan(0);
  await page.context().close();
});

test('a log-off on a phone page that the server has not heard shuts nobody out who is logged on in the app around it', async () => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await page.addInitScript(beFormer);
  // Only the log-off is lost on the way; all other requests to this handler pass. The frame thus
  // believes the user gone while the session lives on.
  await page.route('**/JQMobileHandler.ashx', (route) =>
    route.request().postData()?.includes('mode=logout') ? route.abort() : route.fallback(),
  );
  await phone.start();
  await phone.logOn('anna');
  await openAddress(page, `${SERVER}/mobile/main.html`);
  const frame = page.frameLocator('#home iframe');
  await frame.locator('#menu a').first().waitFor();
  await frame.locator('a.logout').click();
  await frame.locator('#logonPage.ui-page-active').waitFor();
  await openAddress(page, `${SERVER}/mobile/customers.html`);
  // Rows instead of a log-on page show that the frame's unheard log-off is not held against the
  // session of the app.
  await frame.locator('#customerRows tbody tr').first().waitFor();
  await page.context().close();
});

test("in a frame of another site, such as a firm's portal, the main page opens for whoever logs on there, and closes with a log-off", async () => {
  const { page } = await packed.newPhone();
  await page.goto('https://portal.example.com/json/page.json');
  await page.evaluate((address) => {
    document.body.innerHTML = `<iframe src="${address}" style="width: 100%; height: 800px">`;
  }, `${SERVER}/index.html`);
  const frame = page.frameLocator('iframe').first();
  // The second page belongs to the same browser context and so shares its cookies, but it stands
  // in a window of its own and not in a frame of the portal.
  const other = await page.context().newPage();
  await other.goto(`${SERVER}/index.html`);
  for (const [where, user] of [
    [frame, 'demo'],
    [other, 'anna'],
  ] as const) {
    // The same steps serve a frame and a page, since both offer locator and frameLocator. Demo
    // goes first, so anna's log-on comes while his main page is open in the frame.
    await where.locator('#user').fill(user);
    await where.locator('#password').fill(user);
    await where.locator('#ok').click();
    await where.locator('#main_menu .tile', { hasText: 'Sales' }).click();
    await where.locator('#main_menu .tile', { hasText: /^Orders/ }).click();
    await where.frameLocator('#home iframe').locator('#dgMaster tbody tr').first().waitFor();
  }
  await page.bringToFront();
  // The frame must follow the later log-on and show anna's name; her log-off in the other window
  // then has to close the frame's main page as well.
  await expect.poll(() => frame.locator('#btn-user').textContent()).toBe('Anna Lindqvist');
  await other.evaluate(() => (window as unknown as { logoff(): void }).logoff());
  await frame.locator('#user').waitFor(); // nothing of hers is left there
  await page.context().close();
});

test("whoever logs on again at the server's page in the app's frame goes on there", async () => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('demo');
  await openAddress(page, `${SERVER}/index.html`);
  const frame = page.frameLocator('#home iframe');
  // Name and password of this user are the same word, so one loop fills both fields.
  for (const field of ['#user', '#password']) await frame.locator(field).fill('demo');
  await frame.locator('#ok').click();
  await frame.locator('#main_menu .tile').first().waitFor();
  await expect.poll(() => frame.locator('#btn-user').textContent()).toBe('Daniel Mok');
  await page.context().close();
});

test('the app renews no session for foreign pages, nor for what stands in them; that says so, and leads nowhere', async () => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('demo');
  await openAddress(page, 'https://shop.example.com/json/page.json');
  await page.frameLocator('#home iframe').locator('pre').waitFor();
  // The foreign page's body is replaced by a frame with one of the server's pages, which then
  // stands two levels below the app.
  await page.frames()[1].evaluate((address) => {
    document.body.innerHTML = `<iframe src="${address}" style="width: 100%; height: 700px">`;
  }, `${SERVER}/edition/visits.html`);
  const frame = page.frameLocator('#home iframe').frameLocator('iframe');
  await remark(frame, 'in a shop');
  await tell(page, 'expire');
  await logons(page);
  // The foreign page also asks for a renewal directly, with a port for the reply, in the form of a
  // message to the top window. The app must not answer it with a log-on.
  await page.frames()[1].evaluate(() => {
    window.top?.postMessage({ question: 'renewSession', given: Date.now() }, '*', [new MessageChannel().port2]);
  });
  await ok(frame);
  await frame.getByRole('dialog', { name: 'What you entered is not saved' }).waitFor();
  // No log-on has happened, the app's address is unchanged, and the three frames are still there:
  // the app, the foreign page and the server's page in it.
  expect([await logons(page), page.url(), page.frames().length]).toEqual([[], `${APP}/main.html`, 3]);
  await page.context().close();
});

test('without a network the app opens what it has itself; for any other page nobody loses a half-filled order', async () => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('demo');
  const frame = await open(page, 'Sales', /^Orders/);
  await frame.getByRole('button', { name: 'Add' }).click();
  const note = frame.locator('#dfMaster [name=REMARK]');
  await note.fill('Half');
  // The line is cut twice: requests to the server fail, and the event below tells the app that the
  // phone has no connection.
  await page.route(`${SERVER}/**`, (route) => route.abort());
  await phone.tell('Network', 'networkStatusChange', { connected: false, connectionType: 'none' });
  await openAddress(page, `${SERVER}/edition/orders.html`);
  await expect.poll(() => phone.calls('Dialog.alert').map(({ message }) => message)).toEqual(['Lost Internet connection!']);
  // The order was never in danger, so no question was asked, and the note still has its text.
  expect([phone.calls('Dialog.confirm'), await note.inputValue()]).toEqual([[], 'Half']);
  // This address is relative and is therefore served from the app itself, which the route above
  // doesn't touch. Opening it does replace the half-filled order, so now the app asks once.
  await openAddress(page, 'VELDMARK/pvqCONTACT.html');
  await frame.locator('#dgMasterqueryObj_DISPLAYNAME').waitFor();
  expect(phone.calls('Dialog.confirm')).toHaveLength(1);
  await page.context().close();
});
