// Parts that pages load at the first press, on a line that is slow or was gone for a moment.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.close());

/** The part's requests wait for the test: each is answered or broken off when it says so. */
async function hold(page: Page, part: string): Promise<(answer: boolean) => Promise<void>> {
  const held: ((answer: boolean) => Promise<void>)[] = [];
  await page.route(`**/lazy/${part}.js*`, async (route) => {
    await new Promise<void>((done) => {
      held.push(async (answer) => {
        await (answer ? route.continue() : route.abort());
        done();
      });
    });
  });
  return async (answer) => {
    await expect.poll(() => held.length).toBe(1);
    await held.pop()?.(answer);
  };
}

// The same steps run at the width of a phone and of a desktop.
test.each([390, 1280])('a lookup opens once when its dialog has come, at %i pixels', async (width) => {
  const page = await app.newPage({ user: 'demo', viewport: { width, height: 844 } });
  const release = await hold(page, 'lookupDialog');
  await page.goto('/PVQ/PVQOrders.html');
  await page.getByRole('button', { name: 'Add' }).click();
  await release(false); // fetched ahead with the form
  const field = page.locator('.form-editor', { has: page.locator('[name=CUSTOMER_ID]') });
  const button = field.getByRole('button');
  await button.click();
  await field.locator('.datagrid-mask').waitFor();
  // Breaking off the request that the press caused must bring the message, and must leave the
  // button able to try again.
  await release(false);
  const told = page.getByRole('dialog').filter({ hasText: 'Lost Internet connection!' });
  await told.waitFor();
  await told.getByRole('button').last().click();
  await told.waitFor({ state: 'detached' });
  await button.click();
  await field.locator('.datagrid-mask').waitFor();
  // This Enter is a second press while the part is still on its way. It must neither fetch the
  // part again nor open a second list, which would remain after the first has closed.
  await page.keyboard.press('Enter'); // the button has the focus still
  await release(true);
  const list = page.getByRole('dialog', { name: 'Customers' });
  await list.locator('tbody tr').first().waitFor();
  await list.locator('tbody tr').first().click();
  await list.waitFor({ state: 'detached' });
  expect(await field.getByRole('textbox').inputValue()).not.toBe('');
  await page.context().close();
});

test('a file is written once its part is there; while the line is gone the user is told so', async () => {
  const page = await app.newPage({ user: 'demo' });
  const release = await hold(page, 'documents');
  await page.goto('/PVQ/PVQGridOrders.html');
  const press = (): Promise<void> => page.getByRole('button', { name: 'Export' }).click();
  await press();
  await page.locator('.datagrid-mask').waitFor();
  await release(false);
  const told = page.getByRole('dialog').filter({ hasText: 'Lost Internet connection!' });
  await told.getByRole('button').last().click();
  await told.waitFor({ state: 'detached' });
  // The wait for the download starts before the press, so that the event cannot slip by.
  const download = page.waitForEvent('download');
  await press();
  await release(true);
  await download;
  await page.context().close();
});

test('a work item is handled in one dialog, however often its button is pressed until that has come', async () => {
  const page = await app.newPage({ user: 'demo' });
  const release = await hold(page, 'dialogs');
  await page.goto('/worklist.html');
  await release(false); // fetched ahead with the rows
  await page.locator('a[href="#notify"]').click();
  await page.locator('#dgNotify [command=open]').first().click();
  // Opening the item asks for the part once more. This is broken off too, so the double press on
  // the notify button has to load it itself.
  await release(false);
  const notify = page.locator('#dfMaster .flow-notify');
  await notify.dblclick();
  await page.locator('.flow-mask').waitFor();
  await release(true);
  await page.locator('#flowNotifyModal').waitFor();
  // A second dialog from the double press would bring a third backdrop.
  await expect.poll(() => page.locator('.modal-backdrop').count()).toBe(2); // the form's and this one's
  await page.context().close();
});
