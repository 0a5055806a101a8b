// Reads the list of objects, the text of one, and what its query gives. Of several reads under way only the newest one's answer is shown.
import { editor } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { askServer, queryOf } from '../../designer/support/request';
import { showResults } from '../../designer/support/results';
import { mayLose } from '../../designer/support/unsaved';
import { call, start } from '../../kit/desktop/control';
import type { TreeNode } from '../../kit/desktop/tree';
import { mark, NAME, optionsFor, settle, showText } from './state';
import { readText, versionOf } from './text';

export function loadTree(set: JQuery): void {
  const options = optionsFor(set);
  const { list, type } = options;
  start('tree', list, {
    url: '../design',
    queryParams: queryOf({ type: 'database', mode: type }),
    // With unsaved text the selection is refused at first. If the user lets the text go, the mark
    // is cleared before the node is selected again; otherwise this same handler would ask once
    // more.
    onBeforeSelect(node: TreeNode) {
      if (!options.isUnsaved) return true;
      mayLose(true, () => {
        mark(set, false);
        call('tree', list, 'select', node);
      });
      return false;
    },
    onSelect: ({ text = '' }: TreeNode) => void editor(NAME, set, 'loadSQL', text),
    onLoad() {
      // The wish is good for one reading, so it is cleared at once. Without a match nothing gets
      // selected, and `settle` closes the text to typing.
      const node = options.curent === undefined ? undefined : call('tree', list, 'find', `node_view_${options.curent}`);
      options.curent = undefined;
      if (node) call('tree', list, 'select', node);
      else settle(set);
    },
    onLoadError: page.showError,
  });
}

export function loadSQL(set: JQuery, name: string): void {
  const options = optionsFor(set);
  // A save that waited for the former object's text must not run on this one's.
  options.whenRead = undefined;
  showText(set, '');
  // What was typed during the reading would be overwritten when the text arrives.
  options.textarea.prop('readOnly', true);
  const success = (definition: string): void => {
    const found = readText(definition, name);
    // An answer that is no definition of this object is shown as an error; an empty one just
    // leaves the text empty.
    if (!found && definition) page.showError({ responseText: definition });
    showText(set, found?.sql ?? '', found?.param);
    // The state that `save` later compares with what the database holds.
    options.versions.is(versionOf(found));
    if (found) editor(NAME, set, 'loadGrid', found.sql);
  };
  // Lets the user type again, then runs a save that was asked for during the reading. After a
  // failed reading the text is empty, and `save` stops at that.
  const completion = (): void => {
    options.textarea.prop('readOnly', false);
    options.whenRead?.();
    options.whenRead = undefined;
  };
  options.texts.ask<string>({ success, failure: page.showError, completion }, (done, failed, ended) =>
    askServer({ mode: 'getView', name, type: 'database' }, { done, failed, ended }),
  );
}

/** Shows what a query gives, page by page. */
export function loadGrid(set: JQuery, commandText: string): void {
  const { grid, results } = optionsFor(set);
  // Procedures have no grid, so for them this does nothing.
  if (grid.length) showResults(grid, results, commandText);
}
