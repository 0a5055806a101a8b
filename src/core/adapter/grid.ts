// On the app's own pages a grid opens workflow items itself, and its report is the server's report page.
import $ from 'jquery';
import { openingStatus } from '../../data/workflow/opening';
import { openReportPage } from '../datagrid/reportPage';
import { itemOpener } from '../workItems';

const flowOpened = itemOpener({
  delay: 1000,
  status: (item) => (item.openStatus === 'history' ? 'view' : openingStatus(item)),
  prepare(grid, item) {
    grid.closest('.table-responsive').find('button').hide();
    Object.assign(grid.datagrid('options'), { editCommandVisible: openingStatus(item) === 'updated', deleteCommandVisible: false });
  },
});

/** The condition as text, also when a query has put a list of conditions in its place or beside it. */
const exportReport = openReportPage(({ whereStr, whereItems }) =>
  whereItems?.length ? $.getWhereStr(whereStr, whereItems) : (whereStr ?? ''),
);

Object.assign($.fn.datagrid.methods, { flowOpened, exportReport });
