// The data grid of desktop pages. Its rows are a row set, so change lists, locks and the queue of saves come with it.
import $ from 'jquery';
import type { ChangeSet, Row } from '../../../data/records';
import { RowSet, rowSets, type Transport } from '../../../data/rowset';
import { noteMissed } from '../../../data/rowset/missed';
import { text } from '../../../data/texts';
import { placeBar } from '../box';
import { defineControl, optionsOf, start } from '../control';
import '../pager';
import '../panel';
import { beginEdit, dropRow, whenClosed } from './closing';
import { isNumbers, layOut } from './columns';
import { inRow } from './current';
import { cancelEdit, leaveEdits, refreshEditors, rowInEdit, validateRow } from './editing';
import { editors } from './editors';
import { type CellEditor, type Column, columnOf, columnsOf, found, type Grid, grids, gridsOf, handle, tell } from './grid';
import { buildHead, headerRow } from './head';
import { bindKeys } from './keys';
import { showNotice } from './notice';
import { bindPresses } from './presses';
import { load, loadData, redraw } from './reading';
import { resizeColumn } from './resizing';
import { drawFooter, drawLast, redrawRow, showColumn } from './rows';
import { rowToolView } from './rowTools';
import { select, selectedIndex, tick, tickAll } from './selection';
import { leave } from './steps';
import type { Answer, ChangeKind, GridOptions, OfPanel, RowPlace } from './types';

export type { Column } from './grid';
export * from './types';

/** A grid without a remote name keeps its changes to itself, and its rows are free. */
const NO_SOURCE = { addLock: (_name, _keys, row, _type, result) => result(row), removeLock: (...given) => given[3]() } as Transport;

const newSet = (element: Element, options: GridOptions): RowSet<GridOptions> => {
  const set = new RowSet(options, options.source ?? NO_SOURCE);
  if (options.changes) set.expect(options.changes);
  rowSets.set(element, set as RowSet);
  return set;
};

/** The options that its panel takes over. */
const OF_PANEL: OfPanel[] = ['title', 'iconCls', 'tools', 'width', 'height', 'fit', 'border', 'closed', 'closable', 'collapsible'];

function makeGrid(element: HTMLTableElement, options: GridOptions): Grid {
  const box = $(
    '<div class="datagrid"><div class="datagrid-view" tabindex="-1"><div class="datagrid-parts"></div></div><div class="datagrid-pager"></div></div>',
  );
  const [view] = box.children('.datagrid-view').get();
  const grid: Grid = {
    element,
    options,
    set: newSet(element, options),
    box: box[0],
    view,
    parts: [],
    shown: [],
    selected: new Set(),
    ticked: new Set(),
    edits: [],
    footer: [],
  };
  grids.set(element, grid);
  box.insertBefore(element);
  $(element).addClass('datagrid-main').css({ width: '', height: '' }); // the whole box has them
  bindPresses(grid);
  bindKeys(grid);
  const turn = (page: number, pageSize: number, isRefresh: boolean): void =>
    leave(
      grid,
      () => {
        options.pageSize = pageSize;
        load(grid, page);
      },
      isRefresh,
    );
  start('pager', box.children('.datagrid-pager').prop('hidden', true), { onSelectPage: turn });
  new ResizeObserver(() => void handle(grid, 'onResize', view.clientWidth, view.clientHeight)).observe(view);
  return grid;
}

const BY_COLUMNS = ['columns', 'view', 'rowToolItems', 'rownumbers', 'showCheckbox', 'showHeader', 'fitColumns', 'rowHeight'];
const OF_READS = ['source', 'url', 'data'];
const builtBy = new WeakMap<Grid, unknown[]>();

/** A header that stands stays while nothing has changed that it shows: a family may have added to it. */
function dressHead(grid: Grid): void {
  const wanted = BY_COLUMNS.map((name) => grid.options[name]);
  const former = builtBy.get(grid);
  if (former && wanted.every((value, i) => value === former[i])) return;
  builtBy.set(grid, wanted);
  leaveEdits(grid);
  buildHead(grid);
}

function dress({ box, options }: Grid): void {
  $(box).toggleClass('is-striped', !!options.striped).toggleClass('is-wrapped', !!options.wrapped);
  start('panel', box, Object.fromEntries(OF_PANEL.filter((name) => name in options).map((name) => [name, options[name]])));
  placeBar(found(options.toolbar), box, (bar) => bar.prependTo(box));
}

/** Given a source, rows are read anew, and the former ones go with their changes; otherwise they are only drawn anew. */
function show(element: HTMLElement, options: GridOptions, standing: boolean, given: Partial<GridOptions>): void {
  if (element.tagName !== 'TABLE') throw new TypeError(`a grid stands on a table, not on a ${element.tagName.toLowerCase()}`);
  const grid = grids.get(element) ?? makeGrid(element as HTMLTableElement, options);
  dressHead(grid);
  dress(grid);
  if (standing && !OF_READS.some((name) => name in given)) {
    redraw(grid);
    return;
  }
  grid.set.forget();
  leaveEdits(grid);
  if (standing) grid.set = newSet(element, options);
  if (options.data) loadData(grid, options.data);
  else load(grid, options.page ?? 1);
}

