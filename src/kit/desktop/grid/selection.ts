// Which rows are selected and which are ticked. Both belong to the records, wherever their lines are drawn.
import type { Row } from '../../../data/records';
import { type Grid, handle, linesOf, tell } from './grid';

export const selectedIndex = ({ set, selected }: Grid): number => {
  const [row] = selected;
  return row ? set.rows.indexOf(row) : -1;
};

function mark(grid: Grid, row: Row, isSelected: boolean): void {
  if (isSelected) grid.selected.add(row);
  else grid.selected.delete(row);
  const lines = linesOf(grid, grid.set.rows.indexOf(row));
  for (const line of lines) line.classList.toggle('selected', isSelected);
  if (isSelected) lines[0]?.setAttribute('aria-selected', 'true');
  else lines[0]?.removeAttribute('aria-selected');
}

/** Makes these rows the selected ones. */
export function select(grid: Grid, rows: readonly Row[]): void {
  for (const row of [...grid.selected]) if (!rows.includes(row)) mark(grid, row, false);
  for (const row of rows) if (!grid.selected.has(row)) mark(grid, row, true);
}

export interface Manner {
  /** Adds the row to the others, or takes it away from them. */
  adds?: boolean;
  /** Takes all rows from the last one chosen to this one. */
  reaches?: boolean;
}

const anchors = new WeakMap<Grid, Row>();

/** The user chooses a row; false when the page keeps the selection as it is. */
export function choose(grid: Grid, index: number, { adds, reaches }: Manner = {}): boolean {
  const { set, options, selected } = grid;
  const row = set.rows[index];
  if (!selected.has(row) && (tell(grid, 'mayChoose', index) === false || handle(grid, 'onBeforeSelect', index, row) === false))
    return false;
  const from = set.rows.indexOf(anchors.get(grid) as Row);
  if (options.multiple && reaches && from >= 0) {
    select(grid, set.rows.slice(Math.min(from, index), Math.max(from, index) + 1));
    return true;
  }
  anchors.set(grid, row);
  if (options.multiple && adds) mark(grid, row, !selected.has(row));
  else select(grid, [row]);
  return true;
}

const boxOf = (grid: Grid, index: number): HTMLInputElement | undefined =>
  linesOf(grid, index).flatMap((line) => line.querySelector<HTMLInputElement>('.datagrid-check > input') ?? [])[0];

/** Ticks a row, or takes its tick away. */
export function tick(grid: Grid, index: number, isTicked: boolean): void {
  const { set, ticked } = grid;
  const row = set.rows[index];
  if (!row || ticked.has(row) === isTicked) return;
  if (isTicked) ticked.add(row);
  else ticked.delete(row);
  const box = boxOf(grid, index);
  if (box) box.checked = isTicked;
  handle(grid, isTicked ? 'onCheck' : 'onUncheck', index, row);
  showAll(grid);
}

/** The box over the others says whether all are ticked, or some. */
export function showAll({ parts, set, ticked }: Grid): void {
  const box = parts[0].head.querySelector<HTMLInputElement>('.datagrid-check > input');
  if (!box) return;
  box.checked = ticked.size > 0 && ticked.size === set.rows.length;
  box.indeterminate = ticked.size > 0 && ticked.size < set.rows.length;
}

export function tickAll(grid: Grid, isTicked: boolean): void {
  grid.pending?.upTo(Number.POSITIVE_INFINITY);
  for (let index = 0; index < grid.set.rows.length; index += 1) tick(grid, index, isTicked);
}
