// Trees: nodes that open and close, with boxes to tick where they are asked for. Whole ones, or read level by level.
import $ from 'jquery';
import { text } from '../../../data/texts';
import { type FailedRequest, send } from '../../../platform/requests';
import { contextOf, guard } from '../../control/registry';
import { defineControl, optionsOf } from '../control';
import { tellWhole } from '../cutOff';
import { Forest, type TreeNode, tickOf } from './nodes';

export type { TreeNode } from './nodes';

type Handler<Given extends unknown[], Result = void> = (this: JQuery, ...given: Given) => Result;

export interface TreeOptions {
  /** An address that answers the nodes as a list. For those below a node it is asked once that is opened, with the `id` of the node. */
  url?: string;
  /** What that address is sent besides, as a record. */
  queryParams?: Record<string, unknown>;
  /** "GET" for a file that is the same for everybody. */
  method?: 'GET';
  /** The nodes, each with those below it. */
  data?: TreeNode[];
  /** Answers the list of nodes, where the `url` answers something else. */
  loadFilter?: Handler<[answer: unknown, parent?: TreeNode], TreeNode[]>;
  /** Gives each node a box to tick. */
  checkbox?: boolean;
  /** A tick also goes for all nodes below, unless this is `false`. */
  cascadeCheck?: boolean;
  /** Before nodes are read. May change the `params`; `false` as its answer reads nothing. */
  onBeforeLoad?: Handler<[node: TreeNode | undefined, params: Record<string, unknown>], unknown>;
  /** The nodes below `node` have come, or without one the topmost ones. */
  onLoad?: Handler<[node: TreeNode | undefined, nodes: TreeNode[]]>;
  /** The nodes could not be read. */
  onLoadError?: Handler<[request: FailedRequest]>;
  /** A node has been pressed. */
  onClick?: Handler<[node: TreeNode]>;
  /** A node has been pressed twice. */
  onDblClick?: Handler<[node: TreeNode]>;
  /** Before the user selects a node; `false` as its answer leaves the selection where it is. */
  onBeforeSelect?: Handler<[node: TreeNode], unknown>;
  /** A node has been selected. */
  onSelect?: Handler<[node: TreeNode]>;
  /** A box has been ticked or cleared. */
  onCheck?: Handler<[node: TreeNode, checked: boolean]>;
  /** A node has been pressed with the right button, or by the menu key. It becomes the selected one, unless the answer is `false`. */
  onContextMenu?: Handler<[event: MouseEvent, node: TreeNode], unknown>;
}

interface Tree {
  element: HTMLElement;
  options: TreeOptions;
  forest: Forest;
  items: Map<TreeNode, HTMLElement>;
  selected?: TreeNode;
  /** The topmost nodes are all that there are; while they are read anew, and after that has failed, nobody knows. */
  isWhole: boolean;
  /** Only the newest answer for a level is shown. */
  reads: Map<TreeNode | undefined, object>;
}

const trees = new WeakMap<Element, Tree>();
const treesOf = (set: JQuery): Tree[] => set.get().flatMap((element) => trees.get(element) ?? []);

type Event = Exclude<keyof TreeOptions, 'url' | 'queryParams' | 'data' | 'checkbox' | 'cascadeCheck'>;
const tell = ({ element, options }: Tree, name: Event, ...given: unknown[]): unknown => {
  const handler = options[name] as Handler<unknown[], unknown> | undefined;
  return guard(`tree ${name}`, element, () => handler?.apply(contextOf(element), given), undefined);
};

const hasMore = ({ children, state }: TreeNode): boolean => !!children?.length || state === 'closed';
const isOpen = (node: TreeNode): boolean => node.state !== 'closed' && !!node.children?.length;
const lineOf = (item: Element | undefined): HTMLElement | null => item?.querySelector<HTMLElement>(':scope > .tree-node') ?? null;

