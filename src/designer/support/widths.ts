// Columns of lists that nobody has laid out: as wide as their titles and what the first rows hold.
import type { Row } from '../../data/records';
import { call } from '../../kit/desktop/control';
import type { GridColumn } from '../../kit/desktop/grid';

const LEAST = 60;
const MOST = 300;
/** Around the text of a cell, with the edge of its title. */
export const PADDING = 24;

const ruler = document.createElement('canvas').getContext('2d') as CanvasRenderingContext2D;

/** How wide a text is in a font, without the edges of its cell. */
export const widthOf = (text: string, style: CSSStyleDeclaration, weight: number): number => {
  ruler.font = `${weight} ${style.fontSize} ${style.fontFamily}`;
  return ruler.measureText(text).width;
};

const firstLine = (value: unknown): string => `${value ?? ''}`.slice(0, 200).split('\n')[0];
const longest = (texts: readonly string[]): string => texts.reduce((one, other) => (other.length > one.length ? other : one), '');

const done = new WeakSet<object>();

/** Runs after each read; once the user has seen rows, the widths are his. */
export function fitWidths(grid: JQuery): void {
  const columns = (call('datagrid', grid, 'options').columns ?? []) as GridColumn[];
  const rows: Row[] = call('datagrid', grid, 'getRows');
  if (done.has(columns)) return;
  if (rows.length) done.add(columns);
  const style = getComputedStyle(grid[0]);
  for (const { field, title = field } of columns) {
    const wanted = Math.max(widthOf(title, style, 600), widthOf(longest(rows.map((row) => firstLine(row[field]))), style, 400));
    call('datagrid', grid, 'resizeColumn', { field, width: Math.min(Math.max(wanted + PADDING, LEAST), MOST) });
  }
}
