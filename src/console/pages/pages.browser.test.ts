// The page designer and the templates: nothing stored gets lost, whatever happens between opening and saving.
import $ from 'jquery';
import { beforeEach, expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, idle, messages, openEditor, press, resetServer, sent, typeInto, until } from '../../../test/support/console';
import { withKeys } from '../../../test/support/keys';
import { openValue, take, top } from '../../../test/support/properties';
import { tell } from '../../../test/support/tell';
import { editorOf, type PropertyRow } from '../../data/properties/rows';
import type { ToolNode } from '../../designer/shell/types';
import { editor } from '../../designer/support/control';
import { call, controlNamed } from '../../kit/desktop/control';
import '../../../app/styles/design.css';
import '../../bundles/consolepages';
import '../../bundles/consoledesigner';

const stored = async (): Promise<string[]> =>
  (await tell<{ CONTENT: string }[]>('query', { sql: 'select CONTENT from PAGES order by ID' })).map(({ CONTENT }) => CONTENT);

/**
 * Full of what could get lost on the way: members that no property shows, a zero, a null, quotes
 * and markup, a type that is not in the toolbox, and `id` and `type` in changing order. `df` has
 * both `childrens` and `body`; only the first becomes boxes, so `unseen` must survive as plain
 * data.
 */
const DOCUMENT = {
  note: 'of somebody else',
  controls: [
    { type: 'datagrid', id: 'dg', pageSize: 0, pagination: null, columns: [{ field: 'A', odd: [1] }], hint: '"x" & <y>' },
    { id: 'df', type: 'form', childrens: [{ type: 'unheard', id: 'u', tabs: [{ id: 't', type: 'panel' }] }], body: [{ id: 'unseen' }] },
  ],
};

const store = (id: string, kind: string, document: object): Promise<unknown> =>
  tell('query', {
    sql: `insert into PAGES (ID, SOLUTION, KIND, NAME, CONTENT) values (?, 'SOLUTION1', ?, ?, ?)`,
    values: [id, kind, id, JSON.stringify(document)],
  });

async function openPage(document: object = DOCUMENT, type = 'client') {
  await store('p', type, document);
  return openEditor('designer', { id: 'p', type });
}

const save = async (name: 'designer' | 'template', element: JQuery): Promise<void> => {
  editor(name, element, 'save');
  await Promise.resolve(); // until then it is not under way
  await idle();
};
const ids = (element: JQuery): string =>
  element
    .find('.control-id')
    .get()
    .map((id) => id.textContent)
    .join(' ');
/**
 * Goes by the box's own head alone, so a box around the wanted one isn't taken for it. An ID that
 * isn't there gives undefined.
 */
const box = (element: JQuery, id: string): HTMLElement =>
  element.find('.control-box').filter((_, one) => $(one).find('> .control-head > .control-id').text() === id)[0];

beforeEach(async () => {
  await page.viewport(1280, 720);
  await resetServer();
});

it('a page that nobody has changed is stored as it was, to the letter; changes go in beside what no property shows', async () => {
  const { element, told } = await openPage();
  const kinds = (): string =>
    element
      .find('.control-type')
      .get()
      .map((one) => one.textContent)
      .join(' ');
  await until(() => kinds() === 'Grid Form unheard Panel'); // as in the toolbox
  await save('designer', element);
  expect(await stored()).toEqual([JSON.stringify(DOCUMENT)]);
  box(element, 'dg').click();
  const grid = element.find('.region-east .datagrid-view');
  typeInto(grid, 0, 1, 'dgNew');
  await save('designer', element); // the edit is not over yet
  const [first, ...others] = DOCUMENT.controls;
  // Only `id` may differ; the rest of the document, unshown members included, has to come back
  // equal.
  expect(JSON.parse((await stored())[0])).toEqual({ ...DOCUMENT, controls: [{ ...first, id: 'dgNew' }, ...others] });
  // In `told` a dot stands for a stored state and a star for unsaved changes: the first save, the
  // edit, the second save.
  expect(told()).toBe('.*.');
  typeInto(grid, 0, 1, '<b>');
  await save('designer', element);
  // An ID such as `<b>` is refused, so the count of saves sent stays at two and the star remains.
  expect([(await sent('save')).length, told()]).toEqual([2, '.*.*']);
  await userEvent.keyboard('{Escape}');
  expect(told()).toBe('.*.*.'); // what was typed is gone, and nothing else has changed
});

