// The header row: what the columns are, and what a grid adds to it.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import { text } from '../../data/texts';
import { guard, parseOptions } from '../../kit/control/registry';
import { family } from '../family';
import { call } from './grid';
import type { Column, Grid, GridProfile, HeadPart } from './model';
import type { ColumnOptions, GridOptions } from './types';

const ADDED = ['command', 'rownumber', 'rowcheck'];

/** The header cells of the columns, without those that the grid added. */
export function headCells(table: Element | undefined): HTMLTableCellElement[] {
  const row = (table as HTMLTableElement | undefined)?.tHead?.rows[0];
  return row ? [...row.cells].filter((cell) => !ADDED.some((name) => cell.classList.contains(name))) : [];
}

/** A date is one word, though browsers break lines at its hyphens. */
const isDate = (format?: string): boolean => /yy/i.test(format ?? '');

/** Class words by which a column is hidden or kept on one line, in its header cell and in every other one. */
export function columnClasses({ hidden, format, nowrap = isDate(format), showxs, showsm, required }: Partial<ColumnOptions>): string[] {
  const { column } = family().skin.grid;
  const words: [unknown, string][] = [
    [hidden, column.hidden],
    [nowrap, column.nowrap],
    [showxs === false, column.narrow],
    [showsm === false, column.middle],
    [required && !hidden && (showxs === false || showsm === false), 'is-needed'],
  ];
  return words.filter(([given]) => given).map(([, word]) => word);
}

/** Works out what a column's cells share. */
export function dressColumn(options: ColumnOptions, { showColumnTitle }: GridOptions): Column {
  const classes = columnClasses(options).join(' ');
  const style = options.alignment ? ` style="text-align:${escapeText(options.alignment)}"` : '';
  const label = `table-cell-label${showColumnTitle === false ? ' hide' : ''}`;
  return Object.assign(options, {
    cell: `<td data-field="${escapeText(options.field)}"${classes && ` class="${classes}"`}${style}>`,
    label: `<b class="${label}">${escapeText(options.title)}</b>`,
  });
}

/** The options of all columns in their order. Several may show one field, each in its own way. */
export const columnOptions = (grid: Grid): ColumnOptions[] =>
  call(grid, 'getColumnFields').flatMap((field, i, fields) => {
    const before = fields.slice(0, i).filter((one) => one === field).length;
    return call(grid, 'getColumnOption', field, before) ?? [];
  });

/** Reads the columns anew; done once for each read, not for each cell. */
export function readColumns(grid: Grid): void {
  grid.columns = columnOptions(grid).map((options) => dressColumn(options, grid.options));
}

const read = (cell: Element): Partial<ColumnOptions> =>
  guard(`datagrid #${cell.closest('table')?.id} column`, cell, () => parseOptions(cell), {});

const fields = new WeakMap<Element, { text: string | null; field?: string }>();

/** The field of a header cell; its options are read again only when their text has changed. */
function fieldOf(cell: Element): string | undefined {
  const written = cell.getAttribute('data-options');
  let known = fields.get(cell);
  if (known?.text !== written || !known) {
    known = { text: written, field: read(cell).field };
    fields.set(cell, known);
  }
  return known.field;
}

export const getColumnFields = (set: JQuery): string[] => headCells(set.get(0)).map((cell) => fieldOf(cell) as string);

/**
 * A new record at every call, with the width of the header cell as it is on screen. That is measured when somebody asks for it: the browser
 * has to lay out the page.
 */
export function getColumnOption(set: JQuery, field: string, before = 0): ColumnOptions | undefined {
  const cell = headCells(set.get(0)).filter((one) => fieldOf(one) === field)[before];
  if (!cell) return undefined;
  let width: number | undefined;
  return Object.defineProperty({ ...read(cell) } as ColumnOptions, 'width', {
    enumerable: true,
    configurable: true,
    get: () => (width ??= cell.offsetWidth),
    set(given: number) {
      width = given;
    },
  });
}

const sortButton = (title: string): string => family().skin.grid.signButton('sort-btn', 'sort', `${text('sort').trim()}: ${title.trim()}`);

function dressColumns(table: HTMLTableElement, sorts: boolean): void {
  for (const cell of headCells(table)) {
    const options = read(cell);
    cell.classList.add(...columnClasses(options));
    if (options.alignment) cell.style.textAlign = options.alignment;
    if (sorts && options.sortable && !cell.querySelector('.sort-btn')) $(cell).append(sortButton(cell.textContent ?? ''));
  }
  showOrder(table);
}

/** Marks the column by which the rows are sorted; without a button none is. */
export function showOrder(table: HTMLTableElement, button?: Element, order?: string): void {
  for (const one of $(table.tHead ?? [])
    .find('.sort-btn')
    .get()) {
    $(one)
      .toggleClass(family().skin.grid.sortSign, one !== button)
      .removeClass('asc desc')
      .closest('th')
      .removeAttr('aria-sort');
  }
  if (!button || !order) return;
  $(button)
    .addClass(order)
    .closest('th')
    .attr('aria-sort', order === 'asc' ? 'ascending' : 'descending');
}

function commandHead(asks: boolean): string {
  const { commands, signButton } = family().skin.grid;
  const button = signButton('autoquery-btn', 'search', text('openAutoQuery').trim(), 'reloadAutoQuery');
  return `<th class="${commands.head}">${asks ? button : ''}</th>`;
}

/** Adds what the options ask for to the header row; what an earlier start added stays single. */
export function dressHead(table: HTMLTableElement, options: GridOptions, profile: GridProfile): void {
  const has = (part: HeadPart): boolean => profile.head.includes(part);
  const row = $(table.tHead?.rows[0] ?? []);
  const lead = (name: string, markup: string): void => {
    if (!row.children(`.${name}`).length) row.prepend(markup);
  };
  dressColumns(table, has('sort'));
  if (has('command')) lead('command', commandHead(has('autoquery') && !!options.autoQueryColumn));
  const all = escapeText(text('selectAll').trim());
  if (has('rowcheck') && options.showCheckbox)
    lead('rowcheck', `<th class="rowcheck" title="${all}"><input type="checkbox" aria-label="${all}"></th>`);
  if (has('rownumber') && options.rownumbers) lead('rownumber', '<th class="rownumber"></th>');
}

const CAPTIONS: Record<string, string> = { delete: 'remove', export: 'exports' };

/** Toolbar captions that are keys of the string table show its texts. */
export function localiseToolbar(toolbar: JQuery): void {
  const { tool, caption: captions } = family().skin.grid;
  for (const caption of toolbar.find(`${tool} ${captions}`).get()) {
    const key = (caption.textContent ?? '').trim().toLowerCase();
    const found = text(CAPTIONS[key] ?? key);
    if (found) caption.textContent = found;
  }
}
