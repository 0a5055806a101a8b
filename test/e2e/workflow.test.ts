// A request for leave on its way: entered and submitted by one user, returned and then approved by another.
import type { FrameLocator, Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const rows = (page: Page, sql: string) => tell<Record<string, unknown>[]>(page, 'query', { sql });
/** What the server was asked to do with items, in order. */
const actions = async (page: Page): Promise<string[]> =>
  (await tell<{ fields: [string, string][] }[]>(page, 'log')).flatMap(({ fields }) =>
    fields.filter(([name]) => name === 'Active').map(([, action]) => action),
  );
/**
 * Finds only requests made by these tests, whose reasons all begin with "It's"; the doubled
 * apostrophe is how SQL writes one. The apostrophe also tests that such a text survives being
 * stored.
 */
const leaves = (page: Page) => rows(page, "select KIND, REASON from LEAVES where REASON like 'It''s%'");

/** A dialog that opens takes the focus to its first field; only then can one type. */
const fillReason = async (form: Locator, reason: string): Promise<void> => {
  await form.locator(':focus').waitFor();
  await form.locator('[name=REASON]').fill(reason);
};

/** Sends the item on in the dialog that is open, with a remark. */
async function decide(page: Page | FrameLocator, remark: string, pressed?: () => unknown): Promise<void> {
  const dialog = page.locator('#flowSARModal');
  await dialog.locator('#taRemark').fill(remark);
  await dialog.locator('#btnOk').dblclick();
  await pressed?.();
  // The message element may be there but empty; only text in it means that the server has
  // answered.
  await dialog.locator('.flow-message', { hasText: /\S/ }).waitFor();
  await dialog.locator('#btnClose').click();
}

/** Opens the item of the list that holds the text. */
async function openItem(page: Page, list: string, text: string): Promise<Locator> {
  const row = page.locator(`#${list} tbody tr`, { hasText: text });
  // Below 768 pixels the commands of a row are in a menu. A page without a viewport counts as 0
  // wide and is treated as a phone.
  if ((page.viewportSize()?.width ?? 0) < 768) {
    await row.locator('[command=showCommand]').click();
    await page
      .locator('.command-menu')
      .getByText(/Open|View/)
      .click();
  } else await row.locator('[command=open]').click();
  // The form has the same id on every page used here, and the locator is resolved at each use. So
  // callers may keep an earlier `form` and ignore the one returned.
  const form = page.locator('#dfMaster');
  await form.waitFor();
  return form;
}

test.each([
  ['desk', 1280],
  ['phone', 390],
])('a request is submitted, returned, corrected and approved, each step once: %s', async (_, width) => {
  const page = await app.newPage({ user: 'anna', viewport: { width, height: 844 } });
  page.setDefaultTimeout(20000);
  await page.goto('/PVQ/PVQLeave.html');
  await page.getByRole('button', { name: 'Add' }).click();
  const form = page.locator('#dfMaster');
  await fillReason(form, "It's my birthday");
  await form.locator('.flow-submit').click(); // refused: a field is missing
  await form.getByText('This field is required.').first().waitFor();
  // Read once without waiting: the message about the required field is already shown, and nothing
  // may have been stored by then.
  expect(await leaves(page)).toEqual([]);
  await form.locator('[name=EMPLOYEE_ID]').selectOption({ label: 'Lindqvist' });
  await tell(page, 'next', { match: 'Type=ddlRoles', hold: true }); // OK is pressed twice before the roles are there
  await form.locator('.flow-submit').dblclick();
  await decide(page, 'Only one day', () => tell(page, 'release'));
  // One row although "Submit" was clicked twice. The kind was not entered, so 'Holiday' is what
  // the form fills in by itself.
  expect(await leaves(page)).toEqual([{ KIND: 'Holiday', REASON: "It's my birthday" }]);

  // The Swedish locale writes dates as 2030-03-05, the form used in the item's text. Both dates
  // are today because the test enters none.
  const today = new Date().toLocaleDateString('sv');
  const item = `Holiday, ${today} to ${today}`;
  const listed = (list: string) => page.locator(`#${list} tbody tr`, { hasText: item }).count();
  // Changes the user first and then loads the list, so that it is read for the new one. Exactly
  // one entry is expected: a request sent twice would show up here.
  const openList = async (user: string): Promise<void> => {
    await tell(page, 'user', { user });
    await page.goto('/worklist.html');
    await expect.poll(() => listed('dgTodo')).toBe(1);
  };
  await openList('demo');
  await openItem(page, 'dgTodo', item);
  expect(await form.locator('[name=REASON]').inputValue()).toBe("It's my birthday");
  await form.locator('.flow-return').click();
  // The remark contains a semicolon, a question mark and an apostrophe, so the step also has to
  // cope with marks that often have a meaning of their own.
  await decide(page, "Why?; isn't it in May");
  await page.waitForURL(/worklist/); // back at the list, which is read anew
  await expect.poll(() => listed('dgTodo')).toBe(0);

  await openList('anna');
  await openItem(page, 'dgTodo', item);
  await fillReason(form, "It's my dog's birthday");
  await form.locator('.flow-submit').click();
  await decide(page, 'Corrected');
  await page.waitForURL(/worklist/);
  // Still a single row: the correction changes the stored request and does not add another.
  expect(await leaves(page)).toEqual([{ KIND: 'Holiday', REASON: "It's my dog's birthday" }]);

  await openList('demo');
  await openItem(page, 'dgTodo', item);
  await form.locator('.flow-approve').click();
  const said = page.locator('#flowSARModal #dgHistoryRemark tbody tr');
  // Three steps lie behind the request by now: submitted, returned, submitted again.
  await expect.poll(() => said.count()).toBe(3);
  await decide(page, 'Enjoy it');
  await page.waitForURL(/worklist/);
  await expect.poll(() => listed('dgTodo')).toBe(0);
  // Four entries for four decisions, though OK was clicked twice each time. Submitting a returned
  // request is logged as 'Approve', not as a second 'Submit'.
  expect(await actions(page)).toEqual(['Submit', 'ReturnToStep', 'Approve', 'Approve']);
  // The item has moved on to the next step and its receiver, and carries the remark of the last
  // decision.
  const waiting = 'select D_STEP_ID, SENDTO_ID, REMARK from WORK_ITEMS where FORM_PRESENT_CT = ?';
  const next = await tell(page, 'query', { sql: waiting, values: [item] });
  expect(next).toEqual([{ D_STEP_ID: 'Enter in the plan', SENDTO_ID: 'OFFICE', REMARK: 'Enjoy it' }]);
  await page.context().close();
});

/** Who has stored a new request, and closes the dialog that sends it, is told so. */
async function confirmUnsent(page: Page): Promise<void> {
  const alert = page.locator('#alertModal', { hasText: 'nobody has got it. "Submit" sends it.' });
  await alert.getByRole('button', { name: 'OK' }).click();
  // Until the alert has left the document it can cover the form, and the next click would not get
  // through.
  await alert.waitFor({ state: 'detached' });
}

test('a new request that was not sent yet can be corrected; once it is on its way its form closes', async () => {
  const page = await app.newPage({ user: 'anna' });
  page.setDefaultTimeout(20000);
  await page.goto('/PVQ/PVQLeave.html');
  // The page finds its parameters in the session storage under the key that `p` names in its
  // address. That storage belongs to the origin and the tab, so a page of the app has to be loaded
  // before it can be filled.
  await page.evaluate(() => sessionStorage.setItem('new', '{"XomlName":"Leave.xoml","FLNAVMODE":"Submit","NAVMODE":"Insert"}'));
  await page.goto('/PVQ/PVQLeave.html?p=new');
  const form = page.locator('#dfMaster');
  // No "Add" is pressed here: with these parameters the page opens the form for a new request by
  // itself.
  await fillReason(form, "It's a feast");
  await form.locator('[name=EMPLOYEE_ID]').selectOption({ label: 'Lindqvist' });
  await form.locator('.flow-submit').click();
  await page.locator('#flowSARModal #btnClose').click();
  await confirmUnsent(page);
  // The request is stored already, so this has to change that row. The check at the end would show
  // a second one if it were inserted again.
  await form.locator('[name=REASON]').fill("It's two feasts");
  await form.locator('.flow-submit').click();
  await decide(page, 'Please');
  await form.waitFor({ state: 'hidden' });
  // Closing the dialog unsent must leave no trace in the log: only the later 'Submit' is there.
  expect([await leaves(page), await actions(page)]).toEqual([[{ KIND: 'Holiday', REASON: "It's two feasts" }], ['Submit']]);
  await page.context().close();
});

test('a request from the main menu goes its way, and a form whose page got other parameters closes once its record is stored', async () => {
  const page = await app.newPage({ user: 'anna', viewport: { width: 1280, height: 800 } });
  page.setDefaultTimeout(20000);
  // Runs before the scripts of each page and frame that is loaded, so the main page finds its user
  // right at the start.
  await page.addInitScript('localStorage.userID = \'anna\'; sessionStorage.clientInfo = \'{"UserID":"anna"}\'');
  await page.goto('/main.html');
  await page.locator('#menu').getByText('Workflow', { exact: true }).click();
  await page.locator('#collapse_WORKFLOW').getByText('Ask for leave').click();
  const frame = page.frameLocator('#home > iframe');
  const form = frame.locator('#dfMaster');
  await frame.getByRole('button', { name: 'Add' }).click();
  await fillReason(form, "It's a feast");
  await form.locator('[name=EMPLOYEE_ID]').selectOption({ label: 'Lindqvist' });
  await form.locator('.flow-submit').click();
  // The form is inside the frame of the main page, and so is its dialog; hence the frame is passed
  // and not the page.
  await decide(frame, 'Please');
  expect([await leaves(page), await actions(page)]).toEqual([[{ KIND: 'Holiday', REASON: "It's a feast" }], ['Submit']]);

  // These parameters have nothing of a workflow in them, so a plain save has to close the form
  // without any dialog for sending.
  await page.evaluate(() => sessionStorage.setItem('plain', '{"REGION":"4"}'));
  await page.goto('/PVQ/PVQSingle1Customers.html?p=plain');
  await page.locator('#dgMaster [command=edit_row]').first().click();
  const customer = page.locator('#dfMaster');
  await customer.locator(':focus').waitFor();
  await customer.locator('.form-submit').click();
  await customer.waitFor({ state: 'hidden' });
  await page.context().close();
});

test('whoever leaves a new request that nobody has got is asked, each time until it is on its way', async () => {
  const page = await app.newPage({ user: 'anna', locale: 'en-US', viewport: { width: 390, height: 844 } });
  page.setDefaultTimeout(20000);
  const asked: string[] = [];
  // Once there is a listener, Playwright no longer dismisses such dialogs itself, and the page
  // hangs until somebody does. Dismissing means staying, so each attempt to leave is noted and the
  // form remains.
  page.on('dialog', (dialog) => {
    asked.push(dialog.message());
    void dialog.dismiss();
  });
  await page.addInitScript('localStorage.userID = \'anna\'; sessionStorage.clientInfo = \'{"UserID":"anna"}\'');
  await page.goto('/main.html');
  await page.locator('.tile', { hasText: 'Workflow' }).click();
  await page.locator('.tile', { hasText: 'Ask for leave' }).click();
  const frame = page.frameLocator('#home > iframe');
  const form = frame.locator('#dfMaster');
  const dialog = frame.locator('#flowSARModal');
  const alert = frame.locator('#alertModal', { hasText: 'nobody has got it. "Submit" sends it.' });
  const goBack = () => page.locator('.header-icon-1').click();
  await frame.getByRole('button', { name: 'Add' }).click();
  await form.locator('[name=EMPLOYEE_ID]').selectOption({ label: 'Lindqvist' });
  // In the first round the submit stores the request, in the second it is there already. Each
  // round tries to leave twice, with the dialog open and after it was closed, and has to be asked
  // both times.
  for (const _time of ['new', 'stored']) {
    await form.locator('.flow-submit').click();
    await dialog.locator('#btnClose').waitFor();
    await goBack();
    await dialog.locator('#btnClose').click();
    await alert.getByRole('button', { name: 'OK' }).click();
    await alert.waitFor({ state: 'detached' });
    await goBack();
  }
  await form.locator('.flow-submit').click();
  // Only the sending fails, not the save: the match is on the action. The request is still unsent
  // after that, so leaving has to be questioned once more.
  await tell(page, 'next', { match: 'Active=', status: 500, title: 'Busy' });
  await dialog.locator('#btnOk').click();
  const refused = frame.locator('#alertModal', { hasText: 'Busy' });
  await refused.getByRole('button', { name: 'OK' }).click();
  await refused.waitFor({ state: 'detached' });
  await goBack();
  // Two rounds with two attempts each and one after the refused sending make five.
  expect(asked).toEqual(Array(5).fill(expect.stringContaining('Your request is saved, but not sent yet.')));
  await dialog.locator('#btnOk').click();
  await dialog.locator('.flow-message', { hasText: /\S/ }).waitFor();
  await goBack();
  await page.locator('.tile').first().waitFor();
  // Still five: once the request is on its way, going back raises no question.
  expect(asked).toHaveLength(5);
  await page.context().close();
});

/** The item that waits for a user with this text in its row, opened from the list. */
async function openWaiting(page: Page, user: string, text: string): Promise<Locator> {
  await tell(page, 'user', { user });
  await page.goto('/worklist.html');
  return openItem(page, 'dgTodo', text);
}

test('an action belongs to its own save: once refused, a later save runs none', async () => {
  const page = await app.newPage({ user: 'anna' });
  page.setDefaultTimeout(20000);
  await page.goto('/PVQ/PVQLeave.html');
  await page.getByRole('button', { name: 'Add' }).click();
  const form = page.locator('#dfMaster');
  await fillReason(form, "It's a feast");
  await form.locator('[name=EMPLOYEE_ID]').selectOption({ label: 'Lindqvist' });
  // Not even a grid that keeps changes for later keeps this one.
  await page.evaluate("$('#dgMaster').datagrid('options').autoApply = false");
  // The save that comes before the pause is refused with a web page instead of data; its title is
  // what the user is told.
  await tell(page, 'next', { match: 'mode=update', status: 500, text: '<html><title>No room left</title></html>' });
  await form.locator('.flow-pause').click();
  const alert = page.locator('#alertModal');
  await alert.getByText('No room left').waitFor();
  await alert.getByRole('button', { name: 'OK' }).click();
  await alert.waitFor({ state: 'detached' });

  // Saves through the form's own method, without any workflow button. The promise resolves when
  // the form calls back, so the status is read after the save and not during it.
  const status = await page.evaluate(async () => {
    const { $ } = window as unknown as { $: (selector: string) => { form(operation: string, then?: () => void): string } };
    await new Promise<void>((saved) => $('#dfMaster').form('submit', saved));
    return $('#dfMaster').form('status');
  });
  // The record is stored, yet the log of actions is empty: the pause that was refused with its
  // save must not be made up for by this one.
  expect([status, await leaves(page), await actions(page)]).toEqual(['view', [{ KIND: 'Holiday', REASON: "It's a feast" }], []]);
  await form.locator('.flow-pause').click();
  await alert.getByText('Pause Successfully').waitFor();
  expect(await actions(page)).toEqual(['Pause']);
  await page.context().close();
});

test('an order goes back to its very first step, and is given up there', async () => {
  const page = await app.newPage({ user: 'demo' });
  page.setDefaultTimeout(20000);
  const form = await openWaiting(page, 'demo', 'Order 24157');
  await form.locator('.flow-return').click();
  // Chooses the step by its name; otherwise the item would go wherever the list stands when the
  // dialog opens.
  await page.locator('#flowSARModal #ddRetunTo').selectOption('Enter order');
  await decide(page, 'Who ordered this?');

  // The returned form is not needed: `form` from above finds the one on the new page just as well.
  await openWaiting(page, 'anna', 'Order 24157');
  await form.locator('.flow-reject').click();
  const alert = page.locator('#alertModal');
  // Cancelling must do nothing, and the double click on OK below must count once: the log has a
  // single 'Reject'.
  await alert.getByRole('button', { name: 'Cancel' }).click();
  await alert.waitFor({ state: 'detached' });
  await form.locator('.flow-reject').click();
  await alert.getByRole('button', { name: 'OK' }).dblclick();
  await alert.getByText('Reject Successfully').waitFor();
  await alert.getByRole('button', { name: 'OK' }).click();
  // A rejected order offers neither way on any more; buttons that are merely hidden are not
  // counted.
  expect(await form.locator('.flow-submit:visible, .flow-reject:visible').count()).toBe(0);
  expect(await actions(page)).toEqual(['ReturnToStep', 'Reject']);
  expect(await rows(page, "select STATE from FLOWS where FORM_PRESENT_CT = 'Order 24157'")).toEqual([{ STATE: 'X' }]);

  // Whoever closes an item's page is back at the list, also when there was nothing to change.
  await form.locator('.form-close').click();
  await page.waitForURL(/worklist/);
  await page.locator('a[href="#history"]').click();
  await page.getByRole('button', { name: 'Finished' }).click();
  await openItem(page, 'dgFlowRunOver', 'Order 24157');
  await form.locator('.form-close').click();
  await page.waitForURL(/worklist/);
  await page.context().close();
});

test('of two colleagues at the same item one edits its record; the other looks at it, and decides without undoing that', async () => {
  const emi = await app.newPage({ user: 'emi' });
  // Gives the role to all users, so that the same item waits for both emi and anna.
  await tell(emi, 'query', { sql: "UPDATE USERS SET ROLE = 'OFFICE'" });
  const anna = await app.newPage();
  // Copies one cookie only: both pages work on the same data, but anna does not take over emi's
  // session, which would make the two a single user.
  await anna.context().addCookies((await emi.context().cookies()).filter(({ name }) => name === 'world'));
  for (const page of [emi, anna]) page.setDefaultTimeout(20000);
  const first = await openWaiting(emi, 'emi', 'Enter in the plan');
  await fillReason(first, "It's a feast");
  const second = await openWaiting(anna, 'anna', 'Enter in the plan');
  // Emi has the record open and typed in, so anna is told and gets it for reading only.
  await anna.locator('#alertModal').getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => second.locator('[name=REASON]').isEditable()).toBe(false);
  // Notifying stores what emi has typed before its dialog opens. Anna's form still shows the old
  // reason, and her approval must not write that back.
  await first.locator('.flow-notify').click();
  await emi.locator('#flowNotifyModal').waitFor();
  await second.locator('.flow-approve').click();
  await decide(anna, 'Fine');
  await anna.waitForURL(/worklist/);
  expect(await rows(emi, 'SELECT REASON FROM LEAVES WHERE LEAVE_NO = 2')).toEqual([{ REASON: "It's a feast" }]);
  for (const page of [emi, anna]) await page.context().close();
});

