// Where the keyboard is in a grid: one cell takes the tab key, and the arrow keys lead on from it.
import { isNumbers } from './columns';
import { type Column, cellIn, columnAt, columnOf, columnsOf, type Grid, indexAt, linesOf } from './grid';

export interface Spot {
  /** -1 for the titles. */
  index: number;
  field: string;
  /** The position of its column, where several show the field. */
  at?: number;
}

/** The column of a spot, also once the columns have been made anew. */
export function columnFor(grid: Grid, { field, at = -1 }: Omit<Spot, 'index'>): Column | undefined {
  const column = columnsOf(grid)[at];
  return column?.field === field ? column : columnOf(grid, field);
}

/** Those of the row itself, and not of the fields in it. */
const BUTTONS = 'td:not(.is-edited) :is(button, a)';

/** The cell of the grid in which the keyboard is. */
export function spotOf(grid: Grid, target: Element | null = document.activeElement): Spot | undefined {
  if (!target || !grid.view.contains(target)) return undefined;
  const column = columnAt(grid, target);
  const index = indexAt(grid, target);
  return column && (index >= 0 || target.closest('th')) ? { index, field: column.field, at: columnsOf(grid).indexOf(column) } : undefined;
}

/** Scrolls the rows until this one stands between the titles and the totals. */
function revealLine({ view, parts }: Grid, line: HTMLElement): void {
  const { head, foot } = parts[parts.length - 1];
  // Not by its offset: that counts from the block in which the row stands.
  const at = line.getBoundingClientRect().top - view.getBoundingClientRect().top + view.scrollTop;
  const [top, bottom] = [at - head.offsetHeight, at + line.offsetHeight + foot.offsetHeight];
  view.scrollTop = Math.max(bottom - view.clientHeight, Math.min(view.scrollTop, top));
}

/** Brings a cell into sight, from behind the titles, the totals and the frozen columns too. */
function reveal(grid: Grid, cell: HTMLTableCellElement): void {
  const { view, parts } = grid;
  const part = parts[parts.length - 1];
  const frozen = parts.length > 1 ? parts[0].table.offsetWidth : 0;
  const { scrollLeft } = view;
  if (!part.head.contains(cell) && !parts[0].head.contains(cell)) revealLine(grid, cell.parentElement as HTMLElement);
  cell.scrollIntoView({ block: 'nearest', inline: 'nearest' }); // what lies around the grid may scroll too
  view.scrollLeft = scrollLeft;
  if (!part.table.contains(cell)) return;
  const [left, right] = [cell.offsetLeft, cell.offsetLeft + cell.offsetWidth + frozen];
  view.scrollLeft = Math.max(right - view.clientWidth, Math.min(scrollLeft, left));
}

const places = new WeakMap<Grid, HTMLTableCellElement>();

/** The cell that the tab key reaches. */
export const tabCell = (grid: Grid): HTMLTableCellElement | undefined => places.get(grid);

/** Makes a cell the one that the tab key reaches, with the buttons of its row behind it. */
export function setSpot(grid: Grid, spot: Spot): HTMLTableCellElement | undefined {
  const cell = cellIn(grid, spot.index, columnFor(grid, spot));
  const former = places.get(grid);
  if (!cell || cell === former) return cell;
  const buttonsOf = (line: Element | null): NodeListOf<HTMLElement> | [] => line?.querySelectorAll<HTMLElement>(BUTTONS) ?? [];
  if (former) {
    former.removeAttribute('tabindex');
    for (const button of buttonsOf(former.parentElement)) button.tabIndex = -1;
  }
  cell.tabIndex = 0;
  places.set(grid, cell);
  for (const line of linesOf(grid, spot.index)) for (const button of buttonsOf(line)) button.tabIndex = 0;
  return cell;
}

/** Brings a row into sight that somebody else than the keyboard has chosen: from there the keys go on. */
export function showRow(grid: Grid, index: number): void {
  const cell = setSpot(grid, { index, ...placeFrom(grid) });
  if (cell) revealLine(grid, cell.parentElement as HTMLElement);
}

export function focusCell(grid: Grid, spot: Spot): void {
  const cell = setSpot(grid, spot);
  if (!cell) return;
  cell.focus({ preventScroll: true });
  reveal(grid, cell);
}

/** The column so many further on than a spot, as far as there are any; without one the first. */
export function placeFrom(grid: Grid, from?: Omit<Spot, 'index'>, step = 0): Omit<Spot, 'index'> {
  const columns = columnsOf(grid);
  const shown = columns.filter((column) => !column.hidden && !isNumbers(column));
  const present = from && columnFor(grid, from);
  const column = shown[Math.max(0, Math.min((present ? shown.indexOf(present) : 0) + step, shown.length - 1))];
  return { field: column?.field, at: columns.indexOf(column) };
}

/**
 * Draws rows anew and brings the keyboard back to where it was: to the same record when it is still shown, else to the same place of the list, but
 * not after a read, when another record stands there: it waits at the title then. One cell always takes the tab key.
 */
export function keepSpot(grid: Grid, draw: () => void, isRead = false): void {
  const { activeElement } = document;
  const here = spotOf(grid);
  const spot = here ?? spotOf(grid, tabCell(grid) ?? null);
  const row = spot && grid.shown[spot.index];
  draw();
  const { set } = grid;
  grid.shown = [...set.rows];
  const now = row ? set.indexOf(row) : -1;
  const last = set.rows.length - 1;
  const isOther = isRead && !!here && (!!set.state.keys || here.index > last);
  const index = now >= 0 ? now : isOther ? -1 : Math.min(here?.index ?? Math.max(spot?.index ?? 0, 0), last);
  const place = spot ?? placeFrom(grid);
  if (here && document.activeElement !== activeElement) focusCell(grid, { ...place, index });
  else setSpot(grid, { ...place, index });
}
