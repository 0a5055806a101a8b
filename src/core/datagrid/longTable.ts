// Tables of thousands of rows. Above a screenful or two each row is laid out by itself, and the browser skips the rows that are out of
// sight; the columns' widths are taken once from a hidden copy of the first rows. Later rows follow in slices, so that the page answers
// at once. They stay real rows: find in page, selection and page scripts work as in any table.

/** Up to this many rows a table is an ordinary one; it is also the first part of a long one, more than any screen holds. */
const SHORT = 60;
/** A second part for a few more rows would cost more than it saves. */
const AT_ONCE = 120;
const SAMPLE = 30;
const SLICE = CSS.supports('content-visibility', 'auto') ? 200 : Number.POSITIVE_INFINITY;

function takeWidths(table: HTMLTableElement, rows: Iterable<HTMLTableRowElement> = table.tBodies[0].rows): void {
  const copy = table.cloneNode() as HTMLTableElement;
  copy.removeAttribute('id');
  copy.classList.remove('long-table');
  copy.style.cssText = `position:absolute;visibility:hidden;width:${table.parentElement?.clientWidth}px`;
  if (table.tHead) copy.append(table.tHead.cloneNode(true));
  copy.createTBody().append(...[...rows].slice(0, SAMPLE).map((row) => row.cloneNode(true)));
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
  const above = table.previousElementSibling as HTMLElement | null;
  table.style.setProperty('--toolbar', `${above?.offsetHeight ?? 0}px`);
}

const known = new WeakMap<Element, number>();

/** A closed dialog gives its table the first width when it opens. */
const resized = new ResizeObserver((entries) => {
  for (const { target } of entries) {
    if (known.get(target) === target.clientWidth) continue;
    known.set(target, target.clientWidth);
    for (const table of target.querySelectorAll<HTMLTableElement>('.long-table')) takeWidths(table);
  }
});

/** Sets the columns before any row is laid out, and again whenever the table's place changes its width. */
function watchWidth(table: HTMLTableElement, rows: Iterable<HTMLTableRowElement>): void {
  takeWidths(table, rows);
  if (!table.parentElement) return;
  known.set(table.parentElement, table.parentElement.clientWidth);
  resized.observe(table.parentElement);
}

/** A total can be wider than every value above it. */
export function fitFooter(table: HTMLTableElement): void {
  if (!table.classList.contains('long-table')) return;
  const cells = [...(table.tFoot?.rows ?? [])].flatMap((row) => [...row.cells]);
  if (cells.some((cell) => cell.scrollWidth > cell.clientWidth)) takeWidths(table);
}

export interface Rows {
  count: number;
  markup(from: number, to: number): string;
  /** Runs after each part has entered the table. */
  added?(): void;
  /** All rows at once: a page script is about to work on them. */
  whole?: boolean;
}

/** Shows rows in the table's empty body; `upTo` brings in those that an operation needs now. */
export function showRows(table: HTMLTableElement, rows: Rows): { upTo(count: number): void; stop(): void } {
  const body = table.tBodies[0];
  const { count } = rows;
  let at = 0;
  let timer = 0;
  const upTo = (wanted: number): void => {
    const to = Math.min(wanted, count);
    if (to <= at) return;
    const part = document.createElement('tbody');
    part.innerHTML = rows.markup(at, to);
    if (at === 0 && long) watchWidth(table, part.rows);
    at = to;
    body.append(...part.childNodes);
    rows.added?.();
  };
  const slice = (): void => {
    upTo(at + SLICE);
    if (at < count) timer = window.setTimeout(slice, 4);
  };
  const long = count > SHORT;
  table.classList.toggle('long-table', long);
  upTo(rows.whole || count <= AT_ONCE ? count : SHORT);
  // Not an animation frame: a hidden frame of another site gets none.
  if (at < count) timer = window.setTimeout(slice, 20);
  return { upTo, stop: () => window.clearTimeout(timer) };
}