function drawNode(tree: Tree, node: TreeNode): HTMLElement {
  const item = $('<li role="none"><div class="tree-node" role="treeitem" tabindex="-1"></div><ul role="group"></ul></li>')[0];
  tree.items.set(node, item);
  $(item).data('node', node);
  refresh(tree, node);
  return item;
}

/** Shows whether a node is selected. Its line stays as it is: two presses on signs that were drawn anew between them are no double press. */
function mark({ items, selected }: Tree, node: TreeNode): void {
  const line = $(lineOf(items.get(node)) ?? []);
  line.toggleClass('selected', node === selected).attr('aria-selected', `${node === selected}`);
}

/** Shows what a node's record says now. What is below it is drawn when it first opens. */
function refresh(tree: Tree, node: TreeNode): void {
  const { items, options } = tree;
  const item = items.get(node);
  const line = lineOf(item);
  if (!item || !line) return;
  const { text: caption = '', iconCls, note } = node;
  const open = isOpen(node);
  const sign = `tree-hit${hasMore(node) ? (open ? ' icon-down' : ' icon-right') : ''}`;
  const usual = hasMore(node) ? 'icon-folder' : 'icon-file';
  $(line)
    .empty()
    .append($('<span aria-hidden="true"></span>').addClass(sign))
    .css('--level', tree.forest.pathTo(node).length - 1)
    .attr({
      'aria-level': tree.forest.pathTo(node).length,
      'aria-expanded': hasMore(node) ? `${open}` : null,
    });
  mark(tree, node);
  if (options.checkbox) {
    const tick = tickOf(node, options.cascadeCheck !== false);
    const box = $('<input type="checkbox" tabindex="-1" aria-hidden="true">').appendTo(line);
    box.prop({ checked: tick === true, indeterminate: tick === 'some' });
    line.setAttribute('aria-checked', tick === 'some' ? 'mixed' : `${tick}`);
  }
  $(line).append($('<span class="tree-icon" aria-hidden="true"></span>').addClass(iconCls ?? usual), $('<span></span>').text(caption));
  if (note) $('<span class="tree-note"></span>').text(note).appendTo(line);
  item.classList.toggle('tree-closed', !open);
  const below = $(item).children('ul:empty');
  if (open && below.length) below.append((node.children ?? []).map((child) => drawNode(tree, child)));
}

/** Below which node the lines stand that are drawn anew; without one it is the whole tree. */
function draw(tree: Tree, parent?: TreeNode): void {
  const { element, forest, items } = tree;
  const place = parent ? $(items.get(parent) ?? []).children('ul') : $(element);
  const hadFocus = place[0]?.contains(document.activeElement);
  place.empty().append((parent ? (parent.children ?? []) : forest.roots).map((node) => drawNode(tree, node)));
  if (parent) for (const node of forest.pathTo(parent)) refresh(tree, node);
  if (!element.querySelector('[tabindex="0"]')) lineOf(items.get(tree.selected ?? forest.roots[0]))?.setAttribute('tabindex', '0');
  const isEmpty = tree.isWhole && !forest.roots.length && tree.options.url;
  $(element).attr('data-empty', isEmpty ? text('noRows') : null); // the sheet shows it: a tree has nodes in it, and nothing else
  if (hadFocus) element.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
}

function showNotice({ element }: Tree, words: string, again?: () => void): void {
  const notice = $('<li class="notice" role="none"></li>').append($('<span role="status"></span>').text(words));
  if (again) notice.append($('<button type="button" class="button"></button>').text(text('tryAgain')).on('click', again));
  $(element).removeAttr('data-empty').empty().append(notice);
}

