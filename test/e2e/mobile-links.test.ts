// Pages made for phones alone: from a row to what belongs to it, and back.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

test('an order leads to its customer, and back to the rows that were left', async () => {
  const page = await app.newPage({ user: 'demo', locale: 'zh-TW', viewport: { width: 390, height: 844 } });
  page.setDefaultTimeout(20000);
  await page.goto('/mobile/orders.html');
  const first = page.locator('#orderRows td[field=ORDER_NO] a').first();
  const top = await first.innerText();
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
  expect(await page.locator('#dataFormMaster td').nth(1).getAttribute('data-title')).toBe('產品');
  await page.goBack();
  expect(await turn()).not.toBe(second);

  const third = await first.innerText();
  const link = page.locator('#orderRows td[field=CUSTOMER_ID] a').first();
  const customer = await link.innerText();
  await link.click();
  await page.locator('#customerRows .grid-view').click();
  expect(await page.locator('#CustomerID').inputValue()).toBe(customer);
  await page.goBack();
  await page.goBack();
  await first.waitFor();
  expect(await first.innerText()).toBe(third);
  await turn();
  await page.reload();
  expect(await first.innerText()).toBe(top);
  await page.context().close();
});
