// The menu beside the tabs.
import type { TreeNode } from '../../kit/desktop/tree/nodes';
import { main } from './functions';

export function onTreeNodeClick({ id, text = '', iconCls = '', attributes }: TreeNode): void {
  if (attributes?.form) main.openForm(`${id}`, text, iconCls, attributes);
}
