// The two sides of the deployment tool: a list of places, and a tree of what the chosen one holds.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { page } from '../../designer/support/page';
import { askServer, type DesignFields, type DesignSteps, queryOf } from '../../designer/support/request';
import { ownWords } from '../../designer/support/words';
import { call, start } from '../../kit/desktop/control';
import type { TreeNode } from '../../kit/desktop/tree';
import type { FailedRequest } from '../../platform/requests';
import { type DeployNode, inFolder, ofPages, systemFolder, TABLES } from './nodes';

/** As it is reached from the page that shows the tool. */
export const ADDRESS = 'design';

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

export interface Side {
  box: JQuery;
  /** The panel's body, in which a tree of its own stands for each choice. */
  body: JQuery;
  chosen?: string;
}

export interface Options {
  /** `table`, or else pages are copied. */
  type: string;
  from: Side;
  to: Side;
}

export const kindOf = ({ type }: Options): Kind => (type === 'table' ? OF_TABLES : OF_PAGES);
export const treeIn = ({ body }: Side): JQuery => body.children('.tree');
export const waiting = ({ type }: Options): string => ownWords(`deploying ${type} ...`);
export const ask = <Answer = string>(fields: DesignFields, steps: DesignSteps<Answer>): void =>
  askServer(fields, { address: ADDRESS, ...steps });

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
    { isRead: true, progress: waiting(options), done: (name) => (name === database ? readRoots() : ifStill()), failed },
  );
}

export function choose(options: Options, side: Side, row: Row): void {
  const value = `${row[kindOf(options).value] ?? ''}`;
  if (!value) return;
  side.chosen = value;
  side.body.empty();
  if (side === options.from && options.type === 'table') findSystemTables(options, (folder) => showTree(options, side, folder));
  else showTree(options, side);
}
