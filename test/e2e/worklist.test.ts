// The work lists: what waits is decided together, and each answer stands beside its item.
import type { Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, answered, startApp, tell } from '../support/app.ts';

/**
 * One instance serves every test here. Tests that call open count four waiting items again even
 * after an earlier one has emptied the list, so they rely on the starting data coming back in
 * between.
 */
let app: App;
beforeAll(async () => {
  app = await startApp();
});
// If startApp rejects, app is still undefined; the optional call keeps the teardown from adding a
// TypeError to the real failure.
afterAll(() => app?.close());

/**
 * A locator is looked up again at each use, so one constant can be counted before and after the
 * list is redrawn. The page is a parameter because the first test compares two windows.
 */
const rowsOf = (page: Page, list: string): Locator => page.locator(`#${list} tbody tr`);
/**
 * Polls because the rows may arrive after the page has loaded. The exact count is a precondition
 * for later steps, where totals such as 3, 2 or 0 are reckoned from these four.
 */
const open = async (page: Page): Promise<void> => {
  await page.goto('/worklist.html');
  await expect.poll(() => rowsOf(page, 'dgTodo').count()).toBe(4);
};

// The name is more than a label: it also picks how the item is approved further down, through the
// command menu at 390 pixels and by the row's own button at 1280.
test.each([
  ['desk', 1280],
  ['phone', 390],
])('several items are approved at once; one that has moved on meanwhile is named with the reason: %s', async (name, width) => {
  const page = await app.newPage({ user: 'demo', viewport: { width, height: 900 } });
  page.setDefaultTimeout(20000);
  await open(page);

  // The same user decides one of them in another window.
  const other = await page.context().newPage();
  // Both windows must show all four items before either acts. Only then does the first window
  // still hold a row that has been decided elsewhere.
  await open(other);
  const late = rowsOf(other, 'dgTodo').filter({ hasText: 'Order 24157' });
  if (name === 'phone') {
    await late.locator('[command=showCommand]').click();
    await other.locator('.command-menu').getByText('Approve').click();
  } else await late.locator('[command=approve]').click();
  const one = other.locator('#flowSARModal');
  await one.locator('textarea').fill(`It's fine; go on`);
  await one.getByRole('button', { name: 'OK' }).click();
  // Waits for text that isn't blank, since the message element alone would not prove that an
  // answer has come. Closing comes after that.
  await one.locator('.flow-message', { hasText: /\S/ }).waitFor();
  await one.locator('#btnClose').click();
  await expect.poll(() => rowsOf(other, 'dgTodo').count()).toBe(3);
  await other.close();

  // This window has not been reloaded, so the box in the header still ticks four rows, the one
  // decided in the other window among them.
  await page.locator('#dgTodo .flow-check input').check();
  await page.locator('#btnApproveAll').click();
  const dialog = page.locator('#flowARAllModal');
  await dialog.getByRole('button', { name: 'OK' }).click();
  // One paragraph is expected for each ticked item: three approvals and one refusal make four.
  await expect.poll(() => dialog.locator('.flow-message p').count()).toBe(4);
  const refused = dialog.locator('.flow-message .is-failed');
  // Comparing the whole array proves that exactly one item was refused. The pattern asks for its
  // name, a colon and at least one character of a reason.
  expect(await refused.allTextContents()).toEqual([expect.stringMatching(/^Order 24157: \S/)]);
  await dialog.locator('#btnClose').click();
  // Nothing is left: three items were approved here and the fourth in the other window. The
  // counter beside the list has to agree.
  await expect.poll(() => rowsOf(page, 'dgTodo').count()).toBe(0);
  expect(await page.locator('#spanTodo').textContent()).toBe('0');
  await page.context().close();
});

