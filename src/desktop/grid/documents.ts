// Files made of a grid's rows: exports, and reports that open over the page.
import $ from 'jquery';
import { splitRemoteName } from '../../data/records';
import { text } from '../../data/texts';
import { call } from '../../kit/desktop/control';
import { openDialog } from '../../kit/desktop/dialog';
import { hasData } from '../../kit/desktop/grid/columns';
import { columnsOf } from '../../kit/desktop/grid/grid';
import { progress } from '../../kit/desktop/progress';
import { openForDownload, viewerFor } from '../../platform/fileWindow';
import { page } from '../page';
import { fileAddress, produceReport } from '../printing';
import { fillQuery } from './binding';
import { heldBy } from './figures';
import { byId, type Grid, gridsOf, optionsFor } from './grid';
import type { ExportOptions, GridReportOptions } from './types';

/** What the rows are read with, but for the page. */
function query(grid: Grid): Record<string, unknown> {
  // `sort` and `order` are taken out with the page, so whoever needs them adds them again. What
  // `heldBy` gives comes last and replaces the same conditions in `others`.
  const { page: _page, rows, sort, order, ...others } = grid.set.params();
  return { ...others, ...heldBy(grid) };
}

export function exportRows(set: JQuery, { fileType = 'excel', columns }: ExportOptions = {}): void {
  for (const grid of gridsOf(set)) {
    const { remoteName, sort, order } = grid.options;
    // Without `columns` from the caller, a column of tools or a hidden one is left out. A list
    // that the caller gives goes to the server as it is.
    const shown = columnsOf(grid).filter((column) => hasData(column) && !column.hidden);
    const wanted = columns ?? shown.map(({ field, title, width }) => ({ field, title, width }));
    const file = openForDownload(text('loading'));
    // Each outcome closes the box first and goes on only where that tells true, so an answer after
    // a cancel shows nothing.
    const box = progress(text('printing').trim(), undefined, () => box.close() && file.close());
    page.exportData(
      remoteName,
      { ...query(grid), fileType, sort, order, columns: JSON.stringify(wanted) },
      (address) => box.close() && file.show(address),
      (request) => {
        if (!box.close()) return;
        file.close();
        page.showError(request);
      },
      box.close,
    );
  }
}

export const exportPdf = (set: JQuery): void => call('datagrid', set, 'export', { fileType: 'pdf' });

export function exportReport(set: JQuery, { reportName, tables = [], parameters }: GridReportOptions = {}): void {
  for (const grid of gridsOf(set)) {
    const { remoteName = '', sort, order } = grid.options;
    const { module, command } = splitRemoteName(remoteName);
    // `query` has dropped `sort` and `order`, so they are put back here: a report without them
    // could have its rows in another order than the list.
    const master = { mode: 'getDataset', module, command, ...query(grid), id: 'Master', remoteName, sort, order };
    produceReport(reportName ?? optionsFor(grid).reportName ?? '', { tables: [master, ...tables], parameters }, (file) =>
      call('datagrid', grid.element, 'showPreviewDialog', file),
    );
  }
}

const MARGIN = 20;

/**
 * `exportReport` comes here with the file that it was given. A window 1280 wide gives a dialog of
 * 1260, as `MARGIN` is taken off once in each direction.
 */
export function showPreviewDialog(set: JQuery, file: string): void {
  for (const grid of gridsOf(set)) {
    const frame = fileAddress(file, grid.options.remoteName, true);
    const [width, height] = [window.innerWidth - MARGIN, window.innerHeight - MARGIN];
    const viewer = viewerFor(file);
    if (viewer) viewer.file(frame);
    else openDialog({ title: ' ', draggable: false, width, height, frame });
  }
}

/**
 * The form is filled before it opens, so what was typed at the last search gives way to the
 * default values.
 */
export function openQuery(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    const { queryObj, queryMode } = optionsFor(grid);
    const form = $(byId(queryObj));
    if (queryMode !== 'dialog' || !form.length) continue;
    fillQuery(form);
    call('dialog', form, 'open');
  }
}
