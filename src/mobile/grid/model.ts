// What a grid of phone pages is told, and what it knows of itself.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { Reads } from '../../data/rowset/reads';
import { guard } from '../../kit/control/faults';
import { call, controlNamed, optionsOf } from '../control/registry';
import type { ExportedColumn, QueryWord, Source } from '../server/requests';
import type { WhereValueItem } from '../values/named';

export interface Column extends ExportedColumn {
  /** What the format needs besides the value. Links to other rows take `'fullRow'`, for all of the row. */
  formatParameters?: unknown;
  /** Conditions on the rows in which the format looks up a text. */
  whereItems?: WhereValueItem[];
  /**
   * Answers the cell's content as markup, in which text from a database must be escaped. It gets the value as the `format` writes it; without an
   * answer that stands there.
   */
  formatter?: ((this: HTMLElement, value: unknown, row: object) => unknown) | null;
  /** Keeps the value in one line. */
  nowrap?: boolean;
}

type Handler<Given extends unknown[] = []> = ((this: HTMLElement, ...given: Given) => unknown) | null;

export interface GridOptions extends Source, QueryWord {
  /** @internal */
  columns: Column[];
  /** The page of rows that is shown first, counted from 1. */
  pageNumber: number;
  /** How many rows a page has; 10 without it. */
  pageSize: number;
  /**
   * Known after a read.
   * @internal
   */
  pageCount?: number;
  /** @internal */
  keys?: string[];
  /**
   * Keeps the pages and searches that were read on the device for times without a network, in which changes wait until they can be sent: a button
   * in the grid's bar does that. "all" shows them only then, "daily" for the rest of the day, until somebody refreshes them.
   */
  cacheMode?: 'all' | 'daily' | (string & {});
  /** What is kept also serves other pages that show the same rows. */
  cacheGlobal?: boolean;
  /** Nothing reads it. */
  cacheDateTimeField?: string;
  /** The grid begins without rows, until somebody looks for some. */
  alwaysClose?: boolean;
  /** Takes the place of the page's heading, and stands above the rows in exported files. */
  title?: string;
  /** A selector such as `#rowTools`: the element with the buttons for the grid's bar, which are copied from there. */
  toolItemObjectID?: string;
  /** Where the bar stands: "top", "bottom" or "both"; below the rows without it. */
  toolItemsPosition?: 'top' | 'bottom' | 'both' | (string & {});
  /** `false` takes away the button that adds a row. */
  allowAdd?: boolean;
  /** `false` takes away the buttons that edit a row. */
  allowUpdate?: boolean;
  /** `false` takes away the buttons that delete a row. */
  allowDelete?: boolean;
  /** `false` takes away the buttons that show a row in its form. */
  allowView?: boolean;
  /** A selector such as `#order`: the page with the form for a row, which may hold the grids of its details, too. */
  editPage?: string;
  /** "dialog" opens the `editPage` as a dialog; for details it stays a page. */
  editMode?: 'dialog' | (string & {});
  /** A selector: the page with the details of a row, where these don't stand on the `editPage`. Each row gets a button for it. */
  detailObjectID?: string;
  /** Says that the grid shows details: a selector such as `#orders`, the page with the grid of their masters. */
  parentObjectID?: string | null;
  /** The grid reads the rows of its own `whereString`, whatever the page's address asks for. */
  isAside?: boolean;
  /**
   * The condition is what the user has searched for.
   * @internal
   */
  isSearched?: boolean;
  /**
   * That condition as the query panel gave it, without what the page has added.
   * @internal
   */
  sought?: string;
  /** A selector: the page or the element with the query in which users say what they look for. */
  queryObjectID?: string;
  /**
   * "panel" when the query stands on the grid's page, "fuzzy" when one text there is looked for in all its fields. Else the button `grid-query` opens it
   * as a dialog.
   */
  queryMode?: 'panel' | 'fuzzy' | 'window' | (string & {});
  /** The report file that the bar's button `grid-exportreport` opens with the server's report page. */
  reportFileName?: string;
  /** "listitem" deletes a row without a question, and leaves out the captions of a list. */
  gridViewType?: 'listitem' | (string & {});
  /** Before rows are read. It may change the options, such as `$(this).datagrid('options').pageSize`; a `whereString` that it sets there holds for searches, too. */
  onBeforeLoad?: Handler;
  /** The rows have been read and are shown: `$(this).datagrid('getData')`. Rows that are changed or deleted afterwards are not told here. */
  onLoadSuccess?: Handler;
  /** Before a row is deleted. `false` as its answer keeps it. */
  onDelete?: Handler<[row: Row]>;
  /** Before a row is opened to be edited. `false` as its answer keeps the form closed. */
  onEdit?: Handler<[row: Row]>;
  /** Before the form for a new row opens. `false` as its answer keeps it closed. */
  onInsert?: Handler;
  /** Before a row is opened to be looked at. `false` as its answer keeps the form closed. */
  onSelect?: Handler<[row: Row]>;
  /** How many columns share a line on screens wider than 540 pixels, but for the first, which has a line of its own; all without it. */
  listColumnCount?: number;
  /** The width of the captions, in pixels. */
  listCaptionWidth?: number;
  /**
   * A press on an entry opens a menu of what can be done with it, in the place of buttons. Details then stand on the `editPage`: no entry leads
   * elsewhere.
   */
  allowPopMenu?: boolean;
  /** @internal */
  actualColumnCount?: number;
}

