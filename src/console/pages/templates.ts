// The templates that pages and reports begin with: a tree of them at the left, and the designer of the chosen one beside it.
import $ from 'jquery';
import { text } from '../../data/texts';
import { defineEditor, type EditorOptions, editor, editorOptions, startEditor, tellConsole } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { region } from '../../designer/support/region';
import { askServer, queryOf } from '../../designer/support/request';
import { mayLose } from '../../designer/support/unsaved';
import { using } from '../../designer/support/using';
import { caption, ownWords } from '../../designer/support/words';
import { call, start } from '../../kit/desktop/control';
import type { MenuEntry } from '../../kit/desktop/menu';
import { mayDelete, prompt } from '../../kit/desktop/messages';
import type { TreeNode } from '../../kit/desktop/tree';
import { editorFor, editorIn, scriptAddress } from '../editors';

const NAME = 'template';

interface TemplateNode extends TreeNode {
  attributes?: {
    type: string;
    id: string;
    /** It belongs to the system: with its deletion the changes go that somebody has made. */
    isDelivered?: boolean;
  };
}

interface Options extends EditorOptions {
  tree: JQuery;
  center: JQuery;
  /** The menus of folders and of templates. */
  addMenu: JQuery;
  deleteMenu: JQuery;
  /** What the open designer holds is not saved. */
  isChanged?: boolean;
  /** The newest template that was asked for. */
  opening?: object;
}

const optionsFor = (set: JQuery): Options => editorOptions<Options>(set, NAME);
const isFolder = ({ attributes }: TemplateNode): boolean => attributes?.type === 'folder';

function tellChange(set: JQuery, isChanged: boolean): void {
  optionsFor(set).isChanged = isChanged;
  tellConsole(set, NAME, isChanged ? 'onChange' : 'onSaveSuccess');
}

/** Runs an operation of the open designer. */
function tellDesigner(set: JQuery, operation: 'save' | 'destroy'): void {
  const found = editorIn(optionsFor(set).center);
  if (found) editor(found.entry.name, found.element, operation);
}

const showHint = ({ center }: Options): void =>
  void $('<p class="designer-hint"></p>')
    .text(ownWords('Choose a template at the left. Its menu key or the right button shows what else can be done.'))
    .appendTo(center);

/** Takes the open designer away, with what it holds. */
function closeDesigner(set: JQuery): void {
  tellDesigner(set, 'destroy');
  optionsFor(set).center.empty().removeData('entry');
  showHint(optionsFor(set));
  if (optionsFor(set).isChanged) tellChange(set, false);
}

const isOpen = (set: JQuery, { attributes }: TemplateNode): boolean => {
  const found = editorIn(optionsFor(set).center);
  const shown = found && editorOptions(found.element, found.entry.name);
  return !!attributes && shown?.id === attributes.id && shown.type === attributes.type;
};

function open(set: JQuery, type: string, id: string): void {
  const state = optionsFor(set);
  const opening = {};
  state.opening = opening;
  const entry = editorFor(type);
  using(scriptAddress(entry.script), () => {
    if (state.opening !== opening || !set[0].isConnected) return;
    closeDesigner(set);
    const element = $('<div class="editor"></div>').appendTo(state.center.empty().data('entry', entry));
    startEditor(entry.name, element, {
      ...{ id, type, template: true },
      onChange: () => tellChange(set, true),
      onSaveSuccess: () => tellChange(set, false),
    });
  });
}

/** The tree tells which template is open, also when the user has stayed with it. */
function selectOpen(set: JQuery): void {
  const { tree } = optionsFor(set);
  const open = (call('tree', tree, 'getChildren') as TemplateNode[]).find((node) => isOpen(set, node));
  if (open) call('tree', tree, 'select', open);
}

const ifNothingIsLost = (set: JQuery, goOn: () => void): void => mayLose(!!optionsFor(set).isChanged, goOn, () => selectOpen(set));

/** One that is open stays as it is. */
function choose(set: JQuery, node: TemplateNode): void {
  const { type, id } = node.attributes ?? {};
  if (isOpen(set, node)) delete optionsFor(set).opening;
  else if (type && id && !isFolder(node)) ifNothingIsLost(set, () => open(set, type, id));
}

async function add(set: JQuery, node: TemplateNode): Promise<void> {
  if (!isFolder(node)) return;
  const name = (await prompt(`${text('input')}${text('template')}${text('name')}:`, { title: text('add') }))?.trim();
  if (!name) return;
  const show = (): void => {
    call('tree', optionsFor(set).tree, 'reload', node);
    open(set, node.id as string, name);
  };
  ifNothingIsLost(set, () =>
    askServer({ type: 'menu', mode: 'addTemplate', text: name, folder: node.id }, { progress: 'adding', done: show }),
  );
}

async function remove(set: JQuery, node: TemplateNode): Promise<void> {
  if (isFolder(node) || !node.attributes) return;
  const { id, type, isDelivered } = node.attributes;
  if (!(await mayDelete(node.text, isDelivered ? ownWords('It comes back as the system brings it, without any changes.') : ''))) return;
  const done = (): void => {
    const { tree } = optionsFor(set);
    if (isOpen(set, node)) closeDesigner(set);
    call('tree', tree, 'reload', call('tree', tree, 'getParent', node));
  };
  askServer({ type: 'menu', mode: 'remove', id, menuType: type, template: true }, { progress: 'deleting', done });
}

function createLayout(set: JQuery): void {
  const menu = (entry: MenuEntry, operation: 'add' | 'remove'): JQuery => {
    const element = $('<div></div>').appendTo(set) as unknown as JQuery;
    start('menu', element, { entries: [entry], onClick: () => void editor(NAME, set, operation, element.data('node')) });
    return element;
  };
  const tree = $('<ul></ul>').attr('aria-label', caption('template')) as unknown as JQuery;
  const center = region("region:'center',border:false");
  set.append(region("region:'west',width:190").append(tree), center);
  const addMenu = menu({ name: 'add', text: caption('add'), iconCls: 'icon-add' }, 'add');
  const deleteMenu = menu({ name: 'delete', text: caption('remove'), iconCls: 'icon-delete' }, 'remove');
  showHint(Object.assign(optionsFor(set), { tree, center, addMenu, deleteMenu }));
  start('layout', set, { fit: true });
  start('tree', tree, {
    data: [],
    onLoadError: page.showError,
    onLoad: () => selectOpen(set),
    onClick: (node: TemplateNode) => choose(set, node),
    onContextMenu({ pageX, pageY }: MouseEvent, node: TemplateNode) {
      call('menu', (isFolder(node) ? addMenu : deleteMenu).data('node', node), 'show', { left: pageX, top: pageY });
    },
  });
}

const operations = defineEditor(NAME, {
  initialize(set) {
    editor(NAME, set, 'createLayout');
    editor(NAME, set, 'load');
  },
  createLayout,
  load(set) {
    const { tree } = optionsFor(set);
    if (!call('tree', tree, 'getRoots').length)
      start('tree', tree, { url: '../design', queryParams: queryOf({ type: 'menu', mode: 'getTemplate' }) });
  },
  save: (set) => void tellDesigner(set, 'save'),
  add,
  remove,
  destroy(set) {
    tellDesigner(set, 'destroy');
    for (const menu of [optionsFor(set).addMenu, optionsFor(set).deleteMenu]) call('menu', menu, 'hide');
  },
});

declare module '../../designer/support/control' {
  interface Editors {
    template: typeof operations;
  }
}
