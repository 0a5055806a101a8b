// The server's own report page for the rows of a grid, beside the page.
import { openPage } from '../../platform/fileWindow';
import { serverAddress } from '../../platform/settings';
import type { GridOptions } from './types';

/** Makes an `exportReport` operation; `conditionOf` writes the grid's condition as text. */
export const openReportPage =
  (conditionOf: (options: GridOptions) => string) =>
  (set: JQuery): void => {
    const options = set.datagrid('options');
    const { remoteName = '', tableName, reportFileName } = options;
    const table = tableName || remoteName.split('.')[1];
    if (!remoteName || !table || !reportFileName) return;
    const fields = {
      RemoteName: remoteName,
      TableName: table,
      ReportPath: reportFileName,
      WhereString: conditionOf(options),
      WhereTextString: '',
    };
    const query = Object.entries(fields).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
    openPage(serverAddress(`../ReportViewerTemplate.aspx?${query.join('&')}`));
  };