/** Reads the nodes below one, or the topmost ones. */
function load(tree: Tree, parent?: TreeNode, then?: () => void): void {
  const { options, reads, forest } = tree;
  const { url, queryParams, method, loadFilter } = options;
  const params = { ...queryParams, ...(parent && { id: parent.id }) };
  if (!url || tell(tree, 'onBeforeLoad', parent, params) === false) return;
  const read = {};
  reads.set(parent, read);
  const busy = parent ? lineOf(tree.items.get(parent)) : tree.element;
  busy?.setAttribute('aria-busy', 'true');
  if (!parent) {
    tree.isWhole = false;
    showNotice(tree, text('loading'));
  }
  const ifNewest =
    <T>(step: (given: T) => void) =>
    (given: T): void => {
      if (reads.get(parent) === read) step(given);
    };
  send(url, params, {
    method,
    json: true,
    success: ifNewest((answer: unknown) => {
      const nodes = loadFilter ? loadFilter.call(contextOf(tree.element), answer, parent) : (answer as TreeNode[]);
      if (parent) Object.assign(parent, { children: [], state: 'open' });
      else {
        forest.roots = [];
        tree.isWhole = true;
      }
      forest.add(nodes, parent);
      draw(tree, parent);
      tell(tree, 'onLoad', parent, nodes);
      then?.();
    }),
    failure: ifNewest((request: FailedRequest) => {
      if (!parent) showNotice(tree, text('notRead'), () => load(tree, parent, then));
      tell(tree, 'onLoadError', request);
    }),
    completion: () => busy?.removeAttribute('aria-busy'),
  });
}

function setOpen(tree: Tree, node: TreeNode, open: boolean): void {
  if (open && !node.children?.length && node.state === 'closed') {
    load(tree, node);
    return;
  }
  node.state = open ? 'open' : 'closed';
  refresh(tree, node);
}

/** The tab key comes to this node; answers its line. */
function makeStop(tree: Tree, node: TreeNode | undefined): HTMLElement | undefined {
  const line = node && lineOf(tree.items.get(node));
  if (!line) return undefined;
  $(tree.element).find('.tree-node[tabindex="0"]').attr('tabindex', -1);
  line.tabIndex = 0;
  return line;
}

const focusNode = (tree: Tree, node: TreeNode | undefined): void => makeStop(tree, node)?.focus();

function select(tree: Tree, node: TreeNode | undefined, byUser = false): boolean {
  const former = tree.selected;
  if (byUser && node !== former && tell(tree, 'onBeforeSelect', node) === false) return false;
  tree.selected = node;
  for (const one of [former, node]) if (one) mark(tree, one);
  if (node && node !== former) tell(tree, 'onSelect', node);
  return true;
}

function tick(tree: Tree, node: TreeNode, checked: boolean): void {
  const { forest, options } = tree;
  const cascades = options.cascadeCheck !== false;
  const meant = cascades ? [node, ...forest.all(node)] : [node];
  for (const one of meant) one.checked = checked;
  for (const one of [...forest.pathTo(node), ...meant]) {
    if (cascades && one.children?.length) one.checked = tickOf(one, true) === true;
    refresh(tree, one);
  }
  tell(tree, 'onCheck', node, checked);
}

const nodeAt = (target: EventTarget | null): TreeNode | undefined =>
  $((target as Element).closest('.tree-node')?.parentElement ?? []).data('node') as TreeNode | undefined;

function press(tree: Tree, event: JQuery.ClickEvent): void {
  const node = nodeAt(event.target);
  const target = event.target as Element;
  if (!node) return;
  focusNode(tree, node);
  if (target.matches('.tree-hit')) setOpen(tree, node, !isOpen(node));
  else if (target.matches('input')) tick(tree, node, tickOf(node, tree.options.cascadeCheck !== false) !== true);
  else if (select(tree, node, true) && (event.detail ?? 0) < 2) tell(tree, 'onClick', node); // a double press means it once
}

/** The lines in sight, from top to bottom. */
const shownNodes = ({ forest }: Tree): TreeNode[] => {
  const walk = (nodes: readonly TreeNode[]): TreeNode[] =>
    nodes.flatMap((node) => [node, ...(isOpen(node) ? walk(node.children ?? []) : [])]);
  return walk(forest.roots);
};

