// Files, documents and reports of a grid; the server writes them. This part loads with the first one that is asked for.
import $ from 'jquery';
import { text } from '../../data/texts';
import { producedFile } from '../../data/wire/main';
import type { FileWindow } from '../../platform/fileWindow';
import type { FailedRequest } from '../../platform/requests';
import { serverAddress } from '../../platform/settings';
import { call, mask } from './grid';
import { conditionsOf } from './held';
import type { Grid } from './model';
import type { ExportOptions, ReportOptions } from './types';

/**
 * Anything falsy, such as an empty text, becomes null. An empty list is not falsy and is sent as
 * "[]".
 */
const json = (value: unknown): string | null => (value ? JSON.stringify(value) : null);

const fileAddress = (file: string, name: string): string => serverAddress(producedFile(file, name));

/**
 * The window is already open when this runs, so each outcome must either show the file in it or
 * close it.
 */
export function exportRows(grid: Grid, file: FileWindow, { columns, fileType }: ExportOptions = {}): void {
  const { remoteName, title, parentTable, parentRow } = grid.options;
  const { whereStr, whereItems } = conditionsOf(grid);
  // Used only when the caller names no columns; hidden ones are left out, and each gets the same
  // width.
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
  $.exportData(
    remoteName,
    parameters,
    (address: string) => file.show(address, $.showError),
    (request) => {
      file.close();
      $.showError(request);
    },
  );
}

/** The page's name: the last piece of its address. */
function pageName(): string {
  // An address that ends in a slash gives an empty name.
  const name = window.location.pathname.split('/').pop() ?? '';
  try {
    return decodeURIComponent(name);
  } catch {
    // A stray percent sign, as in "100%", makes decoding throw; the name then stays as the address
    // has it.
    return name;
  }
}

function exportPage(grid: Grid, file: FileWindow, type: string, name: string, parameters: object): void {
  $.exportFile(
    type,
    name,
    parameters,
    (id) => file.show(fileAddress(id, name), $.showError),
    (request) => {
      file.close();
      $.showError(request);
    },
    mask(grid),
  );
}

export function exportWord(grid: Grid, file: FileWindow, fileType?: string): void {
  // Without a selection the index finds no row, and that decides between the document and the
  // warning.
  const masterRow = call(grid, 'getRows')[call(grid, 'getSelectedIndex')];
  if (masterRow) exportPage(grid, file, 'word', pageName(), { remoteName: grid.options.remoteName, masterRow, fileType });
  else {
    // Closed before the message, or an empty window would remain, possibly in front of it.
    file.close();
    $.alert(text('selectData'), 'warning');
  }
}

export function exportExcel(grid: Grid, file: FileWindow, fileType?: string): void {
  const { remoteName } = grid.options;
  // Only an ending is cut: "Stock_Query" asks for "Stock". The conditions go along as they are,
  // whereas exportRows turns the list into text first.
  exportPage(grid, file, 'excel', pageName().replace(/_Query$/, ''), { remoteName, ...conditionsOf(grid), fileType });
}

/** Runs the report of a grid on pages that the server itself delivers; the app's own pages open the server's report page instead. */
export function exportReport(grid: Grid, page: FileWindow, { tables = [], reportName, parameters }: ReportOptions = {}): void {
  const { options, element } = grid;
  const { remoteName = '', sortName: sort, sortOrder: order } = options;
  const { whereStr, whereItems } = conditionsOf(grid);
  // The name given with the call wins over the grid's own; an empty one counts as not given.
  const name = reportName || options.reportName || '';
  // The grid itself is the first table of the report; those from the caller follow it.
  const master = { whereStr, whereItems: json(whereItems), id: 'Master', remoteName, sort, order };
  const block = $(element).closest('.table-responsive');
  // The file is named after the part behind the dot, so "sBasic.Products" gives "Products". The
  // last piece is joined with "&", which relies on fileAddress having begun a query already.
  const open = (file: string): void => page.show(`${fileAddress(file, remoteName.split('.')[1] ?? '')}&t=inline`);
  $.loading(block, text('loading'));
  $.exportFile(
    'report',
    name,
    { tables: [master, ...tables], parameters },
    (answer) => {
      $.loaded(block);
      // An answer with this beginning is no file yet: the progress display takes over, with the
      // means to open the result or to close the window. Any other answer is the file's id.
      if (answer.startsWith('print:')) $.showProgressInfo(block, answer, open, page.close);
      else open(answer);
    },
    (request: FailedRequest) => {
      $.loaded(block);
      page.close();
      // When the server's answer is the key of a known text, that text is shown with the report's
      // name; otherwise the request goes on unchanged.
      const known = text(request.responseText);
      $.showError(known ? { responseText: `${known}:${name}` } : request);
    },
  );
}
