// The nodes behind a tree. A node is the caller's own record: what is changed there shows when the node is updated.

export interface TreeNode {
  /** By which the node is known: the value of a field that is chosen in a tree. */
  id?: unknown;
  /** What the user reads. */
  text?: string;
  /** The class of its sign; a folder or a file without it. */
  iconCls?: string;
  /** Stands at the end of its line. */
  note?: string;
  /** "closed" hides what is below it. A closed node without `children` reads them when it is opened. */
  state?: 'open' | 'closed';
  /** Its box is ticked. */
  checked?: boolean;
  /** @internal */
  attributes?: Record<string, unknown>;
  /** The nodes below it. */
  children?: TreeNode[];
  [member: string]: unknown;
}

export class Forest {
  roots: TreeNode[] = [];
  private readonly parents = new WeakMap<TreeNode, TreeNode>();

  /** Puts nodes below another one, or at the top; `at` is the position of the first. */
  add(nodes: readonly TreeNode[], parent?: TreeNode, at?: number): void {
    let list = this.roots;
    if (parent) {
      parent.children ??= [];
      list = parent.children;
    }
    const fresh = nodes.filter((node) => !list.includes(node));
    list.splice(at ?? list.length, 0, ...fresh);
    for (const node of nodes) this.adopt(node, parent);
  }

  private adopt(node: TreeNode, parent?: TreeNode): void {
    if (parent) this.parents.set(node, parent);
    else this.parents.delete(node);
    for (const child of node.children ?? []) this.adopt(child, node);
  }

  parentOf = (node: TreeNode): TreeNode | undefined => this.parents.get(node);

  /** The node and those above it, from the top. */
  pathTo(node: TreeNode): TreeNode[] {
    const parent = this.parentOf(node);
    return [...(parent ? this.pathTo(parent) : []), node];
  }

  remove(node: TreeNode): void {
    const list = this.parentOf(node)?.children ?? this.roots;
    const at = list.indexOf(node);
    if (at >= 0) list.splice(at, 1);
  }

  /** All nodes below one, or all there are, each before its children. */
  all(within?: TreeNode): TreeNode[] {
    const below = (nodes: readonly TreeNode[] = []): TreeNode[] => nodes.flatMap((node) => [node, ...below(node.children)]);
    return below(within ? within.children : this.roots);
  }

  find = (id: unknown): TreeNode | undefined => this.all().find((node) => `${node.id}` === `${id}`);
}

/** A node is ticked, not ticked, or some of those below it are. */
export type Tick = boolean | 'some';

export function tickOf({ children = [], checked }: TreeNode, cascades: boolean): Tick {
  if (!cascades || !children.length) return !!checked;
  const ticks = children.map((child) => tickOf(child, cascades));
  if (ticks.every((tick) => tick === true)) return true;
  return ticks.some((tick) => tick !== false) && 'some';
}
