// The dialogs of work items against the development server: what goes out, whatever comes late, is refused or can't be read.
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '../../../bundles/desktopflow';
import { idle, query, reset, sent, told, until } from '../../../../test/support/desk';
import { answered, hold, release, tell } from '../../../../test/support/tell';
import { hasUnsaved } from '../../../data/unsaved';
import { call } from '../../../kit/desktop/control';
import { flow } from '../members';
import type { FlowItem } from '../types';

/**
 * Stands in for the grids of the surrounding page. One function serves all tests, so its calls are
 * cleared before each; a reload of two grids arrives as two calls.
 */
const reloaded = vi.fn();
beforeEach(async () => {
  await reset();
  Object.assign(window.top as object, { reloadGrid: reloaded });
  vi.clearAllMocks();
});
// Held answers are let go first: a batch that waits for one would stay busy, and the wait below
// would not end. The dialogs are then removed without being closed, so none of them asks about
// unsaved input.
afterEach(async () => {
  await tell('release');
  await until(() => !$('.flow-dialog[aria-busy]').length); // a batch under way would go on in the data of the next test
  $('dialog').remove();
});

/** An item that waits for the user. */
const itemOf = async (no: number): Promise<FlowItem> =>
  (await query(`SELECT * FROM WORK_ITEMS WHERE FORM_PRESENT_CT = 'Order ${no}' AND SENDTO_ID = 'demo'`))[0];
const dialogs = (): JQuery => $('dialog[open]');
/**
 * Looks in the last open dialog only, so with an upload dialog on top the buttons of the one
 * beneath are out of reach.
 */
const button = (key: string): HTMLElement => dialogs().last().find(`.panel-buttons .icon-${key}`).closest('button')[0];
const message = (): string => $('.flow-message').last().text();
const remark = (words: string): void => void dialogs().last().find('textarea').val(words);
/**
 * Each request carries its item as JSON in one field. Previews go the same way and are counted
 * too.
 */
const actions = async (): Promise<FlowItem[]> => (await sent('callMethod')).map(({ parameters }) => JSON.parse(parameters));
/**
 * Prepares the answer to a coming request that contains the given words, so it has to be called
 * before the button is pressed.
 */
const refuse = (match: string, Message: string): Promise<unknown> =>
  tell('next', { match, text: JSON.stringify({ Status: 'Exception', Message }) });
/**
 * Finds the hidden element that a control was made from, as this is the one that takes method
 * calls. What the user sees stands next to it and is reached with next().
 */
const field = (name: string): JQuery => $(`[aria-label="${name}"]`).filter('[style*=none]');

/** Files that are stored: a request can name no others. */
async function stored(...names: string[]): Promise<string> {
  // The names are taken from the answer, since the server may store a file under another name than
  // the one it was sent with.
  const form = new FormData();
  for (const name of names) form.append('file', new File(['content'], name));
  const files: { name: string }[] = await (await fetch('/file', { method: 'POST', body: form })).json();
  return files.map(({ name }) => name).join(';');
}

// The trailing semicolon of the item's list is there on purpose: what goes out must name the two
// files without an empty third.
it('an action waits for the files of its item, and goes out once', async () => {
  const ATTACHMENTS = await stored('plan.pdf', 'offer 2 & 3.pdf');
  const item = { ...(await itemOf(24155)), ATTACHMENTS: `${ATTACHMENTS};` };
  const closed = vi.fn();
  // Must come before the dialog opens, as that is when the list of files is asked for.
  await hold('getAttachment');
  flow.showDialog(item, 'approve', closed);
  remark('Fine\nby me');
  expect(hasUnsaved()).toBe(true);
  dialogs().find('.dialog-close').trigger('click');
  // The dialog has to outlast this question, since its button is pressed next.
  await told('without your changes', 'last');
  // Pressed while the list is still held back: the action may go out only after the release, and
  // then with both files.
  button('flow-approve').click();
  await release();
  await until(message);
  const decision = {
    Operation: 'Approve',
    Remark: 'Fine\nby me',
    RoleID: 'SALES',
    ATTACHMENTS,
    FLOWIMPORTANT: '0',
  };
  // The comparison is with a list of one, so a second request would fail it as well.
  expect(await actions()).toEqual([expect.objectContaining(decision)]);
  // The remark is still in its box but read-only now, and so no longer counts as unsaved.
  expect([$(button('flow-approve')).is(':visible'), $(button('upload')).is(':visible'), hasUnsaved()]).toEqual([false, false, false]);
  button('close').click();
  expect([closed.mock.calls, reloaded.mock.calls]).toEqual([[[true]], [['#gridTodo'], ['#gridHistory']]]);
});

