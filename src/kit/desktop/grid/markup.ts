// Rows as markup: one text for many rows. Values stand in it as text; only what a formatter answers is markup.
import { escapeText } from '../../../data/markup';
import { type Row, valueIn } from '../../../data/records';
import { text } from '../../../data/texts';
import { report } from '../../control/registry';
import { isNumbers, leastWidths } from './columns';
import type { Column, Grid, Part } from './grid';
import type { GridColumn, GridOptions } from './types';

const WIDE = /[\u2e80-\uffef]/;
/** Pixels that a letter takes; Chinese ones take two of them. */
const LETTER = 7;
const PADDING = 16;

/**
 * Whether a text is longer than its column. Only such cells cut it off with an ellipsis, since every cell that clips makes scrolling slower.
 * Where this errs, the next cell covers what hangs over.
 */
export function isLong(shown: string, width: number): boolean {
  const room = (width - PADDING) / LETTER;
  const letters = shown.includes('<') ? shown.replace(/<[^>]*>/g, '') : shown;
  return letters.length > room || (letters.length * 2 > room && WIDE.test(letters)) || (letters === '' && shown !== '');
}

/** One fault in a page's formatter meets every row; it is told once for each drawing. */
function tellOnce(grid: Grid): <T>(what: string, work: () => T, otherwise: T) => T {
  const told = new Set<string>();
  return (what, work, otherwise) => {
    try {
      return work();
    } catch (error) {
      if (!told.has(what)) report(`datagrid ${what}`, grid.element, error);
      told.add(what);
      return otherwise;
    }
  };
}

/** The number of a row over all pages. */
export const rowNumber = ({ pagination, pageSize = 0, page = 1 }: GridOptions, index: number): string =>
  `${(pagination ? pageSize * (page - 1) : 0) + index + 1}`;

/** What stands in a body cell: its class words, its style and its content. */
type Content = (row: Row, index: number) => { words: string; style?: string; inside: string };

function contentOf(grid: Grid, column: Column, safely: ReturnType<typeof tellOnce>): Content {
  const { field, formatter, styler, alignment, checkbox, command } = column;
  if (isNumbers(column)) return (_row, index) => ({ words: 'datagrid-number', inside: rowNumber(grid.options, index) });
  if (checkbox) {
    const label = escapeText(text('select').trim());
    const box = (checked: string): string => `<input type="checkbox" tabindex="-1" aria-label="${label}"${checked}>`;
    return (row) => ({ words: 'datagrid-check', inside: box(grid.ticked.has(row) ? ' checked' : '') });
  }
  const side = alignment && alignment !== 'left' ? `at-${alignment}` : '';
  const width = leastWidths(grid)(column);
  const asText = (value: unknown): string => escapeText(value);
  const show = formatter
    ? (value: unknown, row: Row, index: number): string =>
        safely(`formatter of "${field}"`, () => `${formatter.call(column as GridColumn, value, row, index) ?? ''}`, asText(value))
    : asText;
  return (row, index) => {
    const value = valueIn(row, field);
    const inside = show(value ?? '', row, index);
    const style = styler && safely(`styler of "${field}"`, () => styler.call(column as GridColumn, value, row, index), undefined);
    const words = command ? 'datagrid-command' : isLong(inside, width) ? `${side} is-long`.trim() : side;
    return { words, style, inside };
  };
}

const attribute = (name: string, value: string | undefined): string => (value ? ` ${name}="${escapeText(value)}"` : '');

/** Draws single cells, as the markup of whole rows has them. */
export function cellDrawer(grid: Grid): (cell: HTMLTableCellElement, column: Column, row: Row, index: number) => void {
  const safely = tellOnce(grid);
  return (cell, column, row, index) => {
    const { words, style = '', inside } = contentOf(grid, column, safely)(row, index);
    cell.removeAttribute('title'); // it told the former text
    cell.className = words;
    cell.style.cssText = style;
    cell.innerHTML = inside;
  };
}

/** What gives the style of a whole row, as the page wants it for what the row holds now; nothing where the page has none. */
export function rowStyle(grid: Grid, safely = tellOnce(grid)): ((row: Row, index: number) => string) | undefined {
  const { rowStyler } = grid.options;
  return rowStyler && ((row, index) => safely('rowStyler', () => rowStyler(index, row) || '', ''));
}

let made = 0;

/**
 * What makes the rows of all parts. To those who can't see it, a grid of two tables is one: each row of the first owns the cells of its other
 * half.
 */
export function rowMarkup(grid: Grid): (from: number, to: number) => string[] {
  const safely = tellOnce(grid);
  const { set, parts, selected } = grid;
  const isOne = parts.length === 1;
  const cellsOf = (part: Part): ((row: Row, index: number) => string) => {
    const role = isOne || part === parts[0] ? '' : ' role="gridcell"';
    const cells = part.columns.map((column) => ({ content: contentOf(grid, column, safely), hidden: column.hidden ? ' hidden' : '' }));
    return (row, index) => {
      let markup = '';
      for (const { content, hidden } of cells) {
        const { words, style, inside } = content(row, index);
        markup += `<td${role}${hidden}${words && ` class="${words}"`}${style ? attribute('style', style) : ''}>${inside}</td>`;
      }
      return markup;
    };
  };
  const makers = parts.map(cellsOf);
  const styleOf = rowStyle(grid, safely);
  return (from, to) => {
    const texts = parts.map(() => '');
    for (let index = from; index < to; index += 1) {
      const row = set.rows[index];
      const own = `${selected.has(row) ? ' class="selected"' : ''}${attribute('style', styleOf?.(row, index))}`;
      const state = selected.has(row) ? ' aria-selected="true"' : '';
      made += 1;
      texts[0] += `<tr${state}${isOne ? '' : ` aria-owns="row-${made}"`}${own}>${makers[0](row, index)}</tr>`;
      if (!isOne) texts[1] += `<tr id="row-${made}" role="none"${own}>${makers[1](row, index)}</tr>`;
    }
    return texts;
  };
}
