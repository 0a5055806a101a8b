// The totals under the rows.
import type { Row } from '../../data/records';
import { totalKinds, totalsOf } from '../../data/rowset/figures';
import { call } from '../../kit/desktop/control';
import { columnsOf } from '../../kit/desktop/grid/grid';
import { type Grid, gridsOf, optionsFor } from './grid';

/** The totalled columns with their kinds; nothing when there are none. */
export function kindsOf(grid: Grid): Record<string, string> | undefined {
  const kinds = totalKinds(columnsOf(grid));
  return Object.keys(kinds).length ? kinds : undefined;
}

export function createPageTotal(set: JQuery, rows?: readonly Row[]): void {
  for (const grid of gridsOf(set)) {
    const kinds = optionsFor(grid).totalMode === 'page' ? kindsOf(grid) : undefined;
    if (kinds) call('datagrid', grid.element, 'reloadFooter', [totalsOf(rows ?? grid.set.rows, kinds)]);
  }
}
