// Property grids whose values have editors of their own, in the row and in windows.
import $ from 'jquery';
import { afterEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../bundles/desktopkit';
import '../support/helpers';
import '../support/kit';
import { call, controlNamed } from '../../kit/desktop/control';
import type { GridEditor } from '../../kit/desktop/grid';
import { showProperties } from './grid';
import './table';
import { propertyWindow } from './window';

const table = controlNamed('datagrid')?.defaults.editors as Record<string, GridEditor>;
table.note = propertyWindow({
  title: 'Note',
  width: 300,
  height: 200,
  build: ({ element }) => {
    const field = $('<textarea>').appendTo(element);
    return { write: (value) => void field.val(value), read: () => `${field.val()}` };
  },
});

afterEach(() => {
  document.body.textContent = '';
});

const place = (): JQuery => $('<div style="width:300px;height:300px" class="tarn-designer"></div>').appendTo(document.body);

it('takes what is typed in rows and in windows as it is, into the row that it belongs to', async () => {
  const told: unknown[] = [];
  const rows = [
    { name: 'id', value: 'a', group: 'One', editor: 'text' },
    { name: 'hint', value: 'x & <y>', group: 'One', editor: { type: 'note' } },
    { name: 'sizes', value: [1, 2], group: 'Two', editor: { type: 'array' } },
  ];
  const designer = place();
  const onAfterEdit = (_index: number, { name }: { name?: unknown }, changes: object): void => void told.push([name, changes]);
  const grid = showProperties(designer, { data: rows, onAfterEdit });
  expect(call('propertygrid', grid, 'designer').is(designer)).toBe(true);
  await userEvent.click(grid.find('td')[1]);
  await userEvent.keyboard('b{Tab}');
  expect(document.activeElement?.textContent).toBe('x & <y>');
  expect($('dialog').length).toBe(0);
  await userEvent.keyboard('{Enter}');
  await userEvent.keyboard('&');
  await userEvent.click($('.button-main')[0]);
  await userEvent.keyboard('{Tab}{Tab}');
  expect(told).toEqual([
    ['id', { value: 'b' }],
    ['hint', {}],
    ['hint', { value: 'x & <y>&' }],
  ]);
  expect(rows.map(({ value }) => value)).toEqual(['b', 'x & <y>&', [1, 2]]);
});
