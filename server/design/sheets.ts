// Which properties each kind of control has in the console's designers, and the members of its lists.
import type { FieldEditor } from '../../src/data/properties/fieldEditors.ts';
import type { SharedDefaults } from '../../src/data/rules/defaults.ts';
import type { SharedRules } from '../../src/data/rules/validation.ts';
import told from '../../src/reference/app.json' with { type: 'json' };
import { COLUMN_WIDTH, collection, column, control, handler, items, number, type PropertyRow, row, words } from './propertyEditors.ts';
import { reportSheets } from './reportSheets.ts';

/** What the running page works out by itself, has no use for, or takes as a list that no row could show. */
const OTHERS = words(
  'mode queryMode parentTable parentRow relationKeys keys tableName whereItems totalColumns queryObj queryParams columns columnMatchs columnMatches page field title editor showxs showsm showColumnTitle isShowFlowIcon onFlowApplied relation queryTitle reportName sortName sortOrder onClickRow onLoadSuccess bordered hover striped condensed xsblock',
);
const listed = (names: readonly string[]): PropertyRow[] => names.filter((name) => !OTHERS.includes(name)).map((name) => row(name));

const id: PropertyRow = { ...row('id', 'text'), group: 'Data' };
const field = row('field', column());
const columns = (type: string): PropertyRow => row('columns', collection(type, 'column'));
const titled = [field, row('title')];
const rules = ['required', 'validType', 'defaultValue'].map((name) => row(name));
const lookup = (chosen: string): PropertyRow[] => [
  ...listed(words('remoteName valueField textField valueTitle textTitle')),
  row('onSelect', handler(chosen)),
];

/** What fields are edited with. The running page writes these options into its markup: `parts.ts`. */
const fieldSheets: Record<FieldEditor, PropertyRow[]> = {
  textbox: [row('maxLength')],
  numberbox: [],
  datebox: [],
  checkbox: [],
  combobox: lookup('value'),
  refval: lookup('row'),
  combogrid: lookup('row').map((one) => ({ ...one, name: one.name.replace(/^value/, 'id') })),
};

/** By kind of control, and for the members of its lists by that kind and theirs. */
const SHEETS: Record<string, PropertyRow[]> = {
  ...reportSheets,
  ...fieldSheets,
  datagrid: [
    id,
    columns('datagrid'),
    row('title'),
    row('queryColumns', collection('datagrid', 'queryColumn')),
    row('toolItems', collection('datagrid', 'toolItem')),
    ...listed(Object.keys(told.datagrid)),
  ],
  'datagrid column': [
    ...titled,
    row('width', number, COLUMN_WIDTH),
    row('editor'),
    row('relation'),
    ...listed(Object.keys(told['datagrid column'])),
  ],
  'datagrid queryColumn': [...titled, row('operator', items('= >= <= > < % %%'), '='), row('editor')],
  'datagrid toolItem': [
    row('text'),
    row('onclick', items('insert_row copy_row delete_row submit openQuery load export exportReport', true)),
  ],
  form: [id, columns('form'), row('title'), ...listed(Object.keys(told.form))],
  'form column': [...titled, row('editor'), ...rules],
  panel: [id, columns('panel'), row('remoteName')],
  'panel column': [...titled, row('editor'), ...rules],
  default: [id, row('bindingObject'), columns('default')],
  'default column': [field, row('defaultValue')],
  validate: [id, row('bindingObject'), columns('validate')],
  'validate column': [field, row('required'), row('validType')],
  // modules
  tarncommand: [id, row('commandText', { type: 'sql' }), row('keys', column({ multiple: true }))],
  updatecomponent: [id, row('tarncommand', control('tarncommand'))],
  tarndatasource: [
    id,
    row('masterCommand', control('tarncommand')),
    row('detailCommand', control('tarncommand')),
    row('masterColumns', column({ source: 'master', multiple: true })),
    row('detailColumns', column({ source: 'detail', multiple: true })),
  ],
};

const text = (name: string): PropertyRow => row(name, 'text');
const count = (name: string, value?: number): PropertyRow => row(name, number, value);

const ofControl = row('field', column({ source: 'parent' }));

/** What a value can begin with, each rule with its arguments in their order. */
const DEFAULTS: Record<keyof SharedDefaults | 'parent' | 'autoseq', PropertyRow[]> = {
  constant: [text('value')],
  varaible: [
    row('word', items('today firstday lastday firstdaylm lastdaylm firstdayty lastdayty firstdayly lastdayly user userName', true)),
  ],
  function: [row('name', handler(''))],
  row: [ofControl],
  parent: [row('field', column({ source: 'parentObject' }))],
  autoseq: [ofControl, count('width'), count('first', 1), count('step', 1)],
};

/** What it can be checked by. */
const CHECKS: Record<keyof SharedRules, PropertyRow[]> = {
  email: [],
  url: [],
  length: [count('least'), count('most')],
  minLength: [count('least')],
  maxLength: [count('most')],
  greater: [text('limit')],
  less: [text('limit')],
  range: [text('low'), text('high')],
  function: [row('name', handler('value')), text('message')],
};

const RULES: Record<string, Record<string, PropertyRow[]>> = { default: DEFAULTS, validate: CHECKS };

export const rulesFor = (controlType: string): string[] => Object.keys(RULES[controlType] ?? {});

const SENTENCES: Record<string, Record<string, string>> = {
  ...told,
  datagrid: { ...told.datagrid, title: 'The heading above the rows.' },
  form: { ...told.form, title: 'The heading of the dialog.' },
};

/** What is the designers' own, and becomes markup of the running page. */
const TIPS: Record<string, string> = {
  id: 'Its name for scripts and for other controls.',
  columns: 'What it shows, field by field.',
  queryColumns: 'What users can look for in the query.',
  toolItems: 'The buttons above the rows.',
  onclick: 'What the button does: an operation of the list, or a function of the page.',
  bindingObject: 'The control whose fields have these rules.',
  maxLength: 'How many characters can be typed.',
  commandText: 'The query that gives the rows.',
  keys: 'The columns by which a row is known.',
  masterColumns: 'The columns by which the rows below belong to a row of the master.',
  detailColumns: 'The matching columns of the rows below, in the same order.',
};

/** The control or part of a running page whose options these properties become. */
const partOf = (kind: string): string => kind.replace(/^(form|panel|default|validate) column$/, 'form field');

/** `propertyType` names the members of one of its lists, or a rule. A kind that nobody knows has no properties here. */
export function sheetOf(controlType: string, propertyType = ''): PropertyRow[] {
  const kind = `${controlType} ${propertyType}`.trim();
  const sentences = { ...TIPS, ...SENTENCES[partOf(kind)] };
  const rows = RULES[controlType]?.[propertyType] ?? SHEETS[kind] ?? [];
  return rows.map((row) => ({ ...row, tip: sentences[row.name] }));
}
