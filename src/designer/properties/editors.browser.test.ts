// The editors of properties: what is stored comes back untouched, and what is defined within a definition reaches the outermost row.
import $ from 'jquery';
import '../../../app/styles/design.css';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, idle, press, until } from '../../../test/support/console';
import { withKeys } from '../../../test/support/keys';
import { clearDesigners, openValue, serve, showRows, take, top } from '../../../test/support/properties';
import { tell } from '../../../test/support/tell';
import type { PropertyRow } from '../../data/properties/rows';
import { hasUnsaved } from '../../data/unsaved';
import { call } from '../../kit/desktop/control';

const number = { type: 'numberbox' };
/**
 * The columns of a combobox are edited by this same definition, so a list can be opened within an
 * editor within a list.
 */
const list = { type: 'collection', options: { category: 'client', controlType: 'datagrid', propertyType: 'column' } };
/**
 * Each key is a piece of the request that it answers. panelWidth has a different default in the
 * two kinds, 200 and 300, which the tests on changing the kind depend on.
 */
const SHEETS: Record<string, PropertyRow[]> = {
  'propertyType=column': [
    { name: 'field', group: 'Column', editor: 'text', value: '' },
    { name: 'width', group: 'Column', editor: number, value: 80 },
    { name: 'editor', group: 'Edit', editor: { type: 'editorOption', options: { category: 'client' } } },
  ],
  'controlType=combobox': [
    { name: 'panelWidth', group: 'Look', editor: number, value: 200 },
    { name: 'columns', group: 'Data', editor: list },
  ],
  'controlType=numberbox': [{ name: 'panelWidth', group: 'Look', editor: number, value: 300 }],
  'propertyType=range': ['from', 'to'].map((name) => ({ name, group: 'Rule', editor: number })),
  'propertyType=email': [],
  'mode=getEditor': ['combobox', 'numberbox'].map((value) => ({ value })) as never,
  'mode=getValueType': ['email', 'range'].map((value) => ({ value })) as never,
  'type=font': [{ value: 'Arial', text: 'Arial' }] as never,
};

/** What the server answers from now on; a refusal comes first. */
const serveSheets = (refused?: string): Promise<void> => serve(SHEETS, refused);

beforeEach(async () => {
  clearDesigners();
  await serveSheets();
});

/**
 * Selects all of the old value first, so that the new one replaces it. Enter ends the edit.
 */
async function type(name: string, value: string): Promise<void> {
  await openValue(name);
  await userEvent.keyboard(`{Control>}a{/Control}${value}{Enter}`);
}
/**
 * Records that are easily spoilt by reading and writing: a width of 0, a number kept as text, keys
 * that no property names, and a record with nothing in it.
 */
const columns = [{ field: 'ID', width: 0, mine: { a: 1 } }, { field: 'NAME', width: '12.5', editor: { type: 'combobox', other: [1] } }, {}];

// Spellings that would come back different if they were simply written anew: the space and last
// zero in range[0, .50], two spaces between class names, capital digits in a colour, and values
// that are missing or empty.
test.each([
  ['collection', columns, { category: 'client', controlType: 'datagrid', propertyType: 'column' }],
  ['editorOption', { type: 'combobox', panelWidth: 0, other: 'x' }, { category: 'client' }],
  ['editorOption', undefined, { category: 'client', type: 'numberbox' }],
  ['valueOption', 'range[0, .50]', {}],
  ['valueOption', `email["it's",2]`, {}],
  ['valueOption', '', {}],
  ['valueOption', ['email', 'length[1,2]'], {}],
  ['editorOption', 'textbox', { category: 'client' }],
  ['columnClass', 'hidden-xs col-sm-6  col-xs-12', {}],
  ['font', 'bold 10.5pt "Microsoft JhengHei", serif', {}],
  ['font', '', {}],
  ['color', 'rgba(0,0,0,.5)', {}],
  ['color', '#ABCDEF', {}],
])('%s takes nothing from %j', async (editor, value, options) => {
  // The row is kept in hand because taking the window's value writes into this very object.
  const row = { name: 'it', value, editor: { type: editor, options } };
  showRows(row);
  await openValue('it');
  await take();
  expect(row.value).toEqual(value);
});

test('the columns of a page stand in their window without scroll bars', async () => {
  // The size is remembered so that later tests get their viewport back. 1000 by 700 has room for
  // the window, which is 874 by 280.
  const [width, height] = [innerWidth, innerHeight];
  await page.viewport(1000, 700);
  showRows({ name: 'it', value: '', editor: { type: 'columnClass', options: {} } });
  await openValue('it');
  const [{ scrollWidth, clientWidth, scrollHeight, clientHeight }] = top().find('.places').get();
  // Content as large as the visible part means that nothing overflows in either direction.
  expect([scrollWidth, scrollHeight]).toEqual([clientWidth, clientHeight]);
  await take();
  await page.viewport(width, height);
});

