// What pages, families and other controls see of the grid: its options, its columns, its operations.
import type { ChangeSet, DatasetResult, Row } from '../../../data/records';
import type { RowSetState, Transport } from '../../../data/rowset';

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
  field: string;
  title?: string;
  /** In pixels. */
  width?: number;
  hidden?: boolean;
  /** Stays in sight when the others are scrolled sideways. */
  frozen?: boolean;
  sortable?: boolean;
  alignment?: string;
  /** Gives the cell's content as markup; the column is its context. */
  formatter?: (this: GridColumn, value: unknown, row: Row, index: number) => unknown;
  /** Gives a cell's inline style. */
  styler?: (this: GridColumn, value: unknown, row: Row, index: number) => string | undefined;
  format?: string;
  /** Its name, or with options of its own. A column without one is not edited. */
  editor?: string | EditorChoice;
  /** These carry no data: boxes to tick rows with, a sign that a view draws, buttons for the row. */
  checkbox?: boolean;
  expander?: boolean;
  command?: boolean;
  /** Runs when a button or link in one of its cells is pressed. */
  press?: (this: JQuery, index: number, row: Row, button: Element) => void;
  [name: string]: unknown;
}

/** How rows are drawn; a family or a page puts its own in place by the option `view`. */
export interface GridView {
  /** Columns that it draws itself, before those of the page. */
  columns?(options: GridOptions): GridColumn[];
  /** The name over the rows that follow each other and share it. */
  group?(row: Row): string;
  /** Whether the rows below such a name are hidden. */
  isFolded?(group: string): boolean;
  /** Chooses the editor of a cell; nothing for a cell that is not edited. */
  editor?(column: GridColumn, row: Row): GridColumn['editor'];
}

/** A button in every row of the row tool view. */
export interface RowTool {
  name?: string;
  iconCls?: string;
  text?: string;
  /** An operation of the grid, or a function of the page: it gets the row's index. */
  onclick?: string | ((this: JQuery, index: number) => unknown);
}

export interface Place {
  index: number;
  field?: string;
}

/** What a family does in place of the kit, each at its moment. */
export interface GridSteps {
  /** The user wants to edit a row: it may have to be locked first. Then comes `beginEdit`. False when there is nothing to edit. */
  edit(this: JQuery, place: Place): boolean;
  /** The user turns the page, sorts or searches: `then` reads, and no change may be lost by it, unless he gives it up to read the rows anew. */
  leave(this: JQuery, then: () => void, isRefresh?: boolean): void;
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
  /** An answer is on screen; there will be none. */
  loaded(this: JQuery, answer: DatasetResult): void;
  failed(this: JQuery, request: { status?: number; responseText: string }): void;
}

export interface GridOptions extends RowSetState {
  /** Where rows are read and saved by a remote name. With it, reads go through its `loadData`. */
  source?: Transport;
  /** Where they are read without one: a list's own address gets `queryParams`, and `page`, `rows`, `sort`, `order` as they apply. */
  url?: string;
  queryParams?: Record<string, unknown>;
  /** Makes an answer of that address what the grid shows: `rows` and `total`, or a bare list. */
  loadFilter?: Handler<[answer: unknown], Answer>;
  /** Rows that are there already. */
  data?: Answer;
  steps?: Partial<GridSteps>;
  /** In place of the markup's header cells. */
  columns?: GridColumn[] | GridColumn[][];
  view?: GridView;
  rowToolItems?: RowTool[];
  showHeader?: boolean;
  rownumbers?: boolean;
  showCheckbox?: boolean;
  /** Several rows can be selected, with the keys for it. */
  multiple?: boolean;
  striped?: boolean;
  /** Rows are as high as their texts, which are not cut off: for short lists. */
  wrapped?: boolean;
  /** The columns share the width of the grid. */
  fitColumns?: boolean;
  /** Of every row, in pixels; without it as high as a line of text, or as the picture that a column's format names. */
  rowHeight?: number;
  rowStyler?: (index: number, row: Row) => string | undefined;
  /** The bar over the rows: an element or what finds it. */
  toolbar?: string | Element | JQuery;
  pageList?: number[];
  loadingMessage?: string;
  /** Changes that waited elsewhere, to be laid over the first rows read. */
  changes?: ChangeSet;
  /** Position of the row in edit; absent when there is none. */
  editIndex?: number;

  onBeforeLoad?: Handler<[params: Record<string, unknown>]>;
  onLoad?: Handler<[answer: DatasetResult]>;
  onLoadError?: Handler<[request: { status?: number; responseText: string }]>;
  /** Answers false to keep the selection where it is. */
  onBeforeSelect?: Handler<[index: number, row: Row]>;
  /** The user has chosen a row: by a press, or by arrow keys that rest on it. */
  onSelect?: Handler<[index: number, row: Row]>;
  onClickRow?: Handler<[index: number, row: Row]>;
  onClickCell?: Handler<[index: number, field: string, value: unknown]>;
  /** Also by Enter, where there is nothing to edit. */
  onDblClickRow?: Handler<[index: number, row: Row]>;
  onCheck?: Handler<[index: number, row: Row]>;
  onUncheck?: Handler<[index: number, row: Row]>;
  /** An edit has ended; `changes` is empty when nobody has changed anything. */
  onAfterEdit?: Handler<[index: number, row: Row, changes: Row]>;
  /** The user has given up an edit. */
  onCancelEdit?: Handler<[index: number, row: Row]>;
  onResizeColumn?: Handler<[field: string, width: number]>;
  onResize?: Handler<[width: number, height: number]>;
  [name: string]: unknown;
}

export type Answer = Partial<DatasetResult> | Row[];
export type ChangeKind = 'inserted' | 'updated' | 'deleted';
