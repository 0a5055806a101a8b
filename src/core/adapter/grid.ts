// On the app's own pages a grid opens workflow items itself, and its report is the server's report page.
import $ from 'jquery';
import type { WhereItem } from '../../data/records';
import { serverAddress } from '../../platform/settings';
import { itemOpener } from '../workItems';

const flowOpened = itemOpener({
  delay: 1000,
  status({ NAVIGATOR_MODE: mode, NAVMODE, openStatus }) {
    if (openStatus === 'history') return 'view';
    if (`${mode}` === '2') return 'updated';
    return `${mode}` === '1' || NAVMODE === 'Insert' ? 'inserted' : 'view';
  },
  prepare(grid, { NAVIGATOR_MODE: mode }) {
    grid.closest('.table-responsive').find('button').hide();
    Object.assign(grid.datagrid('options'), { editCommandVisible: mode === '2', deleteCommandVisible: false });
  },
});

/** The condition as text, also when a query has put a list of conditions in its place. */
const conditionOf = (whereStr?: string | null, whereItems?: WhereItem[] | null): string => whereStr || $.getWhereStr('', whereItems ?? []);

function exportReport(set: JQuery): void {
  const { remoteName = '', tableName, reportFileName, whereStr, whereItems } = set.datagrid('options');
  const table = tableName || remoteName.split('.')[1];
  if (!remoteName || !table || !reportFileName) return;
  const fields = {
    RemoteName: remoteName,
    TableName: table,
    ReportPath: reportFileName,
    WhereString: conditionOf(whereStr, whereItems),
    WhereTextString: '',
  };
  const query = Object.entries(fields).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  window.open(serverAddress(`../ReportViewerTemplate.aspx?${query.join('&')}`));
}

Object.assign($.fn.datagrid.methods, { flowOpened, exportReport });