withKeys('a colour is typed as browsers read it; what is none keeps the window open', async () => {
  const row = { name: 'it', value: '#000000', editor: { type: 'color', options: {} } };
  showRows(row);
  // The order matters, since each pass begins with the colour that the one before has left.
  // "reddish" is refused, so #483d8b from darkslateblue remains and the window stays open.
  for (const [typed, value] of Object.entries({ '#f00': '#ff0000', darkslateblue: '#483d8b', reddish: '#483d8b' })) {
    await openValue('it');
    top().find('input').trigger('focus').trigger('select');
    await userEvent.keyboard(`${typed}{Enter}`);
    expect([row.value, $('dialog[open]').length]).toEqual([value, typed === 'reddish' ? 1 : 0]);
  }
});

withKeys('edits the columns of a list in the editor of a column, and keeps what no property names', async () => {
  const row = { name: 'columns', value: columns as unknown, editor: list };
  const grid = showRows(row);
  await openValue('columns');
  // Moves from ID to NAME. Focus alone selects a member, so its properties are the ones opened
  // next.
  await userEvent.keyboard('{ArrowDown}');
  await openValue('editor');
  await type('panelWidth', '90');
  await openValue('columns');
  const inner = top().find('.designer-property');
  // Three windows deep, the grid still has to find the designer, and the grid of the window that
  // opened it.
  expect(call('propertygrid', inner, 'designer').is('.tarn-designer')).toBe(true);
  expect(call('propertygrid', inner, 'editorPropertyGrid')?.closest('.property-window').data('propertygrid')).toBeTruthy();
  press('Add', top());
  await type('field', 'CODE');
  // The new member is labelled by its type at first; ending the edit of its field has to change
  // that in the tree.
  expect(top().find('.tree-node').text()).toBe('CODE');
  await take();
  await take();
  // Two windows have been taken by now, yet the outermost row still holds the same object. Only
  // the third take, of the outermost window, writes to it.
  expect(call('propertygrid', grid, 'getRows')[0].value).toBe(columns);
  await take();
  const [first, second, third] = row.value as object[];
  expect([first, third]).toEqual([columns[0], columns[2]]);
  // The new column has a width of 80 that nobody typed: it comes from the definition. The unnamed
  // key `other` has come through both inner windows.
  expect(second).toEqual({
    ...columns[1],
    editor: { type: 'combobox', other: [1], panelWidth: 90, columns: [{ field: 'CODE', width: 80 }] },
  });
});

withKeys('a definition that can not be had leaves all as it is', async () => {
  // Replaces the answers from beforeEach, so that the request for the columns' definition is
  // refused.
  await serveSheets('propertyType=column');
  const row = { name: 'columns', value: columns, editor: list };
  showRows(row);
  await openValue('columns');
  await answer('refused');
  press('Add', top());
  press('OK', top());
  // Neither press may have an effect without the definition: Add brings no member, and OK leaves
  // the window open.
  expect([top().find('.tree-node').length, $('dialog[open]').length]).toEqual([0, 1]);
  press('Cancel', top());
  // toBe asks for the same object, not just an equal one.
  expect(row.value).toBe(columns);
});

/**
 * The rows of the uppermost window, each as name:value, such as panelWidth:90.
 */
const shown = (): string[] =>
  top()
    .find('.designer-property tbody tr')
    .get()
    .map((line) => [...line.children].map((cell) => cell.textContent).join(':'));

/**
 * The list of kinds comes from the server, so Enter has to wait until an option is there to be
 * taken.
 */
async function choose(kind: string): Promise<void> {
  await openValue('type');
  await userEvent.keyboard(kind);
  await until(() => $('.popup [role=option]').length);
  await userEvent.keyboard('{Enter}');
}

withKeys('another kind keeps what both have, and a kind that can not be had is not chosen', async () => {
  const row = { name: 'editor', value: { type: 'combobox', panelWidth: 90, other: 1 } as object, editor: { type: 'editorOption' } };
  showRows(row);
  await openValue('editor');
  // Refuses only from here on, after the window has opened with the definition of the combobox.
  await serveSheets('controlType=numberbox');
  await choose('numberbox');
  await answer('refused');
  // After the refusal the rows are still those of the combobox, with the stored 90. They are
  // sorted because their order is not in question here.
  expect(shown().sort()).toEqual(['columns:(Collection)', 'panelWidth:90', 'type:combobox']);
  await choose('numberbox');
  // The second attempt gets its answer. panelWidth shows 300, the default of the new kind, and no
  // longer 90.
  await until(() => shown().join() === 'type:numberbox,panelWidth:300');
  await take();
  expect(row.value).toEqual({ type: 'numberbox', panelWidth: 300 });
});

