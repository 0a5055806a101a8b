// Edits the texts of views, or of stored procedures. What a view's text asks for is shown below it, also before it is saved.
import { Reads } from '../../data/rowset/reads';
import { defineEditor, editor, tellConsole } from '../../designer/support/control';
import { Versions } from '../../designer/support/versions';
import { add, remove, save } from './changing';
import { buildLayout } from './layout';
import { loadGrid, loadSQL, loadTree } from './reading';
import { mark, NAME, optionsFor, selected } from './state';

const operations = defineEditor(NAME, {
  initialize(set) {
    editor(NAME, set, 'createLayout');
    editor(NAME, set, 'loadTree');
  },
  createLayout(set) {
    const options = optionsFor(set);
    const places = buildLayout(set, options.type === 'view');
    const reads = { texts: new Reads({}), results: new Reads({}), versions: new Versions() };
    Object.assign(options, places, reads, { param: '', isUnsaved: false });
    places.textarea.on('input', () => {
      places.textarea[0].setCustomValidity('');
      mark(set, true);
    });
  },
  loadTree,
  /** The list and the text of the selected object, read again. */
  load(set) {
    optionsFor(set).curent = selected(set)?.text;
    editor(NAME, set, 'loadTree');
  },
  loadSQL,
  loadGrid,
  add,
  delete: (set) => void remove(set),
  save,
  change: (set) => tellConsole(set, NAME, 'onChange'),
});

declare module '../../designer/support/control' {
  interface Editors {
    spview: typeof operations;
  }
}
