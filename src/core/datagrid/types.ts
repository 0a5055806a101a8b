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
  /** The field of the rows that the column shows. */
  field: string;
  /** The caption in messages, in files, and before each value where a narrow screen shows a row as a block. */
  title?: string;
  /** Leaves the column out of sight. Formulas know its field all the same. */
  hidden?: boolean;
  /** Keeps the value in one line; dates stay in one anyway. */
  nowrap?: boolean;
  /** `false` leaves the column out on screens narrower than 768 pixels. */
  showxs?: boolean;
  /** `false` leaves the column out on screens of 768 to 991 pixels. */
  showsm?: boolean;
  /** Puts a button into the header that sorts by this column. */
  sortable?: boolean;
  /** "left", "center" or "right". */
  alignment?: 'left' | 'center' | 'right' | (string & {});
  /**
   * Answers the cell's content as markup: text from a database must be escaped there. Without one the value stands as it is. Two are there
   * already: `$.fn.datagrid.methods.formatValue` writes it as `format` says, and `$.fn.datagrid.methods.formatDisplay` shows the text that
   * `relation` finds for it. It writes the cell in the line of totals, too, where the `row` has nothing but these.
   */
  formatter?: (this: ColumnOptions, value: unknown, row: Row, index: number) => unknown;
  /** One of the formats below, such as "N2" or "yyyy-MM-dd". It needs the formatter `$.fn.datagrid.methods.formatValue`. */
  format?: string;
  /**
   * Where the formatter `$.fn.datagrid.methods.formatDisplay` finds the text for a value:
   * `relation:{options:{remoteName:'sBasic.Customers',valueField:'CustomerID',textField:'CompanyName'}}`.
   */
  relation?: { options?: LookupOptions };
  /** Totals the column in a line below the rows: "sum", "min" or "max", with `totalMode:'all'` also "avg" or "count". */
  total?: 'sum' | 'min' | 'max' | 'avg' | 'count' | (string & {});
  /**
   * What the value is edited with in its row, `editor:{type:'combobox',options:{…}}`; a text box without one. There are textbox
   * (`maxLength`), textarea for several lines, numberbox (`min`, `max`), datebox, datetimebox, timebox, combobox, refval and switch, with the
   * options of the control of that name. Any other type, such as "none", keeps the value from being edited.
   */
  editor?: EditorChoice;
  /** A row that is edited in place must have a value here; 0 counts as none. */
  required?: boolean;
  /** The rule that a value must pass when its row is edited in place, such as `maxLength[20]`. */
  validType?: string;
  /** The rule that gives a new row its value, such as `constant['N']`. With an `editForm` the fields of that form have such rules. */
  defaultValue?: string;
  /** @internal Width of the header cell in pixels, as `getColumnOption` measured it. */
  width?: number;
  [name: string]: unknown;
}

