// The nodes of the menu tree, also those that the console makes itself for what the tree has yet to read.
import $ from 'jquery';
import { ask } from '../../designer/support/request';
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

/** By this the tab of a node is found, whatever others have called the page since. */
export const tabOf = ({ id, attributes }: MenuNode): string => (attributes ? `${attributes.type}_${attributes.id}` : id);

interface PageName {
  id: string;
  text: string;
}

const readPages = (kind: string): Promise<PageName[]> => ask<PageName[]>({ type: 'menu', mode: 'get', id: kind });

/** The pages of a kind as they are now; none when they can't be read. */
const pagesNow = (kind: string): Promise<PageName[]> => readPages(kind).catch(() => []);

/** Whether somebody has deleted a page since its node was read, as far as that is known. */
export const isGone = ({ attributes: { type = '', id = '' } = { type: '', id: '' } }: MenuNode): Promise<boolean> =>
  readPages(type).then(
    (pages) => !pages.some((page) => page.id === id),
    () => false,
  );

/** What the server calls a node: others may have renamed a page since the tree was read. */
export async function nameNow({ text, attributes: { type = '', id = '' } = { type: '', id: '' } }: MenuNode): Promise<string> {
  const pages = type === 'table' || type === 'coldef' ? [] : await pagesNow(type);
  return pages.find((page) => page.id === id)?.text ?? text;
}

/** The tab of the page that has a name now. */
export async function tabNamed(kind: string, name: string): Promise<string> {
  const page = (await pagesNow(kind)).find(({ text }) => text === name);
  return `${kind}_${page?.id}`;
}

const leaf = (type: string, text: string, id: string): MenuNode => ({
  id: `${type}_${text}`,
  text,
  iconCls: `icon-${type}`,
  attributes: { type, id },
});

export const pageNode = (kind: string, name: string, id: string): MenuNode => leaf(kind, name, id);
export const columnsNode = (table: string): MenuNode => leaf('coldef', table, table);