it('a list that could not be read is asked for again; without it nothing goes out', async () => {
  const item = { ...(await itemOf(24155)), ATTACHMENTS: 'plan.pdf' };
  // Two failures are needed: the first meets the reading on opening, the second the one that the
  // first press starts. The second press then gets the list and sends.
  await tell('next', { match: 'getAttachment', status: 500, times: 2 });
  flow.showDialog(item, 'approve');
  await answered('getAttachment');
  button('flow-approve').click();
  await until(() => message().includes('could not be read'));
  expect(await actions()).toEqual([]);
  button('flow-approve').click();
  await until(async () => (await actions()).length);
  // The file is still named, so the failed readings have not passed for an empty list.
  expect((await actions())[0].ATTACHMENTS).toBe('plan.pdf');
});

it('a refused return to a step leaves nothing behind for one to the last activity', async () => {
  const item = await itemOf(24155);
  // A copy from before the dialog, to show at the end that neither try has written into the item.
  const given = { ...item };
  await refuse('ReturnToStep', 'Not to <b>them</b>\nnow');
  flow.showDialog(item, 'return');
  // The list of steps comes from the server; a value is there only once it has been read.
  await until(() => call('combobox', field('Return to'), 'getValue'));
  call('combobox', field('Return to'), 'setValue', 'Enter order');
  button('flow-return').click();
  await until(message);
  // Markup in the server's message is shown as text, and a line break becomes a br element.
  expect($('.flow-message').html()).toBe('Not to &lt;b&gt;them&lt;/b&gt;<br>now');
  expect(reloaded).toHaveBeenCalledWith('#gridTodo'); // it may wait for somebody else by now

  // The space at the end belongs to the value of this choice. It stands for no particular step, so
  // the second request is a plain Return without the step of the first.
  call('combobox', field('Return to'), 'setValue', 'Last Activity ');
  button('flow-return').click();
  await until(() => message().startsWith('Returned'));
  const [first, second] = await actions();
  expect([first.Operation, first.ReturnToStep]).toEqual(['ReturnToStep', 'Enter order']);
  expect([second.Operation, second.ReturnToStep]).toEqual(['Return', undefined]);
  expect(item).toEqual(given);
});

// Each case gives the roles that the server offers, the role expected in the request, and whether
// the choice is locked. In the first the item waits for OFFICE, which wins although only SALES is
// offered. In the second there are no roles, so an empty one goes out and the field stays open.
it.each([
  ['the only one that it waits for', [{ GROUPID: 'SALES', GROUPNAME: 'Sales' }], 'OFFICE', true],
  ['none where the user has none', [], '', false],
])('the role in which an item is submitted: %s', async (_, roles, chosen, isFixed) => {
  await tell('next', { match: 'userRole', text: JSON.stringify(roles) });
  flow.showDialog({ ...(await itemOf(24155)), SENDTO_KIND: '1', SENDTO_ID: 'OFFICE', FLOWURGENT: '1' }, 'submit');
  await refuse('Preview', 'There is no picture');
  button('view').click();
  await until(() => message() === 'There is no picture');
  // A refused preview leaves its words in the dialog and opens no window for a picture.
  expect(dialogs().length).toBe(1);
  button('flow-submit').click();
  // The refused preview is the first of the two, which is why the line below skips one.
  await until(async () => (await actions()).length === 2);
  const [, { RoleID, FLOWURGENT }] = await actions();
  expect([RoleID, FLOWURGENT, field('Sender Role').next().find('input').prop('disabled')]).toEqual([chosen, '1', isFixed]);
});

