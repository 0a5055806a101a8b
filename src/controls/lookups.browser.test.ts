// Lists and lookups whose answers arrive when the test says so, also in another order than they were asked for.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import '../core/model';
import '../core/dialogs';
import '../core/files';
import '../core/rules';
import '../core/formats';
import '../core/form';
import '../core/datagrid';
import '../core/adapter/handlers';
import type { LoadParams, Row } from '../data/records';
import './combobox';
import './refval';
import './selectoptions';

/**
 * Holds back what a control asks of `$.loadData`, so that a test settles each read when it likes.
 * Before each test a spy takes the place of `$.loadData` and adds one entry to `reads` for each
 * call, in the order of asking. The tests create a control, act as the page or the user would, and
 * then call `answer` or `fail` on an entry, often on a newer one first. What the control shows,
 * what it gives as its value and what it asked for are compared afterwards.
 */
interface Read {
  name: string;
  params: LoadParams;
  answer(rows: Row[]): void;
  fail(): void;
}
/**
 * The index is the order of asking. A test that takes an entry out with `pop` moves the places of
 * those that come later.
 */
let reads: Read[];

const NAMES = { A: 'Alder', B: 'Bauer', C: 'Casal' };
/**
 * `rows('A')` gives one row with the code A, the name Alder and the city Aville.
 */
const rows = (...codes: (keyof typeof NAMES)[]): Row[] => codes.map((code) => ({ Code: code, Name: NAMES[code], City: `${code}ville` }));
const SOURCE = { remoteName: 'sBasic.Customers', valueField: 'Code', textField: 'Name' };
const place = (markup: string): JQuery => $(markup).appendTo(document.body);
/**
 * Acts as a user who enters a text and leaves. `val` raises no event, so the change is triggered
 * by hand. Change and blur together must lead to one read only, because the tests count on one
 * entry in `reads` for each text typed.
 */
const type = (field: JQuery, text: string): void => void field.trigger('focus').val(text).trigger('change').trigger('blur');
/**
 * The conditions travel as JSON text; a read without any gives null.
 */
const conditions = ({ params }: Read): unknown => JSON.parse(params.whereItems ?? 'null');

