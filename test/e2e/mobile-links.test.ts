// Pages made for phones alone: from a row to what belongs to it, and back; and what push messages lead to.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
// Should startApp fail, app is still undefined here; the `?.` then keeps a second error from
// covering the first.
afterAll(() => app?.close());

test('an order leads to its customer, and back to the rows that were left', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'zh-TW', viewport: { width: 390, height: 844 } });
  page.setDefaultTimeout(20000);
  await page.goto('/mobile/orders.html');
  const first = page.locator('#orderRows td[field=ORDER_NO] a').first();
  const top = await first.innerText();
  // Turns the list one page on and returns its new first order number. Rows arrive after the
  // click, so it polls until the first one differs from the one read before; it needs a further
  // page to turn to.
  const turn = async (): Promise<string> => {
    const before = await first.innerText();
    await page.locator('#orders .grid-next').first().click();
    await expect.poll(() => first.innerText()).not.toBe(before);
    return first.innerText();
  };
  const second = await turn();
  await first.click();
  await page.locator('#dataFormMaster td[field=PRODUCT_ID] a').first().click();
  await page.locator('#dataFormMaster td[field=ProductName]').waitFor();
  // nth counts from 0, so this is the second cell; its title has to follow the zh-TW locale of the
  // page.
  expect(await page.locator('#dataFormMaster td').nth(1).getAttribute('data-title')).toBe('產品');
  await page.goBack();
  // Going back must restore the second page of rows, so that turning leads to the third. Had the
  // list begun anew, turning would give `second` again.
  expect(await turn()).not.toBe(second);

  const third = await first.innerText();
  const link = page.locator('#orderRows td[field=CUSTOMER_ID] a').first();
  const customer = await link.innerText();
  await link.click();
  // A click on a locator fails if it matches several elements, so this also shows that the link
  // brought up one customer alone.
  await page.locator('#customerRows .grid-view').click();
  expect(await page.locator('#CustomerID').inputValue()).toBe(customer);
  await page.goBack();
  await page.fill('#findCompany', 'a');
  await page.keyboard.press('Enter');
  // More than one row means that the search has replaced the narrowing to the linked customer.
  await expect.poll(() => page.locator('#customerRows tbody tr').count()).toBeGreaterThan(1);
  // The form was left by the earlier step back, so this one leads from the customers to the
  // orders, which must still stand on their third page.
  await page.goBack();
  await first.waitFor();
  expect(await first.innerText()).toBe(third);
  await turn();
  await page.reload();
  expect(await first.innerText()).toBe(top);

  // Whoever comes from the menu, be it the next user, begins anew.
  await turn();
  // Left through a link, as above, but entered by its address instead of by a step back: the list
  // has to open at `top`.
  await link.click();
  await page.locator('#customerRows .grid-view').waitFor();
  await page.goto('/mobile/orders.html');
  expect(await first.innerText()).toBe(top);
  await page.context().close();
});

test('who logs on can be reached by push messages, finds them in the menu, and gets from one to its item', async () => {
  const page = await app.newPage({ locale: 'en-US', viewport: { width: 390, height: 844 } });
  page.setDefaultTimeout(20000);
  const alerts: string[] = [];
  // Once a page has a dialog listener, a dialog stays open and blocks the page until it is
  // answered, hence the accept.
  page.on('dialog', (dialog) => {
    alerts.push(dialog.message());
    void dialog.accept();
  });
  await page.goto('/mobile/logon.html');
  // Options of a closed select don't count as visible, so the wait is for their presence in the
  // document.
  await page.locator('#solution option').first().waitFor({ state: 'attached' });
  await page.fill('#userID', 'demo '); // phones put a blank behind a name that they complete
  await page.fill('#password', 'demo');
  await page.click('a.logon');
  await page.locator('.btn_message .ui-li-count', { hasText: '2' }).waitFor();
  await page.locator('#MenuNEWS .is-shown', { hasText: 'Warehouse closed' }).waitFor();
  const devices = (): Promise<object[]> =>
    tell(page, 'query', { sql: "SELECT TOKENID IS NOT NULL AS KNOWN FROM DEVICES WHERE USERID = 'demo'" });
  // Comparing the whole result also rules out a second device for the user.
  await expect.poll(devices).toEqual([{ KNOWN: 1 }]);
  await page.evaluate(() => window.dispatchEvent(new CustomEvent('push', { detail: { message: 'News', title: '', additionalData: {} } })));
  await expect.poll(() => alerts).toEqual(['News']);

  await page.click('a.message');
  await page.locator('#message a.link', { hasText: 'waits for your approval' }).click();
  await page.locator('#orderRows tbody tr').first().waitFor();
  const read = "SELECT COUNT(*) AS N FROM MESSAGES WHERE USERID = 'demo' AND STATUS = 'Y'";
  await expect.poll(() => tell(page, 'query', { sql: read })).toEqual([{ N: 1 }]);

  await page.goto('/mobile/messages.html');
  await page.locator('#message a.link').first().waitFor();
  const item = { FLOWPATH: 'a;b', WEBFORM_NAME: '/mobile.orders', FORM_PRESENTATION: "ORDER_NO=''24003''", REMARK: 'a&b#c' };
  // The first item is a decoy: the payload's flowpath `a;b` has to pick the second. Its remark
  // `a&b#c` holds signs with a meaning in addresses and must come back unchanged from
  // localStorage.flowrow.
  await tell(page, 'next', { match: 'ToDoList', text: JSON.stringify([{ ...item, FLOWPATH: 'x', WEBFORM_NAME: 'x' }, item]) });
  const payload = { title: 'T', body: 'B', listID: 'L', flowpath: 'a;b' };
  await page.evaluate((detail) => (window as unknown as { onNotification(event: object): void }).onNotification(detail), {
    event: 'message',
    foreground: true,
    payload,
  });
  await page.waitForURL('**/orders.html?IsWorkflow=1&**');
  await expect.poll(() => page.locator('#orderRows td[field=ORDER_NO]').allInnerTexts()).toEqual(['24003']);
  expect(JSON.parse(await page.evaluate(() => localStorage.flowrow))).toEqual(item);
  await page.context().close();
});
