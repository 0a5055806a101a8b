// What a list tells of all its rows, on whichever page they are: how many there are, and their totals. Both follow what is stored from here.
import { type DatasetResult, type LoadParams, pick } from '../../data/records';
import { Reads } from '../../data/rowset/reads';
import { call } from '../../kit/desktop/control';
import { countOn, showPager } from '../../kit/desktop/grid/reading';
import { page } from '../page';
import type { Grid } from './grid';

const reads = new WeakMap<Grid, Reads>();

/** The conditions that the page's handler has made of those of the last read: they hold for totals and files, too. */
export const heldBy = ({ set, options }: Grid): Partial<LoadParams> =>
  options.onBeforeLoad && set.asked ? pick(set.asked, ['whereStr', 'whereItems']) : {};

/** Asks the server for its totals; one row is the least that comes with them. */
function readTotals(grid: Grid): void {
  const { set, options, element } = grid;
  const own = reads.get(grid) ?? new Reads(options);
  reads.set(grid, own);
  const question = (): string => JSON.stringify({ ...set.params(), page: 0, rows: 0 });
  const asked = question();
  const success = ({ footer, total }: DatasetResult): void => {
    if (set.reading || asked !== question()) return; // other rows bring their own
    call('datagrid', element, 'reloadFooter', footer);
    showPager(grid, total);
  };
  own.ask({ success }, (...steps) => page.loadData(options.remoteName, { ...set.params(), ...heldBy(grid), page: 1, rows: 1 }, ...steps));
}

/** `accept` takes what has been stored out of the change lists. */
export function keepFigures(grid: Grid, accept: () => void): void {
  const waiting = ({ insertedRows = [], updatedRows = [], deletedRows = [] } = grid.options): number[] => [
    insertedRows.length,
    updatedRows.length,
    deletedRows.length,
  ];
  const before = waiting();
  accept();
  const [added, changed, deleted] = waiting().map((left, i) => before[i] - left);
  if (!added && !changed && !deleted) return;
  call('datagrid', grid.element, 'createPageTotal');
  if (grid.options.totalColumns) readTotals(grid);
  else countOn(grid, added - deleted);
}
