// What pages, forms and other controls see of the data grid: its options, its columns and its operations.

import type { ChangeSet, DatasetResult, LoadParams, Row, WhereItem } from '../../data/records';
import type { RowSetState } from '../../data/rowset';
import type { Control } from '../../kit/control/registry';

type Handler<Given extends unknown[], Result = unknown> = (this: JQuery, ...given: Given) => Result;

/** Which editor a column is edited with, and what that editor is started with. */
export interface EditorChoice {
  type: string;
  options?: Record<string, unknown>;
}

/** One entry of the editors table: makes, reads and writes the element inside a cell in edit. */
export interface GridEditor {
  init(cell: JQuery, options: Record<string, unknown>): JQuery;
  getValue(element: JQuery): unknown;
  setValue(element: JQuery, value: unknown): void;
}

/** A lookup behind a column whose formatter is `formatDisplay`. */
export interface LookupOptions {
  remoteName?: string;
  valueField?: string;
  textField?: string;
  whereItems?: WhereItem[];
  [name: string]: unknown;
}

export interface ColumnOptions {
  field: string;
  title?: string;
  hidden?: boolean;
  nowrap?: boolean;
  /** false hides the column on extra-small screens, `showsm` on small ones. */
  showxs?: boolean;
  showsm?: boolean;
  sortable?: boolean;
  alignment?: string;
  /** Gives the cell's content as markup; the column is its context. */
  formatter?: (this: ColumnOptions, value: unknown, row: Row, index: number) => unknown;
  format?: string;
  relation?: { options?: LookupOptions };
  total?: string;
  editor?: EditorChoice;
  required?: boolean;
  validType?: string;
  defaultValue?: string;
  /** Width of the header cell in pixels, as `getColumnOption` measured it. */
  width?: number;
  [name: string]: unknown;
}

export interface GridOptions extends RowSetState {
  parentObject?: string;
  totalMode?: 'page' | 'all' | (string & {});
  rownumbers?: boolean;
  showCheckbox?: boolean;
  showColumnTitle?: boolean;
  rowStyler?: (index: number, row: Row) => string | undefined;
  viewCommandVisible?: boolean;
  editCommandVisible?: boolean;
  deleteCommandVisible?: boolean;
  /** Id of the form that views, inserts and edits the rows; without it they are edited in place. */
  editForm?: string;
  editOnEnter?: boolean;
  readonly?: boolean;
  autoApply?: boolean;
  recordLock?: boolean;
  queryObj?: string;
  queryMode?: 'panel' | 'dialog' | (string & {});
  autoQueryColumn?: boolean;
  title?: string;
  tableName?: string;
  reportFileName?: string;
  reportName?: string;
  sortName?: string;
  sortOrder?: string;
  onBeforeLoad?: Handler<[params: LoadParams]>;
  onLoad?: Handler<[answer: DatasetResult]>;
  onSelect?: Handler<[index: number, row: Row]>;
  onShowEditor?: Handler<[index: number, field: string, editor: EditorChoice], EditorChoice>;
  onInsert?: Handler<[row: Row]>;
  onUpdate?: Handler<[row: Row]>;
  onDelete?: Handler<[row: Row]>;
  onQuery?: Handler<[items: WhereItem[]]>;

  /** Position of the row in edit; absent when there is none. */
  editIndex?: number;
  /** The reference-value field whose lookup this grid serves: its conditions are added to every read. */
  owner?: JQuery | Element;
  /** Given to `init`: changes that waited elsewhere, to be laid over the first rows read. */
  changes?: ChangeSet;
  [name: string]: unknown;
}

export interface ExportOptions {
  columns?: { field: string; title?: string; width?: number }[];
  fileType?: string;
}

export interface ReportOptions {
  tables?: Record<string, unknown>[];
  reportName?: string;
  parameters?: Record<string, unknown>;
}

export type Then = (this: JQuery) => void;

