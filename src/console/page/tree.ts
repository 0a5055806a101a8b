// The menu tree: all that the chosen solution and database hold.
import $ from 'jquery';
import { page } from '../../designer/support/page';
import { call } from '../../kit/desktop/control';
import type { TreeNode } from '../../kit/desktop/tree';
import type { FailedRequest } from '../../platform/requests';
import type { PageDefinition } from '../definition';
import { editorFor } from '../editors';
import { saveAnew } from '../newPage';
import { install } from './design';
import { isFolder, type MenuNode, nameNow, reloadFolder, tabOf, tree } from './nodes';
import { isSomebodyHere } from './place';
import { openTab, renameTab } from './tabs';

const panel = (): JQuery => $('#layoutMainWest');

/** The folders that stood open before the whole tree was read anew. */
let open: string[] = [];

/**
 * Notes which roots stand open before the reload replaces their nodes; the load handler opens them
 * again. A root counts as open when it isn't closed and its children are there already, so an
 * empty folder or one never read is left out.
 */
export function reloadTree(): void {
  const roots = call('tree', tree(), 'getRoots') as MenuNode[];
  open = roots.filter(({ state, children }) => state !== 'closed' && children?.length).map(({ id }) => id);
  call('tree', tree(), 'reload');
}

/** When its first read has failed. */
export function readEmptyTree(): void {
  if (!call('tree', tree(), 'getRoots').length) call('tree', tree(), 'reload');
}

const handlers = {
  onTreeBeforeLoad(): boolean {
    if (isSomebodyHere()) page.loading(panel());
    return isSomebodyHere();
  },

  onMenuTreeLoadSuccess(node?: TreeNode): void {
    page.loaded(panel());
    // A load for one branch names its node; only a read of the whole tree goes on to open folders.
    if (node) return;
    // `splice(0)` hands over the list and empties it in one go, so a later load opens nothing
    // twice. A folder that has gone since isn't found and is skipped.
    for (const id of open.splice(0)) {
      const folder = call('tree', tree(), 'find', id);
      if (folder) call('tree', tree(), 'expand', folder);
    }
  },

  onMenuTreeLoadError(request: FailedRequest): void {
    page.loaded(panel());
    page.showError(request);
  },

  /** For trees that begin with a selected node; reading a branch leaves the selection alone. */
  onTreeLoadSuccess(this: JQuery, node: TreeNode | undefined, nodes: TreeNode[]): void {
    if (!node && nodes.length) call('tree', $(this), 'select', nodes[0]);
  },

  onMenuTreeClick(node: MenuNode): void {
    if (isFolder(node)) return;
    const { type = '', id } = node.attributes ?? {};
    const onRefused = (definition: PageDefinition, told: () => void): void => void saveAnew(node, definition, told);
    const options = { id, type, onRefused };
    openTab({ id: tabOf(node), node: node.id, title: node.text, iconCls: node.iconCls, entry: editorFor(type), options });
    // The tab opens at once under the name that the tree shows. Should the name that comes back
    // differ, the tab and the folder of that type are brought up to date afterwards.
    void nameNow(node).then((name) => {
      if (name === node.text) return;
      renameTab(node, name);
      reloadFolder(type);
    });
  },
};
install(handlers);

type Handlers = typeof handlers;

declare module './design' {
  interface Design extends Handlers {}
}
