// What the parts of a grid know of each other: the grid itself, its columns, its row in edit, and what families set differently.
import type { FieldPort } from '../../data/recordform/filled';
import type { DatasetResult, LoadParams, Row } from '../../data/records';
import type { RowSet, Transport } from '../../data/rowset';
import type { RowCommand } from '../../kit/skin';
import type { ColumnOptions, GridOptions } from './types';

/** A column with the part of its cells that is the same in every row. */
export interface Column extends ColumnOptions {
  cell: string;
  label: string;
}

export interface CellEditor extends FieldPort {
  column: Column;
  cell: HTMLTableCellElement;
  element: JQuery;
}

/** The row in edit with its editors. */
export interface Edit {
  row: Row;
  /** The row was added for this edit: a user who gives the edit up does not want the row. */
  isNew?: boolean;
  cells: CellEditor[];
  /** The row has got new values: they go into its editors, and so do `given` ones. */
  refresh(given?: Row): void;
  /** Takes the editors away, without a change. */
  stop(): void;
}

export interface Grid {
  readonly element: HTMLTableElement;
  readonly options: GridOptions;
  readonly set: RowSet<GridOptions>;
  readonly profile: GridProfile;
  /** As the last read found them in the header. */
  columns: Column[];
  /** The footer's data rows. */
  footer: Row[];
  edit?: Edit;
  /** What the last press was on, a cell where it was in one: an edit that follows begins there. */
  pressed?: Element;
  /** The row that a dialog has added last, until the user turns to others. */
  added?: Row;
  /** Body rows may still be on their way into a long table. */
  pending?: { upTo(count: number): void; stop(): void };
  /** A formula waits for the totals, since the rows have not been read. */
  awaited?: boolean;
  /** End the masks of the read and of the saves under way. */
  readEnds?: () => void;
  saveEnds?: () => void;
}

/** One step of a command; false ends the command. */
export type Step<Subject> = (grid: Grid, subject: Subject) => boolean;

/** A step that may have to wait for the user or the server; it calls `next` to go on. */
export type Wait<Subject> = (grid: Grid, subject: Subject, next: () => void) => void;

/** A read on its way out. */
export interface Read {
  page: number;
  params: LoadParams;
}

/** A row on its way out; `fresh` is the record as its lock answered it. */
export interface Deletion {
  row: Row;
  fresh: Row;
}

export type HeadPart = 'command' | 'autoquery' | 'rowcheck' | 'rownumber' | 'sort';

/** The commands of all rows, or those of each row. */
export type RowCommands = (options: GridOptions) => readonly RowCommand[] | ((row: Row) => RowCommand[]);

/** What differs between the families that build their grids on this engine: names, lists and steps, never a switch. */
export interface GridProfile {
  /** The control's name: its operations stand under it on `$.fn`, its state on the element, its marker class in the page. */
  type: string;
  /** What `init` adds to the header row when the options ask for it. */
  head: readonly HeadPart[];
  /** The signs of the list of pages, in order; "pages" stands for the numbers. */
  pages: readonly string[];
  /** Where the `onclick` of a tool button is looked up. */
  onclick: readonly ('operation' | 'page')[];
  /** Names of the handlers among the options. */
  events: { select: string; load: string };
  /** Where the rows come from and go to. */
  source(): Transport;
  commands: RowCommands;
  /** What keys do in a row's fields. */
  keys: readonly ((grid: Grid, event: JQuery.KeyDownEvent) => void)[];
  /** What `init` does with a grid that stands: binding, reading. */
  start: readonly Step<void>[];
  /** What ends before other rows are read, or changes are saved. */
  leave: readonly Wait<void>[];
  /** What comes before a read is sent. */
  read: readonly Step<Read>[];
  /** What follows an answer that is shown. */
  loaded: readonly Step<DatasetResult>[];
  /** What fills a new row and a copied one, and asks whether it may be added. */
  insert: readonly Step<Row>[];
  copy: readonly Step<Row>[];
  /** How a new row is entered and a stored one changed: the first step that can do it takes the row. */
  enter: readonly Wait<Row>[];
  edit: readonly Wait<Row>[];
  /** What a row goes through on its way out; the last step removes it. */
  remove: readonly Wait<Deletion>[];
}