const optionsFor = (set: JQuery): GridOptions => optionsOf<GridOptions>(set, 'datagrid') ?? {};
const rowsOf = (grid: Grid | undefined, kind: ChangeKind): Row[] => [...((grid?.options[`${kind}Rows`] as Row[] | undefined) ?? [])];

function setHidden(set: JQuery, field: string, hidden: boolean): void {
  for (const grid of gridsOf(set)) {
    const column = columnOf(grid, field);
    if (!column) continue;
    column.hidden = hidden;
    showColumn(grid, column);
    layOut(grid);
  }
}

/** The operations, as `$(grid).datagrid(name, argument)`. Rows are given by their position, from 0. */
const methods = {
  options: optionsFor,
  /** @internal All that belongs to the grid; its panel has the title and can be closed. */
  getPanel: (set: JQuery): JQuery => $(gridsOf(set).map(({ box }) => box)),

  // Rows
  /** Reads the rows again, from page 1 or `{page:2}`; with `{queryParams:{…}}` the `url` is sent these. What waits to be saved is dropped. */
  load(set: JQuery, { page = 1, queryParams }: { page?: number; queryParams?: Record<string, unknown> } = {}): void {
    for (const grid of gridsOf(set)) {
      if (queryParams) grid.options.queryParams = queryParams;
      load(grid, page);
    }
  },
  /** Reads the page again that is shown. What waits to be saved is dropped. */
  reload(set: JQuery): void {
    for (const grid of gridsOf(set)) load(grid);
  },
  /** Shows rows of your own, a list of records or `{rows:[…],total:2}`, in place of those that there are. */
  loadData(set: JQuery, answer: Answer): void {
    for (const grid of gridsOf(set)) loadData(grid, answer);
  },
  /** @internal Runs `then` when no change would be lost by reading other rows. */
  leave(set: JQuery, then: () => void): void {
    for (const grid of gridsOf(set)) leave(grid, then);
  },
  /** @internal Draws what the row set holds now, after a family has changed it. */
  redraw: (set: JQuery): void => gridsOf(set).forEach((grid) => void redraw(grid)),
  /** The rows in sight. */
  getRows: (set: JQuery): Row[] =>
    gridsOf(set).flatMap((grid) => {
      if (grid.set.unread) noteMissed(grid);
      return grid.set.rows;
    }),
  /** The position of a record, or of the one with the same keys; -1 when it is gone. */
  getRowIndex: (set: JQuery, row: Row): number => gridsOf(set)[0]?.set.indexOf(row) ?? -1,
  /** Shows these records as the lines of totals. */
  reloadFooter(set: JQuery, rows: Row[] = []): void {
    for (const grid of gridsOf(set)) drawFooter(grid, rows);
  },
  /** The totals as a record: `$('#lines').datagrid('getTotal').QUANTITY`. */
  getTotal(set: JQuery): Row {
    const [grid] = gridsOf(set);
    if (grid?.set.unread) noteMissed(grid);
    return grid?.footer[0] ?? {};
  },

  // Selected and ticked ones
  /** The position of the selected row, counted from 0; -1 without one. */
  getSelectedIndex: (set: JQuery): number => gridsOf(set).map(selectedIndex)[0] ?? -1,
  /** The selected row. */
  getSelected: (set: JQuery): Row | undefined => [...(gridsOf(set)[0]?.selected ?? [])][0],
  /** The selected rows, where there may be several. */
  getSelectedRows: (set: JQuery): Row[] => gridsOf(set).flatMap((grid) => grid.set.rows.filter((row) => grid.selected.has(row))),
  /** Marks the row at this position as the selected one, and none without it. `select_row` also shows what belongs to it. */
  selectRow(set: JQuery, index = -1): void {
    for (const grid of gridsOf(set)) select(grid, grid.set.rows.slice(index, index + 1));
  },
  /** The rows whose box is ticked. */
  getChecked: (set: JQuery): Row[] => gridsOf(set).flatMap((grid) => grid.set.rows.filter((row) => grid.ticked.has(row))),
  checkRow: (set: JQuery, index: number): void => gridsOf(set).forEach((grid) => void tick(grid, index, true)),
  uncheckRow: (set: JQuery, index: number): void => gridsOf(set).forEach((grid) => void tick(grid, index, false)),
  checkAll: (set: JQuery): void => gridsOf(set).forEach((grid) => void tickAll(grid, true)),
  uncheckAll: (set: JQuery): void => gridsOf(set).forEach((grid) => void tickAll(grid, false)),

  // Editing in place
  /** Edits the row at this position in place. */
  beginEdit(set: JQuery, at: number | (RowPlace & { isNew?: boolean })): void {
    for (const grid of gridsOf(set)) beginEdit(grid, typeof at === 'number' ? { index: at } : at);
  },
  /**
   * Ends the edit in place: `false` when the row does not pass its checks, or when it has to wait for a lookup and ends later. `then` runs once it has
   * ended.
   */
  endEdit: (set: JQuery, then?: () => void): boolean => gridsOf(set).filter((grid) => !whenClosed(grid, then)).length === 0,
  /** @internal The same where `then` puts something else in the place of the rows: the user waits, too. */
  settle: (set: JQuery, then?: () => void): boolean => gridsOf(set).filter((grid) => !whenClosed(grid, then, !!then)).length === 0,
  /** Drops what was typed into the row in edit. */
  cancelEdit: (set: JQuery): void => gridsOf(set).forEach(cancelEdit),
  /** The row in edit, as its fields stand; `false` after showing what is wrong with them. */
  validateRow: (set: JQuery): Row | false => gridsOf(set).map(validateRow)[0] ?? {},
  /** The same without a check. */
  getRow: (set: JQuery): Row => gridsOf(set).map(rowInEdit)[0] ?? {},
  /** A field of the row in edit, to read and write: `$('#lines').datagrid('getEditor','PRICE').write(5)`. Nothing where it is not edited. */
  getEditor: (set: JQuery, field: string): CellEditor | undefined =>
    gridsOf(set)[0]?.edit?.cells.find(({ column }) => column.field === field),

  // Changes
  /** Adds a row below the others, which then waits to be saved. */
  appendRow(set: JQuery, row: Row): void {
    for (const grid of gridsOf(set)) {
      grid.set.append(row);
      drawLast(grid);
      showNotice(grid);
    }
  },
  /** Shows other values in a row, `{index:0,row:{STATUS:'paid'}}`. They are saved with what the user changes in the row, not by themselves. */
  updateRow(set: JQuery, { index, row }: { index: number; row?: Row }): void {
    for (const grid of gridsOf(set)) {
      const shown = grid.set.rows[index];
      if (!shown) continue;
      Object.assign(shown, row);
      const edit = grid.edits.find((one) => one.row === shown);
      if (edit) inRow(grid, edit, () => refreshEditors(grid));
      else redrawRow(grid, index);
      if (row) tell(grid, 'rewritten');
    }
  },
  /** Takes the row at this position away without a question; its deletion then waits to be saved. `delete_row` asks, and saves. */
  deleteRow(set: JQuery, index: number): void {
    for (const grid of gridsOf(set)) dropRow(grid, index);
  },
  /** The rows that wait to be saved, or only the "inserted", "updated" or "deleted" ones. */
  getChanges: (set: JQuery, kind?: ChangeKind): Row[] =>
    (kind ? [kind] : (['inserted', 'updated', 'deleted'] as const)).flatMap((one) => rowsOf(gridsOf(set)[0], one)),
  /** @internal Empties the change lists; with the change sets of a save only the rows that were sent leave them. */
  acceptChanges(set: JQuery, sent?: ChangeSet[]): void {
    for (const grid of gridsOf(set)) {
      if (!sent) grid.set.dropChanges();
      else for (const row of grid.set.accept(sent)) methods.updateRow($(grid.element), { index: grid.set.rows.indexOf(row) });
    }
  },

  // Columns
  /** The fields of the columns, in their order; with `true` or `false` only the frozen ones, or only the others. */
  getColumnFields: (set: JQuery, frozen?: boolean): string[] =>
    gridsOf(set)
      .slice(0, 1)
      .flatMap(columnsOf)
      .filter((column) => !isNumbers(column) && (frozen === undefined || !!column.frozen === frozen))
      .map(({ field }) => field),
  /** The options of the field's column. */
  getColumnOption(set: JQuery, field: string): Column | undefined {
    const [grid] = gridsOf(set);
    return grid && columnOf(grid, field);
  },
  showColumn: (set: JQuery, field: string): void => setHidden(set, field, false),
  hideColumn: (set: JQuery, field: string): void => setHidden(set, field, true),
  /** Gives a column another width: `{field:'City',width:120}`. */
  resizeColumn(set: JQuery, { field, width }: { field: string; width: number }): void {
    for (const grid of gridsOf(set)) {
      const column = columnOf(grid, field);
      if (column) resizeColumn(grid, column, width);
    }
  },
  /** @internal */
  fitColumns: (set: JQuery): void => start('datagrid', set, { fitColumns: true }),
  /** @internal One more line under the titles: a cell for each column, with it. A second call gives the same line. */
  headerRow: (set: JQuery, name: string): { cell: HTMLTableCellElement; column: Column }[] =>
    gridsOf(set)
      .slice(0, 1)
      .flatMap((grid) => headerRow(grid, name)),
};

defineControl<GridOptions>('datagrid', {
  show,
  methods,
  defaults: {
    editors,
    views: { rowTools: rowToolView },
    get loadingMessage() {
      return text('loading').trim();
    },
  },
});

type Methods = typeof methods;

/** A family adds its own operations here. */
export interface GridOperations extends Methods {}

declare module '../control' {
  interface Controls {
    datagrid: GridOperations;
  }
}
