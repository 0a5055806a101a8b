// What the family adds to the kit's grid: options in the markup, and operations.
import type { ChangeSet, Row, WhereItem } from '../../data/records';
import type { GridColumn, GridOptions } from '../../kit/desktop/grid';
import type { RowTool } from '../../kit/desktop/grid/types';
import type { LookupOptions } from '../lookups';

type Then = (this: JQuery) => void;
type Asked = (this: JQuery, row: Row) => unknown;

export interface DataOptions extends GridOptions {
  /** The columns as a list, in place of those in the markup. */
  columns?: DataColumn[];
  /** The id of the form or the grid whose record these rows belong to: its details. They are read when that shows a record, and saved with it. */
  parentObject?: string;
  /** The id of the form in which rows are viewed, added and edited. Without one they are edited in place. */
  editForm?: string;
  /** A press on a row edits it in place; not with an `editForm`. */
  editOnEnter?: boolean;
  /** Nobody can add, edit or delete rows here. */
  readonly?: boolean;
  /** Locks a row on the server while it is edited and when it is deleted, so that nobody else changes it meanwhile. */
  recordLock?: boolean;
  /**
   * Saves each row as soon as its edit ends, and deletes at once. Without it changes wait for a save: the operation `submit`, or that of the form
   * whose details these are. A list whose changes wait needs `recordLock` where its records have lines with totals: else these may not fit what others
   * change in the lines meanwhile. Details whose total their form stores go without `autoApply`: it does so only at OK, and after Cancel the total no
   * longer fits.
   */
  autoApply?: boolean;
  /** What the `total` of columns counts: "page" the rows in sight, "all" all that there are, which the server totals. Without it nothing is totalled. */
  totalMode?: 'all' | 'page' | (string & {});
  /** With `rowToolItems:[]`: a button that shows the row in the `editForm`. */
  viewCommandVisible?: boolean;
  /** With `rowToolItems:[]`: a button that edits the row. */
  editCommandVisible?: boolean;
  /** With `rowToolItems:[]`: a button that deletes the row. */
  deleteCommandVisible?: boolean;
  /** The id of the form in which users say what they look for. */
  queryObj?: string;
  /** "dialog" when the `queryObj` opens by the operation `openQuery`, "panel" when it stands on the page. */
  queryMode?: 'panel' | 'dialog' | (string & {});
  /** The server's report that the operation `exportReport` makes of the rows. */
  reportName?: string;
  /** @internal A workflow item has been opened. */
  flowOpened?: boolean;
  /** Before the grid reads its first rows, or those of another master. Only `true` as its answer lets it read them. */
  onInit?: (this: JQuery, given: Binding) => unknown;
  /** Before a row is added, with its default values. Only `true` as its answer lets it be added. */
  onInsert?: Asked;
  /** Before a row is edited. Only `true` as its answer lets it be edited. */
  onUpdate?: Asked;
  /** Before a row is deleted. Only `true` as its answer lets it be deleted. */
  onDelete?: Asked;
  /** A new row has been entered in place. */
  onInserted?: Asked;
  /**
   * The edit of a row in place has ended; also that of a new one, where there is no `onInserted`. Totals follow here, too, when others have changed a
   * row.
   */
  onUpdated?: Asked;
  /**
   * A row has been deleted. Whether that is stored already depends on `autoApply`. Totals follow here, too, when a row is back since its deletion was
   * refused.
   */
  onDeleted?: Asked;
  /** What the grid itself had to save is stored: `saved[0].updated` is what the server has now. */
  onApplied?: (this: JQuery, saved: unknown) => void;
}

export interface DataColumn extends GridColumn {
  /** Totals the column below the rows, as `totalMode` says: "sum", "min" or "max", with `totalMode:'all'` also "avg" or "count". */
  total?: 'sum' | 'min' | 'max' | 'avg' | 'count' | (string & {});
  /**
   * The rule that gives a new row its value, such as `constant['N']`; not for frozen columns. With an `editForm` the fields of that form have such rules,
   * too.
   */
  defaultValue?: string;
  /**
   * Where the formatter `'formatDisplay'` finds the text for a value:
   * `relation:{options:{remoteName:'sBasic.Customers',valueField:'CustomerID',textField:'CompanyName'}}`. Without a `relation` it takes the options of the `editor`.
   */
  relation?: { options?: LookupOptions };
}

