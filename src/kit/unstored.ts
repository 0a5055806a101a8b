// The sign of rows that a save could not store: a class, and the reason for whoever points at the row.
import type { Row } from '../data/records';
import { reasonFor } from '../data/rowset/unstored';

const SIGN = 'is-unstored';

/** Shows on a line whether its row is not stored, and why. */
export function markLine(line: HTMLElement, row: Row | undefined): void {
  const reason = row && reasonFor(row);
  if (!reason && !line.classList.contains(SIGN)) return;
  line.classList.toggle(SIGN, !!reason);
  line.title = reason?.text ?? '';
}

/** The same for all rows of a table; `linesOf` gives the lines of the row at a position. */
export function markLines(table: Element, rows: readonly Row[], linesOf: (index: number) => readonly HTMLElement[]): void {
  for (const line of table.querySelectorAll<HTMLElement>(`.${SIGN}`)) markLine(line, undefined);
  for (const [index, row] of rows.entries()) if (reasonFor(row)) for (const line of linesOf(index)) markLine(line, row);
}
