// What the family adds to the kit's grid: options in the markup, and operations.
import type { ChangeSet, Row, WhereItem } from '../../data/records';
import type { GridOptions } from '../../kit/desktop/grid';
import type { RowTool } from '../../kit/desktop/grid/types';

type Then = (this: JQuery) => void;
type Asked = (this: JQuery, row: Row) => unknown;

export interface DataOptions extends GridOptions {
  /** Id of the master, a form or another grid, whose row these rows belong to. */
  parentObject?: string;
  /** Id of the form that shows and edits the rows. */
  editForm?: string;
  /** Without a form, a press on a row edits it. */
  editOnEnter?: boolean;
  readonly?: boolean;
  /** Stored rows are locked before they are changed or deleted. */
  recordLock?: boolean;
  /** Every change goes to the server at once. */
  autoApply?: boolean;
  /** "all": the server totals all rows; "page": the rows on the page are totalled. */
  totalMode?: 'all' | 'page' | (string & {});
  viewCommandVisible?: boolean;
  editCommandVisible?: boolean;
  deleteCommandVisible?: boolean;
  /** Id of the query form, and where it stands: on the page or in a dialog. */
  queryObj?: string;
  queryMode?: 'panel' | 'dialog' | (string & {});
  reportName?: string;
  /** A workflow item has been opened. */
  flowOpened?: boolean;
  onInit?: (this: JQuery, given: Binding) => unknown;
  /** Only a true answer lets the change go on. */
  onInsert?: Asked;
  onUpdate?: Asked;
  onDelete?: Asked;
  onInserted?: Asked;
  onUpdated?: Asked;
  onDeleted?: Asked;
  onApplied?: (this: JQuery, saved: unknown) => void;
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
  init(grid: JQuery, given?: Binding): void;
  getDetailGrid(grid: JQuery): JQuery;
  /** What a new row gets from the columns' rules; written into the record that is given. */
  getDefaultValues(grid: JQuery, values?: Row): Row;
  getParentValues(grid: JQuery): Row;
  /** Rows are meant by their position; without one it is the selected row. */
  select_row(grid: JQuery, index?: number): void;
  viewRow(grid: JQuery, index?: number): void;
  edit_row(grid: JQuery, index?: number): void;
  delete_row(grid: JQuery, index?: number): void;
  insert_row(grid: JQuery): void;
  /** `then` runs when the edit has ended, and has been saved where changes go to the server at once. */
  end_edit(grid: JQuery, then?: Then): void;
  show(grid: JQuery): void;
  hide(grid: JQuery): void;
  /** The keys of a row, joined by ",", when the grid has a row with the same ones; else "". */
  findRow(grid: JQuery, row: Row): string;
  /** What waits, the grid's own table first, each detail's after its master's. */
  getChangedDatas(grid: JQuery): ChangeSet[];
  endEditAll(grid: JQuery): boolean;
  addLock(grid: JQuery, row: Row): void;
  removeLock(grid: JQuery, then?: Then): void;
  submit(grid: JQuery, then?: Then): void;
  export(grid: JQuery, given?: ExportOptions): void;
  exportPdf(grid: JQuery): void;
  exportReport(grid: JQuery, given?: GridReportOptions): void;
  showPreviewDialog(grid: JQuery, file: string): void;
  readonly(grid: JQuery, locked?: boolean): void;
  openFlow(grid: JQuery, answer?: { rows?: Row[] }): void;
  openQuery(grid: JQuery): void;
  enableFilter(grid: JQuery, frozen?: boolean): void;
  queryFilter(grid: JQuery): void;
  resizeFilter(grid: JQuery, given?: { field?: string; width?: number }): void;
  setWhere(grid: JQuery, where?: string | WhereItem[]): void;
  createPageTotal(grid: JQuery, rows?: readonly Row[]): void;
}

export type { RowTool };

declare module '../../kit/desktop/grid' {
  interface GridOperations extends DataOperations {}
}
