// Rows that name their parent row, as trees.
import type { Row } from './records';

export interface TreeNode {
  text: unknown;
  row: Row;
  /** The children in the order of the rows; null without any. */
  nodes: TreeNode[] | null;
}

export interface ForestFields {
  /** The field by which a row is known to those below it. */
  idField?: string;
  /** The field that names the row above. It is empty in rows at the top; without this option all rows stand there. */
  parentField?: string;
  /** The field that is shown. */
  textField?: string;
}

/**
 * The top-level nodes. Ids are compared as texts. A row whose parent is not there hangs nowhere, and so does one that is its own
 * ancestor; a row without an id has no children.
 */
export function forestOf(rows: readonly Row[], { idField = '', parentField = '', textField = '' }: ForestFields): TreeNode[] {
  const idOf = (row: Row): string => `${row[idField] ?? ''}`;
  const parentOf = (row: Row): string => `${row[parentField] ?? ''}`;
  const parents = new Map<string, string[]>();
  for (const row of rows) parents.set(idOf(row), [...(parents.get(idOf(row)) ?? []), parentOf(row)]);

  /** Climbs from a row; ends, since no id is visited twice. */
  const isOwnAncestor = (row: Row): boolean => {
    const seen = new Set([parentOf(row)]);
    for (const id of seen) if (id) for (const parent of parents.get(id) ?? []) seen.add(parent);
    return idOf(row) !== '' && seen.has(idOf(row));
  };
  // A circle can only hang from the top where several rows share an id.
  const mayCircle = parents.size < rows.length;

  const levels = new Map<string, TreeNode[]>();
  const nodes = rows.map((row): TreeNode => ({ text: row[textField], row, nodes: null }));
  for (const node of nodes) {
    if (mayCircle && isOwnAncestor(node.row)) continue;
    const parent = parentOf(node.row);
    const level = levels.get(parent);
    if (level) level.push(node);
    else levels.set(parent, [node]);
  }
  for (const node of nodes) node.nodes = (idOf(node.row) && levels.get(idOf(node.row))) || null;
  return levels.get('') ?? [];
}