test('by keyboard: the remark is ready to be written, the answer leads to Close, and the next item follows', async () => {
  const page = await app.newPage({ user: 'demo' });
  page.setDefaultTimeout(20000);
  await open(page);
  const textOf = (place: string) => page.locator(place).textContent();
  await page.locator('[role=tab][aria-selected=true]').focus();
  // Moving left from the selected tab lands on Delay; Home then goes to the first tab, before the
  // work with the rows begins.
  await page.keyboard.press('ArrowLeft');
  expect(await textOf('[role=tab]:focus')).toMatch(/^Delay/);
  await page.keyboard.press('Home');

  const list = rowsOf(page, 'dgTodo');
  // The text is remembered because positions shift: once the row at index 1 is approved, the row
  // that was at index 2 moves up into its place.
  const next = await list.nth(2).locator('[data-field=FORM_PRESENT_CT]').textContent();
  await list.nth(1).locator('[command=approve]').focus();
  await page.keyboard.press('Enter');
  // The :focus in the selector is the check itself. If the dialog did not put the focus in the
  // remark, this would time out, and the typing below would go elsewhere.
  await page.locator('#flowSARModal #taRemark:focus').waitFor();
  await page.keyboard.type('Fine');
  await page.locator('#flowSARModal #btnOk').press('Enter');
  // Focus has to reach Close by itself once the answer is there, as the Enter that follows goes to
  // whatever has the focus.
  await page.locator('#flowSARModal #btnClose:focus').waitFor();
  await page.keyboard.press('Enter');
  await expect.poll(() => list.count()).toBe(3);
  // The row itself must hold the focus, not a button in it, and it must be the item that followed
  // the approved one.
  expect(await textOf('#dgTodo tbody tr:focus [data-field=FORM_PRESENT_CT]')).toBe(next);
  await page.context().close();
});

test('finished items are found by the name of their flow, and open only to be looked at', async () => {
  const page = await app.newPage({ user: 'demo' });
  page.setDefaultTimeout(20000);
  await open(page);
  await page.locator('#ddToDoList button').click();
  await page.locator('#ddToDoList').getByText('Order approval').click(); // it lies over the first row's commands
  await expect.poll(() => rowsOf(page, 'dgTodo').count()).toBe(3);
  // A function rather than a value, so that each poll reads the button's text afresh.
  const filter = (): Promise<string | null> => page.locator('#ddToDoList button').textContent();
  expect(await filter()).toMatch(/^Order approval/);
  await rowsOf(page, 'dgTodo').first().locator('[command=open]').click();
  await page.locator('#dfMaster .form-close').click(); // the list comes back as it was
  await expect.poll(filter).toMatch(/^Order approval/);
  await expect.poll(() => rowsOf(page, 'dgTodo').count()).toBe(3);
  await page.locator('#todo [data-options*=openQuery]').click();
  await page.locator('#flowQueryModal #FLOW_DESC_Input').fill('e'); // now those of all flows are there to be approved
  await page.locator('#flowQueryModal #btnOk').click();
  // The search replaces the chosen flow instead of narrowing it: both together would leave at most
  // the three order approvals, but four rows come back and the button reads All.
  await expect.poll(() => rowsOf(page, 'dgTodo').count()).toBe(4);
  await expect.poll(filter).toMatch(/^All/);

  await page.locator('a[href="#history"]').click();
  await page.getByRole('button', { name: 'Finished' }).click();
  await rowsOf(page, 'dgFlowRunOver').first().locator('[command=open]').click();
  const form = page.locator('#dfMaster');
  await form.waitFor();
  // Polled until no visible field can be edited any more, because the form may be on the page
  // before its fields are locked.
  await expect.poll(() => form.locator('input:visible:enabled, textarea:visible:enabled').count()).toBe(0);
  expect(await form.locator('.flow-toolbar button:visible').allTextContents()).not.toContain('Approve');
  await form.locator('.form-close').click();
  await rowsOf(page, 'dgFlowRunOver').first().waitFor();
  // Closing the form must lead back to the tab it was opened from, not to the first one.
  expect(await page.locator('.flow-lists .active').textContent()).toMatch(/^History/);
  await page.context().close();
});

