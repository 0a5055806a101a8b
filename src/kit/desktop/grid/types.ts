// What pages, families and other controls see of the grid: its options, its columns, its operations.
import type { ChangeSet, DatasetResult, LoadParams, Row } from '../../../data/records';
import type { RowSetState, Transport } from '../../../data/rowset';
import type { PanelOptions } from '../panel';

type Handler<Given extends unknown[], Result = unknown> = (this: JQuery, ...given: Given) => Result;

/** Which editor a cell is edited with, and what that editor is started with. */
export interface EditorChoice {
  type: string;
  options?: Record<string, unknown>;
}

/** One entry of the table `$.fn.datagrid.defaults.editors`: makes, reads and writes the element inside a cell in edit. */
export interface GridEditor {
  init(cell: JQuery, options: Record<string, unknown>): JQuery;
  getValue(element: JQuery): unknown;
  setValue(element: JQuery, value: unknown): void;
  destroy?(element: JQuery): void;
  resize?(element: JQuery, width: number): void;
  /** What is wrong with the value; nothing when it is in order. */
  check?(element: JQuery): string | undefined;
  /** Ends when the editor has what it still waits for; nothing when its value is there. */
  pending?(element: JQuery): Promise<void> | undefined;
  /** It works in a window of its own: the tab key passes over its cell. */
  opens?: boolean;
}

export interface GridColumn {
  /** The field of the rows that the column shows. */
  field: string;
  /** The heading, where it is not the text of the header's cell. */
  title?: string;
  /** How wide the column is, in pixels; 100 without it. */
  width?: number;
  /** Leaves the column out of sight. */
  hidden?: boolean;
  /** Keeps the column at the left while the others are scrolled. */
  frozen?: boolean;
  /** A press on the heading sorts by this column. */
  sortable?: boolean;
  /** "left", "center" or "right". */
  alignment?: 'left' | 'center' | 'right' | (string & {});
  /**
   * Answers the cell's content as markup: texts from a database must be escaped there. Without one the value stands as it is. Two are there already:
   * `'formatValue'` writes the value as `format` says, and `'formatDisplay'` shows the text that `relation` finds for it. It writes
   * the total of its column, too, where the `row` has nothing but the totals.
   */
  formatter?: (this: GridColumn, value: unknown, row: Row, index: number) => unknown;
  /** Answers the style of a cell, such as `color:red`. */
  styler?: (this: GridColumn, value: unknown, row: Row, index: number) => string | undefined;
  /** One of the formats below, such as "N2" or "yyyy-MM-dd". It needs `formatter:'formatValue'`. */
  format?: string;
  /**
   * What the value is edited with in its row, `editor:'numberbox'`, or with options `editor:{type:'combobox',options:{…}}`; a column without one is not
   * edited. Each field control below is an editor under its own name, and "datebox" is a `datepicker` there.
   */
  editor?: string | EditorChoice;
  /** Shows boxes to tick rows with in place of a field. */
  checkbox?: boolean;
  /** @internal A sign that a view draws. */
  expander?: boolean;
  /** Shows in place of a field the buttons that `formatter` answers as markup; `press` hears of them. */
  command?: boolean;
  /** A button or link in one of the column's cells has been pressed. */
  press?: (this: JQuery, index: number, row: Row, button: Element) => void;
  [name: string]: unknown;
}

/** How rows are drawn; a family or a page puts its own in place by the option `view`. */
export interface GridView {
  /** @internal Columns that it draws itself, before those of the page. */
  columns?(options: GridOptions): GridColumn[];
  /** The name over the rows that follow each other and share it. */
  group?(row: Row): string;
  /** @internal Whether the rows below such a name are hidden. */
  isFolded?(group: string): boolean;
  /** @internal Chooses the editor of a cell; nothing for a cell that is not edited. */
  editor?(column: GridColumn, row: Row): GridColumn['editor'];
}

/** A button in every row of the row tool view. */
export interface RowTool {
  /** By which the page's function `onRenderRowToolItem` knows it. */
  name?: string;
  /** The class of its sign, such as "icon-edit". */
  iconCls?: string;
  /** Its text, beside the sign or without one. */
  text?: string;
  /** An operation of the grid or a function of the page, `'edit_row'`. It gets the position of the row. */
  onclick?: string | ((this: JQuery, index: number) => unknown);
}

export interface RowPlace {
  index: number;
  field?: string;
  /** The position of its column, where several show the field. */
  at?: number;
}

/** What a family does in place of the kit, each at its moment. */
export interface GridSteps {
  /** The user wants to edit a row: it may have to be locked first. Then comes `beginEdit`. False when there is nothing to edit. */
  edit(this: JQuery, place: RowPlace): boolean;
  /** The user turns the page, sorts or searches: `then` reads, and no change may be lost by it, unless he gives it up to read the rows anew. */
  leave(this: JQuery, then: () => void, isRefresh?: boolean): void;
  /** Whether rows that a page's script asks for have to wait: they would take the place of what is being entered. */
  defers(this: JQuery): boolean;
  /** Rows are about to be asked for, with what the page's handler has made of the conditions. */
  asks(this: JQuery, params: LoadParams): void;
  /** Whether the user may go to another row now; false keeps the selection where it is. */
  mayChoose(this: JQuery, index: number): boolean;
  /** The user has chosen a row, by a press or by keys that rest there; the page hears of it next. */
  chosen(this: JQuery, index: number, byPress: boolean): void;
  /** The tab key has led through a new row at the end of the list: its user may want to enter another one. */
  follow(this: JQuery): void;
  /** What the user has entered in a row that may not be changed goes. */
  lost(this: JQuery, row: Row): void;
  /** The edit of a row has ended, with these changes; the user has given one up. */
  edited(this: JQuery, row: Row, changes: Row, isNew: boolean): void;
  givenUp(this: JQuery, row: Row): void;
  /** A row that had left the list is back, and its user does nothing else there. */
  returned(this: JQuery, row: Row): void;
  /** A script has put other values into a row. */
  rewritten(this: JQuery): void;
  /** An answer is on screen; there will be none. */
  loaded(this: JQuery, answer: DatasetResult): void;
  failed(this: JQuery, request: { status?: number; responseText: string }): void;
}

