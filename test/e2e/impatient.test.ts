// What impatient hands do: press twice, and leave a page in the middle of an edit.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

async function open(path: string): Promise<Page> {
  const page = await app.newPage({ user: 'demo' });
  page.setDefaultTimeout(8000);
  await page.goto(path);
  return page;
}

test('a second press on OK does not add the picked rows again', async () => {
  const page = await open('/PVQ/PVQGridOrders.html');
  await page.getByRole('button', { name: 'For customers' }).click();
  const dialog = page.getByRole('dialog', { name: 'New orders for customers' });
  await dialog.locator('tbody input').first().check();
  await dialog.getByRole('button', { name: 'OK' }).dblclick();
  await dialog.waitFor({ state: 'detached' });
  await page.locator('.datagrid-mask').waitFor({ state: 'detached' });
  await page.locator('#dgOrders > tbody').getByText('24161').waitFor();
  expect(await tell(page, 'query', { sql: 'select count(*) rows from ORDERS where ORDER_NO > 24160' })).toEqual([{ rows: 1 }]);
});

test('a record is free for others when its page is left in the middle of an edit', async () => {
  const page = await open('/PVQ/PVQOrders.html');
  await page.getByRole('button', { name: 'Edit' }).first().click();
  await page.getByRole('dialog', { name: 'Order' }).waitFor();
  await page.goto('/timeout.html');
  const given = async (): Promise<unknown[]> => {
    const log = await tell<{ fields: [string, string][] }[]>(page, 'log');
    return log.flatMap(({ fields }) => fields.filter(([name, value]) => name === 'mode' && /lock/i.test(value)).map(([, value]) => value));
  };
  await expect.poll(given).toEqual(['addLock', 'removerecordlock']);
});
