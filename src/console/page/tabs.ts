// The tabs in which the console's editors stand. What an editor can do is in the list of editors.
import $ from 'jquery';
import { editor, editorOptions, startEditor } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { using } from '../../designer/support/using';
import { caption, ownWords } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import { type EditorEntry, editorIn, editorNamed, entryOf, scriptAddress } from '../editors';
import { install } from './design';
import { offerModule } from './nextStep';
import { type MenuNode, reloadFolder, tabOf } from './nodes';
import { giveBack, makeRoom } from './room';
import { tabs, workspace } from './workspace';

export interface Opening {
  /** By this the tab is found again. */
  id: string;
  /** The id of its node in the menu tree, which has its name. */
  node?: string;
  title: string;
  iconCls?: string;
  entry: EditorEntry;
  /** What the editor gets beside the two handlers. */
  options?: object;
  /** The title after a save; the editor may have got another name by then. */
  titleNow?(element: HTMLElement): string;
  onSaveSuccess?(panel: JQuery, element: HTMLElement): void;
}

const isOpen = (panel: JQuery): boolean => !!panel.get(0)?.isConnected;

/** Whether the tab holds what nobody has saved, which its title shows. */
function setChanged(panel: JQuery, changed: boolean, title = `${panel.data('text')}`): void {
  if (!isOpen(panel) || (!!panel.data('changed') === changed && panel.data('text') === title)) return;
  panel.data({ changed, text: title });
  call('tabs', tabs(), 'update', { tab: panel, title: changed ? $('<span class="tab-unsaved"></span>').text(title) : title });
}

function showEditor(panel: JQuery, { entry, options, titleNow, onSaveSuccess }: Opening): void {
  const element = $('<div class="editor"></div>').appendTo(panel);
  startEditor(entry.name, element, {
    ...options,
    onChange: () => setChanged(panel, true),
    onTight: makeRoom,
    onSaveSuccess(this: HTMLElement) {
      setChanged(panel, false, titleNow?.(this));
      onSaveSuccess?.(panel, this);
    },
  });
}

/** The header's buttons tell whether they have something to do for the selected tab. */
function showTools(): void {
  const entry = entryOf(call('tabs', tabs(), 'selected'));
  call('linkbutton', $('#buttonSave'), entry ? 'enable' : 'disable');
  call('linkbutton', $('#buttonPreview'), entry?.previews ? 'enable' : 'disable');
}

/** The tab stands at once, and shows that its editor is on its way. One that is open is only selected. */
export function openTab(opening: Opening): void {
  const { id, node = id, title, iconCls, entry } = opening;
  const open = workspace.findTab(id);
  if (open.length) {
    workspace.selectTab(open);
    return;
  }
  const onDestroy = (panel: JQuery): void => {
    const found = editorIn(panel);
    if (found) editor(found.entry.name, found.element, 'destroy');
  };
  const panel = workspace.addTab({ id, title, iconCls, marks: { node, text: title, entry }, onDestroy });
  showTools();
  page.loading(panel);
  const start = (): void => {
    page.loaded(panel);
    if (isOpen(panel)) showEditor(panel, opening);
  };
  using(scriptAddress(entry.script), start, () => workspace.closeTabs(panel));
}

/** Runs an operation of the editor in the selected tab. */
function tell(operation: 'save' | 'load', preview?: boolean, isMeant: (entry: EditorEntry) => boolean = () => true): void {
  const found = editorIn(call('tabs', tabs(), 'selected'));
  if (found && isMeant(found.entry)) editor(found.entry.name, found.element, operation, preview);
}

/** Its page has another name than the tree knew. */
export function renameTab(node: MenuNode, name: string): void {
  const panel = workspace.findTab(tabOf(node)).data('node', `${node.attributes?.type}_${name}`);
  setChanged(panel, !!panel.data('changed'), name);
}

/** Reads anew what the editor of a tab shows, if there is such a tab. */
export function reloadTab(id: string): void {
  const found = editorIn(workspace.findTab(id));
  if (found) editor(found.entry.name, found.element, 'load');
}

/** What the editor of a table has stored last. */
const savedIn = (element: HTMLElement) => editorOptions<{ id?: string; keys?: string }>(element, 'schema');
const tableIn = (element: HTMLElement): string => `${savedIn(element).id}`;

export const schemaTab = (table: string): string => `schema_table_${table}`;

/** Without a name it is a new table. */
function editSchema(table = ''): void {
  const titleOf = (name: string): string => `${name}(${caption('design')})`;
  openTab({
    id: schemaTab(table),
    title: table ? titleOf(table) : ownWords('New Table'),
    iconCls: 'icon-table',
    entry: editorNamed('schema'),
    options: { id: table },
    titleNow: (element) => titleOf(tableIn(element)),
    onSaveSuccess(panel, element) {
      const id = schemaTab(tableIn(element));
      const rows = `table_${tableIn(element)}`;
      if (!workspace.findTab(rows).data('changed')) reloadTab(rows);
      const isNew = panel.data('id') !== id;
      if (isNew || panel.children('.next-step').length) offerModule(panel, tableIn(element), !!savedIn(element).keys);
      if (!isNew) return;
      panel.data({ id, node: id });
      reloadFolder('table');
    },
  });
}

const handlers = {
  editSchema,
  onTabSelect(): void {
    showTools();
    giveBack();
  },
  onSaveClick: (): void => tell('save'),
  onPreviewClick: (): void => tell('save', true, ({ previews }) => !!previews),
  refreshTab(): void {
    if (!call('tabs', tabs(), 'selected').data('changed')) tell('load');
  },
};
install(handlers);

type Handlers = typeof handlers;

declare module './design' {
  interface Design extends Handlers {}
}