export const defaults = {
  pageNumber: 1,
  pageSize: 10,
  insertText: 'Insert',
  updateText: 'Update',
  deleteText: 'Delete',
  detailText: 'Detail',
  viewText: 'View',
  previousPageText: 'Previous page',
  nextPageText: 'Next page',
  queryText: 'Query',
  refreshText: 'Refresh',
  backText: 'Back',
  confirmDeleteText: 'Sure to delete data?',
  noRowsText: 'There are no rows.',
  loadingMessage: 'Loading data',
  updatingMessage: 'Updating data',
  offlineSendText: 'Send what waits',
  alwaysOfflineMessage: 'Always offline',
  giveUpMessage: '第{0}筆資料更新失敗，是否放棄此筆異動？',
  giveUpBelowMessage: 'Changes below it, which go with it: {0}',
  notKeptMessage: 'This device could not store the change.',
  goneMessage: 'The record has been deleted.',
  changedMessage: 'Somebody else has changed the record.',
};

export const optionsOfGrid = (grid: HTMLElement): GridOptions => optionsOf<GridOptions>($(grid));

export interface State {
  reads: Reads;
  /** The newest read: only what it brings is made ready. */
  turn?: object;
  endLoading?: () => void;
  /** What was asked for to get the rows that stand there; nothing where the device could only guess them. */
  shown?: Pick<GridOptions, 'pageNumber' | 'whereString' | 'isSearched' | 'sought'>;
  /** The user wants the rows from the server, whatever the device has kept. */
  mustAsk?: boolean;
  /** A change has been kept since the server can't be reached: the rows are shown with it at once. */
  mayGuess?: boolean;
  /** Nothing is known of its rows yet: none can be added. */
  isUnread?: boolean;
  /** What has been saved on a page for new workflow items, which shows no other rows. */
  started?: readonly Row[];
  /** What a form has just added: the next rows show it. */
  added?: Row;
  /** The rows were not read: the condition lets none pass, or nothing has been kept of them. */
  isClosed?: boolean;
  /** What the grid has made beside itself. */
  bars: HTMLElement[];
  /** Says that there are no rows. */
  note?: HTMLElement;
  list?: HTMLElement;
}

const states = new WeakMap<Element, State>();

export function stateOf(grid: HTMLElement): State {
  const known = states.get(grid);
  if (known) return known;
  const source = {
    get remoteName() {
      return optionsOfGrid(grid).remoteName;
    },
  };
  const made: State = { reads: new Reads(source), bars: [] };
  states.set(grid, made);
  return made;
}

/** A page's own step. One that breaks stops what it was asked about. */
export function runHandler(
  grid: HTMLElement,
  name: 'onBeforeLoad' | 'onLoadSuccess' | 'onDelete' | 'onEdit' | 'onInsert' | 'onSelect',
  ...given: unknown[]
): unknown {
  const handler = optionsOfGrid(grid)[name] as Handler<unknown[]>;
  return guard(`datagrid ${name}`, grid, () => handler?.call(grid, ...given), false);
}

export function isList({ classList }: Element): boolean {
  const { marker } = controlNamed('datalist') ?? {};
  return !!marker && classList.contains(marker);
}

/** Draws these rows in the place of those that stand there, as a table or as a list. */
export const drawRows = (grid: HTMLElement, rows: readonly Row[]): void =>
  void call(isList(grid) ? 'datalist' : 'datagrid', grid, 'loadData', rows);
