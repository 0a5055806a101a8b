// A light tree view: drawn level by level as the user opens it, and walked by keyboard like any tree.
import $ from 'jquery';
import type { TreeNode } from '../../data/forest';

export interface TreeLook {
  /** How many levels are open at first; 2 without it. */
  levels?: number;
  /** The page kit's icon before every row, such as "folder-open". */
  nodeIcon?: string;
  /** The colour of the lines. */
  borderColor?: string;
  /** The colour behind the rows. */
  backColor?: string;
  /** The colour of the text. */
  color?: string;
  /** The colour behind the selected row. */
  selectedBackColor?: string;
  /** The colour of the selected row's text. */
  selectedColor?: string;
  /** Draws lines between the rows. */
  showBorder?: boolean;
}

const LEVELS = 2;
const COLOURS = {
  borderColor: '--tree-line',
  backColor: '--tree-back',
  color: '--tree-ink',
  selectedBackColor: '--tree-selected-back',
  selectedColor: '--tree-selected-ink',
} as const;

const nodeOf = (item: HTMLElement): TreeNode => $(item).data('node');
const isOpen = (item: HTMLElement): boolean => item.getAttribute('aria-expanded') === 'true';

function drawLevel(nodes: TreeNode[], look: TreeLook, level: number): JQuery {
  const list = $('<ul></ul>').attr('role', level === 1 ? 'tree' : 'group');
  for (const node of nodes) {
    const line = $('<div class="tree-line"></div>').css('--tree-level', level - 1);
    line.append('<i class="tree-toggle glyphicon glyphicon-menu-right" aria-hidden="true"></i>');
    if (look.nodeIcon) line.append($('<i class="tree-icon glyphicon" aria-hidden="true"></i>').addClass(`glyphicon-${look.nodeIcon}`));
    line.append($('<span class="tree-text"></span>').text(`${node.text ?? ''}`));
    const item = $('<li></li>').attr({ role: 'treeitem', tabindex: -1, 'aria-level': level, 'aria-selected': 'false' });
    item.data('node', node).append(line).appendTo(list);
    if (node.nodes) item.attr('aria-expanded', 'false');
    if (level < (look.levels ?? LEVELS)) open(item.get(0) as HTMLElement, look);
  }
  return list;
}

function open(item: HTMLElement, look: TreeLook): void {
  const { nodes } = nodeOf(item);
  if (!nodes) return;
  if (!$(item).children('ul').length) $(item).append(drawLevel(nodes, look, Number(item.getAttribute('aria-level')) + 1));
  item.setAttribute('aria-expanded', 'true');
}

const close = (item: HTMLElement): void => item.setAttribute('aria-expanded', 'false');

function focus(tree: JQuery, item: HTMLElement | undefined): void {
  if (!item) return;
  tree.find('[role=treeitem][tabindex="0"]').attr('tabindex', -1);
  $(item).attr('tabindex', 0).trigger('focus');
}

/** Where a key leads from an item; undefined when it is none of the tree's. */
function moved(tree: JQuery, item: HTMLElement, key: string, look: TreeLook): HTMLElement | undefined | false {
  const shown = tree
    .find('[role=treeitem]')
    .get()
    .filter((one) => !one.parentElement?.closest('[aria-expanded=false]'));
  const at = shown.indexOf(item);
  if (key === 'ArrowDown') return shown[at + 1];
  if (key === 'ArrowUp') return shown[at - 1];
  if (key === 'Home') return shown[0];
  if (key === 'End') return shown[shown.length - 1];
  if (key === 'ArrowRight') {
    if (isOpen(item)) return shown[at + 1];
    open(item, look);
    return item;
  }
  if (key === 'ArrowLeft') {
    if (!isOpen(item)) return $(item).parent().closest('[role=treeitem]').get(0);
    close(item);
    return item;
  }
  return false;
}

/** Shows the nodes in place of what the element held; `selected` gets the event and the node that the user chose. */
export function showTree(
  element: HTMLElement,
  nodes: TreeNode[],
  look: TreeLook,
  selected: (event: JQuery.Event, node: TreeNode) => void,
): void {
  const tree = $(element).addClass('tree-view').toggleClass('tree-bordered', !!look.showBorder);
  for (const [name, property] of Object.entries(COLOURS)) element.style.setProperty(property, look[name as keyof typeof COLOURS] ?? null);
  tree.empty().append(drawLevel(nodes, look, 1));
  tree.find('[role=treeitem]').first().attr('tabindex', 0);

  const select = (event: JQuery.Event, item: HTMLElement): void => {
    tree.find('[aria-selected=true]').attr('aria-selected', 'false');
    item.setAttribute('aria-selected', 'true');
    focus(tree, item);
    selected(event, nodeOf(item));
  };
  const itemOf = (event: JQuery.TriggeredEvent): HTMLElement => $(event.target).closest('[role=treeitem]').get(0) as HTMLElement;

  tree.off('.tree');
  tree.on('click.tree', '.tree-line', (event) => {
    const item = itemOf(event);
    if (!$(event.target).hasClass('tree-toggle') || !nodeOf(item).nodes) select(event, item);
    else if (isOpen(item)) close(item);
    else open(item, look);
  });
  tree.on('keydown.tree', '[role=treeitem]', (event) => {
    event.stopPropagation();
    const item = itemOf(event);
    const { key } = event;
    const to = key === 'Enter' || key === ' ' ? item : moved(tree, item, key, look);
    if (to === false) return;
    event.preventDefault();
    if (key === 'Enter' || key === ' ') select(event, item);
    else focus(tree, to);
  });
}