/** What the panel around the grid takes over. */
export type OfPanel = 'title' | 'iconCls' | 'tools' | 'width' | 'height' | 'fit' | 'border' | 'closed' | 'closable' | 'collapsible';

export interface GridOptions extends RowSetState, Pick<PanelOptions, OfPanel> {
  /** @internal Where rows are read and saved by a remote name. With it, reads go through its `loadData`. */
  source?: Transport;
  /** The element with the buttons over the rows: `toolbar:'#ordersTools'`. */
  toolbar?: string | Element | JQuery;
  /** The page sizes that the user can choose from, as a list. */
  pageList?: number[];
  /** Numbers the rows. */
  rownumbers?: boolean;
  /** Gives each row a box to tick; `getChecked` answers the ticked rows. */
  showCheckbox?: boolean;
  /** Several rows can be selected at once, with the Shift and Ctrl keys; `getSelectedRows` answers them. */
  multiple?: boolean;
  /** The columns share the width of the grid, by the proportion of their own widths. One with a `format` gets no narrower than its own. */
  fitColumns?: boolean;
  /** Shades every second row. */
  striped?: boolean;
  /** Makes rows as high as their texts, which else are cut off. For short lists. */
  wrapped?: boolean;
  /** How high each row is, in pixels; without it as high as a line of text, or as the pictures in it. */
  rowHeight?: number;
  /** Answers the style of a row, such as `color:red`. */
  rowStyler?: (index: number, row: Row) => string | undefined;
  /** `false` leaves out the headings. */
  showHeader?: boolean;
  /** Buttons in each row, `[{iconCls:'icon-edit',onclick:'edit_row'}]`. An empty list, `[]`, takes those that the following three options ask for. */
  rowToolItems?: RowTool[];
  /** Puts rows that follow each other under a name that they share: `view:{group:cityOf}`, with a function of the page that answers the name of a row. */
  view?: GridView;
  /** The columns as a list, in place of those in the markup. */
  columns?: GridColumn[];
  /** Rows of the page's own, as a list of records, in place of a `remoteName`. */
  data?: Answer;
  /** An address that answers the rows, in place of a `remoteName`: as a list, or as `{rows:[…],total:200}` where they are read page by page. */
  url?: string;
  /** What that address is sent, as a record. With it go `page` and `rows`, `sort` and `order`. */
  queryParams?: Record<string, unknown>;
  /** Answers the rows, where the `url` answers something else. */
  loadFilter?: Handler<[answer: unknown], Answer>;
  /** What the user reads while rows are on their way. */
  loadingMessage?: string;
  /** @internal */
  steps?: Partial<GridSteps>;
  /** @internal Changes that waited elsewhere, to be laid over the first rows read. */
  changes?: ChangeSet;
  /** @internal Position of the row in edit; absent when there is none. */
  editIndex?: number;

  /**
   * Before rows are read. What it writes into `params.whereStr`, such as `STATUS='new'`, holds beside all that users look for. `false` as its answer
   * reads nothing.
   */
  onBeforeLoad?: Handler<[params: Record<string, unknown>]>;
  /** The rows of `answer.rows` are shown; `answer.total` says how many there are in all. */
  onLoad?: Handler<[answer: DatasetResult]>;
  /** The rows could not be read. */
  onLoadError?: Handler<[request: { status?: number; responseText: string }]>;
  /** Before the user selects another row; `false` as its answer leaves the selection where it is. */
  onBeforeSelect?: Handler<[index: number, row: Row]>;
  /** The user has selected a row: by a press, or by arrow keys that rest on it. */
  onSelect?: Handler<[index: number, row: Row]>;
  /** A row has been pressed. */
  onClickRow?: Handler<[index: number, row: Row]>;
  /** A cell has been pressed. */
  onClickCell?: Handler<[index: number, field: string, value: unknown]>;
  /** A row has been pressed twice, or Enter has been pressed on it where there is nothing to edit. */
  onDblClickRow?: Handler<[index: number, row: Row]>;
  /** The box of a row has been ticked. */
  onCheck?: Handler<[index: number, row: Row]>;
  /** The tick has been taken off again. */
  onUncheck?: Handler<[index: number, row: Row]>;
  /** An edit in the row has ended. `changes` has the fields with new values; it is empty when nobody has changed anything. */
  onAfterEdit?: Handler<[index: number, row: Row, changes: Row]>;
  /** The user has given up an edit in the row. */
  onCancelEdit?: Handler<[index: number, row: Row]>;
  /** The user has made a column wider or narrower. */
  onResizeColumn?: Handler<[field: string, width: number]>;
  /** The grid has another size. */
  onResize?: Handler<[width: number, height: number]>;
  [name: string]: unknown;
}

export type Answer = Partial<DatasetResult> | Row[];
export type ChangeKind = 'inserted' | 'updated' | 'deleted';
