/*
 * Checks in a browser how rows and page links come out on screen. Each case starts from a reset
 * page, shows a grid and compares what can be read there.
 */
import $ from 'jquery';
import { beforeEach, expect, it } from 'vitest';
import { grid, onScreen, reset, START, show } from '../../../test/support/grid';

beforeEach(reset);

it('builds a row from the columns as a page script reads them', async () => {
  await show('');
  const columns = grid()
    .datagrid('getColumnFields')
    .flatMap((field) => grid().datagrid('getColumnOption', field) ?? []);
  const row = { ProductID: 7, ProductName: '<b>x</b>', UnitsInStock: 5 };
  // The row goes to the end of the body, after those of START. Its tags must show as text; taken
  // as markup they would vanish.
  $.fn.datagrid.methods.insertRow(row, grid().datagrid('options'), grid().children('tbody'), columns);
  expect(onScreen()).toBe(`${START} 7:<b>x</b>:5`);
});

it('names every sign of the list of pages for those who do not see it', async () => {
  await show('pagination:true,pageSize:2');
  const names = $('.pagination a')
    .get()
    .map((link) => link.getAttribute('aria-label') ?? link.textContent);
  expect(names).toEqual(['Refresh', 'First', 'Previous', '1', '2', 'Next', 'Last']);
});
