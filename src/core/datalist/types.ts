// What pages and other controls see of the data list.
import type { DatasetResult, LoadParams, Row, WhereItem } from '../../data/records';
import type { RowSetState } from '../../data/rowset';

type Handler<Given extends unknown[], Result = unknown> = (this: HTMLElement, ...given: Given) => Result;

/** One cell of every item. */
export interface ListColumn {
  field: string;
  /** Classes of the cell, such as its width in the page kit's columns. */
  columnCls?: string;
  /** Gives the cell's content as markup. A missing value reaches it as "&nbsp;". */
  formatter?: (this: ListColumn, value: unknown, row: Row, index: number) => unknown;
  [name: string]: unknown;
}

export interface ListOptions extends RowSetState {
  /** Whether further pages may be asked for. */
  pagination?: boolean;
  columns?: ListColumn[];
  /** Further classes of every item. */
  listCls?: string;
  viewCommandVisible?: boolean;
  editCommandVisible?: boolean;
  deleteCommandVisible?: boolean;
  /** Id of the form that views, edits and inserts rows. */
  editForm?: string;
  /** The row that the form has added: the next read shows it. */
  added?: Row;
  /** May change the parameters; it cannot stop the read. */
  onBeforeLoad?: Handler<[params: LoadParams]>;
  onLoad?: Handler<[answer: DatasetResult]>;
  onSelect?: Handler<[index: number, row: Row]>;
  /** Only a true value lets the action go on. */
  onInsert?: Handler<[row: Row]>;
  onUpdate?: Handler<[row: Row]>;
  onDelete?: Handler<[row: Row]>;
}

export type Where = WhereItem[] | string | null;