test('whoever has done the last item of a chosen flow, or of a search, finds the others; a search that finds nothing says so', async () => {
  const page = await app.newPage({ user: 'demo' });
  page.setDefaultTimeout(20000);
  await open(page);
  const list = rowsOf(page, 'dgTodo');
  // Returns when the dialog is hidden, so that it can't cover the next click. The result may still
  // be under way, which is why callers poll for the rows.
  const search = async (condition: string): Promise<void> => {
    await page.locator('#btnQuery').click();
    await page.locator('#flowQueryModal #FORM_PRESENT_CT_Input').fill(condition);
    await page.locator('#flowQueryModal #btnOk').click();
    await page.locator('#flowQueryModal').waitFor({ state: 'hidden' });
  };
  // Expects the dialog to be open already, whether from a row or from a form, and sends it without
  // a remark.
  const approve = async (): Promise<void> => {
    const dialog = page.locator('#flowSARModal');
    await dialog.locator('#btnOk').click();
    await dialog.locator('.flow-message', { hasText: /\S/ }).waitFor();
    await dialog.locator('#btnClose').click();
  };

  await page.locator('#ddToDoList button').click();
  // Exact matching is needed because getByText otherwise accepts any text that contains the word,
  // in upper or lower case.
  await page.locator('#ddToDoList').getByText('Leave', { exact: true }).click();
  await expect.poll(() => list.count()).toBe(1);
  await list.locator('[command=open]').click();
  await page.locator('#dfMaster .flow-approve').click();
  await approve();
  await page.waitForURL(/worklist/);
  // The chosen flow had a single item. Keeping that choice would show an empty list, so it falls
  // back to All with the other three.
  await expect.poll(() => list.count()).toBe(3);
  expect(await page.locator('#ddToDoList button').textContent()).toMatch(/^All/);

  await search('24157');
  await expect.poll(() => list.count()).toBe(1);
  await list.locator('[command=approve]').click();
  await approve();
  // The same holds for a search: its only hit is approved, the condition is dropped, and 3 - 1 = 2
  // items show.
  await expect.poll(() => list.count()).toBe(2);

  // Here the search is empty from the start, not emptied by an approval. The list then stays at 0
  // although two items are waiting.
  await search('24157');
  await expect.poll(() => page.locator('#spanTodo').textContent()).toBe('0');
  await answered(page);
  expect(await list.count()).toBe(0);

  // The first entry of the choice lifts the search, and the two remaining items are back to be
  // approved together.
  await page.locator('#ddToDoList button').click();
  await page.locator('#ddToDoList li').first().click();
  await expect.poll(() => list.count()).toBe(2);
  await page.locator('#dgTodo .flow-check input').check();
  await page.locator('#btnApproveAll').click();
  await page.locator('#flowARAllModal #btnOk').click();
  await expect.poll(() => page.locator('#spanTodo').textContent()).toBe('0');
  await answered(page);
  await page.context().close();
});

test('a new tab shows its lists before it knows whose they are; then what is his can be taken back, as far as the page allows it', async () => {
  const page = await app.newPage({ user: 'anna' });
  await page.route('**/worklist.html', async (route) => {
    const answer = await route.fetch();
    // The original function is taken out before it is replaced, so the new one can still call it.
    // It refuses Order 24155 outright and leaves the other items to the original.
    const own = `<script>
      const { retakeVisible } = flow;
      flow.retakeVisible = (item) => item.FORM_PRESENT_CT !== 'Order 24155' && retakeVisible(item);
    </script></body>`;
    await route.fulfill({ response: answer, body: (await answer.text()).replace('</body>', own) });
  });
  // Has to be set before the page is opened, since the request to be held is made while it loads.
  // It stays unanswered until release.
  await tell(page, 'next', { match: 'type=ClientInfo', hold: true });
  await page.goto('/worklist.html#history');
  const rows = rowsOf(page, 'dgHistory');
  const retake = rows.locator('[command=retake]');
  await expect.poll(() => rows.count()).toBe(4);
  // The four rows are there while the user is still unknown, but none offers to be taken back yet.
  expect(await retake.count()).toBe(0);
  // The focus is placed before the answer is let through, to show that adding the retake commands
  // doesn't take it away.
  await rows.first().locator('[command=hasten]').focus();
  await tell(page, 'release');
  // Four rows less the one that the page's own rule refuses leave three.
  await expect.poll(() => retake.count()).toBe(3);
  expect(await page.locator(':focus').getAttribute('command')).toBe('hasten');
  await page.context().close();
});

