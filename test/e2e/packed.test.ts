// The packed app, run as phones run it: through the runtime's own bridge, across origins, in one window.
import type { FrameLocator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Phone as Port } from '../../src/platform/phone/contract.ts';
import { tell } from '../support/app.ts';
import { startPacked } from '../support/packed.ts';

declare const phonePort: () => Port;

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

interface Logged {
  fields: [string, string][];
}

/** Who has logged on since the last look. */
async function logons(page: Page): Promise<string[]> {
  const log = await tell<Logged[]>(page, 'log', { clear: true });
  return log.map(({ fields }) => Object.fromEntries(fields)).flatMap(({ mode, user }) => (mode === 'logon' ? [user] : []));
}

/** Writes a remark for the first visit. */
async function remark(frame: FrameLocator, text: string): Promise<void> {
  await frame.locator('[command=showCommand]').first().click();
  await frame.locator('.command-menu').getByText('Edit').click();
  await frame.locator('#dfMaster :focus').waitFor();
  await frame.locator('#dfMaster [name=REMARK]').fill(text);
}

const ok = (frame: FrameLocator): Promise<void> => frame.locator('#dfMaster .form-submit').click();
const saved = (frame: FrameLocator): Promise<void> => frame.locator('#dfMaster').waitFor({ state: 'hidden' });
const stored = async (page: Page, text: string): Promise<number> =>
  (await tell<object[]>(page, 'query', { sql: 'select 1 from VISITS where REMARK = ?', values: [text] })).length;

test("a page of the server has its session renewed by the app, for the app's user, whoever once logged on there", async () => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('anna');
  await open(page, 'Server pages', 'Visits to sign').then((frame) => frame.locator('[command=showCommand]').first().waitFor());
  const storage = () => page.frames()[1].evaluate(() => ({ ...localStorage }));
  await page.frames()[1].evaluate(async () => {
    Object.assign(localStorage, { userID: 'demo', database: 'DW_CRUD', solution: 'SOLUTION1', uuid: 'device-1' });
    await phonePort().credentials.set('password', 'demo');
  });
  expect(await storage()).toHaveProperty('orvo_password');
  await page.locator('.header-icon-1').click();
  await page.locator('#main_menu .tile', { hasText: 'Visits to sign' }).click();
  const frame = page.frameLocator('#home iframe');

  await remark(frame, 'after lunch');
  await tell(page, 'expire');
  await logons(page);
  await ok(frame);
  await saved(frame);
  expect([await logons(page), await stored(page, 'after lunch')]).toEqual([['anna'], 1]);
  expect(await storage()).not.toHaveProperty('orvo_password');

  // A blocking request can't wait: the next one finds the new session.
  await tell(page, 'expire');
  const askNow = () => page.frames()[1].evaluate(() => $.getDefaultValue("remote['nextCustomerID']"));
  await askNow();
  await expect.poll(() => logons(page)).toEqual(['anna']);
  await page.context().close();
});

test.each([
  ['anna', 'Server pages', 'Visits to sign'],
  ['demo', 'Server pages', 'Visits to sign'],
  ['anna', 'Sales', 'Service visits'],
  ['demo', 'Sales', 'Service visits'],
])('without the right password the app asks for it over the page; there logs on: %s, on %s', async (user, folder, entry) => {
  const phone = await packed.newPhone();
  const { page } = phone;
  await phone.start();
  await phone.logOn('anna');
  const frame = await open(page, folder, entry);
  await remark(frame, 'by anna');
  await tell(page, 'expire');
  await tell(page, 'next', { match: 'mode=logon', text: '{"LogonResult":0}' });
  await ok(frame);
  const dialog = page.getByRole('dialog', { name: 'Your session has ended' });
  await dialog.getByRole('button', { name: 'Not now' }).click();
  const message = frame.getByRole('dialog', { name: 'What you entered is not saved' });
  await message.getByRole('button', { name: 'OK' }).click();
  await message.waitFor({ state: 'detached' });

  await ok(frame);
  const logon = dialog.frameLocator('iframe');
  await logon.locator('#password:focus').waitFor();
  await logon.locator('#user').fill(user);
  await logon.locator('#password').fill(user);
  await logon.locator('#password').press('Enter');
  if (user === 'anna') await saved(frame);
  else await page.locator('#main_menu .tile', { hasText: 'Sales' }).waitFor();
  await dialog.waitFor({ state: 'detached' });
  expect([await stored(page, 'by anna'), await page.locator('#btn-user').textContent()]).toEqual(
    user === 'anna' ? [1, 'Anna Lindqvist'] : [0, 'Daniel Mok'],
  );
  await page.context().close();
});
