// What a grid of phone pages is told, and what it knows of itself.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { Reads } from '../../data/rowset/reads';
import { guard } from '../../kit/control/faults';
import { call, controlNamed, optionsOf } from '../control/registry';
import type { ExportedColumn, QueryWord, Source } from '../server/requests';
import type { WhereValueItem } from '../values/named';

export interface Column extends ExportedColumn {
  /** "fullRow" stands for the whole row. */
  formatParameters?: unknown;
  whereItems?: WhereValueItem[];
  formatter?: ((this: HTMLElement, value: unknown, row: object) => unknown) | null;
  nowrap?: boolean;
}

type Handler = ((this: HTMLElement, ...given: unknown[]) => unknown) | null;

export interface GridOptions extends Source, QueryWord {
  columns: Column[];
  pageNumber: number;
  pageSize: number;
  /** Known after a read. */
  pageCount?: number;
  keys?: string[];
  /** What is kept for a time without a network: "all", "daily", "smart" or nothing. */
  cacheMode?: string;
  cacheGlobal?: boolean;
  alwaysClose?: boolean;
  title?: string;
  toolItemObjectID?: string;
  toolItemsPosition?: string;
  allowAdd?: boolean;
  allowUpdate?: boolean;
  allowDelete?: boolean;
  allowView?: boolean;
  editPage?: string;
  editMode?: string;
  detailObjectID?: string;
  /** The master's page: this grid shows details. */
  parentObjectID?: string | null;
  /** It shows rows besides those that the page's address asks for. */
  isAside?: boolean;
  /** The condition is what the user has searched for. */
  isSearched?: boolean;
  queryObjectID?: string;
  queryMode?: string;
  reportFileName?: string;
  /** "listitem": a list without captions, which deletes without a question. */
  gridViewType?: string;
  onBeforeLoad?: Handler;
  onLoadSuccess?: Handler;
  onDelete?: Handler;
  onEdit?: Handler;
  onInsert?: Handler;
  onSelect?: Handler;
  /** Of lists. */
  listColumnCount?: number;
  listCaptionWidth?: number;
  allowPopMenu?: boolean;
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
  shown?: Pick<GridOptions, 'pageNumber' | 'whereString' | 'isSearched'>;
  /** The user wants the rows from the server, whatever the device has kept. */
  mustAsk?: boolean;
  /** A change has been kept since the server can't be reached: the rows are shown with it at once. */
  mayGuess?: boolean;
  /** Nothing is known of its rows yet: none can be added. */
  isUnread?: boolean;
  /** What stands there may lack rows: newer ones are on their way, or could not be read. */
  isBehind?: boolean;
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
  const handler = optionsOfGrid(grid)[name];
  return guard(`datagrid ${name}`, grid, () => handler?.call(grid, ...given), false);
}

export function isList({ classList }: Element): boolean {
  const { marker } = controlNamed('datalist') ?? {};
  return !!marker && classList.contains(marker);
}

/** A grid's operation, or its list's own one where rows are drawn as a list. */
export const operate = (grid: HTMLElement, name: string, ...given: unknown[]): unknown =>
  call(isList(grid) ? 'datalist' : 'datagrid', grid, name, ...given);
