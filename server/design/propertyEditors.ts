// What each property is edited with in the console's designers: by its name, the same for all kinds of controls.

interface Editor {
  type: string;
  options?: Record<string, unknown>;
}
export interface PropertyRow {
  name: string;
  group: string;
  editor: string | Editor;
  value?: unknown;
  /** What it does, for whoever points at it. */
  tip?: string;
}

/** The kinds of pages that show data share this one; by this name the console asks for rules. */
const category = 'controls';
export const words = (text: string): string[] => text.split(' ').filter(Boolean);
export const control = (types: string): Editor => ({ type: 'control', options: { types: words(types) } });
export const items = (data: string, editable = false): Editor => ({ type: 'items', options: { data: words(data), editable } });
export const collection = (controlType: string, propertyType: string): Editor => ({
  type: 'collection',
  options: { category, controlType, propertyType },
});
export const column = (options = {}): Editor => ({ type: 'column', options });
export const handler = (names: string, content?: string): Editor => ({ type: 'script', options: { arguments: words(names), content } });
const box: Editor = { type: 'checkbox', options: { on: true, off: false } };
/** Whole numbers alone: others would lose their decimals. */
export const number: Editor = { type: 'numberbox' };
const fieldEditor: Editor = { type: 'editorOption', options: { category } };
const rule = (controlType: string): Editor => ({ type: 'valueOption', options: { category, controlType } });

/** These must agree before something is done. */
const asked = (names: string): Editor => handler(names, 'return true;');

/** An option that is not named here is a text, a handler when its name begins with "on", or a column when it ends with "Field". */
const EDITORS: Record<string, Editor> = {
  remoteName: { type: 'command' },
  editForm: control('form'),
  parentObject: control('form'), // a list reaches its details only through its form
  bindingObject: control('form panel datagrid'),
  validateStyle: items('dialog field'),
  order: items('asc desc'),
  totalMode: items('page all'),
  sortable: items('true false'), // without a choice it depends on the list
  sort: column(),
  alignment: items('left center right'),
  total: items('sum avg count max min'),
  editor: fieldEditor,
  relation: fieldEditor,
  defaultValue: rule('default'),
  validType: rule('validate'),
  formatter: handler('value row index', 'return $.fn.datagrid.methods.formatValue.call(this, value, row);'),
  rowStyler: handler('index row'),
  onBeforeLoad: handler('param'),
  onLoad: handler('data'),
  onSelect: handler('index row'),
  onShowEditor: handler('index field editor'),
  onQuery: asked('items'),
  onApply: asked(''),
  onApplied: handler('saved'),
  ...Object.fromEntries(words('onInsert onUpdate onDelete').map((name) => [name, asked('row')])),
  ...Object.fromEntries(words('pageSize maxLength width').map((name) => [name, number])),
  ...Object.fromEntries(
    words(
      'pagination autoApply autoQueryColumn recordLock editOnEnter readonly rownumbers showCheckbox viewCommandVisible editCommandVisible deleteCommandVisible duplicateCheck isAutoPageClose autoSubmit hidden nowrap required',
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

/** One without a width would take the room of all others. */
export const COLUMN_WIDTH = 80;

/** What the running page takes where nobody has said otherwise. */
const DEFAULTS: Record<string, unknown> = { autoApply: 'true' };

export const row = (name: string, editor = editorFor(name), value = DEFAULTS[name]): PropertyRow => ({
  name,
  group: groupOf(editor),
  editor,
  value,
});
