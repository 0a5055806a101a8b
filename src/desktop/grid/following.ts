// Pages write what follows from a row, such as its amount and the total of all, when that has been edited. What others have changed beside the
// user's own changes counts as an edit, too.
import type { Row } from '../../data/records';
import { askedEarly, watchMissed } from '../../data/rowset/missed';
import { unfit } from '../../data/rowset/waiting';
import { call } from '../../kit/desktop/control';
import { formsOf } from '../form/form';
import { type Grid, handle, masterOf } from './grid';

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
 * of one of the `others`, by the name of what it has made the total for.
 */
export function tellWaiting(grid: Grid, others: readonly Row[] = [], name: 'onUpdated' | 'onDeleted' = 'onUpdated'): void {
  const { insertedRows = [], updatedRows = [], deletedRows = [] } = grid.options;
  if (tellMerged(grid)) return;
  const [own] = withoutEdits(grid, [...insertedRows, ...updatedRows]);
  const [other] = withoutEdits(grid, others);
  if (own) tellPage(grid, 'onUpdated', own);
  else if (other) tellPage(grid, name, other);
  else if (deletedRows.length) tellPage(grid, 'onDeleted', deletedRows[0]);
}

/** The rows have come that the page has counted too early, be it for something that has been entered in their form, or without one that is back. */
export function tellCounted(grid: Grid, isEntered: boolean): void {
  const isAsked = askedEarly.delete(grid) && isEntered;
  const back = formsOf(masterOf(grid))
    .map(({ record }) => unfit.get(record.opened))
    .find((row) => row && grid.set.indexOf(row) >= 0);
  if (!miscounted.delete(grid.set) && !isAsked) tellMerged(grid);
  else if (back) tellWaiting(grid, [back], 'onDeleted');
  else tellWaiting(grid, grid.set.rows);
}
