// The packed app, run as phones run it: through the runtime's own bridge, across origins, in one window.
import type { FrameLocator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { tell } from '../support/app.ts';
import { startPacked } from '../support/packed.ts';

let packed: Awaited<ReturnType<typeof startPacked>>;
beforeAll(async () => {
  packed = await startPacked();
});
afterAll(() => packed?.close());

async function open(page: Page, folder: string, entry: string | RegExp): Promise<FrameLocator> {
  await page.locator('#main_menu .tile', { hasText: folder }).click();
  await page.locator('#main_menu .tile', { hasText: entry }).click();
  return page.frameLocator('#home iframe');
}

test('the phone takes a photo for a customer, and keeps the password where no page can read it', async () => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('demo');
  expect(phone.calls('SecureStorage.internalSetItem')).toContainEqual(
    expect.objectContaining({ prefixedKey: 'orvo_password', data: 'demo' }),
  );
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('orvo_password');

  const frame = await open(page, 'Sales', /^Customers$/);
  await frame.locator('[command=showCommand]').first().click();
  await frame.locator('.command-menu').getByText('Edit').click();
  await frame.getByRole('button', { name: 'Take a picture' }).click();
  await expect.poll(() => frame.locator('#dfMaster [name=Photo]').inputValue()).not.toBe('');
  const name = await frame.locator('#dfMaster [name=Photo]').inputValue();
  await frame.locator('#dfMaster .form-submit').click();
  await frame.locator('#dfMaster').waitFor({ state: 'hidden' });
  const stored = await tell(page, 'query', { sql: 'select count(*) rows from Customers where Photo = ?', values: [name] });
  expect([phone.calls('Camera.getPhoto').length, stored]).toEqual([1, [{ rows: 1 }]]);
  await page.context().close();
});
