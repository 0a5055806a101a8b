// What the reference gives authors to copy: its short pages store what is entered there, with the details, and its examples can be meant.
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { fillTag } from '../../scripts/tag.mjs';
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

/** What the console tells the author meanwhile. */
function listen(page: Page): string[] {
  const said: string[] = [];
  page.on('console', (message) => void (['warning', 'error'].includes(message.type()) && said.push(message.text())));
  return said;
}

test.each(pages)('%s stores a record with its details', async (address, enter) => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  const said = listen(page);
  await page.goto(address);
  await enter(page);
  const sql = `SELECT o.CUSTOMER_ID, SUBSTR(o.ORDER_DATE, 1, 10) AS DAY, l.PRODUCT_ID, l.QUANTITY
    FROM ORDERS o JOIN ORDER_LINES l ON l.ORDER_NO = o.ORDER_NO WHERE o.REMARK = 'by the reference'`;
  expect(await tell(page, 'query', { sql })).toEqual([{ CUSTOMER_ID: 'ALDER', DAY: '2024-05-03', PRODUCT_ID: 1, QUANTITY: 5 }]);
  expect(said).toEqual([]);
});

/** The controls among the examples of a chapter, in blocks and within sentences. */
function examplesOf(title: string): string[] {
  const chapter = readFileSync('docs/controls.md', 'utf8').split(`## ${title}\n`)[1].split('\n## ')[0];
  const [_page, ...examples] = [...chapter.matchAll(/```html\n([\s\S]*?)```|`(<[^`]*class="[^"]*(?:bootstrap|tarn)-[^`]*)`/g)];
  return examples.map(([, block, inline]) => block ?? inline);
}

test("the examples for the app's pages work as they stand", async () => {
  const examples = examplesOf("The app's pages");
  const inForm = examples.filter((one) => one.includes('form-control'));
  const field = (control: string): string => `<div><label class="form-field"></label></div><div class="form-editor">${control}</div>`;
  const body = `<div id="dfOrder" class="bootstrap-form">${inForm.map(field).join('')}</div><table id="dgLines" class="bootstrap-datagrid"
    data-options="pagesize:1"><thead><tr></tr></thead></table>${examples.filter((one) => !inForm.includes(one)).join('')}`;
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  const said = listen(page);
  const tag = '<script src="../scripts/page.js"></script>';
  await page.route('**/PVQ/examples.html', (route) =>
    route.fulfill({ contentType: 'text/html', body: `<!doctype html><body>${fillTag(body + tag)}` }),
  );
  await page.goto('/PVQ/examples.html');
  await expect.poll(() => said.length).toBeGreaterThan(0); // of the option that is misspelt above
  await page.waitForLoadState('networkidle');
  expect(said).toEqual([expect.stringContaining('"pagesize"')]);
  expect(examples.length).toBeGreaterThan(20);
});
