// Pages write what follows from a row, such as its amount and the total of all, when that has been edited. What others have changed beside the
// user's own changes counts as an edit, too.
import type { Row } from '../../data/records';
import { type Grid, handle } from './grid';

/** Rows in edit are told when that ends. */
const withoutEdits = ({ edits }: Grid, rows: readonly Row[]): Row[] => rows.filter((row) => !edits.some((edit) => edit.row === row));

/** Others' values have come into rows in which the user's own changes wait. */
export function tellMerged(grid: Grid): boolean {
  const merged = withoutEdits(
    grid,
    grid.set.takeMerged().map(({ row }) => row),
  );
  for (const row of merged) handle(grid, 'onUpdated', row);
  return merged.length > 0;
}

/** Others have changed some of the rows: a total that the user's own changes have brought about follows. */
export function tellWaiting(grid: Grid): void {
  const { insertedRows = [], updatedRows = [], deletedRows = [] } = grid.options;
  if (tellMerged(grid)) return;
  const [waiting] = withoutEdits(grid, [...insertedRows, ...updatedRows]);
  if (waiting) handle(grid, 'onUpdated', waiting);
  else if (deletedRows.length) handle(grid, 'onDeleted', deletedRows[0]);
}
