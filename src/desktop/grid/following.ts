// Pages write what follows from a row, such as its amount and the total of all, when that has been edited. What others have changed beside the
// user's own changes counts as an edit, too.
import type { Row } from '../../data/records';
import { askedEarly, watchMissed } from '../../data/rowset/missed';
import { call } from '../../kit/desktop/control';
import { type Grid, handle } from './grid';

/** Details whose rows the page has counted before they were there. */
const miscounted = new WeakSet<object>();
export const isMiscounted = (grid: Grid): boolean => miscounted.has(grid.set) || askedEarly.has(grid);
export const noteMiscounted = ({ set }: Grid): void => void miscounted.add(set);

/** Tells the page what has become of a row. It may ask for the totals. */
export function tellPage(grid: Grid, name: 'onInserted' | 'onUpdated' | 'onDeleted', row: Row): void {
  call('datagrid', grid.element, 'createPageTotal');
  const [, lists] = watchMissed(() => handle(grid, name, row));
  for (const list of lists) noteMiscounted(list as Grid);
}

/** Rows in edit are told when that ends. */
const withoutEdits = ({ edits }: Grid, rows: readonly Row[]): Row[] => rows.filter((row) => !edits.some((edit) => edit.row === row));

/** Others' values have come into rows in which the user's own changes wait. */
export function tellMerged(grid: Grid): boolean {
  const merged = withoutEdits(
    grid,
    grid.set.takeMerged().map(({ row }) => row),
  );
  for (const row of merged) tellPage(grid, 'onUpdated', row);
  return merged.length > 0;
}

/**
 * Rows have changed, come or gone without their user: a total that his own changes have brought about follows. Where none of his wait the page hears
 * of one of the `others`.
 */
export function tellWaiting(grid: Grid, others: readonly Row[] = []): void {
  const { insertedRows = [], updatedRows = [], deletedRows = [] } = grid.options;
  if (tellMerged(grid)) return;
  const [row] = withoutEdits(grid, [...insertedRows, ...updatedRows, ...others]);
  if (row) tellPage(grid, 'onUpdated', row);
  else if (deletedRows.length) tellPage(grid, 'onDeleted', deletedRows[0]);
}

/** The rows have come that the page has counted too early, be it for something that has been entered in their form. */
export function tellCounted(grid: Grid, isEntered: boolean): void {
  const isAsked = askedEarly.delete(grid) && isEntered;
  if (miscounted.delete(grid.set) || isAsked) tellWaiting(grid, grid.set.rows);
  else tellMerged(grid);
}
