// The server's own report page for the rows of a grid, beside the page.
import { openPage } from '../../platform/fileWindow';
import { serverAddress } from '../../platform/settings';
import { gridOf } from './grid';
import { conditionsOf } from './held';
import type { GridOptions } from './types';

/** Makes an `exportReport` operation; `conditionOf` writes the grid's condition as text. */
export const openReportPage =
  (conditionOf: (held: Pick<GridOptions, 'whereStr' | 'whereItems'>) => string) =>
  (set: JQuery): void => {
    const grid = gridOf(set);
    if (!grid) return;
    const { remoteName = '', tableName, reportFileName } = grid.options;
    const table = tableName || remoteName.split('.')[1];
    if (!remoteName || !table || !reportFileName) return;
    const fields = {
      RemoteName: remoteName,
      TableName: table,
      ReportPath: reportFileName,
      WhereString: conditionOf(conditionsOf(grid)),
      WhereTextString: '',
    };
    const query = Object.entries(fields).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
    openPage(serverAddress(`../ReportViewerTemplate.aspx?${query.join('&')}`));
  };