/** The operations, as `$(grid).datagrid(name, argument)`. Rows are given by their position in the table body, from 0. */
export interface CoreGridOps {
  options(grid: JQuery): GridOptions;
  init(grid: JQuery, given?: Partial<GridOptions>): void;
  initQuery(grid: JQuery): void;
  getDetailGrid(grid: JQuery): JQuery;
  getParentValues(grid: JQuery): Row;
  bindEvent(grid: JQuery): void;
  getColumnFields(grid: JQuery): string[];
  getColumnOption(grid: JQuery, field: string): ColumnOptions | undefined;
  load(grid: JQuery, to?: { page?: number }): void;
  loadData(grid: JQuery, answer: DatasetResult): void;
  refreshPagination(grid: JQuery, total?: number): void;
  createPageTotal(grid: JQuery, answer?: DatasetResult): void;
  reloadFooter(grid: JQuery, rows: Row[]): void;
  getTotal(grid: JQuery): Row;
  beginEdit(grid: JQuery, index: number): void;
  /**
   * False when the row in edit does not validate, or when it has to wait for a lookup and ends later. `then` runs once it has ended and,
   * with `autoApply`, is saved.
   */
  endEdit(grid: JQuery, then?: Then): boolean;
  cancelEdit(grid: JQuery, then?: Then): void;
  getRow(grid: JQuery): Row;
  validateRow(grid: JQuery, index: number): Row | false;
  /** Merges `row` into the shown row and records the change; without `row` it is only redrawn. */
  updateRow(grid: JQuery, change: { index: number; row?: Row }): void;
  insertRow(row: Row, options: GridOptions & { rowType?: string }, section: JQuery, columns: ColumnOptions[]): JQuery;
  renderRow(row: JQuery): void;
  appendRow(grid: JQuery, row: Row): void;
  getRows(grid: JQuery): Row[];
  getSelectedIndex(grid: JQuery): number;
  viewRow(grid: JQuery, index?: number): void;
  insert_row(grid: JQuery): void;
  exportReport(grid: JQuery, options?: ReportOptions): void;
  copy_row(grid: JQuery): void;
  edit_row(grid: JQuery, index?: number): void;
  delete_row(grid: JQuery, index?: number): void;
  /** Empties the change lists; with the change sets of a save only the rows that were sent leave them. */
  acceptChanges(grid: JQuery, sent?: ChangeSet[]): void;
  getChangedDatas(grid: JQuery): ChangeSet[];
  readonly(grid: JQuery, locked?: boolean): void;
  getDefaultValues(grid: JQuery, values?: Row): Row;
  submit(grid: JQuery, then?: Then): void;
  export(grid: JQuery, options?: ExportOptions): void;
  exportWord(grid: JQuery, fileType?: string): void;
  exportWordPdf(grid: JQuery): void;
  exportExcel(grid: JQuery, fileType?: string): void;
  exportExcelPdf(grid: JQuery): void;
  openQuery(grid: JQuery): void;
  setWhere(grid: JQuery, where?: WhereItem[] | string | null): void;
  checkAll(grid: JQuery): void;
  uncheckAll(grid: JQuery): void;
  getChecked(grid: JQuery): Row[];
  /** Column formatters: they run with the column's options as their context. */
  formatValue(this: ColumnOptions, value: unknown, row?: Row): string;
  formatDisplay(this: ColumnOptions, value: unknown, row?: Row): string;
  /** Reads the row of a workflow item and opens the edit form on it. */
  flowOpened(grid: JQuery, to?: { page?: number }): void;
  reloadAutoQuery(grid: JQuery): void;
  autoQueryRow(body: JQuery, header: JQuery, columns: ColumnOptions[]): JQuery;
  changeAutoQueryOp(button: JQuery): void;
  autoQuery(grid: JQuery): void;
  openMove(grid: JQuery): void;
}

export interface GridDefaults {
  editors: Record<string, GridEditor>;
}

/** What scripts that load later need of the engine itself. */
export interface GridEngine {
  /** Runs `then` once the row in edit has ended and no change would be lost by reading other rows. */
  leave(set: JQuery, then: () => void): void;
  /** A read of their own making: masked, numbered and shown like the grid's. */
  read(set: JQuery, params: LoadParams, then?: (answer: DatasetResult) => void): void;
}

declare global {
  interface GridOps extends CoreGridOps {}
  interface JQuery {
    datagrid: Control<GridOps, GridOptions, GridDefaults> & { engine: GridEngine };
  }
}
