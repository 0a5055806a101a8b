// The work lists: what waits is decided together, and each answer stands beside its item.
import type { Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const rowsOf = (page: Page, list: string): Locator => page.locator(`#${list} tbody tr`);
const open = async (page: Page): Promise<void> => {
  await page.goto('/worklist.html');
  await expect.poll(() => rowsOf(page, 'dgTodo').count()).toBe(4);
};

test.each([
  ['desk', 1280],
  ['phone', 390],
])('several items are approved at once; one that has moved on meanwhile is named with the reason: %s', async (name, width) => {
  const page = await app.newPage({ user: 'demo', viewport: { width, height: 900 } });
  page.setDefaultTimeout(20000);
  await open(page);

  // The same user decides one of them in another window.
  const other = await page.context().newPage();
  await open(other);
  const late = rowsOf(other, 'dgTodo').filter({ hasText: 'Order 24157' });
  if (name === 'phone') {
    await late.locator('[command=showCommand]').click();
    await other.locator('.command-menu').getByText('Approve').click();
  } else await late.locator('[command=approve]').click();
  const one = other.locator('#flowSARModal');
  await one.locator('textarea').fill(`It's fine; go on`);
  await one.getByRole('button', { name: 'OK' }).click();
  await one.locator('.flow-message', { hasText: /\S/ }).waitFor();
  await one.locator('#btnClose').click();
  await expect.poll(() => rowsOf(other, 'dgTodo').count()).toBe(3);
  await other.close();

  await page.locator('#dgTodo .flow-check input').check();
  await page.locator('#btnApproveAll').click();
  const dialog = page.locator('#flowARAllModal');
  await dialog.getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => dialog.locator('.flow-message p').count()).toBe(4);
  const refused = dialog.locator('.flow-message .is-failed');
  expect(await refused.allTextContents()).toEqual([expect.stringMatching(/^Order 24157: \S/)]);
  await dialog.locator('#btnClose').click();
  await expect.poll(() => rowsOf(page, 'dgTodo').count()).toBe(0);
  expect(await page.locator('#spanTodo').textContent()).toBe('0');
  await page.context().close();
});

test('finished items are found by the name of their flow, and open only to be looked at', async () => {
  const page = await app.newPage({ user: 'demo' });
  page.setDefaultTimeout(20000);
  await open(page);
  await page.locator('#ddToDoList button').click();
  await page.locator('#ddToDoList').getByText('Leave', { exact: true }).click();
  await expect.poll(() => rowsOf(page, 'dgTodo').count()).toBe(1);

  await page.locator('a[href="#history"]').click();
  await page.getByRole('button', { name: 'Finished' }).click();
  await rowsOf(page, 'dgFlowRunOver').first().locator('[command=open]').click();
  const form = page.locator('#dfMaster');
  await form.waitFor();
  await expect.poll(() => form.locator('input:visible:enabled, textarea:visible:enabled').count()).toBe(0);
  expect(await form.locator('.flow-toolbar button:visible').allTextContents()).not.toContain('Approve');
  await page.context().close();
});
