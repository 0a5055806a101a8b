// The nodes of the deployment tool's trees, and what is sent of those that are ticked.

import { ownWords } from '../../designer/support/words';
import type { TreeNode } from '../../kit/desktop/tree';

/** The folder of the tables. */
export const TABLES = 'table';
const COLUMN_DEFINITIONS = 'coldef';
const SYSTEM_FOLDER = 'systemtablefolder';

export interface DeployNode extends TreeNode {
  id: string;
  attributes?: {
    /** `folder`, or what the node is. */
    type: string;
    id: string;
    updateTime?: string;
    /** The database whose own tables it belongs to. */
    systemdb?: string;
    db?: string;
  };
}

export const ofPages = ({ id }: DeployNode): boolean => id !== TABLES && id !== COLUMN_DEFINITIONS;

const ofSystem = (node: DeployNode, systemdb?: string): DeployNode =>
  systemdb && node.attributes ? { ...node, attributes: { ...node.attributes, systemdb } } : node;

/** What has been read for a folder belongs where that does, and is ticked with it. */
export const inFolder = (node: DeployNode, { checked, attributes }: DeployNode): DeployNode => ({
  ...ofSystem(node, attributes?.systemdb),
  checked: !!checked,
  note: node.attributes?.updateTime,
});

/** The folder of the system's own tables. The folders that stand beside it aren't shown in it again. */
export function systemFolder(db: string, roots: readonly DeployNode[]): DeployNode {
  const own = roots.filter(ofPages);
  return {
    iconCls: 'icon-table-folder',
    id: 'system-table',
    text: ownWords('System Table'),
    state: 'closed',
    attributes: { type: 'tablefolder', id: SYSTEM_FOLDER, db },
    children: (own.length ? own : roots).map((node) => ofSystem(node, db)),
  };
}

/** Folders that the target may show, too. */
export const isFolder = ({ attributes }: DeployNode): boolean => !!attributes?.type.includes('folder') && attributes.id !== SYSTEM_FOLDER;

/** Tables of the system go alone, and always with their rows. */
export function chosenOf(ticked: readonly DeployNode[]): { isOfSystem: boolean; pages: { id: string; type: string }[] } {
  const meant = ticked.flatMap(({ attributes }) => (attributes && attributes.type.indexOf('folder') <= 0 ? [attributes] : []));
  const system = meant.filter(({ systemdb }) => systemdb);
  const isOfSystem = system.length > 0;
  return { isOfSystem, pages: (isOfSystem ? system : meant).map(({ id, type }) => ({ id, type })) };
}
