// The fields of the kit: what a typed text becomes, and what their lists do under the hands of somebody who types.
import $ from 'jquery';
import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { withKeys } from '../../../../test/support/keys';
import '../../../../app/styles/desktop.css';
import { call, start } from '../control';
import '../dialog';
import { parse } from '../parser';
import './combobox';
import './datebox';
import './filebox';
import './form';
import './slider';
import './textbox';

/**
 * Two entries share the text Georgia, so that text alone cannot tell GE from GS. The quotes inside
 * are single because show() puts this string into a double-quoted attribute.
 */
const COUNTRIES = "data:[{value:'DE',text:'Germany'},{value:'SE',text:'Sweden'},{value:'GE',text:'Georgia'},{value:'GS',text:'Georgia'}]";

const run = (type: string, operation: string, given?: unknown): unknown =>
  ($('#field') as unknown as Record<string, (operation: string, given?: unknown) => unknown>)[type](operation, given);

/**
 * Looked up anew at each call: the input that the user sees stands in the element right after
 * #field, which itself only carries name and options.
 */
const shown = (): JQuery<HTMLInputElement> => $('#field').next().children('.field-text') as JQuery<HTMLInputElement>;
const entries = (): string[] =>
  $('.popup [role=option]')
    .get()
    .map((entry) => `${entry.textContent}`);

/**
 * The options go into the attribute unescaped, so a double quote in them would cut it short. The
 * button gives the focus somewhere to go when a field is left.
 */
function show(type: string, options = '', around = 'div'): void {
  $(
    `<${around} id="page"><input id="field" name="F" class="desktop-${type}" data-options="${options}"><button>Next</button></${around}>`,
  ).appendTo(document.body);
  parse($('#page'));
}

/** Enters a text and leaves the field. */
function enter(text: string): void {
  // Setting a value from a script fires no events, so input and change are sent by hand. Both
  // bubble, as those of a real user do.
  shown().trigger('focus').val(text);
  for (const name of ['input', 'change']) shown()[0].dispatchEvent(new Event(name, { bubbles: true }));
  $('#page button').trigger('focus');
}

/** Real keys are there in one engine alone. */
beforeEach(() => {
  $('dialog, .popup, #page').remove();
});

// Columns are type, options, former value, typed text, stored value and shown text. A comma groups
// thousands in -12,345 but marks decimals in 12,5 and in 0,125, where a leading zero rules out a
// group. A text that cannot be read, such as 1.250,5, leaves the former 5. The seventeen-digit
// number would lose digits if it passed through a JavaScript number.
it.each([
  ['numberbox', 'precision:2', 5, '1,250.5', '1250.50', '1250.50'],
  ['numberbox', '', 5, '-12,345', '-12345', '-12345'],
  ['numberbox', '', 5, '12,5', '12.5', '12.5'],
  ['numberbox', '', 5, '0,125', '0.125', '0.125'],
  ['numberbox', '', 5, '1.250,5', '5', '5'],
  ['numberbox', '', 5, '12 or so', '5', '5'],
  ['numberbox', '', 5, 'Infinity', '5', '5'],
  ['numberbox', 'min:0,max:10', 5, '11', '10', '10'],
  ['numberbox', '', '', '12345678901234567.89', '12345678901234567.89', '12345678901234567.89'],
  ['datebox', '', '2026-05-07', '2026/5/8', '2026-05-08', '2026-05-08'],
  ['datebox', '', '2026-05-07', 'soon', '2026-05-07', '2026-05-07'],
  ['datebox', '', 'in spring', 'soon', 'in spring', 'in spring'],
  ['combobox', COUNTRIES, 'SE', 'GERMANY', 'DE', 'Germany'],
  ['combobox', COUNTRIES, 'SE', 'Atlantis', 'SE', 'Sweden'],
  ['combobox', `${COUNTRIES},freeText:true`, 'SE', 'Atlantis', 'Atlantis', 'Atlantis'],
  ['combobox', COUNTRIES, 'SE', '', '', ''],
  ['combobox', `${COUNTRIES},multiple:true`, 'GS', 'georgia, se', 'GS,SE', 'Georgia,Sweden'],
  ['combobox', `${COUNTRIES},multiple:true`, 'GS', 'SE,Atlantis', 'GS', 'Georgia'],
  ['combobox', `${COUNTRIES},multiple:true,freeText:true`, 'GS', 'Atlantis,sE', 'Atlantis,SE', 'Atlantis,Sweden'],
])('%s {%s} with %j: typing %j stores %j', async (type, options, former, typed, value, text) => {
  show(type, options);
  const onChange = vi.fn();
  start(type as 'textbox', $('#field'), { onChange });
  // Set after onChange is in place: the last check expects no call for this step, so a value set
  // by the page must not be reported as a change.
  run(type, 'setValue', former);
  enter(typed);
  // A combobox may still be settling the typed text after the focus has left, and reading earlier
  // could give the former value.
  if (type === 'combobox') await run(type, 'pending');
  expect([run(type, 'getValue'), shown().val()]).toEqual([value, text]);
  // Values are reported as strings, new one first: the former 5 comes back as '5'. An entry that
  // ends at the former value reports nothing.
  expect(onChange.mock.calls).toEqual(value === `${former}` ? [] : [[value, `${former}`]]);
});

