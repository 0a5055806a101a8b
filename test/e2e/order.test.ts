// An order on its page, as a user works on it: by labels and buttons, at a desk and on a phone.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.close());

interface Sent {
  fields: [string, string][];
}

test.each([
  ['desk', { width: 1440, height: 900 }],
  ['phone', { width: 390, height: 844 }],
])('an order and its lines are changed and added, and everything is stored once: %s', async (_, viewport) => {
  const page = await app.newPage({ user: 'demo', viewport });
  const query = (sql: string): Promise<Record<string, unknown>[]> => tell(page, 'query', { sql });
  const saves = async (): Promise<number> =>
    (await tell<Sent[]>(page, 'log')).filter(({ fields }) => fields.some(([name, value]) => name === 'mode' && value === 'update')).length;
  await page.goto('/PVQ/PVQOrders.html');
  const dialog = page.getByRole('dialog', { name: 'Order', exact: true });
  const line = (): ReturnType<typeof dialog.locator> => dialog.locator('#dgDetail tbody tr.in-edit');

  const [{ top }] = await query('select max(ORDER_NO) top from ORDERS');
  const first = page.locator('#dgMaster tbody tr').first();
  if (viewport.width > 767) await first.locator('[command=edit_row]').click();
  else {
    await first.locator('[command=showCommand]').click();
    await page.locator('.command-menu').getByText('Edit').click();
  }
  await dialog.getByLabel('Remark').fill('Ring "twice" & <wait>');
  await dialog.locator('#dgDetail tbody tr').first().click();
  await line().locator('[data-field=QUANTITY] input').fill('7');
  await dialog.getByRole('button', { name: 'OK' }).dblclick();
  await dialog.waitFor({ state: 'hidden' });
  expect(await saves()).toBe(1);
  expect(
    await query(
      `select o.REMARK, l.QUANTITY from ORDERS o join ORDER_LINES l on l.ORDER_NO = o.ORDER_NO where o.ORDER_NO = ${top} limit 1`,
    ),
  ).toEqual([{ REMARK: 'Ring "twice" & <wait>', QUANTITY: 7 }]);

  await page.getByRole('button', { name: 'Add' }).first().click();
  await dialog.getByRole('button', { name: 'OK' }).click();
  await dialog.getByText('Customer - This field is required.').waitFor();
  await dialog.getByLabel('Customer', { exact: true }).fill('OAKHI');
  for (const product of ['3', '4']) {
    await dialog.getByRole('button', { name: 'Add' }).click();
    await line().locator('[data-field=PRODUCT_ID] input').first().fill(product);
  }
  await dialog.getByRole('button', { name: 'OK' }).click();
  await dialog.waitFor({ state: 'hidden' });
  const stored = `select o.ORDER_NO > ${top} later, CUSTOMER_ID, PRODUCT_ID, QUANTITY from ORDERS o join ORDER_LINES l on l.ORDER_NO = o.ORDER_NO where o.ORDER_NO > ${top}`;
  expect(await query(`${stored} order by PRODUCT_ID`)).toEqual([
    { later: 1, CUSTOMER_ID: 'OAKHI', PRODUCT_ID: 3, QUANTITY: 1 },
    { later: 1, CUSTOMER_ID: 'OAKHI', PRODUCT_ID: 4, QUANTITY: 1 },
  ]);
  await page.context().close();
});

test('a second user is told that the order is being edited, and may edit it when the first has left', async () => {
  const first = await app.newPage({ user: 'demo' });
  const others = await app.browser.newContext({ baseURL: app.url });
  await others.addCookies((await first.context().cookies()).filter(({ name }) => name === 'world'));
  const data = { userID: 'anna', password: 'anna', database: 'DW_CRUD', solution: 'SOLUTION1' };
  await others.request.post('/handler/PVQHandler.ashx', {
    form: { data: JSON.stringify(data), mode: 'logon', locale: 'en', user: 'anna', password: 'anna', designer: '' },
  });
  const second = await others.newPage();
  const dialogOf = (page: Page) => page.getByRole('dialog', { name: 'Order', exact: true });
  const edit = async (page: Page): Promise<void> => {
    await page.goto('/PVQ/PVQOrders.html');
    await page.locator('#dgMaster [command=edit_row]').first().click();
  };
  await edit(first);
  await dialogOf(first).waitFor();
  await edit(second);
  await second.getByText('Data is editing by other').waitFor();
  expect(await dialogOf(second).isVisible()).toBe(false);
  const released = first.waitForResponse((response) => !!response.request().postData()?.includes('removerecordlock'));
  await dialogOf(first).getByRole('button', { name: 'Cancel' }).click();
  await released;
  await edit(second);
  await dialogOf(second).waitFor();
  await others.close();
  await first.context().close();
});