/** Letters that follow each other at once are the beginning of one word. */
const PAUSE = 700;
const typed = { text: '', at: 0 };

function typeOn(key: string): string {
  const now = Date.now();
  typed.text = now - typed.at < PAUSE && typed.text !== key ? typed.text + key : key;
  typed.at = now;
  return typed.text;
}

/** Where a key leads to from a node, as in any tree. */
function goTo(tree: Tree, node: TreeNode, key: string): TreeNode | undefined {
  const shown = shownNodes(tree);
  const at = shown.indexOf(node);
  if (key === 'ArrowDown') return shown[at + 1];
  if (key === 'ArrowUp') return shown[at - 1];
  if (key === 'Home') return shown[0];
  if (key === 'End') return shown[shown.length - 1];
  if (key === 'ArrowRight') return isOpen(node) ? node.children?.[0] : undefined;
  if (key === 'ArrowLeft') return isOpen(node) ? undefined : tree.forest.parentOf(node);
  if (key.length !== 1) return undefined;
  const word = typeOn(key.toLowerCase());
  const next = word.length > 1 ? at : at + 1; // one letter, also again, goes on to the next node
  return [...shown.slice(next), ...shown.slice(0, next)].find(({ text: caption = '' }) => caption.toLowerCase().startsWith(word));
}

function takeKey(tree: Tree, event: JQuery.KeyDownEvent): void {
  const node = nodeAt(event.target);
  const { key, ctrlKey, metaKey, altKey } = event;
  if (!node || ctrlKey || metaKey || altKey) return;
  const next = key === ' ' && tree.options.checkbox ? undefined : goTo(tree, node, key);
  if (next) focusNode(tree, next);
  else if (key === 'ArrowRight' && hasMore(node)) setOpen(tree, node, true);
  else if (key === 'ArrowLeft' && isOpen(node)) setOpen(tree, node, false);
  else if (key === ' ' && tree.options.checkbox) tick(tree, node, tickOf(node, tree.options.cascadeCheck !== false) !== true);
  else if (key === 'Enter' || key === ' ') {
    if (select(tree, node, true)) tell(tree, 'onClick', node);
  } else return;
  event.preventDefault();
}

function build(element: HTMLElement, options: TreeOptions): Tree {
  const tree: Tree = { element, options, forest: new Forest(), items: new Map(), reads: new Map(), isWhole: false };
  trees.set(element, tree);
  $(element)
    .addClass('tree')
    .attr('role', 'tree')
    .on('click', (event) => press(tree, event))
    .on('keydown', (event) => takeKey(tree, event))
    .on('pointerover', (event) => tellWhole(event, '.tree-node > span'))
    .on('dblclick', ({ target }) => {
      const node = nodeAt(target);
      if (!node || (target as Element).matches('.tree-hit, input')) return;
      if (hasMore(node)) setOpen(tree, node, !isOpen(node));
      tell(tree, 'onDblClick', node);
    });
  element.addEventListener('contextmenu', (event) => {
    const node = nodeAt(event.target);
    if (!node || !options.onContextMenu) return;
    event.preventDefault();
    if (tell(tree, 'onContextMenu', event, node) !== false) select(tree, node, true);
  });
  return tree;
}

function showData(tree: Tree, data: readonly TreeNode[]): void {
  tree.isWhole = true;
  tree.forest.roots = [];
  tree.forest.add(data);
  tree.selected = undefined;
  draw(tree);
}

const each = (set: JQuery, work: (tree: Tree) => void): void => {
  for (const tree of treesOf(set)) work(tree);
};