// Reading the shown text afresh could lose something here: the time of day behind a date, GS
// behind a Georgia that GE also bears, or a value that is in no list.
it.each([
  ['textbox', '', 'two\nlines, "quotes" & <b>'],
  ['numberbox', 'precision:2', '5'],
  ['numberbox', '', '0'],
  ['datebox', '', '2026-05-07T10:30:00'],
  ['combobox', COUNTRIES, 'GS'],
  ['combobox', `${COUNTRIES},multiple:true`, 'SE,nowhere,DE'],
  ['combogrid', `${COUNTRIES},idField:'value',columns:[{field:'text'}]`, 'GS'],
])('%s {%s}: %j stays as it is when somebody types and takes it back', (type, options, value) => {
  show(type, options);
  run(type, 'setValue', value);
  // A single-line input strips line breaks, so the textbox row could not survive retyping and
  // checks only that the stored value comes back whole.
  if (type !== 'textbox') enter(`${shown().val()}`);
  expect(run(type, 'getValue')).toBe(value);
});

withKeys('a list is found by letters and taken by Tab; Escape closes it alone, and the text is again that of the value', async () => {
  $('<div id="dialog"></div>').appendTo(document.body);
  start('dialog', $('#dialog'), { modal: true, title: 'Customer' });
  show('combobox', COUNTRIES);
  // The field is made first and moved into the dialog afterwards, so its list has to suit the
  // place where the field stands on opening.
  $('#page').appendTo('#dialog');
  shown().trigger('focus');
  await userEvent.keyboard('ge');
  expect(entries()).toEqual(['Germany', 'Georgia', 'Georgia']);
  // Typing has already led to Germany, so two steps down pass GE and reach GS. Storing GS shows
  // that the entry itself is taken, not the first one with the same text.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Tab}');
  expect([run('combobox', 'getValue'), shown().val(), entries(), document.activeElement?.textContent]).toEqual([
    'GS',
    'Georgia',
    [],
    'Next',
  ]);
  // Selecting the text makes the next letters replace Georgia instead of adding to it.
  shown().trigger('focus').trigger('select');
  await userEvent.keyboard('sw{Escape}');
  expect([shown().val(), entries(), $('dialog').prop('open')]).toEqual(['Georgia', [], true]);
  // What opens inside a modal dialog can be pressed.
  await userEvent.click(shown()[0]);
  // Index 1 is Sweden only if the list opens with all four entries, not narrowed to the Georgia in
  // the field.
  await userEvent.click($('.popup [role=option]')[1]);
  expect([run('combobox', 'getValue'), document.activeElement]).toEqual(['SE', shown()[0]]);
});

withKeys('an emptied field stays empty when Enter is pressed over the open list', async () => {
  show('combobox', COUNTRIES);
  run('combobox', 'setValue', 'SE');
  shown().trigger('focus').trigger('select');
  await userEvent.keyboard('{Delete}{Enter}');
  expect([run('combobox', 'getValue'), entries()]).toEqual(['', []]);
});

withKeys('of several values Enter takes or drops the one that the keys have led to, and else none', async () => {
  show('combobox', `${COUNTRIES},multiple:true,freeText:true`);
  run('combobox', 'setValue', 'DE');
  const value = async (keys: string): Promise<unknown> => {
    await userEvent.keyboard(keys);
    return run('combobox', 'getValue');
  };
  await userEvent.click(shown()[0]);
  await vi.waitFor(() => expect(entries()).toHaveLength(4));
  // Opening by a click leads to no entry, so Enter closes the list and leaves DE chosen.
  expect(await value('{Enter}')).toBe('DE');
  expect(entries()).toEqual([]);
  await value('{ArrowDown}');
  await vi.waitFor(() => expect(entries()).toHaveLength(4));
  // From DE the first step leads to SE and the second to GE, each added by its Enter. The third
  // Enter follows no step and must not drop GE again.
  expect(await value('{ArrowDown}{Enter}{ArrowDown}{Enter}{Enter}')).toBe('DE,SE,GE');
  await value('{ArrowDown}');
  await vi.waitFor(() => expect(entries()).toHaveLength(4));
  // Down to SE and up again to DE, where Enter drops DE because it was already chosen. The list
  // stays open, so its two selected entries can be counted below.
  expect(await value('{ArrowDown}{ArrowUp}{Enter}')).toBe('SE,GE');
  expect($('.popup [aria-selected=true]').length).toBe(2);
});

