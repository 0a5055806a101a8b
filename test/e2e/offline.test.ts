// A day without a network on a phone page, from the menu to the last change that goes out.
import type { BrowserContext, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

/** Long ones, on a machine that may be busy. */
const timeout = 180000;

/**
 * Started once and shared by the tests below; they get their pages through newPage.
 */
let app: App;
beforeAll(async () => {
  app = await startApp();
});
// The optional call keeps teardown from adding an error of its own when startApp has failed and
// app was not set.
afterAll(() => app?.close());

const rows = (page: Page, grid = 'customerRows') => page.locator(`#${grid} tbody tr`);
/**
 * A click on a locator that matches several elements throws in Playwright, so last() settles on
 * one button.
 */
const sendButton = (page: Page) => page.locator('#customers .grid-offlineSend').last();
/**
 * Shows how many changes still wait. When none do, the element is gone rather than showing 0, so
 * the tests check for its absence.
 */
const badge = (page: Page) => page.locator('#customers .ui-li-count1').last();

/**
 * Works for users whose password equals their name. It returns once the menu page is reached, so a
 * failed log-on ends here as a timeout.
 */
async function logOn(page: Page, user: string): Promise<void> {
  await page.goto('/mobile/logon.html');
  await page.fill('#userID', user);
  await page.fill('#password', user);
  await page.click('a.logon');
  await page.waitForURL(/main\.html/);
}

async function openCustomers(page: Page): Promise<void> {
  await page.getByText('Customers').click();
  await rows(page).first().waitFor();
}

/**
 * Waits for the order rows and for the insert button of the visits, because callers go straight on
 * to delete an order or add a visit.
 */
async function openFirst(page: Page): Promise<void> {
  await rows(page).first().locator('.grid-edit').click();
  await rows(page, 'orderRows').first().waitFor();
  await page.locator('#visitRows ~ .grid-footer .grid-insert').waitFor();
}

/** The worker keeps them while the page stands already. */
const keeps = (page: Page, ...files: string[]): Promise<void> =>
  expect
    .poll(() => page.evaluate("caches.open('pages').then((kept) => kept.keys()).then((all) => all.map(({ url }) => url).join())"))
    .toMatch(new RegExp(files.map((file) => `(?=.*/${file})`).join('')));

/**
 * Returns once the service worker is active, since going offline earlier would leave nothing to
 * answer from. Further pages made from the returned context share its cookies and storage, and
 * setOffline acts on them all.
 */
async function newPage(user = 'demo'): Promise<{ page: Page; context: BrowserContext }> {
  const page = await app.newPage({ locale: 'en-US', viewport: { width: 390, height: 800 } });
  await logOn(page, user);
  await page.evaluate('navigator.serviceWorker.ready.then(() => undefined)');
  return { page, context: page.context() };
}

/**
 * Draws one stroke on the signature pad. The inline touch-action style is the sign that a script
 * has taken hold of the canvas; strokes made before that could be lost.
 */
async function sign(page: Page): Promise<void> {
  const pad = page.locator('#SIGNATURE canvas');
  await page.waitForFunction(() => document.querySelector<HTMLElement>('#SIGNATURE canvas')?.style.touchAction === 'none');
  await pad.click({ trial: true }); // once the page takes presses
  const { x, y } = (await pad.boundingBox()) ?? { x: 0, y: 0 };
  await page.mouse.move(x + 20, y + 40);
  await page.mouse.down();
  // The steps send twelve moves between press and release, so the stroke has points along its way
  // and not just an end.
  await page.mouse.move(x + 200, y + 90, { steps: 12 });
  await page.mouse.up();
}

/**
 * Reads the server's database, not the page: ALDER's phone, the number of M-77 visits, the number
 * of ALDER's orders, in that order. Each query must give one row with one column. The tests call
 * it while the network is on.
 */
const stored = async (page: Page): Promise<unknown[]> => {
  const one = async (sql: string): Promise<unknown> => Object.values((await tell<object[]>(page, 'query', { sql }))[0])[0];
  return [
    await one("SELECT Phone FROM Customers WHERE CustomerID = 'ALDER'"),
    await one("SELECT COUNT(*) FROM VISITS WHERE MACHINE = 'M-77'"),
    await one("SELECT COUNT(*) FROM ORDERS WHERE CUSTOMER_ID = 'ALDER'"),
  ];
};

test('without a network the menu opens, three changes wait over a restart, nobody else sees them, and one tap stores each once', {
  timeout,
}, async () => {
  const { page, context } = await newPage();
  await openCustomers(page);
  await openFirst(page);
  // The phone and the order count before any change serve as the baseline; the visit count is
  // skipped.
  const [phone, , orders] = await stored(page);
  // Must pass before the network goes, because the offline steps below need these very files,
  // signature.js and scanner.js among them.
  await keeps(page, 'main.html', 'rotator.js', 'customers.html', 'signature.js', 'scanner.js');
  await context.setOffline(true);
  await page.goto('/mobile/main.html');
  // The products page is not among the files awaited above, and offline it ends in a message
  // instead of a page.
  await page.getByText('Products').click();
  await page.getByText('Lost Internet connection!').waitFor();
  await page.keyboard.press('Escape');
  await openCustomers(page);
  await openFirst(page);
  await rows(page, 'orderRows').last().locator('.grid-delete').click();
  await page.locator('.popup-ok').click();
  // The row leaves the grid at once although the server still has the order, so the page itself
  // applies waiting changes to what it shows.
  await expect.poll(() => rows(page, 'orderRows').count()).toBe(Number(orders) - 1);
  await page.locator('#visitRows ~ .grid-footer .grid-insert').click();
  await page.fill('#PLANNED_AT', '2026-12-28T10:00');
  await page.click('#MACHINE + a');
  await page.fill('dialog input', 'M-77');
  await page.press('dialog input', 'Enter');
  await sign(page);
  await page.locator('#visit .form-ok').click();
  await page.locator('#visitRows').getByText('M-77').waitFor();
  // The customer's form is still open beneath the visit that was just saved, so this makes the
  // third change after the deletion and the visit.
  await page.fill('#Phone', '555-0000');
  await page.locator('#customer .form-ok').click();
  await page.getByText('555-0000').waitFor();
  // Closing the page is the restart: from here on the changes exist just in the storage of the
  // context.
  await page.close();

  const other = await context.newPage();
  await context.setOffline(false);
  // Another user on the same phone must see the old number, and her tap on send must not carry out
  // the changes of demo.
  await logOn(other, 'anna');
  await openCustomers(other);
  await other.getByText(`${phone}`).waitFor();
  await sendButton(other).click();
  // The count below is read once without polling, so the sending has to be over first.
  await other.locator('.ui-loading').waitFor({ state: 'detached' });
  expect([await badge(other).count(), await stored(other)]).toEqual([0, [phone, 0, orders]]);
  await logOn(other, 'demo');
  await openCustomers(other);
  expect(await badge(other).textContent()).toBe('3');
  await sendButton(other).click();
  await badge(other).waitFor({ state: 'detached' });
  // A change sent twice would show here: the visit count would be 2 instead of 1.
  expect(await stored(other)).toEqual(['555-0000', 1, Number(orders) - 1]);
  // The signature is stored as URI-encoded base64 of SVG text. A path element in it proves that
  // the stroke was recorded, not an empty pad.
  const [visit] = await tell<{ SIGNATURE: string }[]>(other, 'query', { sql: "SELECT SIGNATURE FROM VISITS WHERE MACHINE = 'M-77'" });
  expect(Buffer.from(decodeURIComponent(visit.SIGNATURE), 'base64').toString()).toContain('<path');
});

test('a page that is closed while it sends, and a log-on that has ended, lose nothing and store nothing twice', { timeout }, async () => {
  const { page, context } = await newPage();
  await openCustomers(page);
  await openFirst(page);
  await context.setOffline(true);
  await page.locator('#visitRows ~ .grid-footer .grid-insert').click();
  await page.fill('#PLANNED_AT', '2026-12-28T10:00');
  await page.fill('#MACHINE', 'M-77');
  await page.locator('#visit .form-ok').click();
  await page.locator('#visitRows').getByText('M-77').waitFor();
  // Cancelling the customer's form does not take back the visit, which was saved by its own form.
  await page.locator('#customer .form-cancel').click();
  await context.setOffline(false);
  // Holds the next update request at the server until release, which opens a gap for closing the
  // page in the middle of sending.
  await tell(context, 'next', { match: 'mode=update', hold: true });
  await sendButton(page).click();
  // The log shows that the request has arrived. Closing the page before that could cancel it on
  // its way.
  await expect.poll(async () => JSON.stringify(await tell(context, 'log'))).toContain('["mode","update"]');
  await page.close();
  await tell(context, 'release');

  const again = await context.newPage();
  // The held request is carried out although its page is gone. The query works from the new page
  // before it has gone to any address.
  await expect.poll(async () => (await stored(again))[1]).toBe(1);
  await again.goto('/mobile/customers.html');
  await rows(again).first().waitFor();
  // No page received the answer, so the change still counts as waiting although the server has it
  // already.
  expect(await badge(again).textContent()).toBe('1');
  await tell(context, 'expire');
  await sendButton(again).click();
  // The ended session brings up the log-on notice, and the change must survive it to be sent
  // below.
  await again.locator('.timeout-box').waitFor();
  await logOn(again, 'demo');
  await openCustomers(again);
  await sendButton(again).click();
  await badge(again).waitFor({ state: 'detached' });
  // The same visit has now reached the server twice and must still be one row.
  expect((await stored(again))[1]).toBe(1);
});

test('a new release that comes only in part does not take the place of the page that works', async () => {
  const { page, context } = await newPage();
  await openCustomers(page);
  await keeps(page, 'customers.html');
  // Takes the place of the next answer for the customers page and refers to a script that is meant
  // not to be found.
  const text = '<script src="../scripts/gone.js?v=9"></script>';
  await tell(context, 'next', { match: '/mobile/customers.html', text });
  await page.reload();
  await rows(page).first().waitFor();
  const log = await tell<{ path: string }[]>(page, 'log');
  // The rows alone would also appear if the reload had not asked the server, so the requests for
  // the page are counted as well.
  expect(log.filter(({ path }) => path.endsWith('/customers.html')).length).toBe(2);
});

test('without a network nobody goes on in the name of another: neither of a developer, nor of whoever has logged off', {
  timeout,
}, async () => {
  const { page, context } = await newPage('anna');
  await openCustomers(page);
  await keeps(page, 'main.html', 'logon.html', 'customers.html');
  const other = await context.newPage();
  // This page shares its cookies with the first one, so the log-on here replaces the session of
  // anna with that of demo.
  await other.goto('/design');
  const logon = other.getByRole('dialog', { name: 'Log on' });
  for (const name of ['User', 'Password']) await logon.getByLabel(name).fill('demo');
  await other.keyboard.press('Enter');
  await logon.waitFor({ state: 'hidden' });

  await context.setOffline(true);
  await page.goto('/mobile/logon.html');
  // No password is filled in: offline, the name of the last user is enough to go on with the kept
  // pages.
  await page.fill('#userID', 'anna');
  await page.click('a.logon');
  await openCustomers(page);
  await context.setOffline(false);
  // Empties the log, so that the check below covers just what is sent after the network is back.
  await tell(context, 'log', { clear: true });
  await page.fill('#findCompany', 'bauer');
  await page.press('#findCompany', 'Enter');
  // The page goes on as anna while the session is demo's, so the search must end in the log-on
  // notice without any data request.
  await page.locator('.timeout-box').waitFor();
  expect(JSON.stringify(await tell(context, 'log'))).not.toContain('jqDataHandle');

  await logOn(page, 'anna');
  await page.locator('#menu a').first().waitFor();
  await other.goto('/mobile/customers.html');
  await rows(other).first().waitFor();
  await context.setOffline(true);
  await page.click('a.logout');
  await page.locator('#logonPage.ui-page').waitFor();
  // Logging off in one page must also clear the rows that another open page shows.
  await rows(other).first().waitFor({ state: 'detached' });
  await page.goBack();
  await page.locator('#mainPage.ui-page-active').waitFor();
  // Going back in the history brings the menu page again, but without the entries of the user who
  // left.
  expect(await page.locator('#menu a').count()).toBe(0);

  // The server still has his session: until a log-on page has ended that, nothing goes out in it, not even what the overview's script asks.
  await context.setOffline(false);
  await tell(context, 'log', { clear: true });
  for (const address of ['customers', 'mainflow', 'overview']) {
    await page.goto(`/mobile/${address}.html`);
    await page.locator('.timeout-box').waitFor();
  }
  // Makes the coming logout request fail, to show that a refusal does not lock out the next user.
  await tell(context, 'next', { match: 'mode=logout', title: 'Busy' });
  await page.getByText('Log on again').click();
  // Gives the first field's value of each logged handler request; requests for other paths are
  // left out.
  const asked = async (): Promise<unknown[]> =>
    (await tell<{ path: string; fields: string[][] }[]>(context, 'log')).flatMap(({ path, fields }) =>
      path.includes('.ashx') ? [fields[0]?.[1]] : [],
    );
  // The list is compared whole, so one request from any of the three pages above would break it.
  // Sorting removes the order of arrival, which is not fixed.
  await expect.poll(async () => (await asked()).sort()).toEqual(['getDatabases', 'getSolutions', 'logout']);
  // The last expression is read right after the call, so 500 comes back just when the error
  // handler has run by then.
  const refused = "let refused; $.ajax($.getUrl('sBasic.Region', 'Region'), { error: ({ status }) => { refused = status; } }); refused";
  expect(await page.evaluate(refused)).toBe(500);

  // Though that was refused, the next one gets in, and a page script can register his phone at once.
  await page.evaluate("registerDevice = () => $('.tarn-logon').logon('registerDevice', { regID: '1' })");
  // Filled by hand because logOn would load the page anew and drop the registerDevice function
  // defined just above.
  for (const field of ['#userID', '#password']) await page.fill(field, 'demo');
  await page.click('a.logon');
  await page.locator('#menu a').first().waitFor();
  expect(await asked()).toContain('registerDevice');
  await context.close();
});
