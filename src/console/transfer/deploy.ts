// Copies pages from one solution to another, or tables from one database to another: ticked at the left, they go to what is chosen at the
// right.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { clientInfo } from '../../data/user';
import { defineEditor, editor, editorOptions } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { type DesignFields, queryOf } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { caption, ownWords } from '../../designer/support/words';
import { call, start } from '../../kit/desktop/control';
import { alert } from '../../kit/desktop/messages';
import { tickOf } from '../../kit/desktop/tree/nodes';
import { reloadTree } from '../page/tree';
import { chosenOf, type DeployNode, isFolder } from './nodes';
import { lacking, mayGoAsSaved, mayOverwrite, namesMissing, namesTaken } from './overwriting';
import { ADDRESS, ask, choose, kindOf, type Options, type Side, treeIn, waiting } from './sides';

/**
 * Shows two trees side by side and has the server copy what is ticked in the left one to the place
 * chosen for the right one. `createLayout` puts both sides into the editor's options, where
 * loading and copying find them, so it has to run first. A press on ">" goes through `deploy`,
 * which checks the choice and gathers the fields, to `copy`, which sends them. When the server
 * refuses because names are taken, `copy` asks the user and calls itself again with `overwrite`.
 */
const NAME = 'deploy';
const optionsFor = (set: JQuery): Options => editorOptions<Options>(set, NAME);

/** The folders of the target from which something was taken at the source are read anew. */
function showCopied({ from, to }: Options): void {
  const folders = (call('tree', treeIn(from), 'getChildren') as DeployNode[]).filter((node) => isFolder(node) && tickOf(node, true));
  for (const { id } of folders) {
    // A folder has the same id in both trees. One that the target's tree does not hold is passed
    // over.
    const folder = call('tree', treeIn(to), 'find', id);
    if (folder) call('tree', treeIn(to), 'reload', folder);
  }
}

/** The ids of what is ticked; a folder's, which may never have been opened, with "_" behind it stands for all in it. */
const tickedIn = ({ from }: Options): string[] =>
  (call('tree', treeIn(from), 'getChecked') as DeployNode[]).map((node) => (isFolder(node) ? `${node.id}_` : node.id));

function copy(options: Options, fields: DesignFields, closeTabs?: () => void): void {
  // Whether the target is the solution or database the user is working in. Only then do the open
  // tabs and the page tree show something that the copy replaces.
  const isHere = clientInfo()?.[kindOf(options).place] === fields.to;
  ask(fields, {
    progress: waiting(options),
    done(answer) {
      // Tabs are closed only once the copy has succeeded. After a failed second request they are
      // still open.
      closeTabs?.();
      showCopied(options);
      if (isHere) reloadTree();
      const missing = lacking(namesMissing(answer));
      if (missing) void alert(missing);
    },
    failed(request) {
      // There are names only when the answer begins with `fileExist`. Any other failure is told to
      // the user, and nothing is asked.
      const names = namesTaken(request.responseText);
      if (!names) {
        tellUnsaved(request);
        return;
      }
      // A ticked folder is spread over the taken names: `table_` with A and B gives `table_A` and
      // `table_B`, while a single ticked page keeps its id. With several folders some of these ids
      // may belong to nothing; they simply match no tab.
      const nodes = isHere ? tickedIn(options).flatMap((id) => (id.endsWith('_') ? names.map((name) => id + name) : id)) : [];
      void mayOverwrite(fields, names, nodes, (close) => copy(options, { ...fields, overwrite: true }, close));
    },
  });
}

async function deploy(set: JQuery): Promise<void> {
  const options = optionsFor(set);
  const { type, from, to } = options;
  // This also holds while neither side has a choice yet, since both are undefined then.
  if (from.chosen === to.chosen) {
    void alert(`來源和目的不能相同\n${ownWords('Please choose another target.')}`, { title: 'Error', icon: 'error' });
    return;
  }
  const { isOfSystem, pages } = chosenOf(call('tree', treeIn(from), 'getChecked') as DeployNode[]);
  // For pages this is `false`, and spreading it adds no field. Tables of the system take their
  // rows along whatever the box says.
  const rows = type === 'table' && { includeData: isOfSystem || set.find('#deployData').is(':checked') };
  const fields = { type: 'database', mode: 'deploy', deployType: type, from: from.chosen, to: to.chosen, pages, ...rows };
  // Tabs with unsaved changes matter only when the source is the place the user works in. For
  // another source the question is skipped.
  const isFromHere = clientInfo()?.[kindOf(options).place] === from.chosen;
  // With nothing ticked that can be copied, the press has no effect.
  if (pages.length && (!isFromHere || (await mayGoAsSaved(tickedIn(options))))) copy(options, fields);
}

