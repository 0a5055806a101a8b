// The data grid of phone pages. It keeps no changes: every row goes to the server by itself, from its form or with its deletion.
import $ from 'jquery';
import { guard } from '../../kit/control/faults';
import { call, createControl, keepOptions, optionsOf, readMarkup } from '../control/registry';
import { pageAround, pageObject, warnOn } from '../control/surroundings';
import { getWhereValue } from './cells';
import { NO_ROWS } from './conditions';
import { deleteRow } from './deleting';
import { dataFor, empty, getRow, updateRow } from './drawn';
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

const control = createControl('datagrid', {
  marker: 'tarn-datagrid',
  defaults,
  methods: {
    initialize,
    options: (set) => optionsOf(set),
    /** The fields of the columns, as a list. */
    getColumnFields: (set) => (optionsOf<Partial<GridOptions>>(set).columns ?? []).map(({ field }) => field),
    /** The options of the column that shows this field. */
    getColumnOption(set, name: string) {
      const { columns = [] } = optionsOf<Partial<GridOptions>>(set);
      return set.length ? (columns.find(({ field }) => field === name) ?? null) : {};
    },
    pageObject,
    /** @internal */
    resize,
    /** @internal */
    createToolItem,
    /** Shows these rows in the place of those that stand there. */
    loadData,
    /** @internal */
    getWhereValue,
    /** Reads the page of rows that is shown once more. */
    load,
    /** Reads the rows from their first page on. */
    reload,
    /** The rows that are shown: without a network there may be none, though the record has some. */
    getData: dataFor,
    /** One of them, counted from 0. */
    getRow,
    /** Deletes it on the server, once the user has agreed. */
    deleteRow,
    /** Opens it in its form. */
    editRow,
    /** Opens the form for a new row. */
    insertRow,
    /** Opens it in its form, where nobody can change it. */
    viewRow,
    /** Shows a row with these values: `$('#rows').datagrid('updateRow',{index:0,row:{STATUS:'paid'}})`. Nothing is saved. */
    updateRow,
    /** Reads the rows that meet this condition, which is SQL text. What users look for takes its place. */
    setWhere,
    /** The condition in force. */
    getWhere: (set) => (set.length ? optionsOfGrid(set[0]).whereString : undefined),
    /** Opens the page with the details of a row. */
    openDetail,
    /** Opens the query. */
    openQuery,
    nextPage,
    previousPage,
    /** Has the server write all rows that meet the condition into a file, and opens that. */
    export: exportGrid,
    /** Opens the server's report page with this report file. */
    exportReport,
    /** Sends the changes that wait on the device. */
    offlineSend,
    /** Shows a message on the grid's page. */
    warning: (set, message: unknown) => warnOn(set[0], message),
  },
});

declare module '../control/registry' {
  interface Controls {
    datagrid: typeof control;
  }
}
