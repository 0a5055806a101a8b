// A typed query: written by hand, from the tables of the database, or both, and tried before it is taken.
import $ from 'jquery';
import { Reads } from '../../data/rowset/reads';
import { call, start } from '../../kit/desktop/control';
import { region } from '../support/region';
import '../../kit/desktop/layout';
import { propertyWindow } from '../properties/window';
import { showResults } from '../support/results';
import { caption, ownWords } from '../support/words';
import { openJoinEditor } from './join';
import { longText } from './longText';
import { tableTree } from './tables';

/**
 * The regions must be in the element before the layout is started on it.
 */
function layout(...regions: JQuery[]): JQuery {
  const made = $('<div></div>').append(regions);
  start('layout', made, { fit: true });
  return made;
}

const editor = propertyWindow<unknown>({
  title: 'SQL Command Text Editor',
  width: 750,
  height: 550,
  build({ element }) {
    const { area, read, write, rewrite, ifNoTag } = longText('SQL');
    const [list, grid] = [$('<ul></ul>').attr('aria-label', ownWords('Tables')), $('<table></table>')];
    const tables = region("region:'west',width:200").append(list);
    const words = region("region:'center',border:false").append(area);
    const results = layout(words, region("region:'south',height:350").append(grid));
    // Two layouts, one in the other: the outer has the tables on the left, and its centre holds
    // the inner one, with the text above the results.
    layout(tables, region("region:'center',border:false").append(results)).appendTo(element.addClass('property-whole'));
    // The title and the search box need the panel of this region, so they come after the layouts
    // have been started.
    call('panel', tables, 'setTitle', ownWords('Tables'));
    const tree = tableTree(list, tables);
    const search = $('<input>').appendTo(call('panel', tables, 'head'));
    start('searchbox', search, { width: 120, prompt: caption('query'), searcher: (filter: string) => tree.search(filter) });

    // With no table, because nothing is ticked or selected, nothing happens. A cancelled join
    // gives undefined, and the typed text stays as it is.
    const join = (table = '', columns: readonly string[] = []): void => {
      if (table) sql.openJoinEditor(read(), table, columns, (joined) => joined && rewrite(joined));
    };
    const addColumns = (): void => {
      const ticked = tree.ticked();
      // When nothing is ticked both arguments are undefined, so the defaults of `join` apply and
      // it does nothing.
      join(ticked?.table, ticked?.columns);
    };
    // Made once for each window and shared by all presses of View in it.
    const reads = new Reads({});
    const view = (): void => {
      // An empty text isn't tried, and earlier results stay in the grid.
      if (read()) showResults(grid, reads, read());
    };
    return {
      write(value) {
        // A stored `a &lt; 5` is shown as `a < 5`. The long text keeps this changed form as what
        // it was given, so `read` returns the plain signs even when nobody has typed.
        write(`${value ?? ''}`.replace(/&lt;/g, '<').replace(/&gt;/g, '>'));
        // Without a filter the tree asks for the tables of every name.
        tree.search();
        call('searchbox', search, 'textbox').trigger('focus');
      },
      read,
      check: ifNoTag,
      buttons: [
        { text: caption('add'), iconCls: 'icon-add', onclick: addColumns },
        { text: `${caption('add')} *`, iconCls: 'icon-add', onclick: () => join(tree.selected()) },
        { text: caption('view'), iconCls: 'icon-search', onclick: view, atEnd: true },
      ],
    };
  },
});

/**
 * The window calls `openJoinEditor` through this object, so a replacement put on it is used there
 * too.
 */
export const sql = Object.assign(editor, { openJoinEditor });
