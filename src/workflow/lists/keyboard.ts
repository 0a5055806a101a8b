// An item that has moved on leaves its list. The keyboard goes on with the next one, which then has its place.
import $ from 'jquery';
import type { Grid } from '../../core/datagrid/model';
import { reachRow } from '../../core/datagrid/selection';

/** Draws a list's rows anew. Dialogs that have been opened from a row give the focus back there when they close. */
export function drawAround(grid: Grid, draw: () => void): void {
  const rowWith = (place?: Element | null): number => {
    const row = place?.closest<HTMLTableRowElement>('tbody > tr');
    return row && row.parentElement === grid.element.tBodies[0] ? row.sectionRowIndex : -1;
  };
  const own = rowWith(document.activeElement);
  const dialogs = $('.modal')
    .get()
    .map((dialog) => ({ dialog, at: rowWith($(dialog).data('focusBefore')) }));
  draw();
  const last = grid.set.rows.length - 1;
  for (const { dialog, at } of dialogs) if (at >= 0) $(dialog).data({ focusBefore: reachRow(grid, Math.min(at, last)) });
  if (own >= 0) reachRow(grid, Math.min(own, last))?.focus({ preventScroll: true });
}