const methods = {
  options: (set: JQuery): TreeOptions => optionsOf<TreeOptions>(set, 'tree') ?? {},
  /** Shows other nodes. */
  loadData: (set: JQuery, data: TreeNode[]): void => each(set, (tree) => showData(tree, data)),
  /** Reads the whole tree anew, or what hangs below a node. */
  reload: (set: JQuery, node?: TreeNode): void => each(set, (tree) => load(tree, node)),
  /** @internal Reads what hangs below a node, or the whole tree; `done` runs when it stands there. */
  readBelow: (set: JQuery, { node, done }: { node?: TreeNode; done(): void }): void => each(set, (tree) => load(tree, node, done)),
  /** @internal Whether the topmost nodes are there, and all of them. */
  isWhole: (set: JQuery): boolean => treesOf(set).some((tree) => tree.isWhole),
  getRoots: (set: JQuery): TreeNode[] => treesOf(set).flatMap(({ forest }) => forest.roots),
  /** All nodes below one, however deep, or all that there are. */
  getChildren: (set: JQuery, node?: TreeNode): TreeNode[] => treesOf(set).flatMap(({ forest }) => forest.all(node)),
  getParent: (set: JQuery, node: TreeNode): TreeNode | undefined => treesOf(set)[0]?.forest.parentOf(node),
  /** The node with an id, among those that have been read. */
  find: (set: JQuery, id: unknown): TreeNode | undefined => treesOf(set)[0]?.forest.find(id),
  getSelected: (set: JQuery): TreeNode | undefined => treesOf(set)[0]?.selected,
  /** Selects a node, and opens those above it; without one it selects none. */
  select: (set: JQuery, node?: TreeNode): void =>
    each(set, (tree) => {
      if (node) methods.expandTo(set, node);
      select(tree, node);
      makeStop(tree, node)?.scrollIntoView({ block: 'nearest' });
    }),
  /** The ticked nodes. */
  getChecked: (set: JQuery): TreeNode[] =>
    treesOf(set).flatMap(({ forest, options }) => forest.all().filter((node) => tickOf(node, options.cascadeCheck !== false) === true)),
  check: (set: JQuery, node: TreeNode): void => each(set, (tree) => tick(tree, node, true)),
  uncheck: (set: JQuery, node: TreeNode): void => each(set, (tree) => tick(tree, node, false)),
  expand: (set: JQuery, node: TreeNode): void => each(set, (tree) => setOpen(tree, node, true)),
  collapse: (set: JQuery, node: TreeNode): void => each(set, (tree) => setOpen(tree, node, false)),
  /** Opens all nodes above one. */
  expandTo: (set: JQuery, node: TreeNode): void =>
    each(set, (tree) =>
      tree.forest
        .pathTo(node)
        .slice(0, -1)
        .forEach((one) => void setOpen(tree, one, true)),
    ),
  /** Adds the nodes of the list `data` below `parent`, or at the top without one. */
  append: (set: JQuery, { parent, data }: { parent?: TreeNode; data: TreeNode[] }): void =>
    each(set, (tree) => {
      tree.forest.add(data, parent);
      if (parent) parent.state = 'open';
      draw(tree, parent);
    }),
  /** Changes a node: `$('#units').tree('update',{node:node,text:'Sales'})`. */
  update: (set: JQuery, { node, ...changes }: { node: TreeNode } & Partial<TreeNode>): void =>
    each(set, (tree) => refresh(tree, Object.assign(node, changes))),
  /** Takes a node out of the tree, with all below it. */
  remove: (set: JQuery, node: TreeNode): void =>
    each(set, (tree) => {
      const parent = tree.forest.parentOf(node);
      if (tree.selected && tree.forest.pathTo(tree.selected).includes(node)) tree.selected = undefined;
      tree.forest.remove(node);
      draw(tree, parent);
    }),
};

defineControl<TreeOptions>('tree', {
  show(element, options, standing, given) {
    const tree = trees.get(element) ?? build(element, options);
    if (given.data || (!standing && options.data)) showData(tree, options.data ?? []);
    else if (!standing || given.url || given.queryParams) load(tree);
    else draw(tree);
  },
  methods,
});

declare module '../control' {
  interface Controls {
    tree: typeof methods;
  }
}
