// The rows of a data source as a tree.
import $ from 'jquery';
import { type ForestFields, forestOf, type TreeNode } from '../../data/forest';
import type { LoadParams, Row } from '../../data/records';
import { RowSet } from '../../data/rowset';
import { begin, type Control, contextOf, createObj, guard, optionsOf } from '../../kit/control/registry';
import { showTree, type TreeLook } from './view';

export interface TreeOptions extends ForestFields, TreeLook {
  /** The server's source of the rows, as "module.command". All its rows are read. */
  remoteName?: string;
  /** A condition on the rows as SQL text. */
  whereStr?: string;
  /** Pixels, or a text such as "50%". */
  width?: number | string;
  /** Before the rows are read. May change `params`, such as `params.whereStr`. */
  onBeforeLoad?: (this: HTMLElement, params: LoadParams) => unknown;
  /** A row has been chosen: `node.row` is the record, `node.nodes` what stands below it. */
  onNodeSelected?: (this: HTMLElement, event: JQuery.Event, node: TreeNode) => unknown;
}

const optionsFor = (tree: Element): TreeOptions => optionsOf<TreeOptions>($(tree as HTMLElement), 'tree');

/** Of several reads under way only the newest one's answer is shown. */
const rowSets = new WeakMap<Element, RowSet>();

function load(tree: HTMLElement): void {
  const { whereStr, onBeforeLoad } = optionsFor(tree);
  const params: LoadParams = { total: false, whereStr };
  guard('tree onBeforeLoad', tree, () => onBeforeLoad?.call(contextOf(tree), params), undefined);
  rowSets.get(tree)?.read<Row[]>(params, {
    success: (rows) => $(tree).tree('loadData', rows),
    failure: (request) => $.showError(request),
  });
}

const methods = {
  options: (set: JQuery): TreeOptions => optionsOf<TreeOptions>(set, 'tree'),

  init(set: JQuery, given?: TreeOptions): void {
    for (const tree of set.get()) {
      const options = begin<TreeOptions>(tree, 'tree', given);
      rowSets.set(tree, new RowSet(options, $));
      if (options.width !== undefined) $(tree).css('width', options.width);
      $(tree).tree('load');
    }
  },

  load(set: JQuery): void {
    for (const tree of set.get()) load(tree);
  },

  /** Shows rows in place of the present tree. */
  loadData(set: JQuery, rows: Row[]): void {
    for (const tree of set.get()) {
      const options = optionsFor(tree);
      showTree(tree, forestOf(rows, options), options, (event, node) =>
        guard('tree onNodeSelected', tree, () => options.onNodeSelected?.call(contextOf(tree), event, node), undefined),
      );
    }
  },

  /** Reads again with the options as they stand; it takes no condition. */
  setWhere(set: JQuery): void {
    set.tree('load');
  },
};

$.fn.tree = createObj('tree', { methods });
type CoreTree = typeof methods;

declare global {
  interface TreeOps extends CoreTree {}
  interface JQuery {
    tree: Control<TreeOps, TreeOptions>;
  }
}
