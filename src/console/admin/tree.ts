// Trees with the form of the selected record beside them, and perhaps a grid of what belongs to it.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import type { ChangeSet, Row, SavedSet } from '../../data/records';
import { text } from '../../data/texts';
import { page } from '../../designer/support/page';
import { saveFor } from '../../designer/support/saving';
import { mayLose } from '../../designer/support/unsaved';
import { call, start } from '../../kit/desktop/control';
import { alert, mayDelete } from '../../kit/desktop/messages';
import type { TreeNode, TreeOptions } from '../../kit/desktop/tree';
import type {} from '../../kit/desktop/tree/combotree';
import type { FailedRequest } from '../../platform/requests';
import { askBeforeClose } from './asking';
import { checkForm, isTyped, noteFailed, setEditing, showRecord, stateOf } from './form';
import { loadWith } from './grid';

/** What the markup of such a tree says beside the kit's own options. */
export interface AdminTreeOptions extends TreeOptions {
  editForm?: string;
  /** The field of that form in which a record gets another place: it offers the nodes of the tree. */
  placeField?: string;
  detailGrid?: string;
  queryParams?: Record<string, unknown> & {
    /** The server's command that reads and saves the records. */
    command?: string;
  };
}

/** The members of a record that make its node. */
export interface NodeFields {
  key: string;
  text: string;
  parent: string;
  /** The icon's class, for a record that names no icon of its own. */
  iconCls: string;
}

export const optionsFor = (tree: JQuery): AdminTreeOptions => call('tree', tree, 'options') as AdminTreeOptions;
export const selectedIn = (tree: JQuery): TreeNode | undefined => call('tree', tree, 'getSelected');
const formOf = (tree: JQuery): JQuery => $(optionsFor(tree).editForm ?? '');

/** The dialog of the console in which the page stands. */
export const dialog = (): JQuery => $('#dialogDesign');

/** Shows or hides the part of the layout that holds an element. */
function showPart(element: JQuery, isShown: boolean): void {
  const part = element.closest('.region').children('.panel-body');
  call('panel', part, isShown ? 'open' : 'close');
}

function showDetails(tree: JQuery, node?: TreeNode): void {
  const grid = $(optionsFor(tree).detailGrid ?? '');
  if (!grid.length) return;
  showPart(grid, !!node);
  call('datagrid', grid, 'loadData', []);
  loadWith(grid, { parentRow: node ? JSON.stringify(node.attributes) : '' });
}

export function viewForm(form: JQuery): void {
  setEditing(form, false);
  stateOf(form).status = 'view';
}

/** What the field for a record's place offers: these nodes, and the top. */
function offerPlaces(tree: JQuery, nodes: TreeNode[]): void {
  const field = $(optionsFor(tree).placeField ?? '');
  if (!field.length) return;
  start('combotree', field, { data: [{ id: '', text: tree.attr('aria-label'), iconCls: 'icon-home' }, ...nodes] });
  call('combotree', field, 'tree'); // it has the texts
}

/** An entry of the menu that opens a page has none below it: with some it would only open those. */
const opensPage = ({ attributes }: TreeNode): boolean => !!attributes?.FORM;

/** Nodes to hang a record below: none that hangs below that record itself. */
const placesIn = (nodes: readonly TreeNode[] = [], own?: TreeNode): TreeNode[] =>
  nodes
    .filter((node) => node !== own && (!opensPage(node) || node.children?.length))
    .map(({ id, text, iconCls, children }) => ({
      ...{ id, text, iconCls, children: placesIn(children, own) },
      state: children?.length ? 'closed' : 'open',
    }));

/** Shows the record of a node to look at; without one there is nothing to show. */
export function showNode(tree: JQuery, node?: TreeNode): void {
  const form = formOf(tree);
  showPart(form, !!node);
  const { id, text: name } = (node && call('tree', tree, 'getParent', node)) ?? {};
  offerPlaces(tree, name === undefined ? [] : [{ id, text: name }]);
  showRecord(form, node?.attributes);
  viewForm(form);
  showDetails(tree, node);
}

