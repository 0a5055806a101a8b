// The pages that the reference gives authors to copy: each stores what is entered there, with its details, and checks it before.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/** Enters an order of that day for this customer with five pieces of the first product, and with a remark that is too long at first. */
const pages: [address: string, enter: (page: Page) => Promise<void>][] = [
  [
    '/PVQ/PVQSample.html',
    async (page) => {
      await page.getByRole('button', { name: 'Add', exact: true }).click();
      const form = page.getByRole('dialog', { name: 'Order' });
      await form.getByLabel('Customer').fill('ALDER');
      await form.getByLabel('Date', { exact: true }).fill('2024-05-03');
      await form.getByLabel('Remark').fill('x'.repeat(201));
      await form.getByRole('button', { name: 'Add a line' }).click();
      await form.getByLabel('Product').selectOption({ index: 0 });
      await form.getByLabel('Quantity').fill('5');
      await form.getByRole('button', { name: 'OK' }).click();
      await form.getByRole('alert').filter({ hasText: 'Remark' }).waitFor();
      await form.getByLabel('Remark').fill('by the reference');
      await form.getByRole('button', { name: 'OK' }).click();
      await form.waitFor({ state: 'hidden' });
      await page.getByRole('row', { name: 'Alder' }).first().waitFor();
    },
  ],
];

test.each(pages)('%s stores a record with its details', async (address, enter) => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  const said: string[] = [];
  page.on('console', (message) => void (['warning', 'error'].includes(message.type()) && said.push(message.text())));
  await page.goto(address);
  await enter(page);
  const sql = `SELECT o.CUSTOMER_ID, SUBSTR(o.ORDER_DATE, 1, 10) AS DAY, l.PRODUCT_ID, l.QUANTITY
    FROM ORDERS o JOIN ORDER_LINES l ON l.ORDER_NO = o.ORDER_NO WHERE o.REMARK = 'by the reference'`;
  expect(await tell(page, 'query', { sql })).toEqual([{ CUSTOMER_ID: 'ALDER', DAY: '2024-05-03', PRODUCT_ID: 1, QUANTITY: 5 }]);
  expect(said).toEqual([]);
});
