// Which properties each kind of control has in the console's designers, and what each is edited with.
import { FIELD_OPTIONS, OPTIONS } from '../../src/data/controlOptions.ts';

interface Editor {
  type: string;
  options?: Record<string, unknown>;
}
export interface PropertyRow {
  name: string;
  group: string;
  editor: string | Editor;
  value?: unknown;
}

/** The kinds of pages that show data share one category; the name is the one by which the console asks for rules. */
export const DATA_PAGES = 'controls';

const category = DATA_PAGES;
const words = (text: string): string[] => text.split(' ').filter(Boolean);
const control = (types: string): Editor => ({ type: 'control', options: { types: words(types) } });
const items = (data: string, editable = false): Editor => ({ type: 'items', options: { data: words(data), editable } });
const collection = (controlType: string, propertyType: string): Editor => ({
  type: 'collection',
  options: { category, controlType, propertyType },
});
const column = (options = {}): Editor => ({ type: 'column', options });
const handler = (names: string, content?: string): Editor => ({ type: 'script', options: { arguments: words(names), content } });
const box: Editor = { type: 'checkbox', options: { on: true, off: false } };
const number: Editor = { type: 'numberbox' };
const fieldEditor: Editor = { type: 'editorOption', options: { category } };
const rule = (controlType: string): Editor => ({ type: 'valueOption', options: { category, controlType } });

/** These must agree before something is done. */
const asked = (names: string): Editor => handler(names, 'return true;');

/** An option that is not named here is a text, a handler when its name begins with "on", or a column when it ends with "Field". */
const EDITORS: Record<string, Editor> = {
  remoteName: { type: 'command' },
  editForm: control('form'),
  parentObject: control('form datagrid'),
  bindingObject: control('form panel datagrid'),
  validateStyle: items('dialog field'),
  order: items('asc desc'),
  sort: column(),
  alignment: items('left center right'),
  operator: items('= >= <= > < % %%'),
  total: items('sum avg count max min'),
  editor: fieldEditor,
  relation: fieldEditor,
  defaultValue: rule('default'),
  validType: rule('validate'),
  formatter: handler('value row index'),
  rowStyler: handler('index row'),
  onBeforeLoad: handler('param'),
  onSelect: handler('index row'),
  onClickRow: handler('index row'),
  onShowEditor: handler('index field editor'),
  onQuery: asked('items'),
  onApply: asked(''),
  onApplied: handler('saved'),
  ...Object.fromEntries(words('onInsert onUpdate onDelete').map((name) => [name, asked('row')])),
  ...Object.fromEntries(words('pageSize maxLength').map((name) => [name, number])),
  ...Object.fromEntries(
    words(
      'pagination autoApply recordLock editOnEnter readonly rownumbers showCheckbox viewCommandVisible editCommandVisible deleteCommandVisible duplicateCheck isAutoPageClose autoSubmit hidden nowrap sortable required',
    ).map((name) => [name, box]),
  ),
};

const editorFor = (name: string): Editor | string =>
  EDITORS[name] ?? (/^on[A-Z]/.test(name) ? handler('') : /Field$/.test(name) ? column() : 'text');

const groupOf = (editor: Editor | string): string => {
  const type = typeof editor === 'string' ? editor : editor.type;
  if (type === 'script') return 'Events';
  return /^(command|control|column|collection|sql)$/.test(type) ? 'Data' : 'General';
};

/** What the running page takes where nobody has said otherwise. */
const DEFAULTS: Record<string, unknown> = { autoApply: 'true' };

const row = (name: string, editor = editorFor(name), value = DEFAULTS[name]): PropertyRow => ({
  name,
  group: groupOf(editor),
  editor,
  value,
});

/** What the running page works out by itself, or takes as a list that no row could show. */
const OTHERS = words(
  'mode queryMode parentTable parentRow relationKeys keys tableName whereItems totalColumns queryObj queryParams columns columnMatchs columnMatches page field title editor showxs showsm showColumnTitle isShowFlowIcon onFlowApplied relation',
);
const listed = (options: string): PropertyRow[] =>
  words(options)
    .filter((name) => !OTHERS.includes(name))
    .map((name) => row(name));

const id: PropertyRow = { ...row('id', 'text'), group: 'Data' };
const field = row('field', column());
const columns = (type: string): PropertyRow => row('columns', collection(type, 'column'));
const titled = [field, row('title')];
const rules = ['required', 'validType', 'defaultValue'].map((name) => row(name));
const lookup = [...listed('remoteName valueField textField'), row('valueTitle'), row('textTitle'), row('onSelect', handler('row'))];

/** By kind of control, and for the members of its lists by that kind and theirs. */
const SHEETS: Record<string, PropertyRow[]> = {
  datagrid: [
    id,
    columns('datagrid'),
    row('queryColumns', collection('datagrid', 'queryColumn')),
    row('toolItems', collection('datagrid', 'toolItem')),
    ...listed(OPTIONS.datagrid),
  ],
  'datagrid column': [...titled, row('editor'), row('relation'), ...listed(FIELD_OPTIONS.datagrid)],
  'datagrid queryColumn': [...titled, row('operator', EDITORS.operator, '='), row('editor')],
  'datagrid toolItem': [row('text'), row('onclick', items('insert_row openQuery reload export', true))],
  form: [id, columns('form'), row('title'), ...listed(OPTIONS.form)],
  'form column': [...titled, row('editor'), ...rules],
  panel: [id, columns('panel'), row('remoteName')],
  'panel column': [...titled, row('editor'), ...rules],
  default: [id, row('bindingObject'), columns('default')],
  'default column': [field, row('defaultValue')],
  validate: [id, row('bindingObject'), columns('validate')],
  'validate column': [field, row('required'), row('validType')],
  // what fields are edited with
  textbox: [row('maxLength')],
  numberbox: [],
  datebox: [],
  combobox: lookup,
  refval: lookup,
  combogrid: lookup.map((one) => ({ ...one, name: one.name.replace(/^value/, 'id') })),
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
const count = (name: string): PropertyRow => row(name, number);

/** The rules that a value can begin with and be checked by, each with its arguments in their order. */
const RULES: Record<string, Record<string, PropertyRow[]>> = {
  default: {
    constant: [text('value')],
    varaible: [
      row('word', items('today firstday lastday firstdaylm lastdaylm firstdayty lastdayty firstdayly lastdayly user userName', true)),
    ],
    function: [row('name', handler(''))],
    row: [field],
    parent: [field],
    autoseq: [field, count('width'), count('first'), count('step')],
  },
  validate: {
    ...{ email: [], url: [], length: [count('least'), count('most')], minLength: [count('least')], maxLength: [count('most')] },
    ...{ greater: [text('limit')], less: [text('limit')], range: [text('low'), text('high')] },
    function: [row('name', handler('value')), text('message')],
  },
};

export const fieldEditors = ['textbox', 'numberbox', 'datebox', 'combobox', 'refval', 'combogrid'];
export const rulesFor = (controlType: string): string[] => Object.keys(RULES[controlType] ?? {});

/** `propertyType` names the members of one of its lists, or a rule. A kind that nobody knows has no properties here. */
export const sheetOf = (controlType: string, propertyType = ''): PropertyRow[] =>
  RULES[controlType]?.[propertyType] ?? SHEETS[`${controlType} ${propertyType}`.trim()] ?? [];
