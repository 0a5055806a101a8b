// The fields of desktop data pages, in forms and in cells: what is stored whatever comes late, fails or is unknown.
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type Case, CUSTOMERS, ITEMS, runFields } from '../../../test/families/fields';
import {
  told as answer,
  formMarkup,
  gridMarkup,
  holdUnsaved,
  idle,
  messages,
  reset,
  show,
  textOf,
  type,
  until,
} from '../../../test/support/desk';
import { withKeys } from '../../../test/support/keys';
import { answered, arrived, hold, release, tell } from '../../../test/support/tell';
import type { Row } from '../../data/records';
import { call } from '../../kit/desktop/control';
import { parse } from '../../kit/desktop/parser';
import { startPage } from '../startup';

/**
 * A code that is found brings its row's City into the field CITY and calls `chosen` once, so these
 * options show both effects of a lookup at the same time.
 */
const MATCHED = `${CUSTOMERS},editable:true,columnMatchs:[{sourceField:'City',targetField:'CITY'}],onSelect:chosen`;
/**
 * The second text holds markup on purpose: it has to be shown as the characters `<b>`, not turned
 * into an element.
 */
const THREE = "items:[{value:'1',text:'One'},{value:'2',text:'Two <b>'},{value:'3',text:'Three'}]";

const chosen = vi.fn();
/**
 * F is the field under test; CITY is a plain one beside it, the target of a matched column.
 */
const form = (control: string, options: string): Promise<void> => show(formMarkup('df', 'panel', '', [['F', control, options], ['CITY']]));
const field = (): JQuery => $('#df [textboxname=F]');
/**
 * Calls the control by its name on the jQuery set, as a script of a page does.
 */
const run = (control: string, operation: string, given?: unknown): unknown =>
  (field() as unknown as Record<string, (operation: string, given?: unknown) => unknown>)[control](operation, given);
const load = (row: Row): void => void call('form', $('#df'), 'load', row);
const row = (): Row => call('form', $('#df'), 'getRow');
/**
 * Wrapped in a promise so that it can be awaited even when the control has nothing under way and
 * answers undefined.
 */
const told = (control: string): Promise<void> => Promise.resolve(run(control, 'pending') as Promise<void> | undefined);
const dialog = (): JQuery => $('dialog[open]');
const ok = (): void => dialog().find('.panel-buttons .button-main').get(0)?.click();

/** Real keys are there in one engine alone. */
beforeEach(async () => {
  await reset();
  chosen.mockClear();
  // The options are text in the markup and name the spy, so it must be on the window before a form
  // is shown. It is shared by the tests, hence the clearing.
  Object.assign(window, { chosen });
});

/**
 * Values that are easily damaged: a 0 that must not count as empty, '1.50' with its last zero,
 * codes that no list knows, 'soon' as a date, and 'x' for a box that knows Y and N. The box stores
 * such an 'x' as it stands and stays without a tick.
 */
const SHARED: Case[] = [
  { type: 'textbox', options: '', values: [['a "b" <c>'], [0, '0']], empty: '' },
  { type: 'numberbox', options: '', values: [[0, '0'], ['1.50']], empty: '' },
  { type: 'combobox', options: ITEMS, values: [['2'], [1, '1'], ['9']], empty: '' },
  { type: 'datepicker', options: "format:'yyyy/MM/dd'", values: [['2024-05-03'], ['2024-05-03T00:00:00'], ['soon']], empty: '' },
  { type: 'refval', options: CUSTOMERS, values: [['OAKHI'], ['nobody']], empty: '' },
  { type: 'selectoptions', options: `multiple:true,separator:';',${ITEMS}`, values: [['1;2'], ['9;1']], empty: '' },
  { type: 'checkbox', options: "on:'Y',off:'N'", values: [['Y'], ['x']], empty: '' },
  { type: 'fileupload', options: "folder:'orders'", values: [['a b & c.png']], empty: '' },
];

runFields(SHARED, [], ({ type, options }) => {
  // The options stand within a double-quoted attribute, which is why the cases above use single
  // quotes.
  const markup = `<div id="df" class="desktop-form"><div class="form-editor"><input class="desktop-${type}" name="F" data-options="${options}"></div></div>`;
  const form = $(markup).appendTo(document.body);
  parse(form);
  startPage();
  const field = form.find('[textboxname=F]');
  return {
    form,
    field,
    run: (operation, given) => (field as never as Record<string, (...all: unknown[]) => unknown>)[type](operation, given),
  };
});

