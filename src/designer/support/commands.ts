// The tree of modules with their commands.
import { call } from '../../kit/desktop/control';
import type { TreeNode } from '../../kit/desktop/tree';
import type { DesignFields } from './request';

export const commandFields: DesignFields = { type: 'schema', mode: 'getCommand' };

/** The remote name of a command, or of the selected one: "module.command". Modules have none. */
export function commandIn(tree: JQuery, node: TreeNode | undefined = call('tree', tree, 'getSelected')): string | undefined {
  const module = node && call('tree', tree, 'getParent', node);
  return module && `${module.text}.${node.text}`;
}
