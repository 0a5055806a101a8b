import { text } from '../../data/texts';
import { parseOptions } from '../../kit/control/registry';
import type { RowCommand } from '../../kit/skin';
import { family } from '../family';
import { bindEvent, leaveRows } from './clicks';
import { dressHead, getColumnFields, getColumnOption, localiseToolbar } from './columns';
import { appendRow, copyRow, deleteRow, editRow, insertNew, updateRow, viewRow } from './commands';
import { formatDisplay, formatValue } from './display';
import { call, createGrid, gridsOf, methodsOf } from './grid';
import { getDetailGrid, getParentValues, initQuery, openQuery, options } from './links';
import type { GridProfile, Step } from './model';
import { refreshPagination } from './pager';
import { renderRow } from './placeholders';
import { load, loadData, readRows, setWhere } from './reading';
import { insertRow } from './rows';
import { acceptChanges, getChangedDatas, getDefaultValues, readonly, submit } from './saving';
import { checkAll, getChecked, getRows, getSelectedIndex, uncheckAll } from './selection';
import type { GridEngine, GridOptions } from './types';
import { removeNotice } from './unread';
import './unsaved';

const COMMANDS = [
  ['viewCommandVisible', 'viewRow', 'view', 'eye-open'],
  ['editCommandVisible', 'edit_row', 'edit', 'pencil'],
  ['deleteCommandVisible', 'delete_row', 'remove', 'remove'],
] as const;

/** The row commands that the options show. */
export const shownCommands = (options: GridOptions): RowCommand[] =>
  COMMANDS.filter(([visible]) => options[visible]).map(([, command, key, icon]) => ({ command, caption: text(key).trim(), icon }));

/** Binds the grid and reads its first page. A detail waits until its master gives it a row to belong to. */
export const startReading: Step<void> = (grid) => {
  const { parentObject, parentTable } = grid.options;
  if (parentObject && !parentTable) return false;
  call(grid, 'bindEvent');
  call(grid, 'load', { page: 1 });
  return true;
};

const startGrid = (profile: GridProfile) => (set: JQuery, given?: Partial<GridOptions>) => {
  for (const element of set.get()) {
    // A work list carries the same marker and belongs to the workflow client.
    if (element.classList.contains('flowgrid') && profile.type !== 'flowgrid') continue;
    if (element.tagName !== 'TABLE') throw new TypeError(`a grid stands on a table, not on a ${element.tagName.toLowerCase()}`);
    const grid = createGrid(element as HTMLTableElement, { ...parseOptions(element), ...given }, profile);
    removeNotice(grid);
    const commands = profile.commands(grid.options);
    element.classList.toggle('table-hidecommand', typeof commands !== 'function' && !commands.length);
    element.classList.toggle('table-readonly', !!grid.options.readonly);
    if (grid.options.readonly && methodsOf(grid).readonly) call(grid, 'readonly', true); // a work list sees to its tools itself
    dressHead(grid.element, grid.options, profile);
    localiseToolbar(family().skin.grid.toolbar(element));
    profile.start.every((step) => step(grid));
  }
};

export const rowOperations = (profile: GridProfile) => ({
  options: options(profile.type),
  init: startGrid(profile),
  bindEvent,
  getColumnFields,
  getColumnOption,
  load,
  loadData,
  refreshPagination,
  insertRow,
  renderRow,
  getRows,
  getSelectedIndex,
  viewRow,
  initQuery,
  openQuery,
  setWhere,
  checkAll,
  uncheckAll,
  getChecked,
  formatValue,
  formatDisplay,
});

export const changeOperations = {
  getDetailGrid,
  getParentValues,
  getDefaultValues,
  appendRow,
  updateRow,
  insert_row: insertNew,
  copy_row: copyRow,
  edit_row: editRow,
  delete_row: deleteRow,
  acceptChanges,
  getChangedDatas,
  readonly,
  submit,
};

/** Runs `then` once the row in edit has ended and no change would be lost by reading other rows. */
const leave = (set: JQuery, then: () => void): void => {
  const grids = gridsOf(set);
  if (!grids.length) then();
  for (const grid of grids) leaveRows(grid, then);
};

/** What scripts that load later reach through `$.fn.datagrid`. */
export const gridEngine: GridEngine = {
  leave,
  read(set, params, then) {
    for (const grid of gridsOf(set)) readRows(grid, params, then);
  },
};
