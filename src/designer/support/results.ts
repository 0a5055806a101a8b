// What a typed query gives, page by page. Of several queries only the newest one's rows are shown.
import type { Reads } from '../../data/rowset/reads';
import { start } from '../../kit/desktop/control';
import '../../kit/desktop/grid';
import { page } from './page';
import { askServer, queryOf } from './request';
import { fitWidths } from './widths';

export function showResults(grid: JQuery, reads: Reads, commandText: string): void {
  /** Nobody waits any more for what was asked in a window that has closed. */
  const ifShown =
    <Given>(step: (given: Given) => void) =>
    (given: Given): void => {
      if (grid[0].isConnected) step(given);
    };
  const success = (found: { value: string }[]): void =>
    start('datagrid', grid, {
      columns: found.map(({ value }) => ({ field: value, title: value, width: 100 })),
      fit: true,
      border: false,
      rownumbers: true,
      striped: true,
      pagination: true,
      page: 1,
      pageSize: 50,
      pageList: [20, 50, 100, 500],
      url: '../design',
      queryParams: queryOf({ type: 'schema', mode: 'viewData', commandText }),
      onLoad: () => fitWidths(grid),
      onLoadError: ifShown(page.showError),
    });
  reads.ask<{ value: string }[]>({ success: ifShown(success), failure: ifShown(page.showError) }, (done, failed, ended) =>
    askServer({ mode: 'getColumn', type: 'schema', commandText }, { json: true, done, failed, ended }),
  );
}