it('what somebody else has saved meanwhile goes only when the user agrees', async () => {
  const { element, told } = await openPage({ controls: [], desc: '' });
  const saveHere = async (kind: string): Promise<void> => {
    element.find(`.designer-tool .tree-node:contains(${kind})`).trigger('dblclick');
    // The new control may have to wait for its properties, so saving starts only once the change
    // has been told.
    await until(() => told().endsWith('*'));
    await save('designer', element);
  };
  await saveHere('Grid');
  // The save reaches the server but its answer is lost, so the designer can't know whether it was
  // stored.
  await tell('next', { match: 'mode=save', lose: true });
  await saveHere('Form');
  await answer('may have been saved');
  await save('designer', element); // its own version is there
  expect([told(), messages()]).toEqual(['*.*.', '']);
  // Changes the row behind the designer's back, so its next save meets a version it hasn't read.
  await tell('query', { sql: `update PAGES set CONTENT = '{"controls":[{"id":"x"}]}'` });
  await saveHere('Panel');
  await answer('saved elsewhere', 'Cancel');
  // Cancelling leaves the other version in place and the designer's own changes unsaved; the next
  // save therefore asks again.
  expect([await stored(), told()]).toEqual([['{"controls":[{"id":"x"}]}'], '*.*.*']);
  await save('designer', element);
  await answer('saved elsewhere', 'Overwrite');
  await until(() => told() === '*.*.*.');
  expect((await stored())[0]).toContain('panel1');
});

it('whoever takes an ID away hears where it is still used', async () => {
  const controls = [
    { id: 'dg', type: 'datagrid', editForm: 'df' },
    { id: 'df', type: 'form', childrens: [{ id: 'de', type: 'default', bindingObject: 'df' }] },
  ];
  const { element } = await openPage({ controls, script: '$("#df").show(); function df_onApply() { dg.x }' });
  box(element, 'df').click();
  // Row 0, column 1 is the value of the ID. Renaming `df` to `de` does two things at once: it
  // repeats an existing ID and leaves the uses of `df` without a target.
  typeInto(element.find('.region-east .datagrid-view'), 0, 1, 'de');
  box(element, 'dg').click();
  await until(messages);
  // The lines follow each other without a break in the message's text, hence `dfde`. `df_onApply`
  // adds no entry of its own.
  expect(messages()).toMatch(/Another control has this ID, too: de.*dg: editForm = dfde: bindingObject = dfScript: df$/);
  await answer('still used');
  $(box(element, 'de'))
    .find('.control-head')
    .last()
    .trigger('focus')
    .trigger($.Event('keydown', { key: 'Delete' }));
  await answer('Confirm', 'Delete');
  expect(messages()).toBe('');
});

it('whoever renames a command of a module hears which pages read its rows', async () => {
  // `p` is the ID under which `openPage` stores the module, so `p.FIRMS` names one of its
  // commands. `PARTS` has no reader and merely serves to end the edit when pressed.
  await store('List', 'client', { controls: [{ id: 'dg', type: 'datagrid', remoteName: 'p.FIRMS' }] });
  const { element } = await openPage({ controls: ['FIRMS', 'PARTS'].map((id) => ({ id, type: 'tarncommand' })) }, 'server');
  box(element, 'FIRMS').click();
  typeInto(element.find('.region-east .datagrid-view'), 0, 1, 'SUPPLIERS');
  box(element, 'PARTS').click();
  await answer('no longer work: List');
});

// `row` and `autoseq` offer columns of the control's own table, here `PRODUCT_ID` of the order
// lines; `parent` offers those of the table above, here `CUSTOMER_ID` of the orders. Only
// `dgLines` names its parent: `dfLine` gets there through the grid whose `editForm` it is, and
// `de` through `dfLine`, to which it is bound.
test.each([
  ['dgLines', 'row', /PRODUCT_ID/],
  ['dgLines', 'parent', /CUSTOMER_ID/],
  ['dfLine', 'parent', /CUSTOMER_ID/],
  ['de', 'parent', /CUSTOMER_ID/],
  ['de', 'autoseq', /PRODUCT_ID/],
])('%s: the rule %s offers the columns that it may name', async (id, rule, columns) => {
  const column = { field: 'LINE_NO', defaultValue: `${rule}['']` };
  const controls = [
    { id: 'df', type: 'form', remoteName: 'sOrders.ORDERS' },
    { id: 'dgLines', type: 'datagrid', remoteName: 'sOrders.ORDER_LINES', parentObject: 'df', editForm: 'dfLine', columns: [column] },
    { id: 'dfLine', type: 'form', remoteName: 'sOrders.ORDER_LINES', columns: [column] },
    { id: 'de', type: 'default', bindingObject: 'dfLine', columns: [column] },
  ];
  const { element } = await openPage({ controls });
  box(element, id).click();
  // Each value opens inside the one before: the columns, then the rule of the first column, then
  // the field in that rule.
  for (const name of ['columns', 'defaultValue', 'field']) await openValue(name, element);
  await until(() => $('.popup [role=option]').length);
  expect(
    $('.popup [role=option]')
      .get()
      .map((one) => one.textContent)
      .join(' '),
  ).toMatch(columns);
});