beforeEach(() => {
  place('<style>.hide { display: none !important }</style>');
  reads = [];
  // Has to be in place before a control is made, since a control with a source reads its list at
  // once.
  vi.spyOn($, 'loadData').mockImplementation((name, params, success, failure, end) => {
    const answer = (given: Row[]): void => {
      // A read that wants no total gets the bare rows; any other gets them together with their
      // number.
      success?.((params.total === false ? given : { rows: given, total: given.length }) as never);
      end?.();
    };
    reads.push({ name: `${name}`, params, answer, fail: () => failure?.({ responseText: 'no' } as never) });
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  // Without `fade` a dialog closes at once instead of after its transition, so it is gone before
  // the page is emptied.
  for (const dialog of $('.modal').get()) $(dialog).removeClass('fade').modal('hide');
  document.body.textContent = '';
});

describe('combobox', () => {
  // The entry 'old' is there to show that the control clears what the markup held.
  const start = (options = {}): JQuery<HTMLSelectElement> => {
    const field = place('<select><option value="old">Old</option></select>') as unknown as JQuery<HTMLSelectElement>;
    field.combobox({ ...SOURCE, ...options });
    return field;
  };
  const shown = (field: JQuery): string => field.find('option:selected').text();

  it('chooses a value that was set while its list was on the way', () => {
    const field = start();
    field.combobox('setValue', 'B');
    // No entry can be selected yet, so the value has to come from what was set and not from the
    // element.
    expect([field.find('option').length, field.combobox('getValue')]).toEqual([0, 'B']);
    reads[0].answer(rows('A', 'B'));
    expect([shown(field), field.combobox('getValue')]).toEqual(['Bauer', 'B']);
  });

  it('keeps the newest of what was set and what was picked', () => {
    const field = start();
    reads[0].answer(rows('A', 'B', 'C'));
    expect(field.combobox('getValue')).toBe('');
    field.combobox('setValue', 'A');
    // No event is raised, so the control must notice the pick by looking at the element when it
    // loads again.
    field.val('B'); // picked
    field.combobox('load');
    // B is missing from the new list, yet it stays chosen and keeps the text Bauer that it had.
    reads[1].answer(rows('A', 'C')); // no longer offered
    expect([shown(field), field.combobox('getValue')]).toEqual(['Bauer', 'B']);
    field.combobox('load');
    field.combobox('setValue', 'C');
    // Nothing in the empty list names C, so the value itself serves as the text.
    reads[2].answer([]);
    expect([shown(field), field.combobox('getValue')]).toEqual(['C', 'C']);
    field.combobox('setValue', '');
    expect([field.find('option').length, field.combobox('getValue')]).toEqual([0, '']);
  });

  it('shows the newest list, whatever arrives last', () => {
    const field = start();
    field.combobox('setWhere', "City = 'Ulm'");
    expect(reads[1].params).toMatchObject({ whereStr: "City = 'Ulm'", whereItems: null, total: false });
    field.combobox('setWhere', [{ field: 'City', operator: '=', value: 'Porto' }]);
    // The text condition of the call before must not linger beside the new list of conditions.
    expect(reads[2].params.whereStr).toBeFalsy();
    expect(conditions(reads[2])).toEqual([{ field: 'City', operator: '=', value: 'Porto' }]);
    // The newer read is answered first. The older answer comes after it and must change nothing.
    reads[2].answer(rows('C'));
    reads[1].answer(rows('A'));
    expect(field.text()).toBe('Casal');
  });

  it('lets the user choose the empty value in place of the one that was set', () => {
    const field = start({
      remoteName: undefined,
      items: [
        { value: '', text: 'any' },
        { value: 'A', text: 'Alder' },
      ],
    });
    field.combobox('setValue', 'A');
    // An empty value that the user picks is a choice like any other. It must not be taken for no
    // choice, which would bring back A.
    field.prop('selectedIndex', 0).trigger('change');
    expect(field.combobox('getValue')).toBe('');
  });

  it('shows what is set among entries that a page script has put there', () => {
    const field = start({ remoteName: undefined });
    field.append(new Option('Alder', 'A'), new Option('Bauer', 'B')).combobox('setValue', 'B');
    // Two entries: 'old' is gone, and B was selected where it stood instead of being added once
    // more.
    expect([shown(field), field.find('option').length]).toEqual(['Bauer', 2]);
  });

  it('tells the user that a list cannot be read, and keeps the value and the former entries', () => {
    const showError = vi.spyOn($, 'showError').mockImplementation(() => undefined);
    const field = start();
    reads[0].answer(rows('A', 'B'));
    field.combobox('setValue', 'A');
    // The second load starts while the list is already empty, so the entries to go back to are
    // those from before the first one.
    for (const _ of ['once', 'twice']) field.combobox('load');
    expect(field.find('option').length).toBe(0);
    reads[2].fail();
    expect(showError).toHaveBeenCalledOnce();
    expect([field.find('option').length, shown(field), field.combobox('getValue')]).toEqual([2, 'Alder', 'A']);
  });

  it('lets the page change the read, and reports choices of the user alone', () => {
    const picked: unknown[] = [];
    const field = start({
      // Works because the object handed to the callback is the very one that is sent.
      onBeforeLoad: (params: LoadParams) => void Object.assign(params, { whereStr: 'mine' }),
      onSelect(this: JQuery & HTMLSelectElement, value: string) {
        // `this` is the element and its jQuery set in one: `value` comes from the one, `combobox`
        // from the other. The value must already be the new one when the callback runs.
        picked.push([this.value, this.combobox('getValue'), value]);
        return false; // means nothing here
      },
    });
    const heard = vi.fn();
    field.parent().one('change', heard);
    expect(reads[0].params.whereStr).toBe('mine');
    reads[0].answer(rows('A', 'B'));
    field.combobox('setValue', 'A');
    field.val('B').trigger('change');
    // Setting A is not reported, only the pick of B. The change still reaches the parent, so the
    // `false` returned has not stopped the event.
    expect([picked, heard.mock.calls.length]).toEqual([[['B', 'B', 'B']], 1]);
  });

  // Each case gives the markup and the field name to be found in it: from the cell's `data-field`,
  // from the options of the label beside the editor, or nowhere. Without a name nothing is read.
  it.each([
    ['a cell', '<table><tr><td data-field="PAYMENT"><select></select></td></tr></table>', 'PAYMENT'],
    [
      'a form',
      `<div><div><label class="form-field" data-options="field:'Country'"></label></div><div class="form-editor"><select></select></div></div>`,
      'Country',
    ],
    ['neither', '<p><select></select></p>', undefined],
  ])('takes the system parameters of its field in %s', (_, markup, field) => {
    place(markup).find('select').combobox({ fromSysParameters: true });
    expect(reads.map((read) => [read.name, conditions(read)])).toEqual(
      field ? [['SystemTable.sysParas', [{ field: 'COLUMNNAME', operator: '=', value: field }]]] : [],
    );
  });
});

describe('refval', () => {
  const FORM = `<div id="df" class="bootstrap-form"><input class="form-control" name="Region" value="7"><input class="form-control" name="City">
    <div><label class="form-field" data-options="field:'Code'"></label></div><div class="form-editor"><input class="form-control" name="Code"></div></div>`;
  // The form is set up before the field in it. `city` is a function because the tests read that
  // input at several moments; `columnMatchs` fills it from the row's City.
  const start = (options = {}): { form: JQuery; field: JQuery; city(): unknown } => {
    const form = place(FORM);
    form.form({});
    const field = form.find('[name=Code]');
    field.refval({ ...SOURCE, columnMatchs: [{ sourceField: 'City', targetField: 'City' }], ...options });
    return { form, field, city: () => form.find('[name=City]').val() };
  };

  it('shows the text of the row, and its value to whoever edits', () => {
    const { field, city } = start();
    field.refval('setValue', 'A');
    reads[0].answer(rows('A'));
    // City stays empty: showing a stored value is no new choice, so nothing is copied to other
    // fields.
    expect([field.val(), field.refval('getValue'), city()]).toEqual(['Alder', 'A', '']);
    field.trigger('focus');
    expect(field.val()).toBe('A');
  });

  // Both characters are selected, from 0 to 2, whether or not the row's text has arrived.
  it.each(['there', 'on its way'])('has its value replaced by what is typed next, with the text %s', (text) => {
    const field = start().field as JQuery<HTMLInputElement>;
    field.refval('setValue', 'AB');
    if (text === 'there') reads[0].answer([{ Code: 'AB', Name: 'Alder' }]);
    field[0].focus();
    expect([field.val(), field[0].selectionStart, field[0].selectionEnd]).toEqual(['AB', 0, 2]);
  });

  it('leaves the keyboard to a dialog above', () => {
    const field = start().field as JQuery<HTMLInputElement>;
    field.refval('setValue', 'AB');
    const above = $('<div class="modal" tabindex="-1"></div>').appendTo(document.body).modal('show');
    // An open Bootstrap dialog pulls the focus back to itself. The field must not reach for it
    // again when it selects its value.
    field[0].focus();
    expect(document.activeElement).toBe(above[0]);
    above.modal('hide').remove();
  });

  it('ignores answers for a value that is no longer the kept one', () => {
    const { field, city } = start();
    type(field, 'A');
    type(field, 'B');
    // B is answered before A, so A's answer arrives for a value that the field no longer has.
    reads[1].answer(rows('B'));
    reads[0].answer(rows('A'));
    expect([field.val(), city()]).toEqual(['Bauer', 'Bville']);
    type(field, 'C');
    // The row changes while C is on its way. Its answer may fill neither this field nor City,
    // which keeps Bville from the answer before.
    field.refval('setValue', ''); // another row
    reads[2].answer(rows('C'));
    expect([field.val(), field.refval('getValue'), city()]).toEqual(['', '', 'Bville']);
  });

  it('gives columns to other fields when the value is new, not when the user only passes through', () => {
    const { form, field, city } = start();
    type(field, 'A');
    reads[0].answer(rows('A'));
    expect(city()).toBe('Aville');
    form.find('[name=City]').val('my own');
    // Passing through does start a read, but the value is the same as before, so City keeps what
    // the user wrote.
    field.trigger('focus').trigger('blur');
    reads[1].answer(rows('A'));
    expect([field.val(), city()]).toEqual(['Alder', 'my own']);
  });

  it('leaves alone what was typed beside it while its row was on the way', () => {
    const { form, field, city } = start();
    type(field, 'A');
    form.find('[name=City]').val('Dock 7');
    reads[0].answer(rows('A'));
    expect([field.val(), city()]).toEqual(['Alder', 'Dock 7']);
    type(field, 'C');
    form
      .find('[name=City]')
      .get(0)
      ?.dispatchEvent(new Event('input', { bubbles: true })); // the same once more
    // Takes C's read out of the list, so the read for B becomes `reads[1]`.
    reads.pop()?.answer(rows('C'));
    expect(city()).toBe('Dock 7');
    type(field, 'B');
    const beside = form.find<HTMLInputElement>('[name=City]')[0];
    // Being in the field is not typing: City is still filled, and the 6 characters of Bville are
    // selected.
    beside.focus();
    reads[1].answer(rows('B'));
    expect([city(), beside.selectionStart, beside.selectionEnd]).toEqual(['Bville', 0, 6]); // what is typed next replaces it
  });

  it('takes no text for typed that it shows itself, without its line breaks', () => {
    const { field } = start();
    field.refval('setValue', 'A\nB');
    // A text input drops line breaks, so what the field shows differs from the value kept. Leaving
    // it by either way must not turn that shortened text into a new value.
    for (const leave of [() => field.trigger('change').trigger('blur'), () => field.trigger('focus').trigger('blur')]) {
      reads.pop()?.answer([{ Code: 'A\nB', Name: 'Alder\nand sons' }]);
      expect([field.val(), field.refval('getValue')]).toEqual(['Alderand sons', 'A\nB']);
      leave();
    }
    field.trigger('focus').val('C');
    expect(field.refval('getValue')).toBe('C');
  });

  it('keeps and shows a value without a row, and lets nobody save it with what belongs to another one', () => {
    const { form, field, city } = start();
    type(field, 'X');
    reads[0].answer([]);
    expect([field.val(), field.refval('getValue'), city(), field.refval('fault')]).toEqual(['X', 'X', '', '']);
    // City now holds something that may belong to another row. Y has no row to replace it with, so
    // the field reports a fault until the user has entered City.
    form.find('[name=City]').val('Aville');
    type(field, 'Y');
    reads[1].answer([]);
    expect([field.val(), city(), field.refval('fault')]).toEqual(['Y', 'Aville', expect.stringContaining('enter it yourself: City')]);
    type(form.find('[name=City]'), 'Yville');
    expect(field.refval('fault')).toBe('');
  });

  it('has a place of its own for the text when the page gives one', () => {
    const { field } = start({ valueCls: 'col-xs-4', textCls: 'col-xs-8' });
    field.refval('setValue', 'A');
    reads[0].answer([{ Code: 'A', Name: '<b>Alder</b>' }]);
    // The name stays as it is written, tags included: it is put in as text, not as markup.
    expect([field.val(), $('.refval-text').text()]).toEqual(['A', '<b>Alder</b>']);
  });

  it('asks together with the others of its form when a row is shown', () => {
    const { form, field } = start();
    const other = form.find('[name=City]');
    other.refval(SOURCE);
    form.form('loadRow', { Code: 'A', City: 'B' });
    // Both fields use the same source, so one read asks for both codes, and each field then finds
    // its own row in the answer.
    expect(reads.map(conditions)).toEqual([[{ field: 'Code', operator: 'in', value: 'B,A' }]]);
    reads[0].answer(rows('A', 'B'));
    expect([field.val(), other?.val()]).toEqual(['Alder', 'Bauer']);
  });

  it('narrows its reads by the row that is being edited', () => {
    const { field, form } = start({
      whereItems: [
        { field: 'RegionID', operator: '=', value: `row['Region']` },
        { field: 'Kind', operator: '=', value: `constant['0']` },
        { field: 'Nothing', operator: '=', value: `row['City']` },
      ],
    });
    const region = { field: 'RegionID', operator: '=', value: '7' };
    field.refval('setValue', 'A');
    expect(conditions(reads[0])).toEqual([
      region,
      { field: 'Kind', operator: '=', value: '0' },
      { field: 'Code', operator: '=', value: 'A' },
    ]);
    form.find('[name=Region]').val('');
    expect(field.refval('getWhereItems')).toEqual([{ field: 'Kind', operator: '=', value: '0' }]);
  });

  it('lets the user pick a row, found by a text in any column', async () => {
    const picked: unknown[] = [];
    function onSelect(this: JQuery & HTMLInputElement, row: Row): void {
      picked.push([this.refval('getValue'), this.name, row]);
    }
    const { field, city } = start({ queryMode: 'fuzzy', pageSize: 5, whereStr: 'Active = 1', panelTitle: 'Customers', onSelect });
    field.closest('.input-group').find('button').trigger('click');
    // The rejected promise makes `waitFor` try again until the dialog is visible; `then($)` wraps
    // the element found.
    const dialog = await vi.waitFor(() => $('.lookup-dialog:visible').get(0) ?? Promise.reject()).then($);
    expect(dialog.find('.modal-title').text()).toBe('Customers');
    expect(dialog.find('th').text()).toBe('CodeName');
    expect(reads[0].params).toMatchObject({ rows: 5, page: 1, whereStr: 'Active = 1' });
    dialog.find('input').val('ca').closest('.input-group').find('button').trigger('click');
    // The search is added to the page's own condition and doesn't replace it. The text may stand
    // in either column, hence the `or` on both.
    expect(reads[1].params.whereStr).toBe('Active = 1');
    expect(conditions(reads[1])).toMatchObject([
      { field: 'Code', operator: '%%', value: 'ca', or: true },
      { field: 'Name', operator: '%%', value: 'ca', or: true },
    ]);
    reads[1].answer(rows('C'));
    dialog.find('tbody tr').trigger('click');
    expect([field.val(), field.refval('getValue'), city(), picked]).toEqual([
      'Casal',
      'C',
      'Cville',
      [['C', field.attr('name') ?? '', ...rows('C')]],
    ]);
  });
});

describe('selectoptions', () => {
  const items = ['1', '2', '3'].map((value) => ({ value, text: `No ${value}` }));
  const start = (options = {}): JQuery => {
    const field = place('<input type="text" id="F">');
    field.selectoptions({ items, ...options });
    return field;
  };
  // Joins with commas whatever separator the field has, so ticks and value can be compared apart.
  const ticked = (field: JQuery): string => field.selectoptions('getValues').join();

  it('joins what the user ticks', () => {
    const field = start({ multiple: true, separator: ';', mode: 'button' });
    const choices = field.selectoptions('div').find('label');
    // Clicked third first, then first: the value is '1;3', in the order of the list and not of the
    // clicks.
    choices.get(2)?.click();
    choices.get(0)?.click();
    expect([field.selectoptions('getValue'), field.selectoptions('div').find('.active').text()]).toEqual(['1;3', '\u00a0No 1\u00a0No 3']);
    field.selectoptions('readonly', true);
    choices.get(1)?.click();
    expect(field.selectoptions('getValue')).toBe('1;3');
  });

  it('takes a text of the user beside a single choice', () => {
    const field = start({ showTextbox: true });
    field.selectoptions('div').find('label').get(1)?.click();
    expect([field.selectoptions('getValue'), field.selectoptions('textbox').val()]).toEqual(['2', '2']);
    field.selectoptions('textbox').val('other').trigger('change');
    // The typed text is the value now, though the tick stays on 2.
    expect([field.selectoptions('getValue'), ticked(field)]).toEqual(['other', '2']);
    field.selectoptions('textbox').val('');
    expect(field.selectoptions('getValue')).toBe('');
  });

  it('takes the choices of its dialog with OK alone', () => {
    const field = start({ mode: 'dialog', multiple: true });
    const dialog = field.selectoptions('modal').removeClass('fade');
    const open = (): void => void field.closest('.input-group').find('button').trigger('click');
    field.selectoptions('setValue', '2');
    open();
    expect(ticked(field)).toBe('2');
    dialog.find('label').get(0)?.click();
    // The last button of the footer leaves without taking the tick on 1, and the dialog opens
    // again with 2 alone.
    dialog.find('.modal-footer button').last().trigger('click');
    expect(field.selectoptions('getValue')).toBe('2');
    open();
    expect(ticked(field)).toBe('2');
    dialog.find('label').get(2)?.click();
    dialog.find('.btn-primary').trigger('click');
    expect(field.selectoptions('getValue')).toBe('2,3');
  });

  it('keeps its ticks and its value when the entries are read again', () => {
    const field = start({ ...SOURCE, multiple: true });
    reads[0].answer(rows('A', 'B', 'C'));
    field.selectoptions('setValue', 'A,C');
    // Counts the choices that can be clicked: none while a read is under way, all three again
    // after it has failed.
    const open = (): number => field.selectoptions('div').find('input:enabled').length;
    const showError = vi.spyOn($, 'showError').mockReturnValue();
    field.selectoptions('setWhere', 'x = 1');
    expect([ticked(field), open()]).toEqual(['A,C', 0]);
    reads[1].fail();
    expect([showError.mock.calls.length, open()]).toEqual([1, 3]);
    field.selectoptions('setWhere', 'x = 2');
    reads[2].answer(rows('B', 'C'));
    // A is no longer offered but stays as a ticked entry behind the new ones. The ticks now read
    // C,A, while the value stays A,C until the user changes something.
    expect([ticked(field), field.selectoptions('getValue'), open()]).toEqual(['C,A', 'A,C', 3]);
    expect(field.selectoptions('div').text()).toContain('Alder');
    field.selectoptions('div').find('input').get(0)?.click();
    expect(field.selectoptions('getValue')).toBe('B,C,A'); // what the list no longer has goes when its user takes it away
    // The third entry is the kept A. Once it is unticked and the value set again, it is gone and
    // two choices are left.
    field.selectoptions('div').find('input').get(2)?.click();
    field.selectoptions('setValue', field.selectoptions('getValue'));
    expect([field.selectoptions('getValue'), open()]).toEqual(['B,C', 2]);
  });
});