withKeys('whoever comes back to the first kind finds what he has typed, there and meanwhile, beside what no property shows', async () => {
  const sheet = (name: string, value: unknown): PropertyRow => ({ name, group: 'Data', editor: 'text', value });
  // `code` has the same default in both kinds, panelWidth and hint have different ones, and `from`
  // belongs to the combobox alone. So each way of carrying a value over is met once.
  const sheets = {
    'controlType=combobox': [sheet('panelWidth', 200), sheet('from', ''), sheet('code', ''), sheet('hint', 'none')],
    'controlType=numberbox': [sheet('panelWidth', 300), sheet('code', ''), sheet('hint', 'some')],
  };
  await serve({ ...SHEETS, ...sheets });
  const row = {
    name: 'editor',
    value: { type: 'combobox', panelWidth: 90, from: 'a', code: 'b', hint: 'c', other: 1 },
    editor: { type: 'editorOption' },
  };
  showRows(row);
  await openValue('editor');
  await type('from', 'A');
  await type('hint', '{Backspace}');
  await choose('numberbox');
  // Only `code` has come along with its value; where the defaults differ, the new kind shows its
  // own.
  await until(() => shown().join() === 'type:numberbox,panelWidth:300,code:b,hint:some');
  await type('code', 'B');
  await type('panelWidth', '310');
  await choose('combobox');
  // The type and the four properties of the combobox.
  await until(() => shown().length === 5);
  await take();
  // B was typed under the other kind and comes back with it, while the 310 stays behind and 90
  // returns. The emptied hint is stored as '' and doesn't fall back to its default, none.
  expect(row.value).toEqual({ type: 'combobox', panelWidth: 90, from: 'A', code: 'B', hint: '', other: 1 });
});

withKeys.each([
  ['panelWidth', '9o'],
  ['type', 'numberbocks'],
])('%s: what can not be taken there stops the press that would take it, and the next one takes what shows', async (name, typed) => {
  const value = { type: 'combobox', panelWidth: 90 };
  const row = { name: 'editor', value, editor: { type: 'editorOption' } };
  // The answer with the kinds is taken out of the usual ones, so that it can be held back and let
  // go at a chosen moment.
  const { 'mode=getEditor': kinds, ...sheets } = SHEETS;
  await serve(sheets);
  await tell('next', { match: 'mode=getEditor', hold: true, text: JSON.stringify(kinds) });
  showRows(row);
  await openValue('editor');
  await openValue(name);
  await userEvent.keyboard(`{Control>}a{/Control}${typed}`);
  // The press comes while the kinds are still on their way, and release only follows. So the text
  // typed for `type` can't be judged yet when the button is pressed.
  await userEvent.click(top().find('.button-main')[0]);
  await tell('release');
  await until(() => $('.in-edit .field-message').text().includes(typed));
  await idle();
  // The window is still open, and its three rows are still those of the combobox.
  expect([$('dialog[open]').length, shown().length]).toEqual([1, 3]);
  // The second press is by keyboard. It closes the window with the old value, since what was typed
  // had never been accepted.
  top().find('.button-main')[0].focus();
  await userEvent.keyboard('{Enter}');
  expect([$('dialog[open]').length, row.value]).toEqual([0, value]);
});

withKeys('a rule begins with its defaults, and no rule is an empty text', async () => {
  const row = { name: 'rule', value: `email['x']`, editor: { type: 'valueOption' } };
  showRows(row);
  await openValue('rule');
  await choose('range');
  // The type, and the `from` and `to` that the rule brings with it.
  await until(() => shown().length === 3);
  await type('from', '0');
  await type('to', '100');
  await take();
  // The 0 has to appear as a bound and must not be taken for a missing one.
  expect(row.value).toBe('range[0,100]');
  await openValue('rule');
  await type('type', '{Backspace}');
  // Without a kind only the row of the type is left, and the value becomes an empty text.
  await until(() => shown().length === 1);
  await take();
  expect(row.value).toBe('');
});

withKeys('asks before a window goes with what was changed in it, and Cancel drops that', async () => {
  const row = { name: 'columns', value: columns, editor: list };
  showRows(row);
  await openValue('columns');
  // Nothing was changed, so Escape closes the window without a question.
  await userEvent.keyboard('{Escape}');
  expect($('dialog[open]').length).toBe(0);
  await openValue('columns');
  // Opening fills the window from the server; that alone must not count as a change.
  expect(hasUnsaved()).toBe(false);
  // Removes the member that is shown first, which is the change that the next Escape has to ask
  // about.
  press('Delete', top());
  await userEvent.keyboard('{Escape}');
  await answer('without your changes', 'Keep editing');
  expect([$('dialog[open]').length, hasUnsaved()]).toEqual([1, true]);
  // Cancel closes at once, without the question that Escape has led to, and nothing is left marked
  // as unsaved.
  press('Cancel', top());
  expect([$('dialog[open]').length, row.value, hasUnsaved()]).toEqual([0, columns, false]);
});
