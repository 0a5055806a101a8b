// The context menus of the tree and of the tabs. An entry is known by its name; the menu knows what it was opened on.
import $ from 'jquery';
import { call } from '../../kit/desktop/control';
import type { MenuEntry } from '../../kit/desktop/menu';
import { design, install } from './design';
import { isFolder, type MenuNode, reloadFolder } from './nodes';
import { addPage, remove, renamePage } from './pageActions';
import { createTestData, defineColumns, exportRows, moveFiles, openViews } from './tableActions';
import { openWizard } from './wizards';
import { HOME, tabs, workspace } from './workspace';

/**
 * The keys have to match the names of the menu entries: a name that is not here does nothing when
 * it is clicked.
 */
const ACTIONS: Record<string, ((node: MenuNode) => unknown) | undefined> = {
  refresh: ({ id }) => reloadFolder(id),
  // On the folder `table` this opens the schema editor without a table's name, where `design`
  // below hands one over; any other node goes to `addPage`.
  add: (node) => (node.id === 'table' ? design.editSchema() : addPage(node)),
  rename: (node) => renamePage(node, 'rename'),
  copy: (node) => renamePage(node, 'copy'),
  remove,
  wizard: ({ id }) => openWizard(id),
  design: ({ text }) => design.editSchema(text),
  coldef: defineColumns,
  export: (node) => moveFiles(node, 'export'),
  import: (node) => moveFiles(node, 'import'),
  importexcel: (node) => moveFiles(node, 'importexcel'),
  testData: createTestData,
  view: (node) => openViews(node, 'view'),
  sp: (node) => openViews(node, 'sp'),
  exportexcel: exportRows,
};

/**
 * The same kinds as PAGE_KINDS in definition.ts. One that is added only there leaves its pages
 * without a context menu.
 */
const PAGES = ['server', 'client', 'bootstrap', 'semantic', 'report'];

/** The ID of the menu for a node; some have none. */
function menuFor(node: MenuNode): string | undefined {
  const { type = '' } = node.attributes ?? {};
  // A folder is looked up by its id, any other node by its type. So the folder `table` gets
  // menuTableFolderContext, a node of type `coldef` menuColdefItemContext, and a page of type
  // `client` the common menuItemContext.
  const own = { table: 'menuTable', coldef: 'menuColdef' }[isFolder(node) ? node.id : type] ?? 'menu';
  if (isFolder(node)) return `${own}FolderContext`;
  return own !== 'menu' || PAGES.includes(type) ? `${own}ItemContext` : undefined;
}

const show = (menu: JQuery, { pageX, pageY }: MouseEvent | JQuery.ContextMenuEvent): void =>
  call('menu', menu, 'show', { left: pageX ?? 0, top: pageY ?? 0 });

/**
 * The panels behind the home tab, read anew at each call, since tabs come and go.
 */
const openTabs = (): HTMLElement[] =>
  call('tabs', tabs(), 'panels')
    .get()
    .slice(HOME + 1);

const handlers = {
  onMenuTreeContextMenu(event: MouseEvent, node: MenuNode): false | undefined {
    // Comes before the checks, so the browser's own menu stays away also from nodes that have none
    // here.
    event.preventDefault();
    if (!node.attributes || node.id === 'systemTable') return false;
    const id = menuFor(node);
    if (id) show($(`#${id}`).data('node', node), event);
  },

  onTreeNodeContextClick(this: JQuery, { name = '' }: MenuEntry): void {
    void ACTIONS[name]?.($(this).data('node') as MenuNode);
  },

  onTabItemContextMenu(event: JQuery.ContextMenuEvent, _title: string, index: number): void {
    event.preventDefault();
    // `index` counts the home tab, which the list leaves out: tab 3 is its entry 2. The menu keeps
    // the element and not the index, which would shift when a tab before it closes.
    if (index > HOME) show($('#menuTabContext').data('panel', openTabs()[index - 1]), event);
  },

  onTabItemContextClick(this: JQuery, { name = '' }: MenuEntry): void {
    const own = $(this).data('panel') as HTMLElement;
    // Settled before the question about unsaved work, so the tabs that are asked about are the
    // very ones that close.
    const closed = { close: [own], closeAll: openTabs(), closeOther: openTabs().filter((panel) => panel !== own) }[name];
    if (!closed) return;
    void workspace.mayLeave($(closed), () => {
      workspace.closeTabs($(closed));
      if (name === 'closeAll') call('tabs', tabs(), 'select', HOME);
      if (name === 'closeOther') workspace.selectTab($(own));
    });
  },
};
install(handlers);

type Handlers = typeof handlers;

/**
 * Makes the handlers known to the type checker as members of `design`; `install` adds them only at
 * run time.
 */
declare module './design' {
  interface Design extends Handlers {}
}