// The last member is the text shown for the first value, where there is one to check. Several
// options keep their stored order: '3,1' reads 'Three,One'. Under `rocYear` 2024 is shown as 113,
// which is 2024 less 1911.
it.each([
  ['refval', CUSTOMERS, ['ALDER', 'nobody', '', 'a "b" & c'], 'Alder & Sons Joinery'],
  ['selectoptions', THREE, ['2', '9', ''], 'Two <b>'],
  ['selectoptions', `${THREE},multiple:true`, ['3,1', '9,1', '1,,2'], 'Three,One'],
  ['selectoptions', `${THREE},multiple:true,separator:';'`, ['2;1'], 'Two <b>;One'],
  ['selectoptions', `multiple:true,${CUSTOMERS}`, ['ANKER,ALDER', 'ALDER,nobody'], undefined],
  ['datepicker', "format:'yyyy.MM.dd'", ['2026-05-07', '2026-05-07T10:30:00', 'in spring', ''], '2026.05.07'],
  ['datepicker', 'rocYear:true', ['2024-05-07', ''], '113-05-07'],
  ['datepicker', '', ['2024-05-07'], '2024-05-07'],
  ['checkbox', "on:'Y',off:'N'", ['Y', 'x', ''], undefined],
  ['fileupload', '', ['a & "b".png', ''], 'a & "b".png'],
  ['combobox', THREE, ['2', '9', ''], 'Two <b>'],
])('%s {%s}: what a row holds stays as it is', async (control, options, values, text) => {
  await form(control, options);
  for (const [i, value] of values.entries()) {
    load({ F: value });
    // Read at once and again when all is idle, since a lookup that answers late could still
    // rewrite the value.
    expect(row().F).toBe(value);
    // Compares at most 12 characters, so 'Alder & Sons Joinery' is awaited as 'Alder & Sons'.
    if (!i && text) await until(() => textOf('df', 'F').startsWith(text.slice(0, 12)));
    await idle();
    expect(row().F).toBe(value);
  }
});

// Just the known code changes CITY and calls back. One that is unknown or couldn't be looked up
// stays as it was typed, and CITY keeps 'Paris'.
it.each([
  ['known', {}, 'ALDER', ['ALDER', 'Bristol'], 1],
  ['unknown', {}, 'nobody', ['nobody', 'Paris'], 0],
  ['not looked up', { status: 500 }, 'ALDER', ['ALDER', 'Paris'], 0],
])('a typed code that is %s', async (_, answer, code, stored, calls) => {
  await form('refval', MATCHED);
  load({ F: 'ANKER', CITY: 'Paris' });
  // The lookup of the loaded code is over before anything is typed, so it can't be mistaken for
  // that of the typed one.
  await answered('ANKER');
  await tell('next', { match: code, ...answer });
  type('df', 'F', code);
  await told('refval');
  expect([row().F, row().CITY]).toEqual(stored);
  expect(chosen).toHaveBeenCalledTimes(calls);
});

it('a late answer to a typed code never reaches the next record, even one with the same code', async () => {
  await form('refval', MATCHED);
  load({ F: 'ANKER', CITY: 'Paris' });
  // In the second round the next record holds the very code that was typed. Comparing codes would
  // take the late answer for its own and put 'Bristol' over 'Rome'.
  for (const next of ['BAUER', 'ALDER']) {
    await hold('ALDER');
    type('df', 'F', 'ALDER');
    const answer = told('refval');
    await arrived();
    // The record changes while the answer to the typed code is still held back.
    load({ F: next, CITY: 'Rome' });
    await release();
    await answer;
    // Both the late answer and the new record's own lookup have to be over; an earlier look would
    // prove nothing.
    await answered(next);
    expect([row().F, row().CITY, chosen.mock.calls]).toEqual([next, 'Rome', []]);
    load({ F: 'ANKER', CITY: 'Paris' });
  }
});