withKeys(
  'a column whose list comes late keeps the title that is typed meanwhile, and whoever goes on to another one waits for it',
  async () => {
    const columns = ['ORDER_NO', 'STATUS', 'TOTAL'].map((field) => ({ field, title: field }));
    const { element } = await openPage({ controls: [{ id: 'df', type: 'form', remoteName: 'sOrders.ORDERS', columns }] });
    box(element, 'df').click();
    await openValue('columns', element);
    // Holds back the list of columns that the new field asks for, so the title is typed while the
    // answer is still out.
    await tell('next', { match: 'mode=getColumn', hold: true });
    const type = async (name: string, value: string): Promise<void> => {
      top().find(`td:has([data-name="${name}"]) + td`)[0].click();
      await userEvent.keyboard(`{Control>}a{/Control}${value}{Enter}`);
    };
    await type('field', 'REMARK');
    await type('title', 'Mine');
    const window = top();
    await userEvent.click(window.find('.tree-node')[1]);
    expect($('dialog.progress').length).toBe(1); // a press on Delete would still mean the first one
    await tell('release');
    await idle();
    press('Delete', window);
    await take();
    await save('designer', element);
    const [{ columns: now }] = (JSON.parse((await stored())[0]) as { controls: { columns: unknown }[] }).controls;
    // `ORDER_NO` became `REMARK` and kept the typed title, `STATUS` was the second one and is
    // deleted, and `TOTAL` is as it was.
    expect(now).toEqual([{ field: 'REMARK', title: 'Mine' }, columns[2]]);
  },
);

withKeys('controls are added, moved and deleted by keyboard alone, and by dragging', async () => {
  const { element } = await openPage();
  box(element, 'df').focus();
  await userEvent.keyboard('{Enter}');
  element.find('.designer-tool .tree-node:contains(Panel)').trigger('focus');
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(ids(element)).toBe('dg df u t panel1'));
  // Starting as the last one in `df`, the panel goes out behind it, then above `df`, above `dg`,
  // and down again below `dg`.
  await userEvent.keyboard('{Alt>}{ArrowLeft}{ArrowUp}{ArrowUp}{ArrowDown}{/Alt}');
  expect(ids(element)).toBe('dg panel1 df u t');
  // Down leads to `df`, and Alt with Right puts it into `panel1`. Two steps up then pass `panel1`
  // and reach `dg`, which is deleted.
  await userEvent.keyboard('{ArrowDown}{Alt>}{ArrowRight}{/Alt}{ArrowUp}{ArrowUp}{Delete}');
  await answer('dg', 'Delete');
  expect(ids(element)).toBe('panel1 df u t');
  await userEvent.dragAndDrop(element.find('.designer-tool .tree-node:contains(Checks)')[0], box(element, 'u'), { steps: 5 } as never);
  await vi.waitFor(() => expect(ids(element)).toContain('validate1'));
  expect(document.activeElement?.textContent).toContain('validate1'); // and not the tool, which another Enter would bring once more
  const drag = (id: string, to: string): Promise<void> =>
    userEvent.dragAndDrop(box(element, id).children[0], box(element, to).children[0], { steps: 5 } as never);
  await drag('df', 'u'); // which it holds
  expect(ids(element)).toBe('panel1 df u validate1 t');
  await drag('t', 'panel1');
  await save('designer', element);
  const [panel] = (JSON.parse((await stored())[0]) as typeof DOCUMENT).controls;
  // Both controls moved into the panel stand in its `childrens`, a list that it didn't have when
  // it was made; the hidden `body` has moved along with `df`.
  expect(panel).toMatchObject({ id: 'panel1', type: 'panel', childrens: [{ id: 'df', body: [{ id: 'unseen' }] }, { id: 't' }] });
});

it('a page that could not be read is never saved: Save reads it again', async () => {
  await tell('next', { match: 'mode=load', status: 500, text: 'No page' });
  const { element, told } = await openPage();
  await answer('No page');
  element.find('.designer-tool .tree-node:contains(Grid)').trigger('dblclick');
  await save('designer', element);
  // With no document the tool has added nothing, and this Save only reads: the stored controls
  // appear and no request to save goes out.
  expect([ids(element), await sent('save'), told()]).toEqual(['dg df u t', [], '']);
  await save('designer', element);
  expect([await stored(), told()]).toEqual([[JSON.stringify(DOCUMENT)], '.']);
});