test('items are hastened, handed on, told of and sent on with a file', async () => {
  const page = await app.newPage({ user: 'demo' });
  page.setDefaultTimeout(20000);
  await open(page);
  const told = (dialog: Locator) => dialog.locator('.flow-message', { hasText: /\S/ }).textContent();
  const close = (dialog: Locator) => dialog.locator('#btnClose').click();

  await page.locator('a[href="#history"]').click();
  await rowsOf(page, 'dgHistory').first().locator('[command=hasten]').click();
  const hasten = page.locator('#flowHastenModal');
  await hasten.locator('textarea').fill("It's late");
  await hasten.locator('#btnOk').click();
  // The missing first letter lets the check catch both "Error" and "error".
  expect(await told(hasten)).not.toContain('rror');
  await close(hasten);

  await page.locator('a[href="#delay"]').click();
  await rowsOf(page, 'dgDelay').first().locator('[command=transfer]').click();
  const transfer = page.locator('#flowTransferModal');
  // The listener must be in place before the click: Playwright dismisses a dialog that nobody
  // listens for. It is good for one question only, the one caused by pressing OK with no role
  // chosen.
  page.once('dialog', (question) => {
    expect(question.message()).toBe('Please select a role to transfer to.');
    void question.accept();
  });
  await transfer.locator('#btnOk').click();
  await transfer.locator('#dgAllRoles tr', { hasText: 'WAREHOUSE' }).locator('input').check();
  await transfer.locator('#btnOk').click();
  expect(await told(transfer)).toBe('Transfer Successfully');
  await close(transfer);
  await expect.poll(() => rowsOf(page, 'dgDelay').count()).toBe(0);

  await page.locator('a[href="#todo"]').click();
  await rowsOf(page, 'dgTodo').filter({ hasText: 'Order 24155' }).locator('[command=open]').click();
  await page.locator('#dfMaster .flow-notify').click();
  const notify = page.locator('#flowNotifyModal');
  await notify.locator('#btnOk').click();
  await notify.locator('.flow-message.is-failed').waitFor(); // nobody is chosen
  await notify.locator('#dgAllUsers tr', { hasText: 'anna' }).locator('input').check();
  await notify.locator('#btnOk').click();
  // The refusal above has already left text in the dialog, so waiting for any text would end too
  // early; the failed state must be gone as well.
  await notify.locator('.flow-message:not(.is-failed)', { hasText: /\S/ }).waitFor();
  await close(notify);

  // A refused action says why, and can be tried again.
  await page.locator('#dfMaster .flow-approve').click();
  const approve = page.locator('#flowSARModal');
  await approve.getByText('Attachment', { exact: true }).click();
  await approve.locator('#btnUpload').click();
  // The wait starts before the click and is awaited after it, otherwise the event could pass
  // unnoticed.
  const chooser = page.waitForEvent('filechooser');
  await page.locator('#flowUploadModal .input-group-btn button').first().click();
  await (await chooser).setFiles({ name: 'plan.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') });
  await page.locator('#flowUploadModal #btnOk').click();
  await approve.locator('.flow-files a').waitFor();
  // Only the next matching request gets this answer. The second press of OK in the same dialog
  // therefore goes through and finishes the flow.
  await tell(page, 'next', { match: 'Active', text: '{"Status":"Exception","Message":"The step is locked."}' });
  await approve.locator('#btnOk').click();
  expect(await told(approve)).toMatch(/^The step is locked\./);
  await approve.locator('#btnOk').click();
  await approve.getByText('The flow is finished.').waitFor();
  await close(approve);

  // The same page goes on as another user; opening the work list again then fetches the lists for
  // anna.
  await tell(page, 'user', { user: 'anna' });
  await page.goto('/worklist.html');
  await page.locator('a[href="#notify"]').click();
  const notices = rowsOf(page, 'dgNotify').filter({ hasText: 'Order 24155' });
  await expect.poll(() => notices.count()).toBe(2); // the word from demo, and that the flow is finished
  await notices.first().locator('[command=deleteNotify]').click();
  await expect.poll(() => notices.count()).toBe(1);
  await page.context().close();
});