/** What a grid is bound to when it starts, and when its master turns to another row. */
export interface Binding {
  parentTable?: string;
  parentRow?: Row | null;
  whereStr?: string | null;
  whereItems?: WhereItem[] | null;
  totalColumns?: Record<string, string> | null;
  /** Changes that have waited with the master's row. */
  changes?: ChangeSet;
}

export interface ExportOptions {
  fileType?: 'excel' | 'pdf' | (string & {});
  columns?: { field: string; title?: string; width?: number }[];
}

export interface GridReportOptions {
  reportName?: string;
  /** Further data sources of the report. */
  tables?: { id: string; remoteName: string }[];
  parameters?: Record<string, unknown>;
}

export interface DataOperations {
  /** @internal */
  init(grid: JQuery, given?: Binding): void;
  /** The grids whose `parentObject` is this one. */
  getDetailGrid(grid: JQuery): JQuery;
  /** What the columns' `defaultValue` give a new row. */
  getDefaultValues(grid: JQuery, values?: Row): Row;
  /** What a new row takes from the master's record, by the fields that relate them. */
  getParentValues(grid: JQuery): Row;
  /** Shows the row in the `editForm`, and its details: the selected one, unless its position is given. */
  select_row(grid: JQuery, index?: number): void;
  /** Opens a row in the `editForm` to look at: the selected one, unless its position is given. */
  viewRow(grid: JQuery, index?: number): void;
  /** Edits a row: the selected one, unless its position is given. */
  edit_row(grid: JQuery, index?: number): void;
  /** Deletes a row, once the user has agreed: the selected one, unless its position is given. */
  delete_row(grid: JQuery, index?: number): void;
  /** Begins a new row, in the `editForm` or in place. */
  insert_row(grid: JQuery): void;
  /** Ends the edit in place. `then` runs once it has ended and, with `autoApply`, is saved. */
  end_edit(grid: JQuery, then?: Then): void;
  /** Shows the grid again that `hide` has taken off the page. */
  show(grid: JQuery): void;
  hide(grid: JQuery): void;
  /** The keys of a row, joined by ",", when the grid has one with the same keys; else "". */
  findRow(grid: JQuery, row: Row): string;
  /** What waits to be saved, table by table: `[{table:'ORDERS',inserted:[],updated:[…],deleted:[]}]`. */
  getChangedDatas(grid: JQuery): ChangeSet[];
  /** @internal */
  endEditAll(grid: JQuery): boolean;
  /** @internal */
  addLock(grid: JQuery, row: Row): void;
  /** @internal */
  removeLock(grid: JQuery, then?: Then): void;
  /** Saves what waits; `then` runs once it is stored. */
  submit(grid: JQuery, then?: Then): void;
  /** Downloads the rows that the grid's conditions find as a spreadsheet, or with `{fileType:'pdf'}` as a document. */
  export(grid: JQuery, given?: ExportOptions): void;
  /** The same as a document. */
  exportPdf(grid: JQuery): void;
  /** Shows the report `reportName`, made of the rows that the grid's conditions find, or the one that `{reportName:'…'}` names. */
  exportReport(grid: JQuery, given?: GridReportOptions): void;
  /** @internal */
  showPreviewDialog(grid: JQuery, file: string): void;
  /** With `true` nobody can add, edit or delete rows any more. */
  readonly(grid: JQuery, locked?: boolean): void;
  /** @internal */
  openFlow(grid: JQuery, answer?: { rows?: Row[] }): void;
  /** Opens the `queryObj`, with the `queryMode` "dialog". */
  openQuery(grid: JQuery): void;
  /**
   * Adds a line of fields below the headings, in which users say what they look for; with `true` that of the frozen columns. A column with the
   * formatter `'formatDisplay'` is searched for the texts that it shows, any other one for its values.
   */
  enableFilter(grid: JQuery, frozen?: boolean): void;
  /** @internal */
  queryFilter(grid: JQuery): void;
  /** @internal */
  resizeFilter(grid: JQuery, given?: { field?: string; width?: number }): void;
  /** Reads the rows that meet other conditions: a list of them, or SQL text. What users look for takes their place. */
  setWhere(grid: JQuery, where?: string | WhereItem[]): void;
  /** @internal */
  createPageTotal(grid: JQuery, rows?: readonly Row[]): void;
}

export type { RowTool };

declare module '../../kit/desktop/grid' {
  interface GridOperations extends DataOperations {}
}
