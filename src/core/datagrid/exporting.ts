// The ways out of a grid: files, documents and reports. The server writes them; the page's window then goes to the file.
import $ from 'jquery';
import { text } from '../../data/texts';
import { type FileWindow, openFileWindow, showsDownloads } from '../../platform/fileWindow';
import type { FailedRequest } from '../../platform/requests';
import { serverAddress } from '../../platform/settings';
import { call, gridsOf, mask } from './grid';
import type { Grid } from './model';
import type { ExportOptions, ReportOptions } from './types';

const json = (value: unknown): string | null => (value ? JSON.stringify(value) : null);

/** Goes to a file that the server has written; the page stays, since the answer is a download. */
const fetchFile = (address: string): void => window.location.assign(address);

const windowForExport = (): FileWindow =>
  showsDownloads() ? openFileWindow(text('loading')) : { show: fetchFile, close: () => undefined };

const fileAddress = (file: string, name: string): string =>
  serverAddress(`../file?q=${encodeURIComponent(file)}&n=${encodeURIComponent(name)}`);

function exportRows(set: JQuery, { columns, fileType }: ExportOptions = {}): void {
  for (const grid of gridsOf(set)) {
    const { remoteName, title, whereStr, whereItems, parentTable, parentRow } = grid.options;
    const shown = grid.columns.filter(({ hidden }) => !hidden).map((column) => ({ field: column.field, title: column.title, width: 120 }));
    const parameters = {
      fileType: fileType || 'excel',
      columns: JSON.stringify(columns ?? shown),
      title,
      whereStr,
      whereItems: json(whereItems),
      parentTable: parentTable || null,
      parentRow: json(parentRow),
    };
    const file = windowForExport();
    $.exportData(remoteName, parameters, file.show, (request) => {
      file.close();
      $.showError(request);
    });
  }
}

/** The page's name: the last piece of its address. */
function pageName(): string {
  const name = window.location.pathname.split('/').pop() ?? '';
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

function exportPage(grid: Grid, type: string, name: string, parameters: object): void {
  $.exportFile(
    type,
    name,
    parameters,
    (file) => fetchFile(fileAddress(file, name)),
    (request) => $.showError(request),
    mask(grid),
  );
}

function exportWord(set: JQuery, fileType?: string): void {
  for (const grid of gridsOf(set)) {
    const masterRow = call(grid, 'getRows')[call(grid, 'getSelectedIndex')];
    if (masterRow) exportPage(grid, 'word', pageName(), { remoteName: grid.options.remoteName, masterRow, fileType });
    else $.alert(text('selectData'), 'warning');
  }
}

function exportExcel(set: JQuery, fileType?: string): void {
  for (const grid of gridsOf(set)) {
    const { remoteName, whereItems, whereStr } = grid.options;
    exportPage(grid, 'excel', pageName().replace(/_Query$/, ''), { remoteName, whereItems, whereStr, fileType });
  }
}

/** Runs the report of a grid on pages that the server itself delivers; the app's own pages open the server's report page instead. */
function exportReport(set: JQuery, { tables = [], reportName, parameters }: ReportOptions = {}): void {
  for (const grid of gridsOf(set)) {
    const { options, element } = grid;
    const { remoteName = '', whereStr, whereItems, sortName: sort, sortOrder: order } = options;
    const name = reportName || options.reportName || '';
    const master = { whereStr, whereItems: json(whereItems), id: 'Master', remoteName, sort, order };
    const block = $(element).closest('.table-responsive');
    const page = openFileWindow(text('loading'));
    const open = (file: string): void => page.show(`${fileAddress(file, remoteName.split('.')[1] ?? '')}&t=inline`);
    $.loading(block, text('loading'));
    $.exportFile(
      'report',
      name,
      { tables: [master, ...tables], parameters },
      (answer) => {
        $.loaded(block);
        if (answer.startsWith('print:')) $.showProgressInfo(block, answer, open, page.close);
        else open(answer);
      },
      (request: FailedRequest) => {
        $.loaded(block);
        page.close();
        const known = text(request.responseText);
        $.showError(known ? { responseText: `${known}:${name}` } : request);
      },
    );
  }
}

export const documentOperations = {
  export: exportRows,
  exportWord,
  exportWordPdf: (grid: JQuery): void => $(grid).datagrid('exportWord', 'pdf'),
  exportExcel,
  exportExcelPdf: (grid: JQuery): void => $(grid).datagrid('exportExcel', 'pdf'),
  exportReport,
};
