// Pages made for phones alone: from the app's menu to their own one.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const viewport = { width: 390, height: 844 };

async function logOn(page: Page, user: string): Promise<void> {
  await page.locator('#solution option').first().waitFor({ state: 'attached' });
  await page.fill('#userID', user);
  await page.fill('#password', user);
  await page.press('#password', 'Enter');
  await page.locator('#menu li').first().waitFor();
}

test('who is not logged on comes to the log-on page; the next user finds nothing of the first, also by the back key', async () => {
  const page = await app.newPage({ locale: 'zh-TW', viewport });
  await page.goto('/mobile/main.html?inappbrowser=true');
  await page.waitForURL('**/logon.html');
  await logOn(page, 'demo');
  await expect.poll(() => page.locator('#menu').innerText()).toContain('訂單');
  expect(await page.title()).toBe('選單');

  await page.click('a.password');
  for (const field of ['#opassword', '#npassword', '#cpassword']) await page.fill(field, field === '#opassword' ? 'demo' : 'better');
  await page.click('a.ok');
  await page.locator('#errorPopup', { hasText: '密碼已變更' }).waitFor();
  await page.locator('#menu li').first().waitFor();
  await page.keyboard.press('Escape');

  await page.click('a.logout');
  await page.locator('#logonPage.ui-page').waitFor();
  expect(await page.inputValue('#password')).toBe('');
  await page.goBack();
  await page.waitForURL('**/logon.html');
  await tell(page, 'next', { match: 'mode=getMenus', text: '[{"MENUID":"A","PARENT":"","CAPTION":"Anna","PACKAGE":".","FORM":"a"}]' });
  await logOn(page, 'anna');
  await expect.poll(() => page.locator('#menu').innerText()).toBe('Anna');
  expect(await page.evaluate(() => localStorage.userID)).toBe('anna');
  await page.context().close();
});
