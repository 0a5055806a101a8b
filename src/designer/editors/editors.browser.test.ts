// The editors of texts: nothing that is stored or typed gets lost, and what is picked is written as it is meant.
import $ from 'jquery';
import { beforeEach, expect, it, test } from 'vitest';
import { server, userEvent } from 'vitest/browser';
import { answer, idle, press, sent, until } from '../../../test/support/console';
import { withKeys } from '../../../test/support/keys';
import { clearDesigners, designerPlace, openValue, serve, showRows, take, top } from '../../../test/support/properties';
import { tell } from '../../../test/support/tell';
import type { PropertyRow } from '../../data/properties/rows';
import { call, start } from '../../kit/desktop/control';
import { showProperties } from '../properties/grid';
import { codeText } from '../support/codeText';
import { defineEditor } from '../support/control';

/**
 * The id is the whole path and the text only the last part, so a test can tell which of them is
 * written.
 */
const FILES = [{ id: 'a', text: 'a', children: [{ id: 'a\\b.png', text: 'b.png' }] }];

beforeEach(async () => {
  clearDesigners();
  await serve({ 'mode=getFile': FILES, 'mode=getHtml': '<p>shown</p>' });
});

const area = (): HTMLTextAreaElement => top().find('textarea')[0] as HTMLTextAreaElement;
/**
 * Finds a node by its exact text. The cast hides that it may be undefined while the tree is still
 * loading, which is why it can serve as a condition in `until`.
 */
const node = (text: string): HTMLElement =>
  top()
    .find<HTMLElement>('.tree-node')
    .get()
    .find((one) => one.textContent === text) as HTMLElement;

// The third entry is the value expected after OK where it differs; undefined means unchanged. A
// textarea turns "\r\n" into "\n" in its value, so the editors have to keep the stored line ends
// themselves. The number 0 must not come back as "0", nor undefined as an empty text.
test.each([
  ['sql', 'SELECT A\r\nFROM B  WHERE C > 1 AND D = "&amp;"', undefined],
  ['sql', 'A &lt; 1', 'A < 1'],
  ['sql', 'SELECT 1 WHERE A <> 1', undefined],
  ['sql', undefined, undefined],
  ['command', 'sBasic.Customers & more', undefined],
  ['textarea', '\r\n one\ntwo <b>\r\n', undefined],
  ['html', '<b>&amp;</b>\r\n', undefined],
  ['html', undefined, undefined],
  ['textarea', 0, undefined],
  ['file', 'c:\\files\\"a" b.png', undefined],
  ['reportValue', '="Item #1" + #("A","N2")', undefined],
])('%s takes nothing from %j', async (type, value, changed) => {
  // The grid writes into this very object, so the test reads the result from it.
  const row = { name: 'it', value, editor: { type } };
  showRows(row);
  await openValue('it');
  await take();
  expect(row.value).toEqual(changed ?? value);
});

withKeys('with the keyboard alone a table is joined to a typed query, and that is taken back', async () => {
  const row = { name: 'it', value: 'SELECT O.ORDER_NO FROM ORDERS O', editor: { type: 'sql' } };
  showRows(row);
  $('.tarn-designer td[tabindex]').trigger('focus');
  await userEvent.keyboard('{ArrowRight}{Enter}');
  await idle();
  await userEvent.keyboard('region{Enter}');
  await until(() => top().find('.tree-node').length === 1);
  await userEvent.keyboard('{Tab}');
  // The arrow key goes to whatever has the focus, so the node must have it first.
  await until(() => node('Region') === document.activeElement);
  await userEvent.keyboard('{ArrowRight}');
  // The columns come only after the table is opened; without this wait the next arrow would find
  // no child to go to.
  await until(() => node('RegionID'));
  await userEvent.keyboard('{ArrowRight} ');
  // Taken before the window of the join opens, because `top()` means that one from then on.
  const query = area();
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  // The join can be confirmed only when its three fields have been filled in.
  await until(
    () =>
      top()
        .find<HTMLInputElement>('.textbox-value')
        .get()
        .filter(({ value }) => value).length === 3,
  );
  await userEvent.keyboard('{Control>}a{/Control}inner join{Tab}{Tab}{Tab}{Enter}');
  await until(() => $('dialog[open]').length === 1);
  expect(query.value).toBe('SELECT O.ORDER_NO,Region.RegionID FROM ORDERS O INNER JOIN Region ON O.ORDER_NO = Region.RegionID');
  // One step back removes the column and the join together, so both must have been written as a
  // single edit.
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(query.value).toBe(row.value);
});

