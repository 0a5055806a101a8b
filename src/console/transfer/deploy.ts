// Copies pages from one solution to another, or tables from one database to another: ticked at the left, they go to what is chosen at the
// right.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { clientInfo } from '../../data/user';
import { defineEditor, editor, editorOptions } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { type DesignFields, type DesignSteps, design, queryOf } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { call, start } from '../../kit/desktop/control';
import { alert } from '../../kit/desktop/messages';
import type { TreeNode } from '../../kit/desktop/tree';
import { tickOf } from '../../kit/desktop/tree/nodes';
import type { FailedRequest } from '../../platform/requests';
import { reloadTree } from '../page/tree';
import { chosenOf, type DeployNode, inFolder, isFolder, ofPages, systemFolder, TABLES } from './nodes';
import { mayOverwrite, namesTaken } from './overwriting';
import { ownWords } from './words';

const NAME = 'deploy';
const ADDRESS = 'design';

/** What differs between the two kinds. */
interface Kind {
  word: string;
  /** Names the area of the list's request, the field that carries what is chosen, and the console's own choice. */
  place: 'solution' | 'database';
  value: string;
  text: string;
  mode: string;
  isShown(root: DeployNode): boolean;
}

const OF_TABLES: Kind = {
  word: 'Database',
  place: 'database',
  value: 'name',
  text: 'name',
  mode: 'getByDatabase',
  isShown: ({ id }) => id === TABLES,
};
const OF_PAGES: Kind = {
  word: 'Solution',
  place: 'solution',
  value: 'ITEMTYPE',
  text: 'ITEMNAME',
  mode: 'getBySolution',
  isShown: ofPages,
};

interface Side {
  box: JQuery;
  /** The panel's body, in which a tree of its own stands for each choice. */
  body: JQuery;
  chosen?: string;
}

interface Options {
  /** `table`, or else pages are copied. */
  type: string;
  from: Side;
  to: Side;
}

const optionsFor = (set: JQuery): Options => editorOptions<Options>(set, NAME);
const kindOf = ({ type }: Options): Kind => (type === 'table' ? OF_TABLES : OF_PAGES);
const treeIn = ({ body }: Side): JQuery => body.children('.tree');
const waiting = ({ type }: Options): string => ownWords(`deploying ${type} ...`);
const ask = <Answer = string>(fields: DesignFields, steps: DesignSteps<Answer>): void => design(fields, { address: ADDRESS, ...steps });

/** Every choice gets a tree of its own, so that answers for a former one find nowhere to go. */
function showTree(options: Options, side: Side, folder?: DeployNode): void {
  const { mode, place, isShown } = kindOf(options);
  const isSource = side === options.from;
  const tree = $('<ul></ul>').attr('aria-label', side.body.attr('aria-label') ?? '');
  side.body.empty().append(tree);
  start('tree', tree, {
    url: ADDRESS,
    queryParams: queryOf({ type: 'menu', mode, [place]: side.chosen }),
    checkbox: isSource,
    loadFilter(answer: unknown, parent?: DeployNode): DeployNode[] {
      const nodes = answer as DeployNode[];
      if (parent) return nodes.map((node) => inFolder(node, parent));
      const roots = nodes.filter(isShown);
      return folder && roots.length ? [...roots, folder] : roots;
    },
    onLoadError: page.showError,
    /** What is ticked is shown: what a closed folder holds is ticked with it. */
    onCheck(node: TreeNode, checked: boolean) {
      if (checked && node.state === 'closed') call('tree', tree as unknown as JQuery, 'expand', node);
    },
  });
}

/** The system's own tables stand beside the others of their database. */
function findSystemTables(options: Options, then: (folder?: DeployNode) => void): void {
  const { from } = options;
  const database = from.chosen ?? '';
  const ifStill = (folder?: DeployNode): void => {
    if (from.chosen === database) then(folder);
  };
  const failed = (request: FailedRequest): void => {
    page.showError(request);
    ifStill();
  };
  const readRoots = (): void =>
    ask<DeployNode[]>(
      { type: 'menu', mode: 'getByDatabase', database },
      { json: true, done: (roots) => ifStill(systemFolder(database, roots)), failed },
    );
  ask(
    { type: 'database', mode: 'getSystemDatabase' },
    { progress: waiting(options), done: (name) => (name === database ? readRoots() : ifStill()), failed },
  );
}

