// Trees, the field with one, and a grid of properties.
import $ from 'jquery';
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { withKeys } from '../../../../test/support/keys';
import '../../../bundles/desktopkit';
import '../../../bundles/desktopmore';
import '../../../bundles/desktoptree';
import '../../../../app/styles/desktop.css';
import { call, start } from '../control';
import type { TreeNode } from '.';

afterEach(() => {
  vi.restoreAllMocks();
  document.body.textContent = '';
});

const nodes = (): TreeNode[] => [
  {
    id: 1,
    text: 'one',
    children: [
      { id: 11, text: 'first', checked: true },
      { id: 12, text: '<second>' },
    ],
  },
  { id: 2, text: 'two', state: 'closed' },
];

function show(options: object): JQuery {
  const tree = $('<ul>').appendTo(document.body);
  start('tree', tree, { data: nodes(), ...options });
  return tree;
}
const shown = (tree: JQuery): string[] =>
  tree
    .find('.tree-node:visible')
    .get()
    .map((line) => line.textContent ?? '');

withKeys('is walked through, opened and closed by keyboard', async () => {
  const chosen: unknown[] = [];
  const tree = show({ onSelect: ({ id }: TreeNode) => void chosen.push(id) });
  expect(shown(tree)).toEqual(['one', 'first', '<second>', 'two']);
  tree.find<HTMLElement>('[tabindex="0"]')[0].focus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}{ArrowLeft}{ArrowLeft}');
  expect([shown(tree), chosen]).toEqual([['one', 'two'], [12]]);
  await userEvent.keyboard('{ArrowRight}{End}{Enter}');
  expect([shown(tree).length, chosen]).toEqual([4, [12, 2]]);
});

withKeys('typed letters lead to the node that begins with them', async () => {
  const tree = show({ data: ['ORDERS', 'ORDER_LINES', 'Region', 'Other'].map((text) => ({ id: text, text })) });
  tree.find<HTMLElement>('[tabindex="0"]')[0].focus();
  const at = (): unknown => document.activeElement?.textContent;
  const clock = vi.spyOn(Date, 'now').mockReturnValue(10_000); // however long the keys take to get here
  await userEvent.keyboard('order_');
  expect(at()).toBe('ORDER_LINES');
  clock.mockReturnValue(10_750);
  await userEvent.keyboard('oo');
  expect(at()).toBe('ORDERS');
});

it('a name that is cut off can be read whole under the pointer', () => {
  const tree = show({ data: ['A table with a long name', 'Short'].map((text) => ({ id: text, text })) }).width(120);
  const words = tree.find('.tree-icon + span').trigger('pointerover').get();
  expect(words.map(({ title }) => title)).toEqual(['A table with a long name', '']);
});

withKeys('a double press selects a node and tells of it', async () => {
  const told: unknown[] = [];
  const tree = show({
    onSelect: ({ id }: TreeNode) => void told.push(id),
    onDblClick: ({ id }: TreeNode) => void told.push(`twice ${id}`),
  });
  await userEvent.dblClick(tree.find('span:contains(first)')[0]);
  expect([told, tree.find('.selected').text()]).toEqual([[11, 'twice 11'], 'first']);
});

it('ticks what hangs below a node, and shows that only some are ticked', async () => {
  const tree = show({ checkbox: true });
  const [one] = call('tree', tree, 'getRoots');
  const states = (): unknown[] =>
    tree
      .find('[role=treeitem]')
      .get()
      .map((line) => line.getAttribute('aria-checked'));
  expect(states()).toEqual(['mixed', 'true', 'false', 'false']);
  call('tree', tree, 'check', one);
  expect(states()).toEqual(['true', 'true', 'true', 'false']);
  expect(call('tree', tree, 'getChecked').map(({ id }) => id)).toEqual([1, 11, 12]);
});

it('reads a level when it opens, shows it once, and tells when it could not', async () => {
  const errors: unknown[] = [];
  const tree = show({ url: '/handler/nowhere', onLoadError: () => void errors.push(1) });
  call('tree', tree, 'expand', call('tree', tree, 'find', 2) as TreeNode);
  await vi.waitFor(() => expect(errors).toHaveLength(1));
  expect(shown(tree)).toContain('two');
});

it('what is below a closed node is drawn when it opens, also for one that is chosen there', () => {
  const deep = { id: 2, text: 'two', state: 'closed', children: [{ id: 3, text: 'three' }] };
  const tree = show({ data: [{ id: 1, text: 'one', state: 'closed', children: [deep] }] });
  expect(tree.find('.tree-node').length).toBe(1);
  call('tree', tree, 'select', call('tree', tree, 'find', 3));
  expect([shown(tree), tree.find('.selected').text()]).toEqual([['one', 'two', 'three'], 'three']);
});

it('takes nodes in and lets them go, with the selection where it can stay', () => {
  const tree = show({});
  const one = call('tree', tree, 'find', 1) as TreeNode;
  call('tree', tree, 'append', { parent: one, data: [{ id: 13, text: 'third' }] });
  call('tree', tree, 'select', call('tree', tree, 'find', 13));
  call('tree', tree, 'update', { node: one, text: 'ONE' });
  expect(shown(tree)).toEqual(['ONE', 'first', '<second>', 'third', 'two']);
  call('tree', tree, 'remove', one);
  expect([shown(tree), call('tree', tree, 'getSelected')]).toEqual([['two'], undefined]);
});

withKeys('gives a field its value, and its text as soon as the tree is known', async () => {
  const field = $('<input name="UNIT">').appendTo(document.body);
  start('combotree', field, { data: nodes(), value: 12 });
  expect([call('combotree', field, 'getValue'), call('combotree', field, 'getText')]).toEqual(['12', '<second>']);
  call('combotree', field, 'textbox').trigger('click');
  await userEvent.click($('.popup .tree-node:contains(first)')[0]);
  expect([$('[name=UNIT]').val(), call('combotree', field, 'getText'), $('.popup').length]).toEqual(['11', 'first', 0]);
});

withKeys('edits values alone, each with its own editor, until a press beside the grid', async () => {
  const changed: unknown[] = [];
  const grid = $('<table>').appendTo(document.body);
  const data = [
    { name: 'id', value: 'a', group: 'Control', editor: 'text' },
    { name: 'fixed', value: 'b', group: 'Data' },
  ];
  start('propertygrid', grid, { data, onAfterEdit: (_: number, __: object, changes: object) => void changed.push(changes) });
  expect($('[data-group]').length).toBe(2);
  await userEvent.dblClick(grid.find('td:contains(a)').last()[0]);
  await userEvent.keyboard('new');
  await userEvent.click(document.body);
  expect(changed).toEqual([{ value: 'new' }]);
});
