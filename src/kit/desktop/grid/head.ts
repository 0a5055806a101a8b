// The tables of a grid with their header, and the lines above and below the rows.
import $ from 'jquery';
import { text } from '../../../data/texts';
import { isNumbers, layOut, readColumns, rowHeight } from './columns';
import type { Column, Grid, Part } from './grid';

interface Cell {
  cell: HTMLTableCellElement;
  column: Column;
}

let made = 0;

/** Adds a line over all parts, which are one to those who can't see it, and answers its cells. */
export function addLine({ parts }: Grid, section: 'head' | 'foot', role: 'columnheader' | 'gridcell'): Cell[] {
  made += 1;
  const id = `line-${made}`;
  return parts.flatMap((part, i) => {
    const line = part[section].insertRow();
    if (parts.length > 1) $(line).attr(i ? { id, role: 'none' } : { 'aria-owns': id });
    return part.columns.map((column) => {
      const cell = document.createElement(role === 'gridcell' ? 'td' : 'th');
      if (i) cell.setAttribute('role', role);
      cell.hidden = !!column.hidden;
      line.append(cell);
      return { cell, column };
    });
  });
}

function makePart(table: HTMLTableElement, columns: Column[]): Part {
  table.replaceChildren();
  return { table, columns, head: table.createTHead(), foot: table.createTFoot() };
}

function fillTitle({ cell, column }: Cell): void {
  const { title, field, checkbox, sortable, command, alignment, markup, editor } = column;
  if (markup) cell.setAttribute('data-options', markup);
  if (isNumbers(column) || command) cell.className = 'datagrid-lead';
  else if (checkbox) {
    const all = text('selectAll').trim();
    cell.className = 'datagrid-check';
    $('<input type="checkbox" tabindex="-1">').attr({ 'aria-label': all, title: all }).appendTo(cell);
  } else {
    if (alignment && alignment !== 'left') cell.className = `at-${alignment}`;
    $('<span class="datagrid-title"></span>')
      .text(title ?? field)
      .appendTo(cell);
    if (typeof editor === 'object' && editor.options?.required) cell.classList.add('is-required');
    if (sortable) cell.setAttribute('aria-sort', 'none');
    cell.setAttribute('aria-keyshortcuts', 'Shift+ArrowLeft Shift+ArrowRight');
    $('<span class="datagrid-edge"></span>').appendTo(cell);
  }
}

/** Shows by which column the rows are sorted. */
export function showOrder({ parts, options: { sort, order } }: Grid): void {
  for (const { head, columns } of parts)
    columns.forEach(({ field, sortable }, i) => {
      const direction = order === 'desc' ? 'descending' : 'ascending';
      if (sortable) head.rows[0].cells[i].setAttribute('aria-sort', field === sort ? direction : 'none');
    });
}

/** What a family has added under the titles, by the names of its lines. */
const addedCells = ({ parts }: Grid): Map<string, HTMLTableCellElement[]> => {
  const added = new Map<string, HTMLTableCellElement[]>();
  for (const { head } of parts)
    for (const { dataset, cells } of head.rows) if (dataset.name) added.set(dataset.name, [...(added.get(dataset.name) ?? []), ...cells]);
  return added;
};

/** Builds the tables anew, by the columns as the options have them now. What a family has added moves along with its columns. */
export function buildHead(grid: Grid): void {
  const { element, options, view } = grid;
  const added = addedCells(grid);
  const columns = readColumns(element, options);
  const tables = columns.length > 1 ? [document.createElement('table'), element] : [element];
  view.firstElementChild?.replaceChildren(...tables);
  grid.parts = tables.map((table, i) => makePart(table, columns[i]));
  $(tables[0]).attr('role', 'grid');
  if (tables.length > 1) {
    $(tables[0]).addClass('datagrid-frozen').attr('aria-label', element.getAttribute('aria-label'));
    $(element).attr('role', 'presentation');
  }
  for (const cell of addLine(grid, 'head', 'columnheader')) fillTitle(cell);
  for (const [name, former] of added)
    for (const { cell, column } of headerRow(grid, name)) {
      const [own] = former.splice(
        former.findIndex(({ dataset }) => dataset.field === column.field),
        1,
      );
      if (!own) continue;
      cell.className = own.className;
      cell.append(...own.childNodes);
    }
  for (const { head } of grid.parts) head.hidden = options.showHeader === false;
  view.style.setProperty('--line-height', `${rowHeight(grid)}px`);
  layOut(grid);
  showOrder(grid);
}

/**
 * One more line under the titles, for what a family adds there: a cell for each column, marked with its field. It stands in all parts, and is
 * made once for each name.
 */
export function headerRow(grid: Grid, name: string): Cell[] {
  const standing = grid.parts.flatMap(({ head, columns }) => {
    const line = [...head.rows].find(({ dataset }) => dataset.name === name);
    return line ? columns.map((column, i) => ({ cell: line.cells[i], column })) : [];
  });
  if (standing.length) return standing;
  const cells = addLine(grid, 'head', 'gridcell');
  for (const { cell, column } of cells) {
    cell.dataset.field = column.field;
    (cell.parentElement as HTMLElement).dataset.name = name;
  }
  return cells;
}
