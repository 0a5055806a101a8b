// What the dialogs send, also at a second try.
import $ from 'jquery';
import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '../../data/texts';
import '../../../test/support/grid';
import '../../controls/datebox';
import { tell } from '../../../test/support/tell';
import '../helpers';
import '../lists';
import '.';
import type { UploadOptions } from '../../data/records';
import { hasUnsaved } from '../../data/unsaved';
import type { FlowRow } from '../../data/workflow/item';
import { flow } from '../flow';
import { loadDialogs } from '../parts';
import { isActing } from '../send';

// Drives the dialogs through the page as a user would: a test queues answers, opens a dialog
// through `flow`, fills fields, presses a button and then compares the logged requests or what is
// on screen. Before each test the dialogs are loaded, open ones are closed and removed, and the
// test support is reset, because `sent` reads the whole log. An answer is matched by a piece of
// text in the request, so it has to be queued before the press that needs it.
beforeEach(async () => {
  await loadDialogs();
  $('.modal').modal('hide');
  $('.modal, .modal-backdrop').remove();
  await tell('reset', { user: 'demo' });
});

/**
 * The fields come as pairs; when `sent` makes an object of them, the last of two with the same
 * name stays.
 */
interface Sent {
  fields: [string, string][];
}
/** The fields of every request for this action, in their order. */
const sent = async (Active: string): Promise<Record<string, string>[]> =>
  (await tell<Sent[]>('log')).map(({ fields }) => Object.fromEntries(fields)).filter((fields) => fields.Active === Active);

/** What the next request with this text is answered. */
const answer = (match: string, reply: unknown): Promise<void> =>
  tell('next', { match, text: typeof reply === 'string' ? reply : JSON.stringify(reply) });
/**
 * The angle brackets show whether a message is displayed as text: read as markup, `<else>` would
 * vanish from textContent.
 */
const exception = { Status: 'Exception', Message: 'Somebody <else> was faster' };

const dialog = (id: string): JQuery => $(`#${id}`);
/**
 * A batch writes one paragraph for each item. Where the message has no paragraph, the element
 * itself counts as the single message.
 */
const said = (id: string): string[] =>
  dialog(id)
    .find('.flow-message p, .flow-message:not(:has(p))')
    .get()
    .map(({ textContent }) => `${textContent}`);
const isShown = (id: string) => vi.waitFor(() => expect(dialog(id).hasClass('in')).toBe(true));
/**
 * Waits until no action is running. That holds at once if the press starts nothing, so a test may
 * still have to wait for the result on screen.
 */
async function press(id: string, button = '#btnOk'): Promise<void> {
  dialog(id).find(button).trigger('click');
  await vi.waitFor(() => expect(isActing()).toBe(false));
}

/**
 * By default an item waits for no role. Tests that need one pass SENDTO_KIND '1' and a SENDTO_ID
 * in `more`, which covers the defaults.
 */
const item = (LISTID: string, more: FlowRow = {}): FlowRow => ({
  LISTID,
  STATUS: 'N',
  FLNAVIGATOR_MODE: '1',
  SENDTO_KIND: '2',
  FORM_PRESENT_CT: LISTID,
  ...more,
});

