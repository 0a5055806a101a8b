// What pages and other controls see of the data list.
import type { DatasetResult, LoadParams, Row, WhereItem } from '../../data/records';
import type { RowSetState } from '../../data/rowset';

type Handler<Given extends unknown[], Result = unknown> = (this: HTMLElement, ...given: Given) => Result;

/** One cell of every item. */
export interface ListColumn {
  /** The field of the rows that is shown. */
  field: string;
  /** Classes of the value's place, such as its width in the page kit's twelve columns: "col-xs-6". */
  columnCls?: string;
  /** Answers the content as markup: text from a database must be escaped there. A missing value reaches it as "&nbsp;". */
  formatter?: (this: ListColumn, value: unknown, row: Row, index: number) => unknown;
  [name: string]: unknown;
}

export interface ListOptions extends RowSetState {
  /** Puts a button below the rows that reads the next page and adds it to them. */
  pagination?: boolean;
  /** What each row shows: `[{field:'CompanyName',columnCls:'col-xs-12'}]`. */
  columns?: ListColumn[];
  /** Further classes of every row. */
  listCls?: string;
  /** Gives each row a command that shows it in the `editForm`. */
  viewCommandVisible?: boolean;
  /** Gives each row a command that edits it in the `editForm`. */
  editCommandVisible?: boolean;
  /** Gives each row a command that deletes it. */
  deleteCommandVisible?: boolean;
  /** The id of the form in which rows are viewed, edited and added. */
  editForm?: string;
  /** @internal The row that the form has added: the next read shows it. */
  added?: Row;
  /** Before rows are read. May change `params`, such as `params.whereStr`. */
  onBeforeLoad?: Handler<[params: LoadParams]>;
  /** The rows of `answer.rows` have been added to the list. */
  onLoad?: Handler<[answer: DatasetResult]>;
  /** A row has been pressed. */
  onSelect?: Handler<[index: number, row: Row]>;
  /** Before a row is added, with its default values. Only `true` as its answer lets it be added. */
  onInsert?: Handler<[row: Row]>;
  /** Before a row is edited. Only `true` as its answer lets it be edited. */
  onUpdate?: Handler<[row: Row]>;
  /** Before a row is deleted. Only `true` as its answer lets it be deleted. */
  onDelete?: Handler<[row: Row]>;
}

export type Where = WhereItem[] | string | null;