const region = (name: string, options: string, ...content: JQuery[]): JQuery =>
  $('<div></div>').attr('data-options', `region:'${name}',${options}`).append(content) as unknown as JQuery;

/** One side: its title, the list of places above, and below it what the chosen one holds. */
function makeSide(set: JQuery, options: Options, name: 'west' | 'east', word: string): Side {
  const { word: what, value, text: shown } = kindOf(options);
  const title = ownWords(`${word} ${what}:`);
  const body = call('layout', set, 'panel', name).attr('aria-label', title);
  const box = $('<input>').attr('aria-label', title) as unknown as JQuery;
  const side: Side = { box, body };
  call('panel', body, 'setTitle', title);
  call('panel', body, 'head').children('.panel-tools').append(box);
  start('combobox', box, {
    width: 120,
    editable: false,
    valueField: value,
    textField: shown,
    // Runs when the user picks a place; for the first one, `load` calls `choose` itself.
    onSelect: (row: Row) => choose(options, side, row),
  });
  return side;
}

function createLayout(set: JQuery): void {
  const options = optionsFor(set);
  const button = (): JQuery => $('<button type="button"></button>') as unknown as JQuery;
  const [copyButton, okButton] = [button(), button()];
  const data = $('<label class="transfer-data"><input type="checkbox" id="deployData"></label>') as unknown as JQuery;
  data.append(document.createTextNode(ownWords('Include Data')));
  set
    .addClass('deploy')
    .append(
      region('west', 'width:240'),
      region('center', 'border:false', copyButton),
      region('east', 'width:240'),
      region('south', 'height:40', ...(options.type === 'table' ? [data] : []), okButton),
    );
  // The regions have to be in `set` by now, as the layout learns of them only through their
  // `data-options`.
  start('layout', set, { fit: true });
  start('linkbutton', copyButton.attr('title', caption('deploy')), { text: '>', main: true, onclick: () => void deploy(set) });
  start('linkbutton', okButton, { text: caption('ok'), iconCls: 'icon-ok', onclick: () => call('dialog', set, 'close') });
  // `makeSide` works on the panels of the started layout, so this comes after it. The sides are
  // kept in the options because `load`, `deploy` and `copy` read them from there.
  Object.assign(options, { from: makeSide(set, options, 'west', 'From'), to: makeSide(set, options, 'east', 'To') });
}

/** Reads the lists of both sides. The target begins with another place than the source where there is one. */
function load(set: JQuery): void {
  const options = optionsFor(set);
  const { place, value } = kindOf(options);
  for (const [at, side] of [options.from, options.to].entries()) {
    const onLoad = (rows: Row[]): void => {
      // `at` is 0 for the source and 1 for the target: of A, B and C the source gets A and the
      // target B. With A alone both get it, and `deploy` refuses until there is another choice.
      const row = rows[at] ?? rows[0];
      // An empty list leaves the side without a choice.
      if (!row) return;
      call('combobox', side.box, 'setValue', row[value]);
      choose(options, side, row);
    };
    const queryParams = queryOf({ type: place, mode: 'get', includeGroupSolutions: false });
    // The address and handlers are given to the running combobox, and have to be there before
    // `reload` uses them.
    Object.assign(call('combobox', side.box, 'options'), { url: ADDRESS, queryParams, onLoad, onLoadError: page.showError });
    call('combobox', side.box, 'reload');
  }
}

const operations = defineEditor(NAME, {
  initialize(set) {
    editor(NAME, set, 'createLayout');
    editor(NAME, set, 'load');
  },
  createLayout,
  load,
});

declare module '../../designer/support/control' {
  interface Editors {
    deploy: typeof operations;
  }
}
