// The rows on screen. The line at a position is the row at that position of the row set, in each part of the grid.
import { escapeText } from '../../../data/markup';
import type { Row } from '../../../data/records';
import { showsTotal } from '../../../data/rowset/figures';
import { inSlices } from '../../slices';
import { markLine, markLines } from '../../unstored';
import { isNumbers, leastWidths, partOf } from './columns';
import { type Column, columnsOf, type Grid, linesOf } from './grid';
import { addLine } from './head';
import { cellDrawer, isLong, rowMarkup, rowNumber, rowStyle } from './markup';

/** Rows stand in blocks: the browser passes over those out of sight, and draws only that one anew in which something has changed. */
const BLOCK = 10;
/** As many as a screen holds come first, and up to twice as many at once. */
const SCREEN = 50;
const SLICE = CSS.supports('content-visibility', 'auto') ? 500 : Number.POSITIVE_INFINITY;

/** Where blocks begin and end, and the name over each: rows that share a group stand in one. */
function blocksOf({ options, set }: Grid, from: number, to: number): { from: number; to: number; name?: string }[] {
  const group = options.view?.group;
  const blocks: { from: number; to: number; name?: string }[] = [];
  for (let at = from; at < to; at = blocks[blocks.length - 1].to) {
    const name = group?.(set.rows[at]);
    let end = group ? at + 1 : Math.min(at + BLOCK, to);
    while (group && end < to && group(set.rows[end]) === name) end += 1;
    blocks.push({ from: at, to: end, name });
  }
  return blocks;
}

function groupMarkup({ options }: Grid, name: string): string {
  const folded = options.view?.isFolded?.(name) ? ' class="is-folded" tabindex="0"' : '';
  return ` data-group="${escapeText(name)}" aria-label="${escapeText(name)}"${folded}`;
}

/** Draws every row of the set. */
export function drawRows(grid: Grid): void {
  const { parts, set, options } = grid;
  grid.pending?.stop();
  for (const { table } of parts) for (const body of [...table.tBodies]) body.remove();
  const markup = rowMarkup(grid);
  const add = (from: number, to: number): void => {
    const texts = parts.map(() => '');
    for (const block of blocksOf(grid, from, to)) {
      const name = block.name === undefined ? '' : groupMarkup(grid, block.name);
      markup(block.from, block.to).forEach((rows, i) => {
        texts[i] += `<tbody style="--rows:${block.to - block.from}"${name}>${rows}</tbody>`;
      });
    }
    for (const [i, { foot }] of parts.entries()) foot.insertAdjacentHTML('beforebegin', texts[i]);
  };
  const count = set.rows.length;
  grid.shown = [...set.rows];
  // A handler of the page that looks at the rows after a read must find them whole.
  const whole = !!options.onLoad || !!options.view?.group;
  grid.pending = inSlices({ count, first: SCREEN, atOnce: whole ? count : 2 * SCREEN, slice: SLICE }, add);
}

/** Shows which rows could not be stored. */
export const drawSigns = (grid: Grid): void => markLines(grid.view, grid.set.rows, (index) => linesOf(grid, index));

/** Draws a row's cells again, or those of some columns alone, which may show other values while the row is in edit. */
export function redrawRow(grid: Grid, index: number, columns?: readonly Column[], shown = grid.set.rows[index]): void {
  const row = grid.set.rows[index];
  const draw = cellDrawer(grid);
  const style = columns ? undefined : rowStyle(grid)?.(row, index);
  linesOf(grid, index).forEach((line, i) => {
    markLine(line, row);
    if (style !== undefined) line.setAttribute('style', style); // to the letter: a style sheet may look for it
    grid.parts[i].columns.forEach((column, at) => {
      if (!columns || columns.includes(column)) draw(line.cells[at], column, shown, index);
    });
  });
}

/** Writes the row numbers from a position on. */
function renumber({ parts: [{ table, head, columns }], options, set }: Grid, from: number): void {
  const at = columns.findIndex(isNumbers);
  if (at < 0) return;
  for (let index = from; index < set.rows.length; index += 1)
    table.rows[head.rows.length + index].cells[at].textContent = rowNumber(options, index);
}

/** The last row of the set enters the page. */
export function drawLast(grid: Grid): void {
  const { parts, set } = grid;
  const index = set.rows.length - 1;
  grid.pending?.upTo(index);
  grid.shown = [...set.rows];
  if (!index) drawRows(grid);
  else
    rowMarkup(grid)(index, index + 1).forEach((markup, i) => {
      const { table } = parts[i];
      table.tBodies[table.tBodies.length - 1].insertAdjacentHTML('beforeend', markup);
    });
}

/** The row that stood at a position has left the set. */
export function removeRow(grid: Grid, index: number): void {
  for (const { table, head } of grid.parts) {
    const line = table.rows[head.rows.length + index];
    const body = line.parentElement;
    line.remove();
    if (!body?.childElementCount) body?.remove();
  }
  renumber(grid, index);
}

/** A column has another width: other texts fit into it. */
export function fitTexts(grid: Grid, column: Column): void {
  const part = partOf(grid, column);
  if (!part || column.command || column.checkbox) return;
  const at = part.columns.indexOf(column);
  const width = leastWidths(grid)(column);
  for (const body of part.table.tBodies)
    for (const { cells } of body.rows) cells[at].classList.toggle('is-long', isLong(cells[at].textContent ?? '', width));
}

/** Shows or hides a column in every line. */
export function showColumn(grid: Grid, column: Column): void {
  const part = partOf(grid, column);
  grid.pending?.upTo(Number.POSITIVE_INFINITY);
  for (const { cells } of part?.table.rows ?? []) cells[part?.columns.indexOf(column) ?? 0].hidden = !!column.hidden;
}

/** Rows of totals under the others. */
export function drawFooter(grid: Grid, rows: Row[]): void {
  grid.footer = rows;
  const draw = cellDrawer(grid);
  for (const { foot } of grid.parts) foot.textContent = '';
  for (const row of rows) {
    const cells = addLine(grid, 'foot', 'gridcell');
    for (const { cell, column } of cells) if (column.field in row && showsTotal(column, columnsOf(grid))) draw(cell, column, row, -1);
  }
}
