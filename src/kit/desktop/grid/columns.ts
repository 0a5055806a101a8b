// What the columns are, and how wide. Widths come from their options alone: nothing is measured while rows are drawn.
import $ from 'jquery';
import { pictureHeight } from '../../../data/formats/words';
import { guard, parseOptions } from '../../control/registry';
import { controlNamed } from '../control';
import type { Column, Grid, Part } from './grid';
import { rowToolView } from './rowTools';
import type { GridColumn, GridOptions } from './types';

const USUAL = 100;
/** A column of texts that shares the grid's width gets no narrower than this. */
const LEAST = 90;
const LINE = 28;

/** The row numbers, which the grid puts before the page's columns. */
const NUMBER = '_number';
export const isNumbers = ({ field }: GridColumn): boolean => field === NUMBER;

/** Whether a column shows something of the rows' own. */
export const hasData = (column: GridColumn): boolean => !isNumbers(column) && !column.checkbox && !column.expander && !column.command;

const written = new WeakMap<Element, GridColumn[]>();

/** The header cells of the page's markup, which the grid puts its own in the place of. */
function writtenColumns(table: HTMLTableElement): GridColumn[] {
  const read = (cell: HTMLTableCellElement): GridColumn => {
    const options = guard('datagrid column', cell, () => parseOptions(cell), {}) as unknown as GridColumn;
    const caption = cell.textContent?.trim();
    // One that its author has emptied is none: the column has its field's name then.
    const title = options.title === '' ? caption || undefined : (options.title ?? caption);
    return { markup: cell.getAttribute('data-options'), ...options, title };
  };
  const columns = written.get(table) ?? [...(table.tHead?.rows[0]?.cells ?? [])].map(read);
  written.set(table, columns);
  return columns;
}

/** A family's own formatters stand among the grid's operations, and markup may name them. */
const formatterNamed = (formatter: unknown): GridColumn['formatter'] =>
  (typeof formatter === 'string' ? controlNamed('datagrid')?.methods[formatter] : formatter) as GridColumn['formatter'];

const dress = (column: GridColumn): Column => ({
  ...column,
  formatter: formatterNamed(column.formatter),
  width: Number.parseFloat(`${column.width}`) || (column.checkbox ? 32 : USUAL),
});

/** The columns of each part, frozen ones first. What the grid adds leads them. */
export function readColumns(table: HTMLTableElement, options: GridOptions): Column[][] {
  const own = ((options.columns as GridColumn[])?.flat() ?? writtenColumns(table)) as GridColumn[];
  const view = options.rowToolItems?.length ? rowToolView : options.view;
  const added: GridColumn[] = view?.columns?.(options) ?? [];
  if (options.showCheckbox && !own.some(({ checkbox }) => checkbox)) added.unshift({ field: '_check', checkbox: true });
  if (options.rownumbers) added.unshift({ field: NUMBER, width: 52, alignment: 'right' });
  const frozen = own.filter((column) => column.frozen);
  const others = own.filter((column) => !column.frozen);
  const parts = frozen.length ? [[...added, ...frozen], others] : [[...added, ...others]];
  return parts.map((columns) => columns.map(dress));
}

/** All rows are as high as the highest picture that a format names, or as a line of text. */
export const rowHeight = ({ options, parts }: Grid): number =>
  options.rowHeight ??
  Math.max(LINE, ...parts.flatMap(({ columns }) => columns.map(({ format, width }) => pictureHeight(format, width) + 5)));

/** The columns that share the grid's width. */
const sharing = ({ options, parts }: Grid): Column[] =>
  options.fitColumns ? parts[parts.length - 1].columns.filter((column) => !column.hidden && hasData(column)) : [];

/**
 * What each column has at least: texts that share the grid's width may get less than they ask for. A date or an amount that is cut short
 * says nothing, or something else.
 */
export function leastWidths(grid: Grid): (column: Column) => number {
  const shared = sharing(grid);
  return (column) => (shared.includes(column) && !column.format ? Math.min(column.width, LEAST) : column.width);
}

/**
 * Lays out the columns by one text that all rows of a part share. It stands in properties that end at the rows: a variable would reach every
 * button and picture in them.
 */
export function layOut(grid: Grid): void {
  const shared = sharing(grid);
  const leastOf = leastWidths(grid);
  let room = 0;
  for (const { table, columns } of grid.parts) {
    const shown = columns.filter(({ hidden }) => !hidden);
    const track = (column: Column): string =>
      shared.includes(column) ? `minmax(${leastOf(column)}px,${column.width}fr)` : `${column.width}px`;
    const least = shown.reduce((sum, column) => sum + leastOf(column), 0);
    $(table).css({ gridTemplateColumns: shown.map(track).join(' '), flexBasis: least });
    room += least;
  }
  $(grid.view).children().css('width', room);
}

/** A cell of the column: its title or, in a grid without titles, one of its last row. */
const anyCell = ({ parts }: Grid, column: Column): HTMLTableCellElement | undefined =>
  parts.flatMap(({ head, table, columns }) => {
    const line = head.hidden ? [...(table.tBodies[0]?.rows ?? [])].pop() : head.rows[0];
    return line?.cells[columns.indexOf(column)] ?? [];
  })[0];

/** As wide as it is on screen. */
export const shownWidth = (grid: Grid, column: Column): number =>
  sharing(grid).includes(column) ? (anyCell(grid, column)?.offsetWidth ?? column.width) : column.width;

/** Where columns share the width, those behind this one give or take the difference. */
export function setWidth(grid: Grid, column: Column, wanted: number): void {
  const width = Math.round(Math.max(wanted, 24));
  const shared = sharing(grid);
  if (shared.includes(column)) {
    const widths = shared.map((one) => shownWidth(grid, one));
    const behind = shared.slice(shared.indexOf(column) + 1);
    const room = behind.reduce((sum, one) => sum + widths[shared.indexOf(one)], 0);
    const left = room - (width - widths[shared.indexOf(column)]);
    if (left < behind.reduce((sum, one) => sum + Math.min(widths[shared.indexOf(one)], LEAST), 0)) return;
    shared.forEach((one, i) => {
      one.width = behind.includes(one) ? (widths[i] * left) / room : widths[i];
    });
  }
  column.width = width;
  layOut(grid);
}

export const partOf = ({ parts }: Grid, column: Column): Part | undefined => parts.find(({ columns }) => columns.includes(column));