test('without an answer an action may have been done: it says so, the lists show what is left, and an item leads back to them', async () => {
  const page = await app.newPage({ user: 'demo' });
  page.setDefaultTimeout(20000);
  // Runs before the page's own scripts at every navigation, so the user is already known when the
  // lists are first drawn.
  await page.addInitScript(() => sessionStorage.setItem('clientInfo', '{"LogonResult":1,"UserID":"demo"}'));
  await open(page);
  const [todo, dialog] = [rowsOf(page, 'dgTodo'), page.locator('#flowSARModal')];
  const alert = page.locator('#alertModal', { hasText: 'this may have been done' });
  // Has to be called just before the press it is meant for, because it applies to the next
  // matching request.
  const lose = () => tell(page, 'next', { match: 'Active=', lose: true });
  const settled = () => answered(page); // a list that is drawn anew in the middle of a press doesn't feel it

  await settled();
  await todo.first().locator('[command=approve]').click();
  await lose();
  await dialog.locator('#btnOk').click();
  await alert.getByRole('button', { name: 'OK' }).click();
  // One row fewer shows that the approval was carried out although its answer was lost. The dialog
  // is still open, and sending it again is refused as already done.
  await expect.poll(() => todo.count()).toBe(3);
  await dialog.locator('#btnOk').click();
  await dialog.getByText('Somebody has acted on this item already.').waitFor();
  await dialog.locator('#btnClose').click();

  await settled();
  await todo.first().locator('.flow-check input, input[name=todoCheckbox]').check();
  await page.locator('#btnApproveAll').click();
  await lose();
  const all = page.locator('#flowARAllModal');
  await all.locator('#btnOk').click();
  // When several are approved, the doubt is told inside the dialog itself, not in the separate
  // alert used for a single item.
  await all.getByText('this may have been done').waitFor();
  await all.locator('#btnClose').click();
  await expect.poll(() => todo.count()).toBe(2);

  await settled();
  await todo.first().locator('[command=open]').click();
  await page.locator('#dfMaster textarea').last().fill('Call before you come');
  await page.locator('#dfMaster .flow-approve').click();
  await lose();
  await dialog.locator('#btnOk').click();
  // Cancel stays with the item instead of refreshing. The next attempt is refused, yet its message
  // confirms that the text written in the form was kept.
  await alert.getByRole('button', { name: 'Cancel' }).click();
  await dialog.locator('#btnOk').click();
  await dialog.getByText('Somebody has acted on this item already.Your changes have been saved.').waitFor();
  await dialog.locator('#taRemark').fill('Too late'); // holds nobody up: it can't be sent any more
  await dialog.getByRole('button', { name: 'Back to the work list' }).click();
  await expect.poll(() => todo.count()).toBe(1);

  await page.locator('a[href="#history"]').click();
  const retake = rowsOf(page, 'dgHistory').locator('[command=retake]').first();
  await retake.waitFor();
  await settled();
  await lose();
  await retake.click();
  await alert.getByRole('button', { name: 'OK' }).click();
  await page.locator('a[href="#todo"]').click();
  // Taking back works the other way round: the list grows from 1 to 2, so the action was done even
  // without an answer.
  await expect.poll(() => todo.count()).toBe(2);
  await page.context().close();
});

