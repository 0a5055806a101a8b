// The whole table of grid operations over a profile. A family takes the ones it has and replaces those that behave otherwise.

import $ from 'jquery';
import { parseOptions } from '../registry';
import { bindEvent, leaveRows } from './clicks';
import { dressHead, getColumnFields, getColumnOption, localiseToolbar } from './columns';
import { appendRow, copyRow, deleteRow, editRow, insertNew, updateRow, viewRow } from './commands';
import { formatDisplay, formatValue } from './display';
import { beginEdit, cancelEdit, endEdit, getRow, validateRow } from './editing';
import { exportExcel, exportReport, exportRows, exportWord } from './exporting';
import { createGrid, gridsOf } from './grid';
import { getDetailGrid, getParentValues, initQuery, openMove, openQuery, options } from './links';
import { refreshPagination } from './pager';
import { renderRow } from './placeholders';
import type { GridProfile } from './profile';
import { autoQuery, autoQueryRow, changeAutoQueryOp, reloadAutoQuery, setWhere } from './query';
import { load, loadData } from './reading';
import { createPageTotal, getTotal, insertRow, reloadFooter } from './rows';
import { acceptChanges, getChangedDatas, getDefaultValues, readonly, submit } from './saving';
import { checkAll, getChecked, getRows, getSelectedIndex, uncheckAll } from './selection';
import type { CoreGridOps, GridOptions } from './types';
import { removeNotice } from './unread';

const startGrid = (profile: GridProfile) => (set: JQuery, given?: Partial<GridOptions>) => {
  for (const element of set.get()) {
    // A work list carries the same marker and belongs to the workflow client.
    if (element.classList.contains('flowgrid') && profile.type !== 'flowgrid') continue;
    if (element.tagName !== 'TABLE') throw new TypeError(`a grid stands on a table, not on a ${element.tagName.toLowerCase()}`);
    const grid = createGrid(element as HTMLTableElement, { ...parseOptions(element), ...given }, profile);
    removeNotice(grid);
    const { viewCommandVisible, editCommandVisible, deleteCommandVisible, parentObject, parentTable } = grid.options;
    element.classList.toggle('table-hidecommand', !(viewCommandVisible || editCommandVisible || deleteCommandVisible));
    element.classList.remove('table-readonly');
    dressHead(grid.element, grid.options, profile);
    localiseToolbar(profile.toolbar.of(element));
    // A detail waits until its master gives it a row to belong to.
    if (parentObject && !parentTable) continue;
    const self = $(element) as unknown as Record<string, (operation: string, to?: object) => void>;
    self[profile.type]('bindEvent');
    self[profile.type]('load', { page: 1 });
  }
};

export const gridOperations = (profile: GridProfile): CoreGridOps => ({
  options,
  init: startGrid(profile),
  initQuery,
  getDetailGrid,
  getParentValues,
  bindEvent,
  getColumnFields,
  getColumnOption,
  load,
  loadData,
  refreshPagination,
  createPageTotal,
  reloadFooter,
  getTotal,
  beginEdit,
  endEdit,
  cancelEdit,
  getRow,
  validateRow,
  updateRow,
  insertRow,
  renderRow,
  appendRow,
  getRows,
  getSelectedIndex,
  viewRow,
  insert_row: insertNew,
  exportReport,
  copy_row: copyRow,
  edit_row: editRow,
  delete_row: deleteRow,
  acceptChanges,
  getChangedDatas,
  readonly,
  getDefaultValues,
  submit,
  export: exportRows,
  exportWord,
  exportWordPdf: (grid) => $(grid).datagrid('exportWord', 'pdf'),
  exportExcel,
  exportExcelPdf: (grid) => $(grid).datagrid('exportExcel', 'pdf'),
  openQuery,
  setWhere,
  checkAll,
  uncheckAll,
  getChecked,
  formatValue,
  formatDisplay,
  /** The workflow client, when the page has it, reads the item's row and opens it. */
  flowOpened: (grid, to) => void $.flowOpened?.(grid, to),
  reloadAutoQuery,
  autoQueryRow,
  changeAutoQueryOp,
  autoQuery,
  openMove,
});

/** Runs `then` once the row in edit has ended and no change would be lost by reading other rows. */
export const leave = (set: JQuery, then: () => void): void => {
  const grids = gridsOf(set);
  if (!grids.length) then();
  for (const grid of grids) leaveRows(grid, then);
};