test('a draft that is put aside right after typing ends its page, like any other', async () => {
  const page = await app.newPage({ user: 'anna' });
  page.setDefaultTimeout(20000);
  await page.goto('/PVQ/PVQLeave.html');
  await page.getByRole('button', { name: 'Add' }).click();
  const form = page.locator('#dfMaster');
  await form.locator(':focus').waitFor();
  await form.locator('[name=EMPLOYEE_ID]').selectOption({ label: 'Lindqvist' });
  // The reason is filled in last, so that "Pause" follows directly on the typing, with no other
  // field entered in between.
  await fillReason(form, "It's a feast");
  await form.locator('.flow-pause').click();
  const alert = page.locator('#alertModal');
  await alert.getByText('Pause Successfully').waitFor();
  await alert.getByRole('button', { name: 'OK' }).click();
  await form.waitFor({ state: 'hidden' });
  await page.context().close();
});

/**
 * The record as a lock names it: the table and the key. It is used below to let anna hold the very
 * request that emi has open.
 */
const LEAVE = { remoteName: 'sStaff.LEAVES', row: { LEAVE_NO: 2 } };

test.each([
  ['somebody else has it', 'held', "It's stored", []],
  ['it comes, with what a colleague has stored', 'fresh', "It's mine", [{ KIND: 'Other', REASON: "It's mine" }]],
  ['nobody can say', 'failed', "It's mine", [{ KIND: 'Holiday', REASON: "It's mine" }]],
])('the lock of an item that is typed in comes late: %s', async (_, how, shown, stored) => {
  const page = await app.newPage({ user: 'emi' });
  page.setDefaultTimeout(20000);
  const sql = "UPDATE LEAVES SET KIND = 'Holiday', REASON = 'It''s stored' WHERE LEAVE_NO = 2";
  await tell(page, 'query', { sql });
  await tell(page, 'query', { sql: "UPDATE USERS SET ROLE = 'OFFICE'" });
  const error = how === 'failed' ? { status: 500, title: 'Busy' } : {};
  // Holds the answer about the lock, so the form can be typed in before anybody knows whether it
  // may be changed. In the 'failed' case the held answer is an error.
  await tell(page, 'next', { match: 'mode=addLock', hold: true, ...error });
  const form = await openWaiting(page, 'emi', 'Enter in the plan');
  await fillReason(form, "It's mine");
  await form.locator('.flow-approve').click(); // waits for the lock
  // What happens to the record has to happen before the release: by then the lock is anna's, or
  // the kind is 'Other' while the user still sees 'Holiday'.
  if (how === 'held') await tell(page, 'lock', { user: 'anna', ...LEAVE });
  if (how === 'fresh') await tell(page, 'query', { sql: sql.replace('Holiday', 'Other') });
  await tell(page, 'release');
  const dialog = page.locator('#flowSARModal');
  // Without a lock the waiting approval is dropped: the user gets a message, no dialog opens, and
  // the button has to be pressed again. When the lock comes, the dialog opens from the first
  // press.
  if (how !== 'fresh') {
    const alert = page.locator('#alertModal');
    await alert.getByText(how === 'held' ? 'Data is editing by other' : 'Busy').waitFor();
    await alert.getByRole('button', { name: 'OK' }).click();
    await alert.waitFor({ state: 'detached' });
    expect(await dialog.isVisible()).toBe(false);
    await form.locator('.flow-approve').click();
  }
  await dialog.waitFor();
  // If anna holds the record, the typed reason gives way to the stored one; in the other cases it
  // is kept and saved. An empty `stored` in the table of cases means one 'Holiday' row with the
  // reason shown.
  expect([await form.locator('[name=REASON]').inputValue(), await leaves(page)]).toEqual([
    shown,
    stored.length ? stored : [{ KIND: 'Holiday', REASON: shown }],
  ]);
  await page.context().close();
});

