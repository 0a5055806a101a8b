// Where the keyboard is in a grid: one cell takes the tab key, and the arrow keys lead on from it.
import { isNumbers } from './columns';
import { cellAt, columnAt, columnsOf, type Grid, indexAt, linesOf } from './grid';

export interface Spot {
  /** -1 for the titles. */
  index: number;
  field: string;
}

/** Those of the row itself, and not of the fields in it. */
const BUTTONS = 'td:not(.is-edited) :is(button, a)';

/** The cell of the grid in which the keyboard is. */
export function spotOf(grid: Grid, target: Element | null = document.activeElement): Spot | undefined {
  if (!target || !grid.view.contains(target)) return undefined;
  const column = columnAt(grid, target);
  const index = indexAt(grid, target);
  return column && (index >= 0 || target.closest('th')) ? { index, field: column.field } : undefined;
}

const spotCell = (grid: Grid, { index, field }: Spot): HTMLTableCellElement | undefined =>
  index < 0 ? headCell(grid, field) : cellAt(grid, index, field);

function headCell({ parts }: Grid, field: string): HTMLTableCellElement | undefined {
  return parts.flatMap(({ head, columns }) => head.rows[0].cells[columns.findIndex((column) => column.field === field)] ?? [])[0];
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
  const cell = spotCell(grid, spot);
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
  const cell = setSpot(grid, { index, field: fieldFrom(grid, '', 1) });
  if (cell) revealLine(grid, cell.parentElement as HTMLElement);
}

export function focusCell(grid: Grid, spot: Spot): void {
  const cell = setSpot(grid, spot);
  if (!cell) return;
  cell.focus({ preventScroll: true });
  reveal(grid, cell);
}

const shownFields = (grid: Grid): string[] =>
  columnsOf(grid)
    .filter((column) => !column.hidden && !isNumbers(column))
    .map(({ field }) => field);

/** The field so many columns further on, as far as there are any. */
export function fieldFrom(grid: Grid, field: string, step: number): string {
  const fields = shownFields(grid);
  return fields[Math.max(0, Math.min(fields.indexOf(field) + step, fields.length - 1))];
}

/**
 * Draws rows anew and brings the keyboard back to where it was: to the same record when it is still shown, else to the same place of the list.
 * One cell always takes the tab key.
 */
export function keepSpot(grid: Grid, draw: () => void): void {
  const { activeElement } = document;
  const here = spotOf(grid);
  const spot = here ?? spotOf(grid, tabCell(grid) ?? null);
  const row = spot && grid.shown[spot.index];
  draw();
  const { set } = grid;
  grid.shown = [...set.rows];
  const now = row ? set.indexOf(row) : -1;
  const index = now >= 0 ? now : Math.min(here?.index ?? Math.max(spot?.index ?? 0, 0), set.rows.length - 1);
  const field = spot?.field ?? fieldFrom(grid, '', 1);
  if (here && document.activeElement !== activeElement) focusCell(grid, { index, field });
  else setSpot(grid, { index, field });
}