it('a long batch ends with the item in sight that was refused', async () => {
  const item = await itemOf(24155);
  // Places count from 0, so this refuses the sixth of 24 items. The batch ends at number 23, and
  // the view has to come back from there.
  await refuse('"Index":5', 'Not this one');
  await tell('next', { match: 'callMethod', times: 24, text: JSON.stringify({ Status: 'Normal', Message: 'Sent on' }) });
  // The same object 24 times: only the Index that each copy gets on sending tells the requests
  // apart.
  flow.showBatDialog(Array(24).fill(item), 'approve');
  button('flow-approve').click();
  await until(() => $('.flow-items').text().includes('Not this one') && !$('.flow-dialog[aria-busy]').length);
  const { top, bottom } = $('.flow-items td:contains(Not this one)')[0].getBoundingClientRect();
  expect([top > 0, bottom < window.innerHeight]).toEqual([true, true]);
});

it('a batch goes on after a refusal; an added approval keeps its own word, and the dialog can be closed when the last answer is there', async () => {
  // One item for each way through: a plain approval, an added one with status AA, and one that
  // waits for the role OFFICE.
  const items = [
    await itemOf(24155),
    { ...(await itemOf(24157)), STATUS: 'AA' },
    { ...(await itemOf(24158)), SENDTO_KIND: '1', SENDTO_ID: 'OFFICE' },
  ];
  await refuse('Order 24155', 'Not yet');
  // Holding back the last answer keeps the batch under way while the test tries to close the
  // dialog.
  await tell('next', { match: 'Order 24158', hold: true });
  flow.showBatDialog(items, 'approve');
  await until(() => call('combobox', field('Sender Role'), 'getValue'));
  remark('Fine');
  button('flow-approve').click();
  await until(() => $('.flow-items').text().includes('Processing'));
  button('close').click();
  // Closing has no effect yet, and the page still counts as unsaved although the remark is already
  // read-only.
  expect([dialogs().length, hasUnsaved()]).toEqual([1, true]);
  await tell('release');

  await until(() => !$('.flow-dialog[aria-busy]').length);
  // The refused first item did not stop the other two. The second goes out as PlusReturn, and the
  // third in its own role in place of the chosen SALES.
  expect((await actions()).map(({ Operation, STATUS, RoleID, Remark, Index }) => [Operation, STATUS, RoleID, Remark, Index])).toEqual([
    ['Approve', 'N', 'SALES', 'Fine', 0],
    ['PlusReturn', 'AA', 'SALES', 'Fine', 1],
    ['Approve', 'N', 'OFFICE', 'Fine', 2],
  ]);
  // Refused rows are known by their colour, whose style contains the word bad.
  const told = $('.flow-items td[style*=bad]')
    .get()
    .map((cell) => cell.textContent);
  expect([told[0], hasUnsaved()]).toEqual(['Not yet', false]);
  button('close').click();
  expect([dialogs().length, reloaded.mock.calls]).toEqual([0, [['#gridTodo'], ['#gridHistory']]]);
});

/** Chooses files in the upload dialog, in the first and the last field, and sends them. */
function upload(...names: string[]): void {
  const choosers = dialogs().last().find<HTMLInputElement>('[type=file]');
  for (const [i, name] of names.entries()) {
    const chosen = new DataTransfer();
    chosen.items.add(new File(['x'.repeat(3000)], name));
    // A script can fill a file field only with such a list, and doing so raises no change event;
    // hence the trigger below.
    choosers[i * 2].files = chosen.files;
    $(choosers[i * 2]).trigger('change');
  }
  button('ok').click();
}
/** Without the number that a name gets when another try has stored such a file. */
const plain = (names: string): string => names.replace(/-\d+(?=\.txt)/g, '');
/**
 * The names in the third column, joined with commas and without added numbers: c-2.txt counts as
 * c.txt.
 */
const files = (): string =>
  $('.flow-files td:nth-child(3)')
    .get()
    .map((cell) => plain(cell.textContent))
    .join();

it('uploaded files join those of the item; a refused upload leaves the dialog as it was', async () => {
  flow.showDialog({ ...(await itemOf(24155)), ATTACHMENTS: 'plan.pdf;' }, 'approve');
  await idle();
  button('upload').click();
  // The refusal comes as an ordinary answer with an error in it, not as a failed request.
  await tell('next', { match: '/file', text: '{"error":"Too large"}' });
  upload('a & "b".txt', 'c.txt');
  await told('Too large');
  expect([dialogs().length, files()]).toEqual([2, 'plan.pdf']);
  // Pressed again without choosing anew: the refused files must still be in their fields.
  button('ok').click();
  await until(() => dialogs().length === 1);
  // The quotation marks in the name have become underscores on the server, and the list shows the
  // stored name.
  expect([files(), $('.flow-files').is(':visible')]).toEqual(['plan.pdf,a & _b_.txt,c.txt', true]);
  button('flow-approve').click();
  await until(message);
  expect(plain(`${(await actions())[0].ATTACHMENTS}`)).toBe('plan.pdf;a & _b_.txt;c.txt');
});

