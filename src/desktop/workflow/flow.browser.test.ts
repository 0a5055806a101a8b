// The buttons of a work item on its form, and what becomes of a press, against the development server.
import $ from 'jquery';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../../bundles/desktopflow';
import { formMarkup, idle, next, press, query, reset, sent, show, status, textOf, told, type, until } from '../../../test/support/desk';
import type { Row } from '../../data/records';
import { hasUnsaved, leavingQuestion } from '../../data/unsaved';
import { page } from '../page';
import { flow } from './members';
import type { FlowCallResult, FlowItem } from './types';

/**
 * Drives the leave form in a browser and checks which workflow buttons show, which calls go out,
 * and what the page and the database hold afterwards. The helpers open the form, click workflow
 * buttons by their flow_ class and read back the requests. Before each test the desk is reset and
 * two mocks take the place of the top window's grid reload and tab closing. Answers come late, so
 * the steps wait for a message, a title or a form status before they go on.
 */
const reloaded = vi.fn();
const closedTab = vi.fn();
beforeEach(async () => {
  await reset();
  Object.assign(window.top as object, { reloadGrid: reloaded, closeCurrentTab: closedTab });
  // Cleared last, so that the calls a test counts are its own.
  vi.clearAllMocks();
});
// A dialog left open would be found by the 'dialog[open]' selectors of the next test.
afterEach(() => void $('dialog').remove());

const FIELDS = [['EMPLOYEE_ID'], ['KIND'], ['FROM_DATE'], ['TO_DATE'], ['REASON']] as const;
const open = (parameters: Row | undefined, options = ''): Promise<void> =>
  show(formMarkup('leave', 'panel', `remoteName:'sStaff.LEAVES',showFlowItems:true${options}`, FIELDS), parameters);
const start = { FLOWFILENAME: 'Leave.xoml', FLNAVIGATOR_MODE: '0', NAVIGATOR_MODE: '1' };
/**
 * The doubled quotes are SQL escapes: the column is compared with the text LEAVE_NO='1'. Without a
 * match the result is undefined.
 */
const stored = async (sql = "FORM_PRESENTATION = 'LEAVE_NO=''1'''"): Promise<Row> =>
  (await query(`SELECT * FROM WORK_ITEMS WHERE ${sql}`))[0];

/**
 * Names come in page order and from visible buttons alone, so the expected strings depend on both:
 * a class flow_submit gives 'submit'.
 */
const shown = (): string =>
  $('#leaveTools [class*=flow_]:visible')
    .get()
    .map(({ className }) => /flow_(\w+)/.exec(className)?.[1])
    .join(' ');
/**
 * A button that is not there is passed over silently; the test then fails at its next wait or
 * comparison.
 */
const act = (action: string): void => $(`.flow_${action}`).get(0)?.click();
const actions = async (): Promise<FlowItem[]> => (await sent('callMethod')).map(({ parameters }) => JSON.parse(parameters));
/**
 * Empty titles are dropped, so '' means that no open dialog shows a title, and 'Submit' that it is
 * the one title on show.
 */
const titles = (): string =>
  $('dialog[open] .panel-title')
    .get()
    .map((title) => title.textContent?.trim())
    .filter(Boolean)
    .join();

/**
 * The form must stand in a new record before anything is typed, hence the wait for 'inserted'.
 */
async function enterLeave(): Promise<void> {
  await until(() => status('leave') === 'inserted');
  for (const [field, value] of Object.entries({ EMPLOYEE_ID: 2, KIND: 'Other', FROM_DATE: '2027-02-01', TO_DATE: '2027-02-02' }))
    type('leave', field, value);
}

test.each([
  [undefined, ''],
  [{ FLNAVMODE: 'Submit' }, ''],
  [{ FLNAVIGATOR_MODE: '0', STATUS: 'NF' }, 'submit comment reject'],
  [{ FLNAVIGATOR_MODE: '1', PLUSAPPROVE: '1' }, 'approve return plus notify comment'],
])('a page that was opened with %j has the buttons "%s"', async (parameters, expected) => {
  await open(parameters);
  expect(shown()).toBe(expected);
});