/** Goes on when nothing typed beside the tree would be lost, or the user agrees. */
export function leaveForm(tree: JQuery, goOn: () => void, stay?: () => void): void {
  const form = formOf(tree);
  const leave = (): void => {
    viewForm(form);
    goOn();
  };
  if (form.length && isTyped(form)) mayLose(true, leave, stay);
  else goOn();
}

function beginEdit(tree: JQuery, form: JQuery, status: 'inserted' | 'updated', record: Row): void {
  Object.assign(stateOf(form), { status, record });
  offerPlaces(tree, placesIn(call('tree', tree, 'getRoots'), status === 'updated' ? selectedIn(tree) : undefined));
  showRecord(form, record);
  setEditing(form, true);
  optionsFor(tree).onBeforeSelect = (node) => {
    if (!isTyped(form)) return true;
    leaveForm(tree, () => call('tree', tree, 'select', node));
    return false;
  };
  askBeforeClose(dialog(), () => isTyped(form));
  call('textbox', form.find('#Caption'), 'textbox').trigger('focus');
}

export function editNode(form: JQuery, tree: JQuery): void {
  const node = selectedIn(tree);
  if (node) beginEdit(tree, form, 'updated', node.attributes ?? {});
}

/** The new record goes below the selected one, or beside that where it can have none, or to the top. */
export function addNode(form: JQuery, tree: JQuery, record: Row, parent: string): void {
  let node = selectedIn(tree);
  while (node && opensPage(node)) node = call('tree', tree, 'getParent', node);
  showPart(form, true);
  showDetails(tree);
  beginEdit(tree, form, 'inserted', { ...record, ...(node && { [parent]: node.id }) });
}

/** The form has closed under whoever works by keyboard. */
const goBack = (tree: JQuery): void => void tree.find('.tree-node.selected').trigger('focus');

/** Where a new record of a tree stands that went out without an answer, if it has been stored. */
const unsure = new WeakMap<Element, unknown>();

export function cancelNode(tree: JQuery): void {
  showNode(tree, selectedIn(tree));
  goBack(tree);
  if (!unsure.has(tree[0])) return;
  const parent = unsure.get(tree[0]);
  unsure.delete(tree[0]);
  showMoved(tree, selectedIn(tree), () => {
    const node = call('tree', tree, 'find', parent);
    if (node) call('tree', tree, 'expand', node);
  });
}

/** Saves changes of the tree's records; `done` gets them as they are saved. */
export function saveTree(
  tree: JQuery,
  changes: ChangeSet,
  done: (saved: Partial<SavedSet>[]) => void,
  failed?: (request: FailedRequest) => void,
): void {
  const { queryParams: { command } = {} } = optionsFor(tree);
  const { inserted = [], deleted = [] } = changes;
  void saveFor<Partial<SavedSet>[]>(tree[0], {
    json: true,
    inserted,
    request: () => ({ type: 'security', mode: 'save', command, datas: [changes] }),
    done,
    failed(request) {
      if (deleted.length && isUnanswered(request)) call('tree', tree, 'reload');
      failed?.(request);
    },
  });
}

/** Puts a new node into the tree and selects it. A branch that was never opened is read, with whatever else is in it. */
function showNew(tree: JQuery, node: TreeNode, parentId: unknown): void {
  const parent = call('tree', tree, 'find', parentId);
  const choose = (): void => {
    call('tree', tree, 'select', call('tree', tree, 'find', node.id));
    goBack(tree);
  };
  if (parent?.state === 'closed' && !parent.children?.length) {
    cancelNode(tree);
    call('tree', tree, 'readBelow', { node: parent, done: choose });
    return;
  }
  call('tree', tree, 'append', { parent, data: [node] });
  choose();
}