test('whoever closes the dialog unsent goes on with the record as it is by then, unless somebody else has it', async () => {
  const page = await app.newPage({ user: 'emi' });
  page.setDefaultTimeout(20000);
  await tell(page, 'query', { sql: "UPDATE USERS SET ROLE = 'OFFICE'" });
  const form = await openWaiting(page, 'emi', 'Enter in the plan');
  const [reason, kind, dialog] = [form.locator('[name=REASON]'), form.locator('[name=KIND]'), page.locator('#flowSARModal')];
  await fillReason(form, "It's a feast");
  await form.locator('.flow-approve').click();
  await dialog.waitFor();
  // Changes the record while the dialog is open, after the form was saved. Closing the dialog has
  // to read it again, or the next save would start from an old kind.
  await tell(page, 'query', { sql: "UPDATE LEAVES SET KIND = 'Other' WHERE LEAVE_NO = 2" });
  await dialog.locator('#btnClose').click();
  await expect.poll(() => kind.inputValue()).toBe('Other');
  await reason.fill("It's two feasts");
  await form.locator('.flow-approve').click();
  await dialog.waitFor();
  // Both changes are there: the kind from outside and the reason typed after it.
  expect(await leaves(page)).toEqual([{ KIND: 'Other', REASON: "It's two feasts" }]);

  // This time anna takes the lock while the dialog is open, so emi comes back to a form that can
  // only be read.
  await tell(page, 'lock', { user: 'anna', ...LEAVE });
  await dialog.locator('#btnClose').click();
  await page.locator('#alertModal').getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => reason.isEditable()).toBe(false);
  await page.context().close();
});

