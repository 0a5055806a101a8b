// Rows as markup: one text for many rows. Values stand in it as text; only what a formatter answers is markup.
import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { report } from '../registry';
import type { Column } from './columns';
import type { ColumnOptions, GridOptions } from './types';

const COMMANDS = [
  ['viewCommandVisible', 'viewRow', 'view', 'eye-open'],
  ['editCommandVisible', 'edit_row', 'edit', 'pencil'],
  ['deleteCommandVisible', 'delete_row', 'remove', 'remove'],
] as const;

/** The row commands that the options show: operation, caption and icon. */
export const commandsOf = (options: GridOptions): { command: 'viewRow' | 'edit_row' | 'delete_row'; caption: string; icon: string }[] =>
  COMMANDS.filter(([visible]) => options[visible]).map(([, command, key, icon]) => ({ command, caption: text(key).trim(), icon }));

function commandCell(options: GridOptions): string {
  const commands = commandsOf(options);
  const buttons = commands.map(({ command, caption, icon }) => {
    const title = escapeText(caption);
    return `<button type="button" class="datagrid-btn hidden-xs glyphicon glyphicon-${icon}" command="${command}" title="${title}" aria-label="${title}"></button>`;
  });
  const names = escapeText(commands.map(({ caption }) => caption).join(', '));
  const menu = `<button type="button" class="datagrid-btn visible-xs-inline-block glyphicon glyphicon-th-list" command="showCommand" aria-haspopup="true" aria-label="${names}"></button>`;
  return `<td class="datagrid-command nowrap">${buttons.join('')}${commands.length ? menu : ''}</td>`;
}

/** The number of a body row over all pages. */
export const rowNumber = ({ pageSize = 0, page = 1 }: GridOptions, index: number): number => pageSize * (page - 1) + index + 1;

/** A cell's content, after its label. */
export function valueMarkup(column: Column, row: Row, index: number, failed: (column: Column, error: unknown) => void): string {
  const value = row[column.field] ?? '';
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
export function rowMarkup(table: Element | undefined, options: GridOptions & { rowType?: string }, columns: readonly Column[]): Markup {
  const isFooter = options.rowType === 'footer';
  const reported = new Set<unknown>();
  const failed = (of: unknown, error: unknown): void => {
    // One fault in a formatter meets every row; it is told once.
    const what = of === options.rowStyler ? 'rowStyler' : `formatter of "${(of as Column).field}"`;
    if (!reported.has(of)) report(`datagrid ${what}`, table, error);
    reported.add(of);
  };
  const label = escapeText(text('select').trim());
  const check = isFooter ? '' : `<input type="checkbox" aria-label="${label}">`;
  const lead = `${options.showCheckbox ? `<td class="datagrid-checkbox">${check}</td>` : ''}${
    isFooter ? '<td class="datagrid-command nowrap"></td>' : commandCell(options)
  }`;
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
    let markup = `<tr${style(row, index)}>${number(index)}${lead}`;
    for (const column of columns) markup += `${column.cell}${column.label}${valueMarkup(column, row, index, failed)}</td>`;
    return `${markup}</tr>`;
  };
}