function choose(options: Options, side: Side, row: Row): void {
  const value = `${row[kindOf(options).value] ?? ''}`;
  if (!value) return;
  side.chosen = value;
  side.body.empty();
  if (side === options.from && options.type === 'table') findSystemTables(options, (folder) => showTree(options, side, folder));
  else showTree(options, side);
}

/** The folders of the target from which something was taken at the source are read anew. */
function showCopied({ from, to }: Options): void {
  const folders = (call('tree', treeIn(from), 'getChildren') as DeployNode[]).filter((node) => isFolder(node) && tickOf(node, true));
  for (const { id } of folders) {
    const folder = call('tree', treeIn(to), 'find', id);
    if (folder) call('tree', treeIn(to), 'reload', folder);
  }
}

function copy(options: Options, fields: DesignFields, closeTabs?: () => void): void {
  const isHere = clientInfo()?.[kindOf(options).place] === fields.to;
  ask(fields, {
    progress: waiting(options),
    done() {
      closeTabs?.();
      showCopied(options);
      if (isHere) reloadTree();
    },
    failed(request) {
      const names = namesTaken(request.responseText);
      if (!names) {
        tellUnsaved(request);
        return;
      }
      const lost = (call('tree', treeIn(options.from), 'getChecked') as DeployNode[]).filter(({ text: name = '' }) => names.includes(name));
      const nodes = isHere ? lost.map(({ id }) => id) : [];
      void mayOverwrite(names, nodes, (close) => copy(options, { ...fields, overwrite: true }, close));
    },
  });
}

function deploy(set: JQuery): void {
  const options = optionsFor(set);
  const { type, from, to } = options;
  if (from.chosen === to.chosen) {
    void alert(`來源和目的不能相同\n${ownWords('Please choose another target.')}`, { title: 'Error', icon: 'error' });
    return;
  }
  const { isOfSystem, pages } = chosenOf(call('tree', treeIn(from), 'getChecked') as DeployNode[]);
  const rows = type === 'table' && { includeData: isOfSystem || set.find('#deployData').is(':checked') };
  if (pages.length) copy(options, { type: 'database', mode: 'deploy', deployType: type, from: from.chosen, to: to.chosen, pages, ...rows });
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
  start('layout', set, { fit: true });
  start('linkbutton', copyButton.attr('title', text('deploy').trim()), { text: '>', main: true, onclick: () => deploy(set) });
  start('linkbutton', okButton, { text: text('ok').trim(), iconCls: 'icon-ok', onclick: () => call('dialog', set, 'close') });
  Object.assign(options, { from: makeSide(set, options, 'west', 'From'), to: makeSide(set, options, 'east', 'To') });
}

/** Reads the lists of both sides. The target begins with another place than the source where there is one. */
function load(set: JQuery): void {
  const options = optionsFor(set);
  const { place, value } = kindOf(options);
  for (const [at, side] of [options.from, options.to].entries()) {
    const onLoad = (rows: Row[]): void => {
      const row = rows[at] ?? rows[0];
      if (!row) return;
      call('combobox', side.box, 'setValue', row[value]);
      choose(options, side, row);
    };
    const queryParams = queryOf({ type: place, mode: 'get', includeGroupSolutions: false });
    Object.assign(call('combobox', side.box, 'options'), { url: ADDRESS, queryParams, onLoad, onLoadError: page.showError });
    call('combobox', side.box, 'reload');
  }
}

defineEditor<Options>(NAME, {
  initialize(set) {
    editor(NAME, set, 'createLayout');
    editor(NAME, set, 'load');
  },
  createLayout,
  load,
});
