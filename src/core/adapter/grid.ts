// On the app's own pages a grid opens workflow items itself, and its report is the server's report page.
import $ from 'jquery';
import { presentationText } from '../../data/conditions';
import type { WhereItem } from '../../data/records';
import { getPageParameters, type PageParameters } from '../../platform/address';
import { serverAddress } from '../../platform/settings';

const OPENS_AFTER = 1000;

/** How an item's form opens: for editing, with a new row, or to look at. */
function statusOf({ NAVIGATOR_MODE: mode, NAVMODE, openStatus }: PageParameters): 'updated' | 'inserted' | 'view' {
  if (openStatus === 'history') return 'view';
  if (`${mode}` === '2') return 'updated';
  return `${mode}` === '1' || NAVMODE === 'Insert' ? 'inserted' : 'view';
}

/** An item without keys finds no row. */
const itemCondition = ({ FORM_PRESENTATION: keys }: PageParameters): string => (keys ? presentationText(`${keys}`) : '1=0');

const form = (id?: string): JQuery => $((id ? document.getElementById(id) : null) ?? []);

function openItem(grid: JQuery, item: PageParameters): void {
  const { editForm, keys } = grid.datagrid('options');
  const wanted = statusOf(item);
  const [first] = grid.datagrid('getRows');
  const status = first || wanted === 'inserted' ? wanted : 'view'; // nothing that is typed could be stored without a row
  const row = status === 'inserted' ? (form(editForm).form('getDefaultValues', {}) ?? {}) : (first ?? {});
  if (editForm) window.setTimeout(() => form(editForm).form('open', { row, status, keys }), OPENS_AFTER);
}

/** Reads the row of the workflow item that the page was opened for, and opens the edit form on it. */
function flowOpened(set: JQuery, to?: { page?: number }): void {
  for (const element of set.get()) {
    const grid = $(element);
    const options = grid.datagrid('options');
    const item = getPageParameters() ?? {};
    grid.closest('.table-responsive').find('button').hide();
    options.editCommandVisible = item.NAVIGATOR_MODE === '2';
    options.deleteCommandVisible = false;
    options.page = to?.page || 1;
    const { pagination, pageSize, page, whereItems, parentTable, parentRow, onBeforeLoad } = options;
    const params = {
      rows: pagination ? pageSize : -1,
      page,
      whereStr: itemCondition(item),
      whereItems: whereItems ? JSON.stringify(whereItems) : null,
      parentTable: parentTable || null,
      parentRow: parentRow ? JSON.stringify(parentRow) : null,
    };
    onBeforeLoad?.call(grid, params);
    $.fn.datagrid.engine.read(grid, params, () => openItem(grid, item));
  }
}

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