export interface GridOptions extends RowSetState {
  /**
   * The id of the form whose record these rows belong to: its details. They are read when the form shows a record, and saved with it; `autoApply`
   * saves those of a stored record row by row.
   */
  parentObject?: string;
  /** What `total` counts: "page" the rows in sight, "all" all that there are, which the server totals each time that rows are read. */
  totalMode?: 'page' | 'all' | (string & {});
  /** Numbers the rows. */
  rownumbers?: boolean;
  /** Gives each row a box to tick; `getChecked` answers the ticked rows. */
  showCheckbox?: boolean;
  /** `false` leaves out the captions before the values where a narrow screen shows a row as a block. */
  showColumnTitle?: boolean;
  /** Answers the style of a row, such as `color:red`. */
  rowStyler?: (index: number, row: Row) => string | undefined;
  /** Gives each row a button that shows it in the `editForm`. */
  viewCommandVisible?: boolean;
  /** Gives each row a button that edits it. */
  editCommandVisible?: boolean;
  /** Gives each row a button that deletes it. */
  deleteCommandVisible?: boolean;
  /** The id of the form in which rows are viewed, added and edited. Without one they are edited in place. */
  editForm?: string;
  /** A press on a row edits it in place; not with an `editForm`. */
  editOnEnter?: boolean;
  /** Nobody can add, edit or delete rows here. */
  readonly?: boolean;
  /**
   * Saves each row as soon as its edit ends, and deletes at once. Without it changes wait for a save: the operation `submit`, or that of the form
   * whose details these are. A list whose changes wait needs `recordLock` where its records have lines with totals: else these may not fit what others
   * change in the lines meanwhile. Details whose total their form stores go without `autoApply`: it does so only at OK, and after Cancel the total no
   * longer fits.
   */
  autoApply?: boolean;
  /** Locks a row on the server while its `editForm` is open and when it is deleted, so that nobody else changes it meanwhile. */
  recordLock?: boolean;
  /** The id of the form in which users say what they look for. */
  queryObj?: string;
  /** "dialog" when the `queryObj` opens by the operation `openQuery`, "panel" when it stands on the page. */
  queryMode?: 'panel' | 'dialog' | (string & {});
  /** Nothing reads it: the query form has a title of its own. */
  queryTitle?: string;
  /** Puts a button into the header that opens a line for conditions above the rows. */
  autoQueryColumn?: boolean;
  /** Nothing reads it: exported files have the captions of the columns alone. */
  title?: string;
  /** The table that the server's report page names, when it is not the command of the `remoteName`. */
  tableName?: string;
  /** The report file that the operation `exportReport` opens with the server's report page. */
  reportFileName?: string;
  /** The report that `exportReport` makes on pages that the application server itself delivers. */
  reportName?: string;
  /** The field by which that report sorts the rows. */
  sortName?: string;
  /** "asc" or "desc", for `sortName`. */
  sortOrder?: 'asc' | 'desc' | (string & {});
  /** Nothing reads it: the table's class `table-bordered` draws its lines. */
  bordered?: boolean;
  /** Nothing reads it: the table's class `table-hover` marks the row under the mouse. */
  hover?: boolean;
  /** Nothing reads it: the table's class `table-striped` shades every other row. */
  striped?: boolean;
  /** Nothing reads it: the table's class `table-condensed` draws the rows closer. */
  condensed?: boolean;
  /** Nothing reads it: the table's class `table-xsblock` shows each row as a block on narrow screens. */
  xsblock?: boolean;
  /**
   * Before rows are read. What it writes into `params.whereStr`, such as `STATUS='new'`, holds beside all that users look for. `false` as its answer
   * reads nothing.
   */
  onBeforeLoad?: Handler<[params: LoadParams]>;
  /** The rows of `answer.rows` are shown; `answer.total` says how many there are in all. */
  onLoad?: Handler<[answer: DatasetResult]>;
  /** A row has been pressed. */
  onSelect?: Handler<[index: number, row: Row]>;
  /** Before a cell is edited. May change the `editor`, its `type` and `options`, for this row alone, or answer another one. */
  onShowEditor?: Handler<[index: number, field: string, editor: EditorChoice], EditorChoice>;
  /** Before a row is added, with its default values. Only `true` as its answer lets it be added. */
  onInsert?: Handler<[row: Row]>;
  /** Before a row is edited. Only `true` as its answer lets it be edited. */
  onUpdate?: Handler<[row: Row]>;
  /** Before a row is deleted. Only `true` as its answer lets it be deleted. */
  onDelete?: Handler<[row: Row]>;
  /** Before the rows that the `queryObj` asks for are read. May change the list of conditions; `false` as its answer reads nothing. */
  onQuery?: Handler<[items: WhereItem[]]>;