test('a new request is saved, kept as a draft and goes on to its submission by itself; that draft is the item of the page from then on', async () => {
  await open(start, ',autoPause:true,autoSubmit:true,autoPageClose:true');
  await enterLeave();
  // This is the workflow button, while press('leave', 'submit') below is the form's own saving.
  // Before saving, the first only brings a message and no dialog.
  act('submit');
  await told('Please save data first');
  expect(titles()).toBe('');

  press('leave', 'submit');
  await told('Pause Successfully');
  await until(() => titles() === 'Submit');
  // The number is given out on saving, so the test reads the highest one from the table to know
  // its record.
  const [{ LEAVE_NO: no }] = await query('SELECT MAX(LEAVE_NO) AS LEAVE_NO FROM LEAVES');
  expect(await actions()).toEqual([
    {
      ...start,
      Operation: 'Pause',
      FORM_KEYS: 'LEAVE_NO', // no field shows it
      FORM_PRESENTATION: `LEAVE_NO='${no}'`,
      PROVIDER_NAME: 'sStaff.LEAVES',
    },
  ]);
  expect(page.getEncryptParameters()).toMatchObject({ STATUS: 'NP', FORM_PRESENTATION: `LEAVE_NO='${no}'` });
  expect([shown(), reloaded.mock.calls, hasUnsaved()]).toEqual(['submit', [['#gridTodo']], false]); // it waits in the list of things to do

  $('dialog[open] .button-main').get(0)?.click();
  await until(() => $('.flow-message').text().includes('Sent to Daniel Mok'));
  // Submitting goes to the server as Operation 'Approve'; the earlier call was the 'Pause' that
  // made the draft.
  expect((await actions()).pop()?.Operation).toBe('Approve');
  expect(closedTab).not.toHaveBeenCalled();
  $('dialog[open] .dialog-close').get(0)?.click();
  // autoPageClose takes effect when the dialog with the answer is closed, not when the answer
  // comes: no call before this click, one after it.
  expect([closedTab.mock.calls.length, shown()]).toEqual([1, '']);
});

test('who gives up a new request, or a change to it, never has another one before him', async () => {
  await open(start);
  await enterLeave();
  press('leave', 'close');
  await until(() => status('leave') === 'view');
  await idle();
  // Once idle, an empty KIND and no visible pager show that no other record was loaded in place of
  // the abandoned one.
  expect([textOf('leave', 'KIND'), $('.form-pager:visible').length]).toEqual(['', 0]);
  act('submit');
  await told('Please save data first');

  press('leave', 'insert_row');
  await enterLeave();
  press('leave', 'submit');
  await until(() => status('leave') === 'view');
  press('leave', 'edit_row');
  type('leave', 'KIND', 'Training');
  press('leave', 'close');
  await idle();
  await until(() => status('leave') === 'view');
  expect([textOf('leave', 'KIND'), textOf('leave', 'FROM_DATE')]).toEqual(['Other', expect.stringContaining('2027-02-01')]);
});

test('a new request that was saved counts as unfinished until it has gone on its way', async () => {
  await open(start, ',autoSubmit:true');
  await enterLeave();
  expect(leavingQuestion()).toBe('leaveUnsaved');
  press('leave', 'submit');
  await until(() => titles() === 'Submit');
  $('dialog[open] .dialog-close').get(0)?.click();
  // Saving alone does not settle it: the question changes from 'leaveUnsaved' to 'leaveUnsent' and
  // stays until the submission is answered.
  expect([status('leave'), hasUnsaved(), leavingQuestion()]).toEqual(['view', true, 'leaveUnsent']);
  act('submit');
  await until(() => titles() === 'Submit');
  $('dialog[open] .button-main').get(0)?.click();
  await until(() => $('.flow-message').text().includes('Sent to Daniel Mok'));
  expect(hasUnsaved()).toBe(false);
});

test('after a refused or a lost pause the button stays, and nothing is submitted', async () => {
  await open({ ...start, NAVIGATOR_MODE: '0', FORM_PRESENTATION: "LEAVE_NO='1'" }, ',autoSubmit:true');
  act('pause');
  await told('This record is on its way already.');
  // Set before the press, as it has to be in place when the matching request goes out.
  await next({ match: 'mode=callMethod', lose: true });
  act('pause');
  await told('No answer came from the server, but your changes may have been saved.');
  expect([titles(), shown(), reloaded.mock.calls[0]]).toEqual(['', 'pause submit', ['#gridTodo']]);
});

test('an untouched edit keeps nobody from deciding; a changed one does', async () => {
  await open(await stored(), ',autoPageClose:true');
  await until(() => status('leave') === 'updated');
  type('leave', 'REASON', 'Changed');
  act('approve');
  await told('Please save data first');
  press('leave', 'close');
  await idle();
  // The same button that was refused after typing now opens its dialog, because this edit has
  // changed nothing.
  press('leave', 'edit_row');
  act('approve');
  await until(() => titles() === 'Approve');
  $('dialog[open] .dialog-close').get(0)?.click();
  // Closing the dialog without approving leaves the edit open and the tab in place, even with
  // autoPageClose.
  expect([status('leave'), closedTab.mock.calls.length]).toEqual(['updated', 0]);
});