// 'Paris' typed over 'Paris' counts as the user's entry too, so comparing the old text with the
// new one isn't enough. Where nothing is typed, the row's 'Bristol' comes in.
it.each([
  ['something else', 'Rome', 'Rome'],
  ['what stood there', 'Paris', 'Paris'],
  ['nothing', undefined, 'Bristol'],
])('what a late row brings leaves a field alone in which the user has typed meanwhile: %s', async (_, typed, stored) => {
  const options = `{${MATCHED}}`;
  const cells = [`'F',editor:{type:'refval',options:${options}}`, "'CITY',editor:'textbox'"];
  Object.assign(window, { rows: [{ F: 'ANKER', CITY: 'Paris' }] });
  for (const place of ['form', 'grid']) {
    if (place === 'form') {
      await form('refval', MATCHED);
      load({ F: 'ANKER', CITY: 'Paris' });
    } else {
      await show(gridMarkup('dg', 'data:rows', cells));
      call('datagrid', $('#dg'), 'beginEdit', 0);
    }
    await answered('ANKER');
    await tell('next', { match: 'ALDER', hold: true });
    const [code, city] = $('.field-text').get() as HTMLInputElement[];
    // Tells of typing by `input` alone. Without a `change` the field is one that the user hasn't
    // finished yet.
    const enter = (field: HTMLInputElement, text: string): void => {
      field.focus();
      field.value = text;
      field.dispatchEvent(new Event('input', { bubbles: true }));
    };
    enter(code, 'ALDER');
    // The code is finished here, which starts its lookup; CITY gets no `change`, so its text is
    // still being typed when the row arrives.
    code.dispatchEvent(new Event('change', { bubbles: true }));
    if (typed) enter(city, typed);
    await tell('release');
    await until(() => chosen.mock.calls.length);
    // The place stands on both sides so that a failure names the form or the grid.
    expect([place, city.value]).toEqual([place, stored]);
    chosen.mockClear();
  }
});

it('a chosen row counts as an entry of a required field, and the same code can be typed again for the next record', async () => {
  await form('refval', `${MATCHED},required:true`);
  expect(call('form', $('#df'), 'validate')).toBe(false);
  load({ F: 'ALDER' });
  expect(call('form', $('#df'), 'validate')).toBe(true);
  // 'CASAL' is typed in both rounds. A control that remembered its last typed code across records
  // would take the second for no change and leave 'BAUER'.
  for (const before of ['ANKER', 'BAUER']) {
    load({ F: before });
    type('df', 'F', 'CASAL');
    await told('refval');
    expect(row().F).toBe('CASAL');
  }
});

withKeys('a row is taken from the dialog by keyboard, and the keyboard is back in the field', async () => {
  await form('refval', MATCHED);
  const [input] = field().next().find('.field-text').get();
  input.focus();
  await userEvent.keyboard('{F4}');
  await until(() => dialog().find('td:focus').length);
  ok();
  // The dialog stays open when its button is pressed without a selected row.
  expect(dialog().length).toBe(1); // nothing is selected
  dialog().find('td[tabindex="0"]').trigger('focus');
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await until(() => !dialog().length);
  expect([row().F, chosen.mock.calls[0][0].CustomerID, document.activeElement]).toEqual(['ANKER', 'ANKER', input]);
});

// Unless a tick changes, the stored order '3,9,1' stays and nobody is called. After a change the
// list's order counts, with the unknown 9 at the end: '1,2,3,9'. The ticks are positions among the
// labels, so 0, 2 and 3 take away 1, 3 and 9.
it.each([
  ['nothing is ticked otherwise', '3,9,1', [], '3,9,1', 0],
  ['one more is ticked', '3,9,1', [1], '1,2,3,9', 1],
  ['all are taken away', '3,9,1', [0, 2, 3], '', 1],
])('options: when %s', async (_, value, ticks, stored, calls) => {
  await form('selectoptions', `${THREE},multiple:true,columnsCount:2,onSelect:chosen`);
  load({ F: value });
  field().next().find('.field-button').get(0)?.click();
  // Four boxes in two columns: the stored 9 gets one of its own, though the list doesn't have it.
  expect(
    dialog()
      .find('tr')
      .get()
      .map((line) => line.textContent),
  ).toEqual(['OneTwo <b>', 'Three9']);
  for (const at of ticks) dialog().find('label').get(at)?.click();
  ok();
  expect([row().F, chosen.mock.calls.length]).toEqual([stored, calls]);
  // An empty text splits into one empty part, so the length for it is given as 0.
  if (calls) expect(chosen.mock.calls[0][0]).toHaveLength(stored ? stored.split(',').length : 0);
});

it('whoever leaves a text is told to the page, in a cell with the editor as the receiver', async () => {
  const heard: unknown[] = [];
  // A `function`, not an arrow, because the receiver is what is tested.
  function left(this: JQuery): void {
    heard.push((this as never as Record<string, (operation: string) => unknown>).textbox('getValue'));
  }
  Object.assign(window, { rows: [{ NAME: 'pine' }], left });
  await show(gridMarkup('dg', 'data:rows', ["'NAME',editor:{type:'textbox',options:{onBlur:left}}"]));
  call('datagrid', $('#dg'), 'beginEdit', 0);
  $('.is-edited .field-text').trigger('focus').trigger('blur');
  expect(heard).toContain('pine');
});

