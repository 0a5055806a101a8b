// What the console's designers get, and what becomes of what they save.
import { expect, test } from 'vitest';
import { design, developer, startWork } from './testDeveloper.ts';

startWork();

test('a changed template is what wizards begin with; a name is given once', async () => {
  const of = { id: 'bootstrap-list', menuType: 'bootstrap', template: 'true' };
  // Loading adds the property sheets under `types`, one for each kind of control however often it
  // occurs. They are no part of the definition, so they are split off before it goes back.
  const { types, ...definition } = (await design('menu', 'load', of)).json<{ controls: object[]; types: object }>();
  expect(Object.keys(types)).toEqual(['datagrid', 'form']);
  const controls = [...definition.controls, { id: 'more', type: 'panel' }];
  await design('menu', 'save', { ...of, datas: { ...definition, controls } });
  expect((await design('menu', 'loadTemplate', { id: of.id })).json()).toEqual(controls);
  const add = (text: string) => design('menu', 'addTemplate', { text, folder: 'client' });
  expect((await add('Mine')).text).toBe('Mine');
  // One differs from "Mine" only in case, one is the name of a delivered template, and one is
  // blank.
  for (const name of ['mine', of.id, ' ']) expect((await add(name)).status).toBe(500);
  const names = async () => (await design('menu', 'getTemplate', { id: 'client' })).json<{ id: string }[]>().map(({ id }) => id);
  expect(await names()).toEqual(['client-list', 'client-details', 'Mine']);
  await design('menu', 'remove', { id: 'Mine', menuType: 'client', template: 'true' });
  for (const status of [200, 500]) expect((await design('menu', 'remove', of)).status).toBe(status); // only its changes can go
  // With the change removed, the template has its delivered controls again.
  expect((await design('menu', 'loadTemplate', { id: of.id })).json()).toEqual(definition.controls);
  expect(await names()).toEqual(['client-list', 'client-details']);
});

test('a preview is the running page with its script, and for a module the first rows of its commands', async () => {
  const preview = async (menuType: string, datas: object): Promise<Response> => {
    // The answer is the ID of the new page. Without `overwrite` a name that is taken is refused,
    // so "New one" can serve twice below only because the kinds differ.
    const { text: id } = await design('menu', 'add', { text: 'New one', menuType, overwrite: '', datas: { controls: [] } });
    // Saving answers an address for a bootstrap page and the name of a kept file for a module;
    // `/file` takes either as `q`.
    const { text: q } = await design('menu', 'save', { id, menuType, datas, preview: 'true' });
    return developer.fetch(`/file?${new URLSearchParams({ q, n: 'preview', t: 'inline' })}`);
  };
  const columns = [{ field: 'RegionID', title: '', format: 'N1', width: 70, sortable: false }, {}]; // the last one has only just been added
  const grid = {
    id: 'dg',
    type: 'datagrid',
    remoteName: 'sBasic.Region',
    onLoad: 'loaded',
    rowStyler: '列_rowStyler',
    sort: '',
    columns,
    toolItems: [{}],
  };
  const page = await preview('bootstrap', { controls: [grid], script: 'function loaded() { return "</script>"; }' });
  const address = '/bootstrap/New%20one.html?solution=SOLUTION1';
  expect([page.status, page.headers.get('location')]).toEqual([302, address]);
  const { text } = await developer.get(address);
  // Handlers stand as bare names, not as quoted text, and the empty title gives way to the field's
  // name.
  for (const set of [
    'onLoad:loaded',
    'rowStyler:列_rowStyler',
    'width="70"',
    'formatter:$.fn.datagrid.methods.formatValue',
    'sortable:false',
    '>RegionID</th>',
  ])
    expect(text).toContain(set);
  // An unescaped "</script>" within the string would end the page's script element too early.
  expect(text).toContain('return "\\x3c/script>";');
  expect(text).not.toContain('sort:');
  // The second command has no text yet: it must be passed over, not make the preview fail.
  const command = { id: 'Regions', type: 'tarncommand', commandText: 'SELECT RegionDescription FROM Region' };
  expect(await (await preview('server', { controls: [command, { id: 'new', type: 'tarncommand' }] })).text()).toContain(
    '<td>Northern Europe</td>',
  );
});
