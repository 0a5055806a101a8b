// The body and the footer on screen. The row at a position of the body is the row at that position of the row set.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { report } from '../../kit/control/registry';
import { markLine, markLines } from '../../kit/unstored';
import { dressColumn } from './columns';
import { call, gridOf, methodsOf, rowAt } from './grid';
import { showRows } from './longTable';
import { rowMarkup, rowNumber, valueMarkup } from './markup';
import type { Column, Grid } from './model';
import { hasPlaceholders } from './placeholders';
import type { ColumnOptions, GridOptions } from './types';
import { tellRows } from './unread';

type InsertRow = (row: Row, options: GridOptions & { rowType?: string }, section: JQuery, columns: ColumnOptions[]) => JQuery;

/** Builds one row at the end of a section; whole pages of rows are built as one text instead. */
export const insertRow: InsertRow = (row, options, section, columns) => {
  const index = section.children().length;
  const dressed = columns.map((column) => ('cell' in column ? (column as Column) : dressColumn({ ...column }, options)));
  const table = section.closest('table');
  const commands = gridOf(table)?.profile.commands ?? (() => []);
  const element = $(rowMarkup(table.get(0), options, dressed, commands)(row, index)).appendTo(section);
  $.fn.datagrid.methods.renderRow(element);
  return element;
};

/** A page script may have put its own way of building rows in place. */
export const ownInsert = (grid: Grid): InsertRow | undefined => {
  const { insertRow: inForce } = methodsOf(grid) as { insertRow?: InsertRow };
  return inForce === insertRow ? undefined : inForce;
};

const renderRows = (grid: Grid, rows: JQuery): void => (methodsOf(grid) as { renderRow?: (row: JQuery) => void }).renderRow?.(rows);

/** Draws every row of the set. */
export function drawRows(grid: Grid): void {
  const { element, options, set, columns } = grid;
  grid.pending?.stop();
  $(element.tHead ?? [])
    .find('.rowcheck input')
    .prop('checked', false); // none of the new rows is ticked
  const body = element.tBodies[0] ?? element.createTBody();
  tellRows(grid);
  body.textContent = '';
  element.classList.remove('has-edit');
  const own = ownInsert(grid);
  if (own) {
    grid.pending = undefined;
    element.classList.remove('long-table');
    for (const row of set.rows) own(row, options, $(body), columns);
    return;
  }
  const markup = rowMarkup(element, options, columns, grid.profile.commands);
  grid.pending = showRows(element, {
    count: set.rows.length,
    markup: (from, to) => {
      let text = '';
      for (let index = from; index < to; index += 1) text += markup(set.rows[index], index);
      return text;
    },
    added: (rows) => {
      if (rows.some(hasPlaceholders)) renderRows(grid, $(rows));
    },
    // A handler of the page that looks at the table after a read must find it whole.
    whole: !!options[grid.profile.events.load],
  });
  if (body.rows[0]) body.rows[0].tabIndex = 0; // the arrow keys lead on from there
}

/** What is computed from the user's changes and from what others have brought into the same rows follows. Answers whether there are such rows. */
export function followNews({ element, set, options }: Grid): boolean {
  const merged = set.takeMerged();
  const controls = [element.id, options.editForm ?? []].flat(); // either may have made something of the row
  for (const { row, own, news } of merged)
    for (const field of news) for (const id of controls) $.triggerValueChanged(id, field, { own, row });
  return merged.length > 0;
}

/** Draws the body again after its rows have changed without a read. */
export function redrawAll(grid: Grid): void {
  drawRows(grid);
  drawSigns(grid);
  call(grid, 'createPageTotal');
}

/** Puts the row at a position of the set into the body. */
export function drawRow(grid: Grid, index: number): void {
  const { element, options, set, columns } = grid;
  tellRows(grid);
  grid.pending?.upTo(Number.POSITIVE_INFINITY);
  const body = element.tBodies[0];
  const own = ownInsert(grid);
  const row = own
    ? own(set.rows[index], options, $(body), columns)
    : $(rowMarkup(element, options, columns, grid.profile.commands)(set.rows[index], index)).appendTo(body);
  if (index < body.rows.length - 1) row.insertBefore(body.rows[index]);
  if (!own) renderRows(grid, row);
}

/** Writes the row numbers from a position on. */
export function renumber(grid: Grid, from: number): void {
  if (!grid.options.rownumbers) return;
  const rows = grid.element.tBodies[0].rows;
  for (let index = from; index < rows.length; index += 1) rows[index].cells[0].textContent = `${rowNumber(grid.options, index)}`;
}

export function removeRowAt(grid: Grid, index: number): void {
  grid.pending?.upTo(Number.POSITIVE_INFINITY);
  const row = rowAt(grid, index);
  const next = row?.nextElementSibling ?? row?.previousElementSibling;
  if (row?.tabIndex === 0) next?.setAttribute('tabindex', '0'); // else the tab key would reach none
  row?.remove();
  renumber(grid, index);
}

/** The columns' cells of a body row, with their columns. */
export function cellsOf(grid: Grid, index: number): { cell: HTMLTableCellElement; column: Column }[] {
  const row = rowAt(grid, index);
  if (!row) return [];
  const cells = [...row.cells].slice(-grid.columns.length || row.cells.length);
  return cells.map((cell, i) => ({ cell, column: grid.columns[i] }));
}

/** Shows which rows could not be stored. */
export const drawSigns = (grid: Grid): void => markLines(grid.element, grid.set.rows, (index) => [rowAt(grid, index) ?? []].flat());

/**
 * Draws the values of a body row again, or those of some columns alone, which may show other values while the row is in edit. A cell whose
 * field the row lacks may hold something of the page's own; an editor in it goes all the same.
 */
export function redrawRow(grid: Grid, index: number, columns?: readonly Column[], row = grid.set.rows[index]): void {
  const failed = (_column: Column, error: unknown): void => report('datagrid', grid.element, error);
  for (const { cell, column } of cellsOf(grid, index)) {
    if (columns && !columns.includes(column)) continue;
    const wasEdited = cell.classList.contains('is-edited');
    if (wasEdited) $(cell).removeClass('is-edited').css('width', '').empty();
    if (wasEdited || column.field in row) cell.innerHTML = column.label + valueMarkup(column, row, index, failed);
  }
  const element = rowAt(grid, index);
  if (element) markLine(element, grid.set.rows[index]);
  if (element && hasPlaceholders(element)) renderRows(grid, $(element));
}