it('a long list comes in parts, leads to its value, and stays where it is when one more is chosen', async () => {
  show('combobox', 'multiple:true');
  run(
    'combobox',
    'loadData',
    Array.from({ length: 900 }, (_, i) => ({ value: `${i}`, text: `Entry ${i}` })),
  );
  run('combobox', 'setValue', '700');
  shown()[0].click();
  // Entry 700 must be present and active soon after opening, although the list is filled in parts.
  await vi.waitFor(() => expect(shown().attr('aria-activedescendant')).toMatch(/-700$/));
  const list = $('.combo-list');
  await vi.waitFor(() => expect(entries()).toHaveLength(900));
  list.scrollTop(6000);
  // Read back rather than assumed, since the browser may round or limit the position.
  const scrolled = list.scrollTop();
  // Picks an entry just below the upper edge of the scrolled view. With entries 24 pixels high
  // that is 250 + 2 = 252, which gives the value 700,252.
  list.children()[Math.ceil(6000 / (list.children()[0].offsetHeight || 1)) + 2].click();
  const [former, added] = `${run('combobox', 'getValue')}`.split(',').map(Number);
  expect([former, added > 100 && added < 700, list.scrollTop(), list.find('.is-active').text()]).toEqual([
    700,
    true,
    scrolled,
    `Entry ${added}`,
  ]);
});

it('a wrong entry is told at the field, read out with it, and right again as soon as it is mended', () => {
  show('textbox', "required:true,validType:'length[2,5]'");
  expect(call('form', $('#page'), 'validate')).toBe(false);
  const message = (): string => $(`#${shown().attr('aria-describedby')}`).text();
  // The failed check has also moved the focus into the wrong field.
  expect([message(), shown().attr('aria-invalid'), document.activeElement]).toEqual(['This field is required.', 'true', shown()[0]]);
  enter('a');
  expect(message()).toContain('2');
  enter('abc');
  // An absent attribute reads as undefined, so aria-invalid has to be removed, not set to false.
  expect([$('.field-message').length, shown().attr('aria-invalid'), call('form', $('#page'), 'validate')]).toEqual([0, undefined, true]);
});

it('an entry that stands for no value is told by each check of a press, or its loss would pass for a save', () => {
  show('datebox');
  run('datebox', 'setValue', '2026-05-07');
  enter('31.12.2026');
  const check = (): unknown[] => [call('form', $('#page'), 'validate'), $('.field-message').text()];
  const refused = [false, 'This cannot be entered here: 31.12.2026'];
  // The refused text leaves 2026-05-07 stored, which would pass by itself. Asking twice shows that
  // the first check does not use up the refusal.
  expect([check(), check()]).toEqual([refused, refused]);
  // A new key press ends the refusal, and the next check judges the stored date alone.
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 's' }));
  expect(check()).toEqual([true, '']);
  enter('soon');
  enter('2026-12-31');
  expect(check()).toEqual([true, '']);
});

withKeys('a press reaches what the message of the field before it has moved', async () => {
  show('textbox', 'required:true');
  const pressed = vi.fn();
  // With so low a button, a small shift of the page is enough to move it from under the pointer
  // between press and release.
  const button = $('#page > button').css('height', 12).on('click', pressed);
  call('form', $('#page'), 'validate');
  await userEvent.type(shown()[0], 'abc');
  await userEvent.click(button[0]);
  expect(pressed).toHaveBeenCalled();
  await vi.waitFor(() => expect($('.field-message').length).toBe(0));
});

withKeys('a locked field opens nothing, by key or by press', async () => {
  show('combobox', COUNTRIES);
  run('combobox', 'readonly', true);
  shown().trigger('focus');
  await userEvent.keyboard('{F4}{ArrowDown}');
  shown()[0].click();
  expect(entries()).toEqual([]);
});

it('a text of several lines is empty after a reset of its form', () => {
  show('textbox', 'multiline:true', 'form');
  enter('two\nlines');
  // The browser's own reset runs here, without any call to the field's methods.
  $<HTMLFormElement>('#page' as never)[0].reset();
  expect(shown().val()).toBe('');
});

it('a chosen file goes with its form, until another value takes its place', () => {
  show('filebox');
  // A script cannot construct a file list directly, so a DataTransfer supplies one. Assigning it
  // fires no event, hence the change sent by hand.
  const files = new DataTransfer();
  files.items.add(new File(['x'], 'plan & "more".pdf'));
  const [chooser] = $<HTMLInputElement>('#page input[type=file]' as never).get() as HTMLInputElement[];
  chooser.files = files.files;
  chooser.dispatchEvent(new Event('change'));
  // The file input bears the field's name F, under which the form sends the file.
  expect([run('filebox', 'getValue'), shown().val(), chooser.name]).toEqual(['plan & "more".pdf', 'plan & "more".pdf', 'F']);
  run('filebox', 'setValue', '');
  expect(call('filebox', $('#field'), 'files')).toEqual([]);
});
