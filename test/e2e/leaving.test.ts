// Somebody has half-filled a record when the page goes: by the browser's own ways, in which no script can ask before.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/** All questions from now on; each is answered by No until `agree` is called. */
function answer(page: Page): { asked: string[]; agree(): void } {
  const asked: string[] = [];
  let agrees = false;
  page.on('dialog', (dialog) => {
    asked.push(dialog.type());
    void (agrees ? dialog.accept() : dialog.dismiss());
  });
  return {
    asked,
    agree() {
      agrees = true;
    },
  };
}

/**
 * The timeout lets evaluate return before the page starts to go; otherwise the call would be
 * caught up in the question or the reload.
 */
const reload = (page: Page): Promise<void> => page.evaluate(() => void setTimeout(() => window.location.reload()));

test.each([
  ['/PVQ/PVQSingle1Customers.html', 'Add', '.modal.in'],
  ['/edition/orders.html', 'Add', '.modal.in'],
  ['/alternate/products.html', 'Add', '.modal'],
  ['/mobile/customers.html', 'Update', '#customer.ui-page-active'],
  ['/client/customers.html', 'Insert', 'dialog[open]'],
])('%s in a tab of its own asks before a half-filled record goes, and never for a call', async (path, open, form) => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  await page.goto(path);
  const { asked, agree } = answer(page);
  await page.getByText(open, { exact: true }).first().click();
  const field = page.locator(`${form} :is(input[type=text], input:not([type]), textarea):enabled:not([readonly]):visible`).first();
  await field.fill('Half');
  // Pages without this function skip the call. Where it exists, a question caused by it would
  // appear as an additional entry in the list checked below.
  await page.evaluate(() => (window as unknown as { makeAPhoneCall?(to: string): void }).makeAPhoneCall?.('112'));
  await reload(page);
  await expect.poll(() => asked).toEqual(['beforeunload']);
  expect(await field.inputValue()).toBe('Half');
  agree();
  await reload(page);
  await field.waitFor({ state: 'hidden' });
  // Two questions in all: the refused reload, which kept "Half" in the field, and the one that was
  // agreed to.
  expect(asked).toHaveLength(2);
});