it('ticks stand in one table, a query is tried as typed, and one with a tag is refused', async () => {
  const row = { name: 'it', value: '', editor: { type: 'sql' } };
  showRows(row);
  await openValue('it');
  const ticked = (): string =>
    top()
      .find('.tree-node:has(input:checked)')
      .get()
      .map((one) => one.textContent)
      .join();
  // A tick on a table ticks its columns too, once they have come.
  node('Region').querySelector('input')?.click();
  await until(() => ticked() === 'Region,RegionID,RegionDescription');
  // Ticks belong to one table at a time: those of Region go when Categories is ticked.
  node('Categories').querySelector('input')?.click();
  await until(() => ticked().startsWith('Categories,'));
  node('CategoryName').querySelector('input')?.click();
  expect(ticked()).not.toContain('Region');
  // One column has been unticked by now, yet this button still writes the star.
  press('Add *', top());
  await until(() => area().value === 'SELECT Categories.* FROM Categories');
  area().value = 'SELECT 1 AS "one" WHERE 1 <> 2';
  press('View', top());
  await until(() => top().find('.datagrid-parts td').text().includes('1'));
  press('OK', top());
  await answer('invalid characters in value.');
  expect([$('dialog[open]').length, row.value]).toEqual([1, '']);
});

it('a column may have brackets in its name', async () => {
  // One name holds a closing bracket, the other a comma, so neither can be written into a query
  // bare.
  await tell('query', { sql: 'CREATE TABLE PARTS AS SELECT 12 AS "Size [cm]", 34 AS "Weight, kg"' });
  showRows({ name: 'it', value: '', editor: { type: 'sql' } });
  await openValue('it');
  node('PARTS').querySelector('input')?.click();
  // The last column is the one to wait for: pressing Add earlier could miss it.
  await until(() => node('Weight, kg')?.querySelector('input')?.checked);
  press('Add', top());
  // A name with a bracket goes into double quotes, as "]" would end a bracketed one too early. The
  // other gets brackets.
  await until(() => area().value === 'SELECT PARTS."Size [cm]",PARTS.[Weight, kg] FROM PARTS');
  press('View', top());
  await until(() => top().find('.datagrid-parts td').text().endsWith('1234'));
});

it('a remote name is picked below its module, a file by its path', async () => {
  const rows = [
    { name: 'from', value: 'x', editor: { type: 'command' } },
    { name: 'file', value: 'x', editor: { type: 'file', options: { fileType: 'image' } } },
  ];
  // Both start with "x", so a value that was never written would show.
  showRows(...rows);
  await openValue('from');
  node('sBasic').click();
  node('Customers').click();
  await take();
  await openValue('file');
  // A folded node has no client rects. The folder is clicked only then, because a click on an open
  // one would fold it.
  if (!node('b.png').getClientRects().length) node('a').click();
  node('b.png').click();
  await take();
  expect(rows.map(({ value }) => value)).toEqual(['sBasic.Customers', 'a\\b.png']);
  expect((await sent('getFile'))[0]).toMatchObject({ type: 'control', fileType: 'image' });
});

withKeys('what is typed before its list has come is looked for there, also when Enter ends the edit', async () => {
  // The answer is held back until "release", so that typing and Enter both surely come before the
  // list.
  await tell('next', { match: 'type=menu', hold: true, text: '[{"text":"Orders"}]' });
  const row = { name: 'it', value: '', editor: { type: 'menu' } };
  showRows(row);
  $('.tarn-designer td[tabindex]').trigger('focus');
  await userEvent.keyboard('{ArrowRight}{Enter}orders{Enter}');
  await tell('release');
  // Enter has ended the edit without a value; it is written only when the list arrives. "orders"
  // finds "Orders", so case does not count.
  await until(() => row.value);
  expect(row.value).toBe('Orders');
});

withKeys('Enter takes what is typed in the only field of a window', async () => {
  const rows = ['command', 'color'].map((type) => ({ name: type, value: 'x', editor: { type } }));
  showRows(...rows);
  for (const [name, typed] of Object.entries({ command: 'sBasic.Region', color: '#abcdef' })) {
    await openValue(name);
    // Selecting everything first replaces the "x" instead of adding to it.
    await userEvent.keyboard(`{Control>}a{/Control}${typed}{Enter}`);
    expect($('dialog[open]').length).toBe(0);
  }
  expect(rows.map(({ value }) => value)).toEqual(['sBasic.Region', '#abcdef']);
});

