// Tables of thousands of rows. Above a screenful or two each row is laid out by itself, and the browser skips the rows that are out of
// sight; the columns' widths are taken once from a hidden copy of a few rows. Later rows follow in slices, so that the page answers
// at once. They stay real rows: find in page, selection and page scripts work as in any table.
import { inSlices, type Slices } from '../../kit/slices';

/** More rows than any screen holds: from here on a table is a long one. Its first part has as many; titles and totals stay in sight. */
const SCREEN = 60;
/** Up to this many rows all are shown at once: a second part for a few more would cost more than it saves. */
const AT_ONCE = 120;
const SLICE = CSS.supports('content-visibility', 'auto') ? 400 : Number.POSITIVE_INFINITY;

/** How many rows stand for all when the columns' widths are taken. */
const FEW = 3;

/** The room that a cell's text takes, in letters; Chinese ones are twice as wide. */
function roomOf(cell: Element): number {
  const text = cell.textContent ?? '';
  return text.length + (text.match(/[\u2e80-\uffef]/g)?.length ?? 0);
}

/** Rows that need as much room as all of them: the first few, and some made of the longest cells of each column. */
function sampleOf(rows: HTMLTableRowElement[]): Node[] {
  const first = rows.slice(0, FEW);
  const made = first.map((row) => row.cloneNode() as HTMLTableRowElement);
  for (let column = 0; column < (first[0]?.cells.length ?? 0); column += 1) {
    const cells = rows.flatMap((row) => row.cells[column] ?? []).map((cell) => ({ cell, room: roomOf(cell) }));
    cells.sort((a, b) => b.room - a.room);
    made.forEach((row, i) => void row.append(cells[i].cell.cloneNode(true)));
  }
  return [...first.map((row) => row.cloneNode(true)), ...made];
}

function takeWidths(table: HTMLTableElement, rows: Iterable<HTMLTableRowElement> = table.tBodies[0].rows): void {
  const copy = table.cloneNode() as HTMLTableElement;
  copy.removeAttribute('id');
  copy.classList.remove('long-table');
  copy.style.cssText = `position:absolute;visibility:hidden;width:${table.parentElement?.clientWidth}px`;
  if (table.tHead) copy.append(table.tHead.cloneNode(true));
  copy.createTBody().append(...sampleOf([...rows].slice(0, AT_ONCE)));
  const number = copy.querySelector('td.datagrid-rownumber');
  if (number) number.textContent = '0000'; // later rows have longer numbers
  if (table.tFoot) copy.append(table.tFoot.cloneNode(true));
  table.before(copy);
  // Columns that are hidden have no place among the others; one that is only empty has.
  const shown = [...(copy.rows[0]?.cells ?? [])].filter((cell) => cell.getClientRects().length);
  const widths = shown.map((cell) => cell.getBoundingClientRect().width);
  copy.remove();
  if (!widths.length) return;
  // Rounding must neither break a short value nor make the table wider than its place: the widest column can give a little.
  const widest = Math.max(...widths);
  const column = (width: number): string => `minmax(${(width === widest ? width - 2 : width + 0.02).toFixed(2)}px,${width.toFixed(2)}fr)`;
  table.style.setProperty('--columns', widths.map(column).join(' '));
}

function fitTable(table: HTMLTableElement, rows?: Iterable<HTMLTableRowElement>): void {
  // The titles stay right under the toolbar.
  table.style.setProperty('--toolbar', `${(table.previousElementSibling as HTMLElement | null)?.offsetHeight ?? 0}px`);
  takeWidths(table, rows);
}

const known = new WeakMap<Element, number>();

/** A closed dialog gives its table the first width when it opens. */
const resized = new ResizeObserver((entries) => {
  for (const { target } of entries) {
    if (known.get(target) === target.clientWidth) continue;
    known.set(target, target.clientWidth);
    for (const table of target.querySelectorAll<HTMLTableElement>('.long-table')) fitTable(table);
  }
});

/** Fits a table before its rows are laid out, and again whenever its place changes its width. */
function watchWidth(table: HTMLTableElement, rows: Iterable<HTMLTableRowElement>): void {
  const place = table.parentElement;
  if (place) {
    known.set(place, place.clientWidth); // after the fit the browser would lay out the page once more for it
    resized.observe(place);
  }
  fitTable(table, rows);
}

/** A total can be wider than every value above it. */
export function fitFooter(table: HTMLTableElement): void {
  if (!table.classList.contains('long-table')) return;
  const cells = [...(table.tFoot?.rows ?? [])].flatMap((row) => [...row.cells]);
  if (cells.some((cell) => cell.scrollWidth > cell.clientWidth)) takeWidths(table);
}

/** On narrow screens some columns show only while a row is in edit: what must be entered there. */
export function fitNeeded(table: HTMLTableElement): void {
  if (table.matches('.long-table') && table.querySelector('th.is-needed')) takeWidths(table);
}

/** Fields of the row in edit that are wider than their columns get room: the title keeps it for later rows. */
export function fitEdit(table: HTMLTableElement, line: HTMLTableRowElement): void {
  const heads = table.tHead?.rows[0].cells;
  if (!heads || !table.classList.contains('long-table')) return;
  fitNeeded(table);
  const narrow = [...line.cells].filter((cell) => heads[cell.cellIndex] && cell.scrollWidth > cell.clientWidth);
  for (const cell of narrow)
    heads[cell.cellIndex].style.minWidth = `${cell.scrollWidth + Number.parseFloat(getComputedStyle(cell).paddingRight)}px`;
  if (!narrow.length) return;
  const { top } = line.getBoundingClientRect();
  takeWidths(table);
  // It stays where it was pressed, though texts above may need more lines: a second press must not meet another row.
  table.parentElement?.scrollBy(0, line.getBoundingClientRect().top - top);
}

export interface Rows {
  count: number;
  markup(from: number, to: number): string;
  /** Runs after a part's rows have entered the table. */
  added?(rows: HTMLTableRowElement[]): void;
  /** All rows at once: a page script is about to work on them. */
  whole?: boolean;
}

/** Shows rows in the table's empty body; `upTo` brings in those that an operation needs now. */
export function showRows(table: HTMLTableElement, { count, markup, added, whole }: Rows): Slices {
  const body = table.tBodies[0];
  const long = count > SCREEN;
  table.classList.toggle('long-table', long);
  return inSlices({ count, first: SCREEN, atOnce: whole ? count : AT_ONCE, slice: SLICE }, (from, to) => {
    const part = document.createElement('tbody');
    part.innerHTML = markup(from, to);
    const rows = [...part.rows];
    if (from === 0 && long) watchWidth(table, rows);
    body.append(...rows);
    added?.(rows);
  });
}
