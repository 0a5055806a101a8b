// A morning at a desk: several items at once, and a request for leave that goes to the phone and comes back.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * The locator looks the rows up anew at each use, so it follows a list that reloads. It matches
 * part of a row's text: 'Order' finds the rows of all orders.
 */
const todo = (page: Page, text: string) => page.locator('#gridTodo tbody tr', { hasText: text });

test('three orders are approved at once, one of them refused; a leave is returned with a file, corrected on a phone and seen again', async () => {
  const desk = await app.newPage({ user: 'demo', viewport: { width: 1280, height: 800 } });
  await desk.goto('/main');
  for (const order of ['24155', '24157', '24158']) await todo(desk, order).locator('input[type=checkbox]').check();
  // The item changes hands after it was ticked and before the approval, so the desk still shows it
  // as its own. The server has to refuse this one and still carry out the other two.
  await tell(desk, 'query', { sql: "UPDATE WORK_ITEMS SET SENDTO_ID = 'anna' WHERE FORM_PRESENT_CT = 'Order 24157'" });
  await desk.getByRole('button', { name: 'Approve ticked' }).click();
  const batch = desk.locator('dialog[open]');
  await batch.getByRole('button', { name: 'Approve' }).click();
  await expect.poll(() => batch.getByText('The flow is finished.').count()).toBe(2);
  await batch.locator('tr', { hasText: '24157' }).getByText('Somebody has acted on this item already.').waitFor();
  await batch.getByRole('button', { name: 'Close', exact: true }).last().click();
  // None is left for this user: two flows are finished, and the third item now belongs to anna.
  await expect.poll(() => todo(desk, 'Order').count()).toBe(0);

  await todo(desk, 'Holiday').locator('td', { hasText: 'Holiday' }).dblclick();
  const leave = desk.frameLocator('iframe');
  await leave.getByRole('button', { name: 'Return' }).click();
  // This finds whatever dialogs are open at the time of use. While the upload lies over the Return
  // dialog there are two, hence `last()` for its OK; afterwards the same locator means the Return
  // dialog again.
  const dialog = leave.locator('dialog[open]');
  await dialog.getByRole('button', { name: 'Upload' }).click();
  // The blanks and the & in the name test the link to the file, which is followed on the phone
  // further down.
  const plan = { name: 'plan & dates.txt', mimeType: 'text/plain', buffer: Buffer.from('Week 3 is full') };
  await leave.locator('input[type=file]').first().setInputFiles(plan);
  await dialog.last().getByRole('button', { name: 'OK' }).click();
  await dialog.getByText(plan.name).waitFor();
  await dialog.getByRole('tab', { name: 'Remark', exact: true }).click();
  // The line break has to survive the way through the server; it is looked for on the phone and
  // again at the desk.
  await dialog.locator('textarea').fill('A week later,\nplease');
  await dialog.getByRole('combobox', { name: 'Return To' }).click();
  await leave.getByRole('option', { name: 'Ask for leave' }).click();
  await dialog.getByRole('button', { name: 'Return' }).click();
  await dialog.getByText('Returned to Anna Lindqvist: Ask for leave.').waitFor();
  await dialog.getByRole('button', { name: 'Close', exact: true }).last().click();
  await expect.poll(() => desk.locator('iframe').count()).toBe(0); // its tab has gone with it
  await expect.poll(() => todo(desk, 'Holiday').count()).toBe(0);

  // The phone is a page of the same context and shares its cookies, so the change of user holds
  // for it as well. The desk is not touched until the user is changed back.
  await tell(desk, 'user', { user: 'anna' });
  const phone = await desk.context().newPage();
  await phone.setViewportSize({ width: 390, height: 844 });
  await phone.goto('/worklist.html');
  const item = phone.locator('#dgTodo tbody tr', { hasText: 'A week later' });
  const file = await item.getByRole('link', { name: plan.name }).getAttribute('href');
  // phone.request sends the cookies of the context, so the file is fetched as anna. Comparing the
  // text shows that the link leads to the very file uploaded at the desk.
  expect(await (await phone.request.get(`${file}`)).text()).toBe('Week 3 is full');
  await item.locator('[command=showCommand]').click();
  await phone.locator('.command-menu').getByText('Open').click();
  // Focus inside the form is the sign that it is ready to be filled.
  await phone.locator('#dfMaster :focus').waitFor();
  await phone.locator('#dfMaster [name=REASON]').fill('House');
  await phone.locator('#dfMaster .flow-submit').click();
  // Two steps are expected: the request and its return. textContent below reads just once, so the
  // rows must be there first; unlike innerText it keeps the line break as it is stored.
  await expect.poll(() => phone.locator('#dgHistoryRemark tbody tr').count()).toBe(2);
  const onPhone = await phone.locator('#dgHistoryRemark tbody').textContent();
  for (const word of ['Ask for leave', 'Anna Lindqvist', 'Approve leave', 'Daniel Mok', 'A week later,\nplease'])
    expect(onPhone).toContain(word);
  // This remark is also the text by which the desk finds the item again.
  await phone.locator('#taRemark').fill('Moved');
  await phone.locator('#flowSARModal #btnOk').click();
  await phone.locator('.flow-message', { hasText: 'Sent to Daniel Mok' }).waitFor();

  await tell(desk, 'user', { user: 'demo' });
  await desk.reload();
  await todo(desk, 'Moved').getByTitle('Comment').click();
  const said = desk.locator('dialog[open] tbody td:nth-child(5)');
  // One remark for each step in order: the request had none, then come the return and the
  // corrected request.
  await expect.poll(() => said.allTextContents()).toEqual(['', 'A week later,\nplease', 'Moved']);
});
