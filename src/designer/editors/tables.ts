// The tree of the database's tables. Ticks stand in one table at a time: its columns go into a text.

import { columnsInSql } from '../../data/joins';
import { call, start } from '../../kit/desktop/control';
import type { TreeNode } from '../../kit/desktop/tree';
import type { FailedRequest } from '../../platform/requests';
import '../../kit/desktop/tree';
import { tellTimeout } from '../properties/asking';
import { page } from '../support/page';
import { queryOf } from '../support/request';

export interface TickedColumns {
  table: string;
  /** As they stand in a SELECT; none when the table alone is ticked. */
  columns: string[];
}

export interface TableTree {
  /** Reads the tables whose names hold a text. */
  search(filter?: string): void;
  ticked(): TickedColumns | undefined;
  selected(): string | undefined;
}

/** `panel` is covered while something is read. */
export function tableTree(tree: JQuery, panel: JQuery): TableTree {
  const roots = (): TreeNode[] => call('tree', tree, 'getRoots');
  const tableOf = (node: TreeNode): TreeNode => call('tree', tree, 'getParent', node) ?? node;
  const isTicked = (table: TreeNode): boolean => !!table.checked || !!table.children?.some(({ checked }) => checked);
  const clear = (kept?: TreeNode): void => {
    for (const table of roots()) if (table !== kept && isTicked(table)) call('tree', tree, 'uncheck', table);
  };
  /** What was ticked when its columns were asked for: they come ticked then. */
  let ticked: TreeNode | undefined;
  const fieldsOf = (filter?: string) => queryOf({ type: 'schema', mode: 'getTable', ...(filter && { filter }) });
  const show = (filter?: string): void =>
    start('tree', tree, {
      url: '../design',
      queryParams: fieldsOf(filter),
      checkbox: true,
      loadFilter: (nodes: TreeNode[], parent?: TreeNode) =>
        nodes.map((node) => ({
          ...node,
          checked: !!parent && parent === ticked,
          ...(parent && { iconCls: 'icon-column', state: 'open' }),
        })),
      onBeforeLoad(node?: TreeNode) {
        if (node) {
          ticked = node.checked ? node : undefined;
          clear();
        }
        page.loading(panel);
      },
      onLoad: () => page.loaded(panel),
      onLoadError(request: FailedRequest) {
        page.loaded(panel);
        tellTimeout(request);
      },
      onBeforeSelect: (node: TreeNode) => tableOf(node) === node,
      onCheck(node: TreeNode, isChecked: boolean) {
        if (!isChecked) return;
        const table = tableOf(node);
        clear(table);
        call('tree', tree, 'select', table);
        if (table.state === 'closed') call('tree', tree, 'expand', table);
      },
    });
  return {
    search: show,
    ticked() {
      const table = roots().find(isTicked);
      const columns = (table?.children ?? []).filter(({ checked }) => checked);
      return table && { table: `${table.text}`, columns: columns.map(({ text }) => columnsInSql(`${table.text}`, [`${text}`])) };
    },
    selected: () => call('tree', tree, 'getSelected')?.text,
  };
}
