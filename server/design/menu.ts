// What the console asks of its tree and of the pages in it.
import { solutions, systemDatabase, systemTables } from '../data/places.ts';
import { Refusal } from '../refusal.ts';
import type { DesignCall, Modes } from './call.ts';
import { databaseNamed } from './choices.ts';
import { isThere } from './columns.ts';
import { claimName, pageWith, putPage } from './definitions.ts';
import { documentModes, sentDefinition } from './documents.ts';
import { usersOf, usersOfFormer } from './modules.ts';
import { renamePage } from './newPages.ts';
import { templateModes } from './templates.ts';
import { tableNodes, treeNodes } from './tree.ts';

const pageSent = ({ world, solution, fields }: DesignCall) => pageWith(world, solution, fields.get('id'));

/** The name that a page is to get; the console asks before another page loses it. */
function newName(call: DesignCall, kind: string): string {
  const name = call.fields.get('text').trim();
  claimName(call.world, call.solution, kind, name, call.fields.get('overwrite') === 'true');
  return name;
}

export const menu: Modes = {
  ...documentModes,
  ...templateModes,
  tree: (call) => treeNodes(call, call.fields.get('id')),
  getBySolution: (call) => {
    const solution = call.fields.get('solution');
    if (!solutions.some(({ ID }) => ID === solution)) throw new Refusal(`There is no solution "${solution}".`);
    return treeNodes({ ...call, solution }, call.fields.get('id'));
  },
  /** Only what belongs to a database. The system's own tables stand beside the folders of the one that holds them. */
  getByDatabase: (call) => {
    const [database, id] = ['database', 'id'].map((name) => call.fields.get(name));
    const data = databaseNamed(call.world, database);
    const nodes = treeNodes({ ...call, data }, id);
    if (id) return nodes;
    const own = database === systemDatabase ? systemTables.filter((name) => isThere(data, name)) : [];
    return [...nodes.filter((node) => ['table', 'coldef'].includes(node.id)), ...tableNodes(own)];
  },
  get: (call) => treeNodes(call, call.fields.get('id')).map(({ text, attributes: { id } }) => ({ id, text })),

  add: (call) => {
    const KIND = call.fields.get('menuType');
    const CONTENT = sentDefinition(call);
    return putPage(call.world, call.solution, { KIND, NAME: newName(call, KIND), CONTENT });
  },
  rename: (call) => {
    const page = pageSent(call);
    if (call.fields.get('text').trim() === page.NAME) return;
    renamePage(call.world, call.solution, page, newName(call, page.KIND));
  },
  /**
   * The pages and reports that would be without their rows if this module, or these of its commands, had another name; or if it, or a new one, took
   * the place of the module that has the name `text`.
   */
  usedBy(call) {
    const { world, solution, fields } = call;
    const NAME = fields.get('text').trim();
    if (!NAME) return usersOf(world, solution, pageSent(call).NAME, fields.json('commands', []));
    const CONTENT = fields.get('id') ? pageSent(call).CONTENT : sentDefinition(call);
    return usersOfFormer(world, solution, [{ KIND: 'server', NAME, CONTENT }]);
  },
  copy: (call) => {
    const page = pageSent(call);
    if (call.fields.get('text').trim() === page.NAME) throw new Refusal(`"${page.NAME}" is the page itself. Please choose another name.`);
    return putPage(call.world, call.solution, { ...page, NAME: newName(call, page.KIND) });
  },
};
