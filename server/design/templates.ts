// What new pages begin with. A data page has a grid whose rows open in a form, alone or with the details of each row.
import { inLanguage, languageOf } from '../languages.ts';
import { Refusal } from '../refusal.ts';
import type { DesignCall, Documents, Modes } from './call.ts';
import { addPage, changePage, type Definition, pageNamed, pagesOf, removePage, type Template, type Words } from './definitions.ts';
import { reportTemplates } from './reportTemplates.ts';
import { treeNodes } from './tree.ts';

interface Control {
  id: string;
  type: string;
  [option: string]: unknown;
}

/**
 * ADD is shared by the master grid and the detail grid, while QUERY appears in the master grid
 * alone.
 */
const ADD = { text: 'Add', onclick: 'insert_row' };
const QUERY = { text: 'Query', onclick: 'openQuery' };

/**
 * The controls refer to each other by id: editForm names the form 'dfMaster', and the detail grid
 * names it as its parentObject. Renaming an id means changing each place that repeats it. The same
 * object stands in both templates, so code that receives it must not alter it in place.
 */
const grid: Control = {
  id: 'dgMaster',
  type: 'datagrid',
  toolItems: [ADD, QUERY],
  pagination: true,
  pageSize: 10,
  autoApply: true,
  recordLock: true,
  editForm: 'dfMaster',
  queryMode: 'dialog',
  ...{ viewCommandVisible: true, editCommandVisible: true, deleteCommandVisible: true },
  columns: [],
};
/**
 * The details template spreads this object into a new one before adding childrens, which keeps the
 * plain list free of the detail grid.
 */
const form: Control = { id: 'dfMaster', type: 'form', mode: 'dialog', validateStyle: 'dialog', columns: [] };
const details: Control = {
  id: 'dgDetail',
  type: 'datagrid',
  toolItems: [ADD],
  parentObject: 'dfMaster',
  autoApply: false,
  editOnEnter: true,
  ...{ editCommandVisible: true, deleteCommandVisible: true },
  columns: [],
};

const pageTemplates: Record<string, Template> = {
  list: {
    text: ['List', '清單', '列表'],
    desc: ['its rows open in a form', '以表單開啟各列資料', '以表单打开各行数据'],
    controls: [grid, form],
  },
  details: {
    text: ['List with details', '清單與明細', '列表与明细'],
    desc: ['the form also shows the details of its row', '表單同時顯示該列的明細', '表单同时显示该行的明细'],
    controls: [grid, { ...form, childrens: [details] }],
  },
};

/**
 * Three kinds point to one and the same set of templates, so an edit to pageTemplates shows in all
 * of them.
 */
const templates: Record<string, typeof pageTemplates> = {
  ...{ client: pageTemplates, bootstrap: pageTemplates, semantic: pageTemplates },
  report: reportTemplates,
};
const kinds = Object.keys(templates);
/** In the place of a solution: templates belong to none. */
const PLACE = '#templates';

interface KnownTemplate {
  id: string;
  kind: string;
  text: string;
  definition: Definition;
}

/** The delivered ones, as developers have changed them, then their own. */
function templatesOf({ world, request }: DesignCall, kind: string): KnownTemplate[] {
  // An unknown kind gives an empty list, not an error. The check also ensures that templates[kind]
  // exists further down.
  if (!kinds.includes(kind)) return [];
  const own = (words: Words): string => inLanguage(words, languageOf(request));
  // A stored template has no separate title: its NAME serves as id and as text. Its CONTENT must
  // be valid JSON, or the whole list fails.
  const stored = pagesOf(world, PLACE, kind).map(
    ({ NAME, CONTENT }): KnownTemplate => ({
      ...{ id: NAME, kind, text: NAME },
      definition: JSON.parse(CONTENT),
    }),
  );
  const delivered = Object.entries(templates[kind]).map(([name, { text, desc, controls }]): KnownTemplate => {
    const id = `${kind}-${name}`;
    const changed = stored.find((one) => one.id === id);
    // A stored definition replaces the delivered controls as a whole, they are not merged. The
    // description comes first in the spread, so it stays unless the stored definition has a desc
    // of its own.
    return { id, kind, text: own(text), definition: { desc: own(desc), ...(changed?.definition ?? { controls }) } };
  });
  // A stored page called "client-list" has already been used as the changed form of the delivered
  // one, so it is left out here and does not appear twice.
  return [...delivered, ...stored.filter(({ id }) => !delivered.some((one) => one.id === id))];
}

function templateWith(call: DesignCall, id: string): KnownTemplate {
  // The caller gives only an id, so all kinds are searched and the first match wins. This relies
  // on ids being unique across kinds, which addTemplate checks.
  const found = kinds.flatMap((kind) => templatesOf(call, kind)).find((one) => one.id === id);
  if (!found) throw new Refusal('This template no longer exists.');
  return found;
}

const nodeOf = ({ id, kind, text, definition }: KnownTemplate) => ({
  ...{ id, text, iconCls: `icon-${kind}`, desc: definition.desc ?? '' },
  attributes: { type: kind, id, ...(id !== text && { isDelivered: true }) },
});

/** What the console's wizards and its template manager ask. */
export const templateModes: Modes = {
  getTemplate(call) {
    const kind = call.fields.get('id');
    // With a kind, its templates are listed; without one, the top folders of the tree are, reduced
    // to the kinds that have templates.
    return kind ? templatesOf(call, kind).map(nodeOf) : treeNodes(call, '').filter(({ id }) => kinds.includes(id));
  },
  loadTemplate: (call) => templateWith(call, call.fields.get('id')).definition.controls,
  addTemplate(call) {
    const [name, kind] = ['text', 'folder'].map((field) => call.fields.get(field).trim());
    if (!kinds.includes(kind)) throw new Refusal(`There are no templates of the kind "${kind}".`);
    // Names are compared across all kinds and without regard to case, so "Client-List" is refused
    // because "client-list" is there.
    const taken = kinds.some((one) => templatesOf(call, one).some(({ id }) => id.toLowerCase() === name.toLowerCase()));
    // An empty name, or one of blanks that trim has emptied, gets the same refusal as a taken one.
    if (!name || taken) throw new Refusal(`"${name}" exists already. Please choose another name.`);
    addPage(call.world, PLACE, { KIND: kind, NAME: name, CONTENT: JSON.stringify({ controls: [] }) });
    return name;
  },
};

/** The same for the designer of a template, which names it as it would a page. */
export const templateDocuments: Documents = {
  load: (call) => templateWith(call, call.fields.get('id')).definition,
  save(call, CONTENT) {
    const { id, kind } = templateWith(call, call.fields.get('id'));
    const stored = pageNamed(call.world, PLACE, kind, id);
    // The first save of a delivered template finds no page and adds one under the delivered id;
    // templatesOf then takes it for the changed form. Later saves overwrite that page.
    if (stored) changePage(call.world, { ...stored, CONTENT });
    else addPage(call.world, PLACE, { KIND: kind, NAME: id, CONTENT });
  },
  /** A delivered one that somebody has changed is as it was again. */
  remove(call) {
    const { id, kind, text } = templateWith(call, call.fields.get('id'));
    const stored = pageNamed(call.world, PLACE, kind, id);
    // A delivered template that nobody changed has no page to remove. For a changed one, removing
    // the page lets the built-in controls show again; a developer's own template disappears.
    if (!stored) throw new Refusal(`"${text}" belongs to the system.`);
    removePage(call.world, stored.ID);
  },
};
