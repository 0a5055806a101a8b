// The server's own tables: their names at the left, and the rows of those that are open in tabs.
import $ from 'jquery';
import { defineEditor, type EditorOptions, editor, editorOptions, startEditor, tellConsole } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { region } from '../../designer/support/region';
import { queryOf } from '../../designer/support/request';
import { mayLose } from '../../designer/support/unsaved';
import { call, start } from '../../kit/desktop/control';
import type { TreeNode } from '../../kit/desktop/tree';

const NAME = 'systable';

/**
 * Both are filled in by createLayout, so nothing that uses them may run before it.
 */
interface Options extends EditorOptions {
  list: JQuery;
  tabs: JQuery;
}

const optionsFor = (set: JQuery): Options => editorOptions<Options>(set, NAME);
const isChanged = (panel: Element): boolean => !!$(panel).data('changed');

/** The tab of a table shows whether it holds something unsaved, and so does the browser's own. */
function markTab(set: JQuery, panel: JQuery, changed: boolean): void {
  // An editor may report the same state again and again; only a turn from one to the other redraws
  // the tab and is told on.
  if (isChanged(panel[0]) === changed) return;
  const { tabs } = optionsFor(set);
  // Taken from the panel's own data, because the tab's title is an element while the table is
  // changed.
  const title = `${panel.data('text')}`;
  // Must be set before the panels are looked through below, as this panel is among them.
  panel.data('changed', changed);
  call('tabs', tabs, 'update', { tab: panel, title: changed ? $('<span class="tab-unsaved"></span>').text(title) : title });
  const others = call('tabs', tabs, 'panels').get().some(isChanged);
  // A change is told at once, a save only when no tab holds changes. With ROLES and USERS both
  // changed, saving USERS tells nothing.
  if (changed || !others) tellConsole(set, NAME, changed ? 'onChange' : 'onSaveSuccess');
}

function loadTable(set: JQuery, name: string): void {
  const { tabs } = optionsFor(set);
  // A table is opened once at most; asking for it again selects its tab and keeps what was typed
  // there.
  const open = call('tabs', tabs, 'panels').filter((_, panel) => $(panel).data('id') === name);
  if (open.length) {
    call('tabs', tabs, 'select', open);
    return;
  }
  const element = $('<div class="editor"></div>');
  const panel = call('tabs', tabs, 'add', {
    title: name,
    closable: true,
    content: element as unknown as JQuery,
    onBeforeClose() {
      if (!isChanged(panel[0])) return true;
      // The close is refused now and done later, if the user agrees. The mark has to go first: the
      // second close comes through here again and would otherwise ask once more.
      mayLose(true, () => {
        markTab(set, panel, false);
        call('tabs', tabs, 'close', panel);
      });
      return false;
    },
  });
  // Set before the editor starts, since markTab reads the text and the search for open tabs reads
  // the id.
  panel.data({ id: name, text: name });
  startEditor('table', element, {
    id: name,
    type: 'table',
    onChange: () => markTab(set, panel, true),
    onSaveSuccess: () => markTab(set, panel, false),
  });
}

/**
 * Goes by the selected tab, so save and load reach the table in front and leave the others alone.
 */
const selectedTable = (set: JQuery): JQuery => call('tabs', optionsFor(set).tabs, 'selected').children('.tarn-table');

const operations = defineEditor(NAME, {
  initialize(set) {
    // Comes first, as loadTree needs the list that is made there.
    editor(NAME, set, 'createLayout');
    editor(NAME, set, 'loadTree');
  },
  createLayout(set) {
    const [list, tabs] = [$('<ul></ul>'), $('<div></div>')] as unknown as JQuery[];
    set.append(region("region:'west',width:240,split:true").append(list), region("region:'center',border:false").append(tabs));
    start('tabs', tabs, { fit: true, border: false });
    start('layout', set, { fit: true });
    Object.assign(optionsFor(set), { list, tabs });
  },
  loadTree: (set) =>
    start('tree', optionsFor(set).list, {
      url: '../design',
      queryParams: queryOf({ type: 'database', mode: 'systable' }),
      onSelect: ({ text = '' }: TreeNode) => void editor(NAME, set, 'loadTable', text),
      onLoadError: page.showError,
    }),
  loadTable,
  save: (set) => void editor('table', selectedTable(set), 'save'),
  // Reads the names again as well as the rows of the table in front.
  load(set) {
    editor(NAME, set, 'loadTree');
    editor('table', selectedTable(set), 'load');
  },
  change: (set) => tellConsole(set, NAME, 'onChange'),
});

declare module '../../designer/support/control' {
  // Makes 'systable' and its operations known to the typed calls of editor.
  interface Editors {
    systable: typeof operations;
  }
}