test('a draft waits for its author, what was sent can be taken back, and others can be asked to approve', async () => {
  const page = await app.newPage({ user: 'anna' });
  page.setDefaultTimeout(20000);
  await page.addInitScript(() => sessionStorage.setItem('clientInfo', '{"LogonResult":1,"UserID":"anna"}'));
  const form = page.locator('#dfMaster');
  const alert = page.locator('#alertModal');
  const mine = rowsOf(page, 'dgTodo').filter({ hasText: 'Ask for leave' });

  await page.goto('/PVQ/PVQLeave.html');
  await page.getByRole('button', { name: 'Add' }).click();
  await form.locator('[name=EMPLOYEE_ID]').selectOption({ label: 'Lindqvist' });
  await form.locator('.flow-pause').click();
  await alert.getByText('Pause Successfully').waitFor();
  await alert.getByRole('button', { name: 'OK' }).click();
  await form.waitFor({ state: 'hidden' });
  await page.getByRole('button', { name: 'Add' }).click();
  await form.locator('.flow-submit').waitFor(); // for the next request
  await page.goto('/worklist.html');
  // The paused request was never submitted, so it waits in anna's own list, where it is the only
  // one of its kind.
  await expect.poll(() => mine.count()).toBe(1);

  await page.locator('a[href="#history"]').click();
  await rowsOf(page, 'dgHistory').filter({ hasText: 'Leave' }).first().locator('[command=retake]').click();
  await alert.getByText('Retake Successfully').waitFor();
  await alert.getByRole('button', { name: 'OK' }).click();
  await page.locator('a[href="#todo"]').click();
  // Two now: the draft and the request just taken back.
  await expect.poll(() => mine.count()).toBe(2);

  await tell(page, 'user', { user: 'demo' });
  await page.goto('/worklist.html');
  await rowsOf(page, 'dgTodo').filter({ hasText: 'Order 24155' }).locator('[command=open]').click();
  await form.locator('.flow-plus').click();
  const plus = page.locator('#flowNotifyModal');
  await plus.locator('#dgAllUsers tr', { hasText: 'emi' }).locator('input').check();
  await plus.locator('#btnOk').click();
  await plus.locator('.flow-message:not(.is-failed)', { hasText: /\S/ }).waitFor();
  // Until then it is nobody's to decide, whatever is ticked.
  await page.goto('/worklist.html');
  // Waits until the row names the person who was asked, so that the list knows of it before
  // everything is ticked.
  await rowsOf(page, 'dgTodo').filter({ hasText: 'Emi Sato' }).waitFor();
  await page.locator('#dgTodo .flow-check input').check();
  await page.locator('#btnApproveAll').click();
  await alert.getByText('Order 24155: Wait Emi Sato to approve').waitFor();
  await alert.getByRole('button', { name: 'OK' }).click();
  const all = page.locator('#flowARAllModal');
  await all.locator('#btnOk').click();
  // The second paragraph shows that the others have been answered; only then does the absence of
  // 24155 mean that it was left out.
  await all.locator('.flow-message p').nth(1).waitFor();
  expect(await all.locator('.flow-message').textContent()).not.toContain('24155');
  await tell(page, 'user', { user: 'emi' });
  await page.goto('/worklist.html');
  await rowsOf(page, 'dgTodo').filter({ hasText: 'Order 24155' }).waitFor();
  await page.context().close();
});

test('a page keeps its own functions of the names that the lists use, and the lists have their titles all the same', async () => {
  const page = await app.newPage({ user: 'demo' });
  // Function declarations in a plain script become globals and can hide others of the same name.
  // This localize also ends in a ReferenceError, as missing is defined nowhere in it.
  const own = `function setThTitle() { return 'mine'; } function localize() { btnQuery.textContent = setThTitle(); missing(); }`;
  await page.route('**/worklist.html', async (route) => {
    const body = (await (await route.fetch()).text()).replace('</body>', `<script>${own}</script></body>`);
    await route.fulfill({ contentType: 'text/html', body });
  });
  await open(page);
  const texts = page.locator('#spanTodo, #btnQuery, #dgTodo [name=FLOW_DESC] .title');
  // The texts come in document order. "mine" proves that the page's localize ran, and "Flow" that
  // the column still got its title despite the borrowed name and the error.
  expect(await texts.allTextContents()).toEqual(['4', 'mine', 'Flow']);
  await page.context().close();
});