  /** @internal Position of the row in edit; absent when there is none. */
  editIndex?: number;
  /** @internal The reference-value field whose lookup this grid serves: its conditions are added to every read. */
  owner?: JQuery | Element;
  /** @internal Given to `init`: changes that waited elsewhere, to be laid over the first rows read. */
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
  /** The options as they stand; scripts may change them for the next read. */
  options(grid: JQuery): GridOptions;
  /** @internal */
  init(grid: JQuery, given?: Partial<GridOptions>): void;
  /** @internal */
  initQuery(grid: JQuery): void;
  /** The grids whose `parentObject` is this one. */
  getDetailGrid(grid: JQuery): JQuery;
  /** What a new row takes from the master's record, by the fields that relate them. */
  getParentValues(grid: JQuery): Row;
  /** @internal */
  bindEvent(grid: JQuery): void;
  /** The fields of the columns, in their order. */
  getColumnFields(grid: JQuery): string[];
  /** The options of the field's column; where several show it, `getColumnOption('CUSTOMER_ID',1)` gives those of the second one. */
  getColumnOption(grid: JQuery, field: string, before?: number): ColumnOptions | undefined;
  /** Reads the rows again, from page 1 or `{page:2}`. What waits to be saved is dropped. */
  load(grid: JQuery, to?: { page?: number }): void;
  /** Shows rows of your own, `{rows:[…],total:2}`, in place of the server's. */
  loadData(grid: JQuery, answer: DatasetResult): void;
  /** @internal */
  refreshPagination(grid: JQuery, total?: number): void;
  /** @internal */
  createPageTotal(grid: JQuery, answer?: DatasetResult): void;
  /** Shows these records as the lines of totals. */
  reloadFooter(grid: JQuery, rows: Row[]): void;
  /** The totals as a record: `$('#dgLines').datagrid('getTotal').AMOUNT`. */
  getTotal(grid: JQuery): Row;
  /** Edits the row at this position in place. */
  beginEdit(grid: JQuery, index: number): void;
  /**
   * Ends the edit in place: `false` when the row does not pass its checks, or when it has to wait for a lookup and ends later. `then` runs once
   * the edit has ended and, with `autoApply`, is saved.
   */
  endEdit(grid: JQuery, then?: Then): boolean;
  /** Drops what was typed into the row in edit. */
  cancelEdit(grid: JQuery, then?: Then): void;
  /** The row in edit, as its fields stand. */
  getRow(grid: JQuery): Row;
  /** @internal */
  validateRow(grid: JQuery, index: number): Row | false;
  /** Writes values into a row, `{index:0,row:{STATUS:'paid'}}`, which then wait to be saved. Without `row` it is only drawn anew. */
  updateRow(grid: JQuery, change: { index: number; row?: Row }): void;
  /** @internal */
  insertRow(row: Row, options: GridOptions & { rowType?: string }, section: JQuery, columns: ColumnOptions[]): JQuery;
  /** @internal */
  renderRow(row: JQuery): void;
  /** Adds a row below the others, which then waits to be saved. */
  appendRow(grid: JQuery, row: Row): void;
  /** The rows in sight. */
  getRows(grid: JQuery): Row[];
  /** The position of the selected row, counted from 0; -1 without one. */
  getSelectedIndex(grid: JQuery): number;
  /** Shows a row in the `editForm`: the selected one, unless its position is given. */
  viewRow(grid: JQuery, index?: number): void;
  /** Begins a new row, in the `editForm` or in place. */
  insert_row(grid: JQuery): void;
  /** Opens the server's report page with the `reportFileName`, for the rows that the grid's conditions find. */
  exportReport(grid: JQuery, options?: ReportOptions): void;
  /** Begins a new row with the values of the selected one, but for its keys. */
  copy_row(grid: JQuery): void;
  /** Edits a row: the selected one, unless its position is given. */
  edit_row(grid: JQuery, index?: number): void;
  /** Deletes a row, once the user has agreed: the selected one, unless its position is given. */
  delete_row(grid: JQuery, index?: number): void;
  /** @internal Empties the change lists; with the change sets of a save only the rows that were sent leave them. */
  acceptChanges(grid: JQuery, sent?: ChangeSet[]): void;
  /** What waits to be saved, table by table: `[{table:'ORDERS',inserted:[],updated:[…],deleted:[]}]`. */
  getChangedDatas(grid: JQuery): ChangeSet[];
  /** With `true` nobody can add, edit or delete rows any more. */
  readonly(grid: JQuery, locked?: boolean): void;
  /** What the columns' `defaultValue` give a new row. */
  getDefaultValues(grid: JQuery, values?: Row): Row;
  /** Saves what waits; `then` runs once it is stored. */
  submit(grid: JQuery, then?: Then): void;
  /** Downloads the rows that the grid's conditions find as a spreadsheet, with the visible columns or `{columns:[{field:'CITY',title:'City'}]}`. */
  export(grid: JQuery, options?: ExportOptions): void;
  /** Downloads the selected row as the document that the server has a template for, by the page's name. */
  exportWord(grid: JQuery, fileType?: string): void;
  /** The same as PDF. */
  exportWordPdf(grid: JQuery): void;
  /** Downloads the rows in the spreadsheet that the server has a template for, by the page's name. */
  exportExcel(grid: JQuery, fileType?: string): void;
  /** The same as PDF. */
  exportExcelPdf(grid: JQuery): void;
  /** Opens the `queryObj`. */
  openQuery(grid: JQuery): void;
  /** Reads the rows that meet other conditions: a list of them, or SQL text. What users look for takes their place. */
  setWhere(grid: JQuery, where?: WhereItem[] | string | null): void;
  /** Ticks the boxes of all rows in sight. */
  checkAll(grid: JQuery): void;
  /** Takes the ticks off again. */
  uncheckAll(grid: JQuery): void;
  /** The rows whose box is ticked. */
  getChecked(grid: JQuery): Row[];
  /** @internal A formatter: writes a value as its column's `format` says. */
  formatValue(this: ColumnOptions, value: unknown, row?: Row): string;
  /** @internal A formatter: shows the text that its column's `relation` finds for a value. */
  formatDisplay(this: ColumnOptions, value: unknown, row?: Row): string;
  /** @internal Reads the row of a workflow item and opens the edit form on it. */
  flowOpened(grid: JQuery, to?: { page?: number }): void;
  /** Opens and closes the line for conditions above the rows. */
  reloadAutoQuery(grid: JQuery): void;
  /** @internal */
  autoQueryRow(body: JQuery, header: JQuery, columns: ColumnOptions[]): JQuery;
  /** @internal */
  changeAutoQueryOp(button: JQuery): void;
  /** Reads the rows that meet the conditions in that line. */
  autoQuery(grid: JQuery): void;
  /** Opens the dialog of each `clientmove` that adds rows to this grid. */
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