test('of several items only the refused ones go out again, each with its own keys, role and files', async () => {
  // The doubled quote and the semicolon inside the value must arrive exactly as they stand here.
  const keys = "NAME='O''Brien;x';NO='7'";
  const role = { SENDTO_KIND: '1', SENDTO_ID: 'R9' };
  // 'b;c.pdf;' has a semicolon within the name; it has to survive being taken apart and joined
  // again in `sendAll`.
  const items = [item('L1', { ATTACHMENTS: 'a.pdf;' }), item('L2', { ...role, FORM_PRESENTATION: keys, ATTACHMENTS: 'b;c.pdf;' })];
  await answer('FORM_PRESENT_CT=L1', 'done');
  await answer('FORM_PRESENT_CT=L2', exception);
  flow.openAll('approve', items);
  await isShown('flowARAllModal');
  dialog('flowARAllModal').find('textarea').val("it's fine");
  await press('flowARAllModal');
  expect(said('flowARAllModal')).toEqual(['L1: done', 'L2: Somebody <else> was faster']);
  await answer('FORM_PRESENT_CT=L2', 'done');
  await press('flowARAllModal');
  expect(said('flowARAllModal')).toEqual(['L2: done']);
  const requests = await sent('Approve');
  // Three requests are expected: L1 once, L2 at both presses. The role of L1 comes from the list
  // and is left open by the pattern, while L2 keeps R9 from its SENDTO_ID.
  expect(requests.map(({ LISTID, roles, ATTACHMENTS, Remark }) => [LISTID, roles, ATTACHMENTS, Remark].join('|'))).toEqual([
    expect.stringMatching(/^L1\|.*\|a.pdf;\|it's fine$/),
    "L2|R9|b;c.pdf;|it's fine",
    "L2|R9|b;c.pdf;|it's fine",
  ]);
  expect(requests[1].FORM_PRESENTATION).toBe(keys);
});

test('of several items each keeps its marks, unless the user marks them all', async () => {
  const items = [item('L1', { FLOWIMPORTANT: '1', FLOWURGENT: '0' }), item('L2', { FLOWIMPORTANT: '0' })];
  // Both are refused so that both are still open at the second press, and each item can be
  // compared without and with the ticked box.
  await answer('FORM_PRESENT_CT=L1', exception);
  await answer('FORM_PRESENT_CT=L2', exception);
  flow.openAll('approve', items);
  await isShown('flowARAllModal');
  await press('flowARAllModal');
  dialog('flowARAllModal').find('#cbUrgent').prop('checked', true);
  await press('flowARAllModal');
  const marks = (await sent('Approve')).map(({ FLOWIMPORTANT, important, FLOWURGENT, urgent }) => [
    FLOWIMPORTANT,
    important,
    FLOWURGENT,
    urgent,
  ]);
  // The first two lines are the first press, where only L1's own mark shows. In the last two the
  // ticked box adds urgent to both, and importance stays as each item had it.
  expect(marks.map((each) => each.join())).toEqual([
    'checked,checked,0,0',
    '0,0,0,0',
    'checked,checked,checked,checked',
    '0,0,checked,checked',
  ]);
});

test('a remark counts as lost with the page while it is written, and no more once it has gone out', async () => {
  flow.openSend({ action: 'approve', item: item('L1', { remark: 'as it was' }) });
  await isShown('flowSARModal');
  // The remark that came with the item is already in the field here and must not count as a
  // change.
  const counts = [hasUnsaved()];
  // `val` fires no event, so the change can only be noticed by reading the field.
  dialog('flowSARModal').find('textarea').first().val('Written now');
  counts.push(hasUnsaved());
  await answer('Active', 'Sent on.');
  await press('flowSARModal');
  await vi.waitFor(() => expect(said('flowSARModal')).toEqual(['Sent on.']));
  expect([...counts, hasUnsaved()]).toEqual([false, true, false]);
});

test.each([
  ['Escape', () => dialog('flowSARModal').trigger($.Event('keydown', { key: 'Escape', which: 27 }))],
  ['the ×', () => dialog('flowSARModal').find('.close')[0].click()],
])('whoever dismisses a dialog by %s is asked first when something stands there that has not gone out', async (_, dismiss) => {
  const question = (): JQuery => $('#alertModal.in');
  const open = async (): Promise<void> => {
    flow.openSend({ action: 'approve', item: item('L1', { remark: 'as it was', ATTACHMENTS: 'a.pdf;' }) });
    await isShown('flowSARModal');
  };
  const isGone = () => vi.waitFor(() => expect($('.modal:visible, .modal-backdrop').length).toBe(0));
  // First an untouched dialog, which has to close without a question.
  await open();
  dismiss();
  await isGone();

  // Two things can be lost, a written remark and a changed list of files: the item came with
  // 'a.pdf;' and now has a second file.
  for (const enter of [() => dialog('flowSARModal').find('textarea').first().val('New'), () => flow.loadAttachment('a.pdf;b.pdf')]) {
    await open();
    enter();
    dismiss();
    await vi.waitFor(() => expect(question().text()).toContain(text('dropChanges')));
    question().find('[data-dismiss]')[0].click();
    // The refused question has to be out of the page first, or the next check could find the old
    // one instead of a new one.
    await vi.waitFor(() => expect($('#alertModal').length).toBe(0));
    expect(dialog('flowSARModal').hasClass('in')).toBe(true);
    dismiss();
    await vi.waitFor(() => expect(question().length).toBe(1));
    // Only the OK of the question gives up the changes and lets the dialog close.
    question().find('.btn-ok')[0].click();
    await isGone();
    await vi.waitFor(() => expect($('#alertModal').length).toBe(0));
  }
});

test('a file goes to the item for which it was picked, however late it comes, and none goes without it', async () => {
  const uploads: UploadOptions[] = [];
  // Uploads are collected instead of sent, so the test itself decides when each one is answered.
  vi.spyOn(flow, 'upload').mockImplementation((_field, options) => void uploads.push(options));
  const arrives = (upload: UploadOptions, name: string): void => {
    upload.success?.(`[{"name":"${name}"}]`);
    upload.completion?.();
  };
  const pick = (name: string): void => {
    dialog('flowUploadModal').find('.input-group-btn button').first().trigger('click');
    // A script can fill a file input only with a FileList, which DataTransfer supplies; setting it
    // fires no event, so the change event is dispatched by hand.
    const files = new DataTransfer();
    files.items.add(new File(['x'], name));
    const [input] = dialog('flowUploadModal').find<HTMLInputElement>('input[type=file]');
    input.files = files.files;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  };
  const openUploads = async (LISTID: string): Promise<void> => {
    flow.openSend({ action: 'approve', item: item(LISTID) });
    await isShown('flowSARModal');
    dialog('flowSARModal').find('#btnUpload').trigger('click');
    await isShown('flowUploadModal');
  };
  const names = (): string[] =>
    dialog('flowSARModal')
      .find('.flow-files a')
      .get()
      .map(({ textContent }) => `${textContent}`);

  await openUploads('L1');
  pick('a.pdf');
  // Closes the upper dialog first and waits for each to be gone, so that the next opening does not
  // meet one that is still closing.
  for (const id of ['flowUploadModal', 'flowSARModal']) await new Promise((done) => dialog(id).one('hidden.bs.modal', done).modal('hide'));
  await openUploads('L2');
  // The answer to L1's upload comes while L2 is open; its name must not turn up among L2's files.
  arrives(uploads[0], 'given up.pdf');
  pick('b.pdf');
  dialog('flowUploadModal').find('#btnOk').trigger('click');
  // OK was pressed while the file was still on its way. Until it arrives the dialog counts as
  // acting, and Escape must not close it.
  expect(isActing()).toBe(true);
  const [place] = dialog('flowUploadModal').trigger('focus');
  place.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  expect(dialog('flowUploadModal').hasClass('in')).toBe(true);
  arrives(uploads[1], 'mine.pdf');
  await vi.waitFor(() => expect(names()).toEqual(['mine.pdf']));
  await vi.waitFor(() => expect(dialog('flowUploadModal').is(':visible')).toBe(false));
  await press('flowSARModal');
  expect((await sent('Approve')).map(({ LISTID, ATTACHMENTS }) => [LISTID, ATTACHMENTS])).toEqual([['L2', 'mine.pdf;']]);
  vi.restoreAllMocks();
});

test('an item that waits for a role which the user has no longer goes out with that role', async () => {
  // The item itself names its role: R9 has to be offered and selected under the name 'Board'.
  flow.openSend({ action: 'approve', item: item('L1', { SENDTO_KIND: '1', SENDTO_ID: 'R9', SENDTO_NAME: 'Board' }) });
  await isShown('flowSARModal');
  await press('flowSARModal');
  expect([dialog('flowSARModal').find('#ddSender option:selected').text(), (await sent('Approve'))[0].roles]).toEqual(['Board', 'R9']);
});

test('an item that could not go back to one step goes back to the last activity without it', async () => {
  const last = text('lastActivity');
  // The first entry has the text of the last activity as value and as name, which is how `decided`
  // recognises it.
  await answer('ddlReturnStep', [
    { RERURNSTEPID: last, RERURNSTEPNAME: last },
    { RERURNSTEPID: 'S1', RERURNSTEPNAME: 'Start' },
  ]);
  flow.openSend({ action: 'return', item: item('L1') });
  await isShown('flowSARModal');
  const steps = dialog('flowSARModal').find('#ddRetunTo');
  // A value can be selected only once its option exists, so both entries have to be there before
  // 'S1' is set.
  await vi.waitFor(() => expect(steps.find('option').length).toBe(2));
  steps.val('S1');
  await answer('Active=ReturnToStep', exception);
  await press('flowSARModal');
  expect(said('flowSARModal')).toEqual(['Somebody <else> was faster']);
  steps.val(last);
  // The ampersand keeps this answer from matching 'Active=ReturnToStep'.
  await answer('Active=Return&', 'done');
  await press('flowSARModal');
  expect(said('flowSARModal')).toEqual(['done']);
  expect((await sent('ReturnToStep')).map(({ ReturnToStep }) => ReturnToStep)).toEqual(['S1']);
  // The refused try must leave nothing behind: the second request carries neither step field,
  // although 'S1' was sent before.
  expect((await sent('Return')).map(({ ReturnToStep, returnstep }) => [ReturnToStep, returnstep])).toEqual([[undefined, undefined]]);
});

test('a search for a text that is no date marks it and searches nothing', async () => {
  const asked: unknown[] = [];
  const list = $('<table>');
  // The condition is caught instead of being applied to a grid, so an empty `asked` proves that no
  // search began.
  vi.spyOn($.fn.flowgrid.methods, 'setWhere').mockImplementation((_grid, where) => void asked.push(where));
  flow.openQuery(list);
  await isShown('flowQueryModal');
  const from = dialog('flowQueryModal').find('#UPDATE_WHOLE_TIME_Form').val('soon');
  await press('flowQueryModal');
  expect([asked, from.closest('.has-error').length, dialog('flowQueryModal').hasClass('in')]).toEqual([[], 1, true]);
  from.val('2026-03-01');
  dialog('flowQueryModal').find('#FLOW_DESC_Input').val("O'B");
  await press('flowQueryModal');
  // The condition arrives percent-encoded and is decoded for the comparison; the quote in O'B has
  // to be doubled within the text.
  expect(asked.map((where) => decodeURI(`${where}`))).toEqual(["FLOW_DESC like '%O''B%' AND UPDATE_DATE>='2026-03-01'"]);
  vi.restoreAllMocks();
});

test('a late item is not handed on while nobody knows who its new role is', async () => {
  flow.openTransfer(item('L1', { SENDTO_KIND: '1', SENDTO_ID: 'R1', FLOWPATH: 'p' }));
  await isShown('flowTransferModal');
  expect(dialog('flowTransferModal').find('textarea').length).toBe(0); // nobody would read it
  // Puts the choice where the dialog reads it, without ticking a row in a grid.
  $('#flowNotifyInput').data('roleValues', [{ GROUPID: 'R2', GROUPNAME: 'Sales' }]);
  // A reply that is no list of users leaves the members of the role unknown: a message has to
  // appear and no FlowTransfer may go out.
  await answer('FlowUserGroups', '<html>');
  await press('flowTransferModal');
  await vi.waitFor(() => expect($('#alertModal.in').text()).toMatch(/\S/));
  expect(await sent('FlowTransfer')).toEqual([]);
  await answer('FlowUserGroups', [{ USERNAME: 'Ann' }]);
  await answer('FlowTransfer', '');
  await press('flowTransferModal');
  // Once the lookup succeeds, the receiver's name is made of the role and its user.
  await vi.waitFor(async () => expect((await sent('FlowTransfer')).map(({ SENDTO_NAME }) => SENDTO_NAME)).toEqual(['Sales/Ann']));
});