it('options whose list has not come take nothing away', async () => {
  await form('selectoptions', `multiple:true,${CUSTOMERS}`);
  load({ F: 'ALDER' });
  await answered('ALDER');
  await hold('mode=getDataset');
  field().next().find('.field-button').get(0)?.click();
  // Pressed while the list is held back, so there are no boxes yet from which a value could be
  // read. That must not count as taking all away.
  ok();
  expect(row().F).toBe('ALDER');
  await release();
  await answered();
  expect(row().F).toBe('ALDER');
});

// A month 13 and 31 February roll over into another month and are refused. '31.12.26' is read as
// year 31, which is before 1000, and refused as well. '2027-05-08' under `rocYear` has four digits
// and gets nothing added, while 113 becomes 2024.
it.each([
  ["format:'yyyy.MM.dd',editable:true", '2026.05.08', '2026-05-08'],
  ['rocYear:true,editable:true', '113-05-08', '2024-05-08'],
  ['rocYear:true,editable:true', '113-13-01', '2026-05-07'],
  ['rocYear:true,editable:true', '2027-05-08', '2027-05-08'],
  ["format:'yyyy/MM/dd',editable:true", '2026/02/31', '2026-05-07'],
  ["format:'yyyy.MM.dd',editable:true", '31.12.26', '2026-05-07'],
  ['editable:true', 'soon', '2026-05-07'],
  ['editable:true', '', ''],
])('a date typed under {%s}: %j', async (options, typed, stored) => {
  await form('datepicker', `${options},onChange:chosen`);
  load({ F: '2026-05-07' });
  type('df', 'F', typed);
  expect([run('datepicker', 'getValue'), row().F]).toEqual([stored, stored]);
  // A refused text leaves the loaded date stored, so an expected value equal to it marks those
  // cases. The page hears nothing then, yet the form is invalid.
  const isRefused = stored === '2026-05-07';
  expect(chosen.mock.calls).toEqual(isRefused ? [] : [[stored, '2026-05-07']]); // the page hears of what is stored
  expect(call('form', $('#df'), 'validate')).toBe(!isRefused);
});

it('a locked box and a locked file take no press', async () => {
  await form('checkbox', "on:'Y',off:'N'");
  load({ F: 'Y' });
  const box = field().next().children<HTMLInputElement>('[type=checkbox]');
  run('checkbox', 'readonly', true);
  // The browser flips the tick before the handler runs; preventing the default puts it back, so
  // both the value and the tick are checked.
  box.get(0)?.click();
  expect([row().F, box.prop('checked')]).toEqual(['Y', true]);
  run('checkbox', 'readonly', false);
  box.get(0)?.click();
  expect([row().F, box.prop('checked')]).toEqual(['N', false]);
  await form('fileupload', 'showDialog:true,readonly:true');
  field().next().find('.field-button').get(0)?.click();
  expect(dialog().length).toBe(0);
});

withKeys('in a cell a typed name is looked for in a list that comes late, and a matched column follows a code', async () => {
  const list = `editor:{type:'combobox',options:{${CUSTOMERS}}}`;
  const code = `editor:{type:'refval',options:{${CUSTOMERS},editable:true,columnMatchs:[{sourceField:'City',targetField:'CITY'}]}}`;
  // DAY is null and must still be null after the edit, not an empty text.
  Object.assign(window, { rows: [{ NAME: 'BAUER', CODE: 'BAUER', CITY: 'x', DAY: null }] });
  await show(gridMarkup('dg', 'data:rows', [`'NAME',${list}`, `'CODE',${code}`, "'CITY',editor:'textbox'", "'DAY',editor:'datebox'"]));
  const grid = $('#dg');
  await hold('getDataset');
  call('datagrid', grid, 'beginEdit', 0);
  const inputs = (): HTMLInputElement[] => $('.is-edited .field-text').get() as HTMLInputElement[];
  inputs()[0].focus();
  inputs()[0].select();
  // Typed by name and in small letters while the list is held, so the code ANKER can't be found
  // until the list comes.
  await userEvent.keyboard('anker skibsudstyr a/s');
  inputs()[1].focus();
  inputs()[1].select();
  await userEvent.keyboard('ALDER{Enter}');
  await release();
  // The line stays in edit until the late answers have settled what it stores.
  await until(() => !$('.is-edited').length);
  const [stored] = call('datagrid', grid, 'getRows');
  expect(stored).toEqual({ NAME: 'ANKER', CODE: 'ALDER', CITY: 'Bristol', DAY: null });
});