it('files that arrive late stay with their item: its own list comes after them, or its dialog has closed meanwhile', async () => {
  const [first, second] = [await itemOf(24155), await itemOf(24157)];
  // The item's own list is held back so that the upload overtakes it. When it comes at last, it
  // must not replace early.txt, and plan.pdf still stands first.
  await hold('getAttachment');
  flow.showDialog({ ...first, ATTACHMENTS: 'plan.pdf' }, 'approve');
  const owner = $('.flow-window');
  button('upload').click();
  upload('early.txt');
  expect(hasUnsaved()).toBe(true);
  await until(() => dialogs().length === 1);
  await release();
  await answered('getAttachment');
  expect(files()).toBe('plan.pdf,early.txt');

  button('upload').click();
  await hold('/file');
  upload('late.txt');
  // Closes the item's dialog while its upload is under way. The dialog of the second item, opened
  // next, must not receive late.txt.
  call('dialog', owner, 'close');
  flow.showDialog(second, 'approve');
  await release();
  await answered('/file', 2);
  await idle();
  expect([files(), dialogs().find('.flow-window').length]).toEqual(['', 1]);
});

it('who is ticked stays chosen while others are searched', async () => {
  const tick = async (list: string, name: string): Promise<void> => {
    // A function and not a fixed set, because the rows come from the server and are looked up
    // again until they are there.
    const row = (): JQuery => $(`[aria-label="${list}"] tbody tr`).filter((_, line) => !!line.textContent?.includes(name));
    await until(() => row().length);
    row().find('input')[0].click();
  };
  const item = await itemOf(24155);
  flow.showUserRoleDialog(item, 'notify');
  button('flow-notify').click();
  // Nothing goes out without a receiver: the two actions expected at the end leave no room for
  // this press.
  expect(message()).toBe('Please select role or user');
  await tick('Role', 'Office');
  await tick('User', 'Anna');
  expect(hasUnsaved()).toBe(true);
  const search = field('Query User');
  call('searchbox', search, 'setValue', 'emi');
  search.next().find('button')[0].click();
  // Once Daniel is gone the narrowed list stands. Anna is no longer shown either, but must stay
  // among the receivers.
  await until(() => !$('[aria-label="User"]').text().includes('Daniel'));
  await tick('User', 'Emi');
  await refuse('Notify', 'Not now');
  button('flow-notify').click();
  await until(() => message() === 'Not now');
  remark('Look');
  button('flow-notify').click();
  // The old refusal may still be on screen after the press, so the wait is for other words that
  // are not empty.
  await until(() => message() !== 'Not now' && message());
  // Roles are named by their bare id and users with :userid behind it. Both requests name all
  // three receivers, so the refusal has not cleared the choice.
  const receivers = { Operation: 'Notify', RoleID: 'OFFICE', SendToIDs: 'OFFICE;anna:userid;emi:userid' };
  expect(await actions()).toMatchObject([
    { ...receivers, Remark: '' },
    { ...receivers, Remark: 'Look' },
  ]);
  expect(hasUnsaved()).toBe(false);
});

// Kind 1 is a role and goes out as its bare id; kind 2 is a user and gets :userid.
it.each([
  ['1', 'OFFICE', 'OFFICE'],
  ['2', 'anna', 'anna:userid'],
])('a reminder goes to whoever has the item now: kind %s', async (SENDTO_KIND, SENDTO_ID, receiver) => {
  flow.showRemarkDialog({ ...(await itemOf(24155)), SENDTO_KIND, SENDTO_ID }, 'hasten');
  remark('Today?');
  button('flow-hasten').click();
  await told('Hasten Successfully');
  // A reminder travels as a Notify, with the receiver in RoleID as well.
  expect(await actions()).toMatchObject([{ Operation: 'Notify', SendToIDs: receiver, RoleID: receiver, Remark: 'Today?' }]);
  expect(dialogs().length).toBe(0);
});
