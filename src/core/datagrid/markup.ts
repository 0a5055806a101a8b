// Rows as markup: one text for many rows. Values stand in it as text; only what a formatter answers is markup.
import { escapeText } from '../../data/markup';
import { type Row, valueIn } from '../../data/records';
import { showsTotal } from '../../data/rowset';
import { text } from '../../data/texts';
import { report } from '../../kit/control/registry';
import type { RowCommand } from '../../kit/skin';
import { family } from '../family';
import type { Column, Grid, RowCommands } from './model';
import type { ColumnOptions, GridOptions } from './types';

export const CHANGING = ['insert_row', 'edit_row', 'delete_row'];

/** The commands of one row, as its menu offers them. */
export function commandsFor({ options, profile }: Grid, row: Row): readonly RowCommand[] {
  const commands = profile.commands(options);
  const own = typeof commands === 'function' ? commands(row) : commands;
  return options.readonly ? own.filter(({ command }) => !CHANGING.includes(command)) : own;
}

const commandCell = (commands: readonly RowCommand[]): string => {
  const { commands: look, rowCommands } = family().skin.grid;
  return `<td class="${look.cell}">${rowCommands(commands)}</td>`;
};

/** The number of a body row over all pages. */
export const rowNumber = ({ pageSize = 0, page = 1 }: GridOptions, index: number): number => pageSize * (page - 1) + index + 1;

/** A cell's content, after its label. */
export function valueMarkup(column: Column, row: Row, index: number, failed: (column: Column, error: unknown) => void): string {
  const value = valueIn(row, column.field) ?? '';
  if (!column.formatter) return escapeText(value);
  try {
    const shown = column.formatter.call(column as ColumnOptions, value, row, index);
    return `${shown ?? ''}`;
  } catch (error) {
    failed(column, error);
    return escapeText(value);
  }
}

type Markup = (row: Row, index: number) => string;

/** What makes the rows of one section: everything that is the same for all of them is worked out once. */
export function rowMarkup(
  table: Element | undefined,
  options: GridOptions & { rowType?: string },
  columns: readonly Column[],
  commandsOf: RowCommands,
): Markup {
  const isFooter = options.rowType === 'footer';
  const reported = new Set<unknown>();
  const failed = (of: unknown, error: unknown): void => {
    // One fault in a formatter meets every row; it is told once.
    const what = of === options.rowStyler ? 'rowStyler' : `formatter of "${(of as Column).field}"`;
    if (!reported.has(of)) report(`datagrid ${what}`, table, error);
    reported.add(of);
  };
  const untotalled = isFooter ? columns.filter((column) => !showsTotal(column, columns)) : [];
  const label = escapeText(text('select').trim());
  const check = isFooter ? '' : `<input type="checkbox" aria-label="${label}">`;
  const box = options.showCheckbox ? `<td class="datagrid-checkbox">${check}</td>` : '';
  const commands = isFooter ? [] : commandsOf(options);
  const shared = typeof commands === 'function' ? undefined : box + commandCell(commands);
  const lead = (row: Row): string => shared ?? box + commandCell((commands as (row: Row) => RowCommand[])(row));
  const number = (index: number): string =>
    options.rownumbers ? `<td class="datagrid-rownumber nowrap">${isFooter ? '' : rowNumber(options, index)}</td>` : '';
  const style = (row: Row, index: number): string => {
    if (isFooter || !options.rowStyler) return '';
    try {
      const given = options.rowStyler(index, row);
      return given ? ` style="${escapeText(given)}"` : '';
    } catch (error) {
      failed(options.rowStyler, error);
      return '';
    }
  };
  return (row, index) => {
    let markup = `<tr${style(row, index)}>${number(index)}${lead(row)}`;
    for (const column of columns)
      markup += `${column.cell}${column.label}${untotalled.includes(column) ? '' : valueMarkup(column, row, index, failed)}</td>`;
    return `${markup}</tr>`;
  };
}
