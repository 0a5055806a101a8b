// The nodes of the menu tree, also those that the console makes itself for what the tree has yet to read.
import $ from 'jquery';
import { call } from '../../kit/desktop/control';
import type { TreeNode } from '../../kit/desktop/tree';

export interface MenuNode extends TreeNode {
  id: string;
  text: string;
  attributes?: {
    /** `folder`, or what the node is: its editor follows from it. */
    type: string;
    /** By which the server knows it: a page's identifier, or a table's name. */
    id: string;
  };
}

export const tree = (): JQuery => $('#treeMenu');

export const isFolder = ({ attributes }: MenuNode): boolean => attributes?.type === 'folder';
export const parentOf = (node: MenuNode): MenuNode | undefined => call('tree', tree(), 'getParent', node) as MenuNode | undefined;

/** Reads what is in a folder anew; one that was never opened reads when it opens. */
export function reloadFolder(id: string): void {
  const folder = call('tree', tree(), 'find', id);
  if (folder) call('tree', tree(), 'reload', folder);
}

const leaf = (type: string, text: string, id: string): MenuNode => ({
  id: `${type}_${text}`,
  text,
  iconCls: `icon-${type}`,
  attributes: { type, id },
});

export const pageNode = (kind: string, name: string, id: string): MenuNode => leaf(kind, name, id);
export const columnsNode = (table: string): MenuNode => leaf('coldef', table, table);