/** A sign goes by the record, as the server's own nodes have it; who has chosen no other keeps the one that is shown. */
const looksOf = (record: Row, names: NodeFields): Pick<TreeNode, 'text' | 'iconCls'> => ({
  text: `${record[names.text] ?? ''}`,
  iconCls: record.IMAGEURL ? `icon-menu-${record.IMAGEURL}` : names.iconCls,
});

function showStored(tree: JQuery, form: JQuery): void {
  showRecord(form, selectedIn(tree)?.attributes);
  viewForm(form);
  goBack(tree);
}

/** Where a node stands among the others is for the server to say. */
const showMoved = (tree: JQuery, node?: TreeNode, shown?: () => void): void =>
  call('tree', tree, 'readBelow', {
    done() {
      if (node) call('tree', tree, 'select', call('tree', tree, 'find', node.id));
      shown?.();
      goBack(tree);
    },
  });

/** Of a stored record only the changes go out: the rest, its place too, may be another one's by now. */
export function saveNode(form: JQuery, tree: JQuery, names: NodeFields): void {
  if ((stateOf(form).status ?? 'view') === 'view') return;
  checkForm(form, (entered, changes) => {
    const { status = 'view', record = {} } = stateOf(form);
    const node = selectedIn(tree);
    const table = optionsFor(tree).queryParams?.command ?? '';
    if (status === 'inserted') {
      const inserted = Object.assign(record, entered);
      const done = ([answer]: Partial<SavedSet>[]): void => {
        unsure.delete(tree[0]);
        const attributes = { ...inserted, ...answer?.inserted?.[0] };
        showNew(tree, { id: attributes[names.key], ...looksOf(attributes, names), attributes }, attributes[names.parent]);
      };
      const failed = (request: FailedRequest): void => void (isUnanswered(request) && unsure.set(tree[0], inserted[names.parent]));
      saveTree(tree, { table, inserted: [inserted], updated: [], deleted: [] }, done, failed);
    } else if (status === 'updated' && node && !Object.keys(changes).length) showStored(tree, form);
    else if (status === 'updated' && node) {
      const updated = { ...changes, [names.key]: record[names.key] };
      const done = ([answer]: Partial<SavedSet>[]): void => {
        const attributes: Row = { ...node.attributes, ...updated, ...answer?.updated?.[0] };
        const isMoved = `${attributes[names.parent] ?? ''}` !== `${node.attributes?.[names.parent] ?? ''}`;
        const { text, iconCls } = looksOf(attributes, names);
        call('tree', tree, 'update', { node, text, iconCls: 'IMAGEURL' in changes ? iconCls : node.iconCls, attributes });
        showStored(tree, form);
        if (isMoved) showMoved(tree, node);
      };
      const failed = (request: FailedRequest): void => noteFailed(record, changes, request);
      saveTree(tree, { table, inserted: [], updated: [updated], deleted: [] }, done, failed);
    }
  });
}

/** A node goes only when nothing hangs below it; for a branch that was never opened the server knows. */
export async function deleteNode(form: JQuery, tree: JQuery): Promise<void> {
  const node = selectedIn(tree);
  if (!node) return;
  if (node.state === 'closed' && !node.children?.length) {
    const done = (): void => void (selectedIn(tree) === node && deleteNode(form, tree));
    call('tree', tree, 'readBelow', { node, done });
    return;
  }
  if (node.children?.length) {
    void alert(text('menuHasChildren'), { icon: 'error' });
    return;
  }
  if (!(await mayDelete(node.text))) return;
  const { queryParams: { command = '' } = {} } = optionsFor(tree);
  saveTree(tree, { table: command, inserted: [], updated: [], deleted: [node.attributes ?? {}] }, () => {
    call('tree', tree, 'remove', node);
    showNode(tree);
  });
}

/** After each read: reading a branch leaves selection and form alone. */
export function showTree(tree: JQuery, branch?: TreeNode): void {
  page.loaded(dialog());
  if (branch) return;
  const [first] = call('tree', tree, 'getRoots');
  if (first) call('tree', tree, 'select', first);
  else showNode(tree);
}