test('whoever has asked others as well leaves the record to them', async () => {
  await open(await stored(), ',recordLock:true');
  await until(() => status('leave') === 'updated');
  act('plus');
  await until(() => $('dialog[open] tr:contains(Emi) input').length);
  $('dialog[open] tr:contains(Emi) input').trigger('click');
  // The answer is lost but the request arrives: the dialog keeps its tick, the second press sends
  // it again, and the server replies that Emi was asked already. Only then does the form leave its
  // edit.
  await next({ match: 'mode=callMethod', lose: true });
  $('dialog[open] .button-main').get(0)?.click();
  await told('No answer came from the server');
  $('dialog[open] .button-main').get(0)?.click();
  await until(() => $('.flow-message').text().includes('Asked already: Emi Sato.'));
  expect(status('leave')).toBe('view');
});

test('a request is given up after a question', async () => {
  // Puts the item into a state in which the reject button is offered.
  await query("UPDATE WORK_ITEMS SET STATUS = 'NR', FLNAVIGATOR_MODE = '0' WHERE LISTID = 'L1'");
  await open(await stored());
  act('reject');
  await told('Confirm to Reject');
  await told('Reject Successfully');
  expect([shown(), reloaded.mock.calls, status('leave')]).toEqual(['comment', [['#gridTodo']], 'view']);
  expect(await query("SELECT STATE FROM FLOWS WHERE LISTID = 'L1'")).toEqual([{ STATE: 'X' }]);
});

test('a batch goes on after a request that failed, and stops where it is told to', async () => {
  const notices: FlowItem[] = ['a', 'b', 'c', 'd'].map((SENDTO_ID) => ({ LISTID: 'L1', SENDTO_ID }));
  await next({ match: '"SENDTO_ID":"b"', status: 500, title: 'Out of order' });
  const results: FlowCallResult[] = [];
  const ended = (index: number, result: FlowCallResult): boolean => {
    results.push(result);
    // True means go on. Indexes 0 and 1 continue, the failure of 'b' included, and index 2 stops
    // the batch, so 'd' is never sent.
    return index < 2;
  };
  flow.batFlow(flow.deleteFlow, notices, 0, undefined, ended);
  await until(() => results.length === 3);
  expect(results[1]).toEqual({ Status: 'Exception', Message: 'Out of order' });
  expect((await actions()).map(({ SendToIDs }) => SendToIDs)).toEqual(['a', 'b', 'c']);
  // The receiver is set on a copy; the caller's notice has gained no SendToIDs.
  expect(notices[0]).toEqual({ LISTID: 'L1', SENDTO_ID: 'a' });
});

// Delays are milliseconds, as number or string: 90061000 is 86400000 + 3600000 + 60000 + 1000, and
// the last second is dropped. Parts that are zero are left out, so 86520000 shows no hours. Sizes
// round down, which makes 1023 bytes 0 KB. 'constructor' guards against finding a property that
// every object inherits when a status is looked up.
test.each([
  ['formatDelay', 90061000, '1Day 1 Hour 1 Minute '],
  ['formatDelay', '86520000', '1Day 2 Minute '],
  ['formatDelay', 59999, ''],
  ['formatDelay', null, ''],
  ['formatSize', 1023, '0 KB'],
  ['formatSize', 2048, '2 KB'],
  ['formatStatus', 'AA', 'Plus '],
  ['formatStatus', 'P', ''],
  ['formatStatus', 'constructor', ''],
  ['formatUrgent', '0', ''],
] as const)('%s shows %j as "%s"', (name, value, expected) => expect(flow[name](value)).toBe(expected));

test('names and remarks in cells are text, and files have addresses of their own', () => {
  // Semicolons end the names. The first looks like markup and must survive as text, the second
  // needs its space and ampersand encoded in the address.
  const links = $(`<p>${flow.formatAttachment('<b>.pdf;two words&.png;')}</p>`);
  expect(links.text()).toBe('<b>.pdf,two words&.png');
  expect(
    links
      .find('a')
      .get()
      .map((link) => link.getAttribute('href')?.split('/').pop()),
  ).toEqual(['file?q=%3Cb%3E.pdf', 'file?q=two%20words%26.png']);
  // With an empty value the cell is put together from the row's UPDATE_DATE and UPDATE_TIME.
  expect($(`<p>${flow.formatDatetime('', { UPDATE_DATE: '2027/01/02', UPDATE_TIME: '<i>' })}</p>`).text()).toBe('2027/01/02 <i>');
  expect($(flow.formatImportant('1')).is('.icon-flow-important')).toBe(true);
});

test('while an action has no answer, its page is not closed unasked', async () => {
  const done = vi.fn();
  flow.notifyFlow({ ...(await stored()), SendToIDs: 'OFFICE' }, done);
  // Checked without a wait in between: the page must count as unfinished from the call itself, not
  // from some later moment.
  expect(hasUnsaved()).toBe(true);
  await until(() => done.mock.calls.length);
  expect([done.mock.calls[0][0].Status, hasUnsaved()]).toEqual(['Normal', false]);
});
