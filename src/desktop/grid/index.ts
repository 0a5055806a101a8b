// The operations that the family adds to the kit's grid.
import { call, extendControl } from '../../kit/desktop/control';
import { getDetailGrid, getParentValues, init, setWhere } from './binding';
import { formatDisplay, formatValue } from './cells';
import { exportPdf, exportReport, exportRows, openQuery, showPreviewDialog } from './documents';
import { enableFilter, queryFilter, resizeFilter } from './filter';
import { gridsOf, optionsFor } from './grid';
import { showOffers } from './offers';
import { deleteRow, editRow, findRow, getDefaultValues, insertRow, viewRow } from './rows';
import { addLock, endEditAll, endEditThen, getChangedDatas, removeLock, submit } from './saving';
import { openFlow, selectRow } from './showing';
import { createPageTotal } from './totals';
import type { DataOperations } from './types';
import './unsaved';

/** Whether the rows are only looked at. */
function readonly(set: JQuery, locked = false): void {
  // Covers just the grids found in the set. Detail grids hanging below them are not added here, as
  // withDetails would do, so a caller who wants them locked too must pass them in.
  for (const grid of gridsOf(set)) {
    // Leaving out the argument stores false, so a bare readonly call unlocks the grid.
    optionsFor(grid).readonly = locked;
    // The second argument forces the class to match the flag, so locking twice keeps it instead of
    // flipping it off.
    grid.box.classList.toggle('is-readonly', locked);
    // Comes last so that it runs with the new flag and class already in place.
    showOffers(grid);
  }
}

const panelOf = (set: JQuery): JQuery => call('datagrid', set, 'getPanel');

/**
 * Keys are the operation names, and some differ from their functions: end_edit runs endEditThen.
 * Renaming a key therefore changes what callers must ask for.
 */
const operations: DataOperations = {
  init,
  getDetailGrid,
  getDefaultValues,
  getParentValues,
  select_row: selectRow,
  viewRow,
  end_edit: endEditThen,
  insert_row: insertRow,
  edit_row: editRow,
  delete_row: deleteRow,
  show: (set) => call('panel', panelOf(set), 'open'),
  hide: (set) => call('panel', panelOf(set), 'close'),
  findRow,
  getChangedDatas,
  endEditAll,
  addLock,
  removeLock,
  export: exportRows,
  exportPdf,
  exportReport,
  showPreviewDialog,
  readonly,
  submit,
  openFlow,
  openQuery,
  enableFilter,
  queryFilter,
  resizeFilter,
  setWhere,
  createPageTotal,
};

/** The formatters stand beside them, since columns name them as they name page functions. */
extendControl('datagrid', { ...operations, formatValue, formatDisplay });