test('whoever only looks at a record still does so when he has closed the dialog, whatever he has edited before', async () => {
  const page = await app.newPage({ user: 'anna' });
  page.setDefaultTimeout(20000);
  await page.goto('/PVQ/PVQLeave.html');
  const [form, dialog] = [page.locator('#dfMaster'), page.locator('#flowSARModal')];
  // Opens the dialog and closes it without sending. For an unsent new request an alert follows,
  // which the caller has to confirm; for a record that is only viewed none is expected.
  const closeDialog = async (): Promise<void> => {
    await form.locator('.flow-submit').click();
    await dialog.locator('#btnClose').click();
    await dialog.waitFor({ state: 'hidden' });
  };
  await page.getByRole('button', { name: 'Add' }).click();
  await fillReason(form, "It's a feast");
  await form.locator('[name=EMPLOYEE_ID]').selectOption({ label: 'Lindqvist' });
  await closeDialog();
  await confirmUnsent(page);
  // The new request goes back to being edited. This is the state that must not carry over to the
  // record viewed next.
  await expect.poll(() => form.locator('[name=REASON]').isEditable()).toBe(true);
  await form.locator('.form-close').last().click();
  await form.waitFor({ state: 'hidden' });
  await page.locator('#dgMaster tbody tr', { hasText: 'Training' }).locator('[command=viewRow]').first().click();
  await closeDialog();
  // The form is the same one that was editable before; closing the dialog has to restore how this
  // record was opened, not the last edit.
  expect(await form.locator('[name=REASON]').isEditable()).toBe(false);
  await page.context().close();
});