it('markup is shown in a frame that can reach nothing of the console', async () => {
  showRows({ name: 'it', value: '<script>parent.document.title = "reached"</script>', editor: { type: 'html' } });
  await openValue('it');
  const frame = top().find('iframe')[0] as HTMLIFrameElement;
  // The frame shows what the server answered, not the stored script. A null `contentDocument`
  // means that the browser treats the frame as another origin, so neither side can reach into the
  // other.
  expect([frame.getAttribute('srcdoc'), frame.contentDocument]).toEqual(['<p>shown</p>', null]);
});

withKeys('Escape and Tab lead out of the code, and only then Escape closes its window', async () => {
  showRows({ name: 'it', value: '<b></b>', editor: { type: 'html' } });
  await openValue('it');
  // The code editor takes the focus some time after the window opens; keys sent sooner would go
  // elsewhere.
  await until(() => document.activeElement?.matches('.cm-content'));
  // The first Escape only lets the next Tab leave the code. Were it to close the window, the count
  // of dialogs below would be 0.
  await userEvent.keyboard('{Escape}{Shift>}{Tab}{/Shift}');
  await until(() => !top().has('.cm-focused').length);
  expect($('dialog[open]').length).toBe(1);
  await userEvent.keyboard('{Escape}');
  expect($('dialog[open]').length).toBe(0);
});

withKeys('the value of a label is put together from lists, and each choice can be taken back', async () => {
  await serve({ 'mode=getColumn': [{ value: 'A' }, { value: '客戶' }] });
  const row = { name: 'value', value: 'Item #1', editor: { type: 'reportValue' } };
  const grid = showRows(row);
  // The selected control is the innermost element, while the name of the data stands on the
  // outermost. The columns are found only if the editor looks upwards from the selection.
  const table = $('<div class="report-item"><div class="report-table"><i></i></div></div>').appendTo('.tarn-designer');
  table.data('properties', [{ name: 'remoteName', value: 'sBasic.Customers' }]);
  call('propertygrid', grid, 'designer').data('selectedControl', table.find('i'));
  await openValue('value');
  const choose = (name: string): string => {
    node(name).click();
    return area().value;
  };
  // "Sum" changes nothing while no column is chosen. After that each choice rewrites the same
  // part: the format wraps the column, and "Avg" then takes the place of the "#".
  expect([choose('Sum'), choose('客戶'), choose('N2'), choose('Avg')]).toEqual([
    'Item #1',
    '="Item #1" + #客戶',
    '="Item #1" + #("客戶","N2")',
    '="Item #1" + Avg("客戶","N2")',
  ]);
  // Two steps back undo "Avg" and "N2" one by one and leave the plain column.
  await userEvent.keyboard('{Control>}zz{/Control}');
  await take();
  expect(row.value).toBe('="Item #1" + #客戶');
});

/** A designer with a script; its selected control is the first one. */
function designer(controls: Record<string, unknown>[], rows: PropertyRow[], script = '') {
  const element = designerPlace();
  const made = controls.map((values) => {
    const properties = Object.entries(values).map(([name, value]) => ({ name, value }));
    return $('<i></i>').data({ properties, type: 'datagrid' });
  });
  // A small designer in place of the real one, with just the lookups by which the editors find
  // controls. The index ties `made` to `controls`, so both must keep the same order.
  defineEditor('designer', {
    initialize: () => undefined,
    getControls: () => $(made.flatMap((one) => one.get())),
    getControlByID: (_set, id) => $(made.filter((_one, i) => controls[i].id === id).flatMap((one) => one.get())),
  });
  start('tabs', element, { fit: true });
  const [design, code] = ['Design', 'Script'].map((title) => call('tabs', element, 'add', { title, selected: title === 'Design' }));
  // The editors start from this entry, so a test puts the control it is about first.
  element.data('selectedControl', made[0]);
  const editor = codeText($('<textarea></textarea>').appendTo(code), { language: 'script' });
  editor.fill(script);
  const grid = showProperties($('<div style="height:300px"></div>').appendTo(design), { data: rows });
  return { element, editor, grid };
}

