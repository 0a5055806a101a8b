// The data grid of phone pages. It keeps no changes: every row goes to the server by itself, from its form or with its deletion.
import $ from 'jquery';
import { guard } from '../../kit/control/faults';
import { call, createControl, keepOptions, optionsOf, readMarkup } from '../control/registry';
import { pageAround, warnOn } from '../control/surroundings';
import { getWhereValue } from './cells';
import { NO_ROWS } from './conditions';
import { deleteRow } from './deleting';
import { empty, getData, getRow, updateRow } from './drawn';
import { offlineSend } from './kept';
import { type Column, defaults, type GridOptions, optionsOfGrid, stateOf } from './model';
import { editRow, insertRow, openDetail, openQuery, viewRow } from './opening';
import { exportGrid, exportReport } from './output';
import { load, nextPage, previousPage, reload, setWhere } from './reading';
import { loadData, resize } from './table';
import { createToolItem } from './tools';

/** A head that can't be read is reported, and the other columns stand. */
const columnsOf = (grid: HTMLElement): Column[] =>
  $(grid)
    .find('th[tarnic-options]')
    .get()
    .flatMap((head) => guard('column', head, () => [{ ...(readMarkup(head) as Column), caption: head.innerHTML }], []));

function initialize(set: JQuery, given?: Partial<GridOptions>): void {
  for (const grid of set.get()) {
    const { pageNumber, pageSize } = defaults;
    const markup = readMarkup(grid) as Partial<GridOptions>;
    const options = keepOptions<GridOptions>($(grid), { pageNumber, pageSize }, markup, { columns: columnsOf(grid) }, given);
    if (options.remoteName) empty(grid);
    stateOf(grid).shown = undefined;
    const heading = $(pageAround(grid) ?? []).find('h1');
    if (options.title) heading.html(options.title).removeAttr('style');
    if (options.alwaysClose === true) options.whereString = NO_ROWS;
    if (options.queryMode === 'panel' || options.queryMode === 'fuzzy') call('datagrid', grid, 'openQuery');
    if (!options.parentObjectID) call('datagrid', grid, 'load');
  }
}

createControl('datagrid', {
  marker: 'tarn-datagrid',
  defaults,
  methods: {
    initialize,
    options: (set) => optionsOf(set),
    getColumnFields: (set) => (optionsOf<Partial<GridOptions>>(set).columns ?? []).map(({ field }) => field),
    getColumnOption(set, name: string) {
      const { columns = [] } = optionsOf<Partial<GridOptions>>(set);
      return set.length ? (columns.find(({ field }) => field === name) ?? null) : {};
    },
    pageObject: (set) => (set.length ? $(pageAround(set[0]) ?? []) : {}),
    resize,
    createToolItem,
    loadData,
    getWhereValue,
    load,
    reload,
    getData,
    getRow,
    deleteRow,
    editRow,
    insertRow,
    viewRow,
    updateRow,
    setWhere,
    getWhere: (set) => (set.length ? optionsOfGrid(set[0]).whereString : undefined),
    openDetail,
    openQuery,
    nextPage,
    previousPage,
    export: exportGrid,
    exportReport,
    offlineSend,
    warning: (set, message: unknown) => warnOn(set[0], message),
  },
});