withKeys('a few letters and Tab mean the same entry, whether the list is there by then or comes late', async () => {
  for (const isLate of [false, true]) {
    await form('combobox', `${CUSTOMERS},fresh:true`);
    if (isLate) await hold('getDataset');
    else await run('combobox', 'reload');
    if (!isLate) await until(() => (run('combobox', 'getData') as Row[]).length);
    field().next().find('.field-text').trigger('focus');
    // The letters come from inside the name, not from its beginning.
    await userEvent.keyboard('skibs{Tab}');
    if (isLate) await release();
    await until(() => row().F === 'ANKER');
  }
});

withKeys('what was typed before a list has come takes the place of nothing that is typed after it', async () => {
  await form('combobox', `${CUSTOMERS},fresh:true,freeText:true`);
  await hold('getDataset');
  const input = field().next().find<HTMLInputElement>('.field-text');
  input.trigger('focus');
  await userEvent.keyboard('anker{Tab}');
  input.trigger('focus').trigger('select');
  // By now 'anker' waits for the list and the user is already at the next entry. When the list
  // comes, its match must not replace 'Ba', or the rest of the keys would not make 'Bauer'.
  await userEvent.keyboard('Ba');
  await release();
  await until(() => (run('combobox', 'getData') as Row[]).length);
  await userEvent.keyboard('uer{Tab}');
  expect(row().F).toBe('BAUER');
});

// A message that stands isn't shown again, not even to a second try.
afterEach(() => void $('dialog[open]:has(.message) .button-main').trigger('click'));

/** Chooses a file, as the browser's own dialog would. */
function chooseFile(name: string): void {
  field().next().find('.field-button').get(0)?.click();
  const [chooser] = field().siblings('form.upload').children().get() as HTMLInputElement[];
  // A script can't build a list of files directly; a DataTransfer supplies one.
  const files = new DataTransfer();
  files.items.add(new File(['x'], name));
  chooser.files = files.files;
  // Setting the files from a script raises no event, so the control has to be told.
  chooser.dispatchEvent(new Event('change', { bubbles: true }));
}

// The stored name may differ from the chosen one between 'plan' and '.txt'. Each kind of failure
// keeps the old file and shows one message.
it.each([
  ['a stored file', {}, /^plan.*\.txt$/, 0],
  ['a refusal', { text: '{"error":"Too <b>large"}' }, /^old\.txt$/, 1],
  ['a page in place of an answer', { text: '<html>Gateway</html>' }, /^old\.txt$/, 1],
  ['no answer', { status: 500 }, /^old\.txt$/, 1],
])('an upload ends its waiting and leaves no form behind: %s', async (_, answer, stored, failures) => {
  // Keeps the browser's own file dialog from opening. It silences the click of all inputs, so it
  // is restored at the end.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockReturnValue();
  await form('fileupload', "folder:'orders'");
  load({ F: 'old.txt' });
  await tell('next', { match: '/file', ...answer });
  chooseFile('plan.txt');
  await told('fileupload');
  await until(() => !$('form.upload, dialog.progress').length);
  expect(row().F).toMatch(stored);
  expect(messages().length).toBe(failures);
  vi.restoreAllMocks();
});

it('a file that comes late does not reach the next record', async () => {
  vi.spyOn(HTMLInputElement.prototype, 'click').mockReturnValue();
  await form('fileupload', "folder:'orders'");
  await hold('/file');
  chooseFile('plan.txt');
  const answer = told('fileupload');
  // The next record is loaded while the upload is still held back.
  load({ F: 'next.txt' });
  await release();
  await answer;
  expect(row().F).toBe('next.txt');
  vi.restoreAllMocks();
});

it('whoever dismisses the dialog that a link has opened is asked first while the page there holds unsaved work', async () => {
  const link = "page:'orders.html',targetRemoteName:'sOrders.ORDERS',textField:'CustomerID',mode:'dialog'";
  const grid = gridMarkup('dg', "remoteName:'sBasic.Customers'", ["'CustomerID',format:'drilldown',formatter:'formatValue'"]);
  await show(`${grid}<i class="desktop-drilldown" data-options="${link}"></i>`);
  // Asks for the dialog with the frame, because the question that appears over it is an open
  // dialog as well.
  const dismiss = (): void => void $('dialog[open]:has(iframe) .dialog-close').trigger('click');
  $('.drilldown-link').get(0)?.click();
  const [frame] = $<HTMLIFrameElement>('dialog[open] iframe').get();
  await holdUnsaved(frame);
  dismiss();
  await answer('without your changes', 'last');
  expect(frame.isConnected).toBe(true);
  // With nothing unsaved in the framed page, the second dismissal closes the dialog without a
  // question.
  Object.assign(frame.contentWindow as Window, { hasUnsaved: () => false });
  dismiss();
  expect(frame.isConnected).toBe(false);
});
