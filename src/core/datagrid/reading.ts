// Reading rows from the server and showing them.
import $ from 'jquery';
import type { DatasetResult, LoadParams, WhereItem } from '../../data/records';
import { totalKinds } from '../../data/rowset';
import { forgetLookups } from '../../kit/lookedUp';
import { getPageParameters, type PageParameters } from '../../platform/address';
import { formOf } from '../form/form';
import { asBeginning } from '../form/newRow';
import { readColumns } from './columns';
import { byId, call, gridsOf, handle, mask } from './grid';
import type { Grid, Step } from './model';
import { drawRows, followNews, redrawAll } from './rows';
import { showAdded } from './selection';
import { removeNotice, showNotice } from './unread';

const ITEM_MEMBERS = ['NAVIGATOR_MODE', 'NAVMODE', 'FORM_PRESENTATION'];

/** The workflow item that the page was opened for; plain menu parameters are none. */
export function workflowItem(): PageParameters | undefined {
  const item = getPageParameters();
  return item && ITEM_MEMBERS.some((name) => name in item) ? item : undefined;
}

// What comes before a read, in the order of the core's profile.

/** A page opened for a workflow item reads that item's row and opens its form. */
export const handOver: Step<{ page: number }> = (grid, { page }) => {
  const item = workflowItem();
  if (!item || ('XomlName' in item && Number(item.NAVIGATOR_MODE ?? Number.NaN) === 0)) return true;
  if (!byId(grid.options.editForm).form?.('options')?.isShowFlowIcon) return true;
  call(grid, 'flowOpened', { page });
  return false;
};

export const hideCommands: Step<unknown> = ({ options }) => {
  if (getPageParameters()?.NAVIGATOR_MODE === '0') options.editCommandVisible = options.deleteCommandVisible = false;
  return true;
};

const ownerItems = ({ owner }: Grid['options']): WhereItem[] => {
  const field = $((owner ?? []) as JQuery) as JQuery & { refval?: (operation: 'getWhereItems') => WhereItem[] | undefined };
  return (field.length && field.refval?.('getWhereItems')) || [];
};

/** The members of the read, as the options stand; a lookup's conditions are worked out anew each time. */
export const gather: Step<{ params: LoadParams }> = (grid, read) => {
  const { options, set } = grid;
  const kinds = totalKinds(grid.columns);
  if (options.totalMode === 'all' && Object.keys(kinds).length) options.totalColumns = kinds;
  read.params = set.params();
  const owned = ownerItems(options);
  if (owned.length) read.params.whereItems = JSON.stringify([...(options.whereItems ?? []), ...owned]);
  return true;
};

/** No result lets the read go on; false, 0 and the empty text cancel it. */
export const askBeforeLoad: Step<{ params: LoadParams }> = (grid, { params }) => {
  const answer = handle(grid, 'onBeforeLoad', params);
  return !(answer === false || answer === 0 || answer === '');
};

/** With its last row a page has gone, too: whoever was there goes on with the last one that exists. */
export const leaveEmptyPage: Step<DatasetResult> = (grid, { rows, total }) => {
  const { page = 1, pageSize } = grid.options;
  const last = total && pageSize ? Math.ceil(total / pageSize) : page;
  if (!rows.length && last < page) call(grid, 'load', { page: last });
  return true;
};

export const tellLoaded: Step<DatasetResult> = (grid, answer) => {
  handle(grid, grid.profile.events.load, answer);
  return true;
};

/** Sends a read and shows its answer; of several under way only the newest one's is shown. */
export function readRows(grid: Grid, params: LoadParams, then?: (answer: DatasetResult) => void): void {
  const { options, set, profile } = grid;
  if (!options.remoteName) return;
  set.read(params, {
    success: (answer) => {
      const { changes, insertedRows: inserted, updatedRows: updated, deletedRows: deleted } = options;
      options.changes = undefined;
      const show = (): void => call(grid, 'loadData', answer);
      const master = formOf(byId(options.parentObject)[0]);
      if (master) asBeginning(master, show);
      else show();
      set.unlock();
      call(grid, 'acceptChanges');
      if (changes) {
        set.layOver({ ...changes, inserted, updated, deleted }); // some may have been saved by now
        followNews(grid);
        redrawAll(grid);
      }
      for (const step of profile.loaded) step(grid, answer);
      showAdded(grid);
      then?.(answer);
    },
    failure: (request) => {
      Object.assign(options, set.found);
      showNotice(grid);
      $.showError(request);
    },
    completion: () => {
      grid.readEnds?.();
      grid.readEnds = undefined;
    },
  });
  // It measures the page, so the request is on its way before.
  if (set.reading) grid.readEnds ??= mask(grid);
}

export function load(set: JQuery, to?: { page?: number }): void {
  for (const grid of gridsOf(set)) {
    const page = to?.page || 1;
    grid.options.page = page;
    if (!grid.columns.length) readColumns(grid);
    const read = { page, params: {} as LoadParams };
    if (grid.profile.read.every((step) => step(grid, read))) readRows(grid, read.params);
  }
}

/** Reads the rows once more, and keeps what waits. */
export function readBelow(grid: Grid): void {
  const { options } = grid;
  options.changes ??= { table: '' };
  call(grid, 'load', { page: options.page });
}

export function loadData(set: JQuery, answer: DatasetResult): void {
  for (const grid of gridsOf(set)) {
    const { options } = grid;
    readColumns(grid);
    forgetLookups();
    removeNotice(grid);
    grid.edit = undefined;
    options.editIndex = undefined;
    grid.set.show(answer);
    call(grid, 'refreshPagination', answer.total); // an empty page is not the only one
    drawRows(grid);
    call(grid, 'createPageTotal', answer);
  }
}

/** A list of conditions, or a text; anything else only reads again. */
export function setWhere(set: JQuery, where?: WhereItem[] | string | null): void {
  for (const grid of gridsOf(set)) {
    const { options } = grid;
    if (Array.isArray(where)) Object.assign(options, { whereStr: null, whereItems: where });
    else if (typeof where === 'string') Object.assign(options, { whereStr: where, whereItems: null });
    call(grid, 'load');
  }
}