it('a template that is left with unsaved changes asks first; another one can go without it', async () => {
  const { element, told } = await openEditor('template', {});
  $('<script type="text/plain" src="scripts/consolepages.js"></script>').appendTo(element.parent()); // its script is there already
  // Compares the whole text, as `:contains` would also find longer names.
  const node = (name: string): JQuery =>
    element
      .find('.tree')
      .first()
      .find('.tree-node')
      .filter((_, one) => $(one).text() === name);
  const tree = element.find('.tree').first();
  call('tree', tree, 'expand', call('tree', tree, 'getRoots')[0]);
  await idle();
  const add = async (name: string): Promise<void> => {
    editor('template', element, 'add', call('tree', tree, 'getRoots')[0] as never);
    await until(() => $('dialog[open] input').length);
    $('dialog[open] input').val(name);
    press('OK', $('dialog[open]').last());
    await idle();
  };
  await add(' Mine ');
  await until(() => element.find('.outline').length);
  // The spaces around the first name were dropped, and case doesn't count, so this one is a
  // duplicate.
  await add('mine');
  await answer('exists already');
  element.find('.designer-tool .tree-node:contains(Grid)').trigger('dblclick');
  await until(() => told() === '*');
  node('List')[0].click();
  await answer('not saved', 'Keep editing');
  // Whoever keeps editing finds the tree back on the template that is still open; pressing that
  // one again asks nothing and reads nothing anew.
  await until(() => call('tree', tree, 'getSelected')?.text === 'Mine');
  node('Mine')[0].click();
  expect([ids(element), messages()]).toEqual(['datagrid1', '']);
  await save('template', element);
  expect(told()).toBe('*.');
  node('List')[0].click();
  await until(() => ids(element) === 'dgMaster dfMaster');
  editor('template', element, 'remove', call('tree', tree, 'find', 'Mine') as never);
  await answer('Mine', 'Delete');
  await until(() => !node('Mine').length);
  expect([ids(element), messages()]).toEqual(['dgMaster dfMaster', '']);
  element.find('.designer-tool .tree-node:contains(Grid)').trigger('dblclick');
  await save('template', element);
  // Deleting `List` itself empties the editor. Opened again it has its two first controls and no
  // longer the grid that was added and saved.
  editor('template', element, 'remove', call('tree', tree, 'getSelected') as never);
  await answer('It comes back as the system brings it', 'Delete');
  await until(() => !element.find('.outline').length);
  node('List')[0].click();
  await until(() => ids(element) === 'dgMaster dfMaster');
});

it('every property that the server names has an editor, also those of columns, field editors and rules', async () => {
  // An editor is either one of the grid's cell editors or a control registered by name; each
  // property has to find one of the two.
  const editors = Object.keys(controlNamed('datagrid')?.defaults.editors ?? {});
  const ask = async <Answer>(mode: string, fields: object): Promise<Answer[]> => {
    const body = new URLSearchParams({ type: 'control', mode, ...fields });
    return (await fetch('/design', { method: 'POST', body })).json();
  };
  const tools = await Promise.all(['page', 'server', 'report'].map(async (name) => (await fetch(`/json/${name}.json`)).json()));
  const kinds: { category: string; type: string }[] = tools
    .flat(2)
    .flatMap(({ children }) => children.map((one: ToolNode) => one.attributes));
  const wanted = kinds.map(({ category, type }): object => ({ category, controlType: type }));
  const fieldEditors = await ask<{ value: string }>('getEditor', { category: 'controls' });
  wanted.push(...fieldEditors.map(({ value }) => ({ category: 'controls', controlType: value })));
  for (const controlType of ['default', 'validate'])
    for (const { value } of await ask<{ value: string }>('getValueType', { controlType }))
      wanted.push({ controlType, propertyType: value });
  let count = 0;
  // The list grows while it's walked: a property edited as a collection adds a query for its own
  // rows, and `for...of` reaches these as well, so nested levels are checked, too.
  for (const fields of wanted)
    for (const row of await ask<PropertyRow>('getProperty', fields)) {
      const { type = '', options } = editorOf(row);
      count += 1;
      expect(editors.includes(type) || controlNamed(type), `${JSON.stringify(fields)} ${row.name}: ${type}`).toBeTruthy();
      if (type === 'collection') wanted.push(options as object);
    }
  // Guards against passing on empty answers, where the loop would have checked nothing.
  expect(count).toBeGreaterThan(100);
});