it('a double press on a handler names it, writes it once, and leads to it', async () => {
  const rows = ['onLoad', 'onSave'].map((name, i) => ({
    name,
    value: '',
    editor: { type: i ? 'script' : 'event', options: { arguments: ['row'], content: 'return true;' } },
  }));
  const { element, editor } = designer([{ id: 'grid 1' }], [...rows, { name: 'field', value: 'Name' }], 'var a;');
  const lead = async (name: string): Promise<void> => {
    // The double press has moved to the script, so each round has to come back to the properties
    // first.
    call('tabs', element, 'select', 'Design');
    await openValue(name);
    element.find('.is-edited .field-text').trigger('dblclick');
    expect(call('tabs', element, 'selected').find('textarea').length).toBe(1);
  };
  await lead('onLoad');
  // An event is written as a member of `exports`, a script as a plain function. The space in "grid
  // 1" becomes "_", as a function's name can't hold one.
  const first = 'var a;\r\nexports.grid_1_onLoad = function(row)\r\n{\r\n\treturn true;\r\n};\r\n';
  expect([rows[0].value, editor.getValue()]).toEqual(['grid_1_onLoad', first]);
  await lead('onSave');
  const second = '\r\nfunction grid_1_Name_onSave(row)\r\n{\r\n\treturn true;\r\n}\r\n';
  expect(editor.getValue()).toBe(first + second);
  await lead('onLoad');
  // The handler exists already, so the second press only leads to it.
  expect(editor.getValue()).toBe(first + second);
  if (server.browser !== 'chromium') return;
  call('tabs', element, 'select', 'Design');
  element.find('td[tabindex]').trigger('focus');
  await userEvent.keyboard('{ArrowDown}{ArrowLeft}{Control>}{Enter}{/Control}');
  await userEvent.keyboard('go();');
  // The typed text lands before "return", which shows that the caret was put at the start of the
  // body.
  expect(editor.getValue()).toBe(first + second.replace('return', 'go();return'));
});

/**
 * A chain to follow: form leads to grid by its binding, grid to update, update to command, where
 * the query stands. So "form" yields the remote name of grid and the text of command. "tie" has a
 * masterCommand but no detailCommand, hence the empty source for "detail".
 */
const parts = [
  { id: 'form', bindingObject: 'grid' },
  { id: 'grid', remoteName: 'm.a', updatecomponent: 'update' },
  { id: 'update', tarncommand: 'command' },
  { id: 'command', commandText: 'SELECT 1' },
  { id: 'tie', masterCommand: 'command', remoteName: 'm.b' },
];
test.each([
  ['form', {}, { remoteName: 'm.a', commandText: 'SELECT 1' }],
  ['tie', { source: 'master' }, { remoteName: 'm.b', commandText: 'SELECT 1' }],
  ['tie', { source: 'detail' }, {}],
  ['command', {}, { commandText: 'SELECT 1' }],
])('the columns for %s with %j are those of %j', async (id, options, source) => {
  await serve({ 'mode=getColumn': [{ value: 'A', text: 'Name' }] });
  const rows = [
    { name: 'field', value: '', editor: { type: 'column', options } },
    { name: 'title', value: '' },
    { name: 'sort', value: '', editor: { type: 'column', options: {} } },
  ];
  // Moves the control in question to the front, where it counts as selected; the copy leaves
  // `parts` in order for the other cases.
  const { grid } = designer(
    [...parts].sort((one, other) => Number(other.id === id) - Number(one.id === id)),
    rows,
  );
  await openValue('field');
  await until(() => $('.popup [role=option]').length);
  $('.popup [role=option]')[0].click();
  call('datagrid', grid, 'endEdit');
  // The caption "Name" goes to the title because the edited row is called "field".
  expect(rows.map(({ value }) => value)).toEqual(['A', 'Name', '']);
  rows[1].value = 'Mine'; // it stays while the column does
  await openValue('sort');
  await until(() => $('.popup [role=option]').length);
  $('.popup [role=option]')[0].click();
  call('datagrid', grid, 'endEdit');
  // The row "sort" finds no title of its own to fill, so a typed one is left alone.
  expect(rows.map(({ value }) => value)).toEqual(['A', 'Mine', 'A']);
  await openValue('field');
  await until(() => $('.popup [role=option]').length);
  $('.popup [role=option]')[0].click();
  call('datagrid', grid, 'endEdit');
  // Column A was chosen already, and choosing it again is no change that could replace the title.
  expect(rows[1].value).toBe('Mine');
  // Set behind the grid's back, so that picking A counts as another column this time.
  Object.assign(rows[0], { value: 'B' });
  await openValue('field');
  await until(() => $('.popup [role=option]').length);
  $('.popup [role=option]')[0].click();
  expect(rows[1].value).toBe('Name');
  call('datagrid', grid, 'cancelEdit');
  // Giving up the edit leaves B in the row, which is not the A that brought the caption, so the
  // former title returns. That happens in a microtask after the editor is gone, hence the wait.
  await until(() => rows[1].value === 'Mine');
  // Without `type` and `mode` only the source of the columns is left to compare.
  const { type, mode, ...fields } = (await sent('getColumn'))[0];
  expect(fields).toEqual(source);
});
