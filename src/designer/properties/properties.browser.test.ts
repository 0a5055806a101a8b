// Property grids whose values have editors of their own, in the row and in windows.
import $ from 'jquery';
import { afterEach, expect } from 'vitest';
import { userEvent } from 'vitest/browser';
import { withKeys } from '../../../test/support/keys';
import '../../bundles/desktopkit';
import '../../../app/styles/desktop.css';
import '../support/helpers';
import '../support/kit';
import { call, controlNamed } from '../../kit/desktop/control';
import type { GridEditor } from '../../kit/desktop/grid';
import { showProperties } from './grid';
import './table';
import { propertyWindow } from './window';

/**
 * These defaults are shared by all grids, so an editor added here is found by rows that name it as
 * their type.
 */
const table = controlNamed('datagrid')?.defaults.editors as Record<string, GridEditor>;
// The smallest window editor, without checks or buttons of its own, so that the test meets only
// what `propertyWindow` itself does.
table.note = propertyWindow({
  title: 'Note',
  width: 300,
  height: 200,
  build: ({ element }) => {
    const field = $('<textarea>').appendTo(element);
    return { write: (value) => void field.val(value), read: () => `${field.val()}` };
  },
});

// Grids and dialogs hang on the body; what one test leaves there would be found by the selectors
// of the next.
afterEach(() => {
  document.body.textContent = '';
});

/**
 * The class is where the `designer` operation stops its search, and the fixed height makes a long
 * sheet scroll.
 */
const place = (): JQuery => $('<div style="width:300px;height:300px" class="tarn-designer"></div>').appendTo(document.body);

withKeys('takes what is typed in rows and in windows as it is, into the row that it belongs to', async () => {
  const told: unknown[] = [];
  const rows = [
    { name: 'id', value: 'a', group: 'One', editor: 'text', tip: 'Its "name" for scripts.' },
    { name: 'hint', value: 'x & <y>', group: 'One', editor: { type: 'note' } },
    { name: 'sizes', value: [1, 2], group: 'Two', editor: { type: 'array' } },
  ];
  const designer = place();
  const onAfterEdit = (_index: number, { name }: { name?: unknown }, changes: object): void => void told.push([name, changes]);
  const grid = showProperties(designer, { data: rows, onAfterEdit });
  expect(call('propertygrid', grid, 'designer').is(designer)).toBe(true);
  // The tip follows the name after a colon, and its quotation marks must survive the escaping in
  // the attribute.
  expect(
    grid
      .find('[title]')
      .get()
      .map(({ title }) => title),
  ).toEqual(['id: Its "name" for scripts.', 'hint', 'sizes']);
  await userEvent.click(grid.find('td')[1]);
  await userEvent.keyboard('b{Tab}');
  // Tab has moved on to the value of `hint`, whose markup characters are shown as text. Reaching
  // the cell opens no window yet; Enter does that.
  expect(document.activeElement?.textContent).toBe('x & <y>');
  expect($('dialog').length).toBe(0);
  await userEvent.keyboard('{Enter}');
  await userEvent.keyboard('&');
  await userEvent.click($('.button-main')[0]);
  await userEvent.keyboard('{Tab}{Tab}');
  // An edit that changes nothing is told as {}. The new text comes from OK, through the grid's
  // `setValue`, which tells its own change.
  expect(told).toEqual([
    ['id', { value: 'b' }],
    ['hint', {}],
    ['hint', { value: 'x & <y>&' }],
  ]);
  // Tabbing past `sizes` must leave it a list and not turn it into text.
  expect(rows.map(({ value }) => value)).toEqual(['b', 'x & <y>&', [1, 2]]);
});

withKeys('stays where it is when the properties of something else are shown', async () => {
  // Rows 0 to 4 are in First, 5 to 29 in Second and 30 to 39 in Third; folding First therefore
  // leaves 35 of the 40 visible.
  const sheet = (value: string) =>
    Array.from({ length: 40 }, (_row, i) => ({
      name: `p${i}`,
      value,
      group: i < 5 ? 'First' : i < 30 ? 'Second' : 'Third',
      editor: 'text',
    }));
  const [one, other] = [sheet('one'), sheet('other')];
  const grid = showProperties(place(), { data: one });
  const view = grid.closest('.datagrid-view');
  await userEvent.click(grid.find('[data-group=First]')[0], { position: { x: 60, y: 5 } });
  expect(grid.find('tr:visible').length).toBe(35);
  await userEvent.click(grid.find('tr:contains(p20) > td')[1]);
  await userEvent.keyboard('{Control>}a{/Control}new');
  const top = view.scrollTop();
  // Were the view still at its top, the later comparison of positions would prove nothing.
  expect(top).toBeGreaterThan(0);
  // Loading waits in the callback until the open edit has ended, so 'new' lands in the old sheet
  // and the other one keeps its own value.
  call('propertygrid', grid, 'endEdit', () => call('propertygrid', grid, 'loadData', other));
  expect([one[20].value, other[20].value, view.scrollTop(), grid.find('tr:visible').length]).toEqual(['new', 'other', top, 35]);
  // The selection keeps its place, not its row object: it is now row 20 of the new sheet.
  expect(call('propertygrid', grid, 'getSelected')).toBe(other[20]);
  // No click comes before these keys, so they also show that the grid still has the keyboard after
  // loading.
  await userEvent.keyboard('{F2}again{Enter}{ArrowDown}{F2}{Control>}a{/Control}next{Enter}');
  expect([other[20].value, other[21].value]).toEqual(['again', 'next']);
});

withKeys('folds its groups by keyboard, and a press ticks a box', async () => {
  const rows = [
    { name: 'a', value: '1', group: 'One', editor: 'text' },
    { name: 'b', value: '2', group: 'Two', editor: 'text' },
    { name: 'c', value: 'false', group: 'Two', editor: { type: 'checkbox', options: { on: true, off: false } } },
  ];
  const grid = showProperties(place(), { data: rows });
  // Group headings have no cells here, so with two cells a row this is the name of `b`. Folding
  // Two then leaves only row `a`.
  await userEvent.click(grid.find('td')[2]);
  await userEvent.keyboard('{ArrowLeft}');
  expect(grid.find('tr:visible').length).toBe(1);
  await userEvent.keyboard('{ArrowUp}{ArrowDown}{Enter}{ArrowDown}');
  // `c` belongs to Two, so it can have the keyboard only after the group has been unfolded again.
  expect(document.activeElement?.textContent).toBe('c');
  await userEvent.click(grid.find('td')[5]);
  // The text 'false' counts as not ticked; the press stores the `on` option itself, the boolean
  // true and not a text.
  expect(rows[2].value).toBe(true);
});
