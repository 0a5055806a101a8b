// What running pages are made of: lookups, fields with their labels, buttons and dialogs, in the format of the app's own pages.
import { type FieldEditor, lookupEditors } from '../../src/data/properties/fieldEditors.ts';
import type { ColumnType } from '../database.ts';
import { markup } from '../documents/table.ts';
import { type Options, optionText } from './optionText.ts';

interface Editor {
  type?: string;
  remoteName?: string;
  [option: string]: string | number | undefined;
}
export interface Column {
  field: string;
  title?: string;
  editor?: Editor;
  relation?: Editor;
  operator?: string;
  [option: string]: unknown;
}
export interface Control {
  id: string;
  type: string;
  remoteName?: string;
  columns?: Column[];
  queryColumns?: Column[];
  childrens?: Control[];
  toolItems?: { text: string; onclick: string }[];
  [option: string]: unknown;
}

/** What a column's control needs to know of it: its type in the database, whether the server numbers it, and the rules for it. */
export interface Source {
  types: Map<string, ColumnType>;
  numbered?: string;
  /** The columns that a row can't be stored without. */
  required: string[];
  /** Those that nobody enters: what the command works out, and by what a detail hangs on its master. */
  fixed: string[];
  /** Those that hold texts of several lines. */
  notes: string[];
  /** Whether a text column keeps its dates as eight digits, 20260405. */
  isInDigits(field: string): boolean;
  readOnly?: boolean;
  rules: Map<string, Options>;
}

export const isLookup = ({ type, remoteName }: Editor): boolean => lookupEditors.includes(type ?? '') && !!remoteName;

/** A lookup under the names of this family. */
function lookup({ type, remoteName, textField, textTitle, width, ...editor }: Editor): Options {
  const { idField, idTitle, valueTitle = idTitle, valueField = idField, ...more } = editor;
  const list = { remoteName, valueField, textField: textField || valueField, ...more };
  if (type === 'combobox') return list;
  const columns = [
    { field: valueField, title: valueTitle || valueField },
    { field: list.textField, title: textTitle || list.textField },
  ];
  return { ...list, panelTitle: textTitle, pageSize: 10, queryMode: 'fuzzy', columns };
}

/** What the author has chosen for a column; one that was emptied is none. */
export const chosenEditor = ({ editor, relation }: Column): Editor => [editor, relation].find((one) => one?.type) ?? {};

/** What stands for yes and no in a column, and what it is edited with when nobody has chosen; `always` means whatever has been chosen. */
const KINDS: Record<ColumnType, { yesNo: [string, string]; usual: FieldEditor; always?: boolean }> = {
  text: { yesNo: ['Y', 'N'], usual: 'textbox' },
  datetime: { yesNo: ['1', '0'], usual: 'datebox', always: true },
  integer: { yesNo: ['1', '0'], usual: 'numberbox' },
  number: { yesNo: ['1', '0'], usual: 'numberbox' },
};

const switchFor = (type: ColumnType = 'integer'): Options => {
  const [onValue, offValue] = KINDS[type].yesNo;
  return { onValue, offValue, onText: 'Yes', offText: 'No' };
};

type Field = { type: string; options: Options };

/** The control that a field gets, with what its author has said of it. */
const FIELDS: Record<FieldEditor, (given: Editor, type?: ColumnType) => Field> = {
  textbox: ({ maxLength }) => ({ type: 'textbox', options: { maxLength } }),
  numberbox: () => ({ type: 'numberbox', options: {} }),
  datebox: () => ({ type: 'datebox', options: { format: 'yyyy-mm-dd' } }),
  checkbox: (_given, type) => ({ type: 'switch', options: switchFor(type) }),
  combobox: (given) => ({ type: 'combobox', options: lookup(given) }),
  refval: (given) => ({ type: 'refval', options: lookup(given) }),
  combogrid: (given) => ({ type: 'refval', options: lookup(given) }),
};

/** What a value is edited with: as its column says, else as its type in the database asks. */
export function editorOf(column: Column, { types, isInDigits }: Source): Field {
  const given = chosenEditor(column);
  const type = types.get(column.field);
  const { usual, always } = KINDS[type ?? 'text'];
  // a text box is what nobody has chosen, and a lookup without rows to choose from is none
  const isChosen = isLookup(given) || (!always && !['textbox', ...lookupEditors].includes(given.type ?? 'textbox'));
  const name = isChosen && Object.hasOwn(FIELDS, given.type ?? '') ? (given.type as FieldEditor) : usual;
  const field = FIELDS[name](given, type);
  if (name !== 'datebox' || type !== 'text' || !isInDigits(column.field)) return field;
  return { ...field, options: { ...field.options, dataType: 'varchar8' } };
}

/** The same for the value of a row: a note has several lines, of which a search has no use. */
export function valueEditorOf(column: Column, source: Source): Field {
  const editor = editorOf(column, source);
  return editor.type === 'textbox' && source.notes.includes(column.field) ? { ...editor, type: 'textarea' } : editor;
}

export function input(name: string, { type, options }: { type: string; options: Options }, hint = ''): string {
  const named = `name="${markup(name)}" placeholder="${hint}"`;
  const longest = Number(options.maxLength) ? ` maxlength="${Number(options.maxLength)}"` : '';
  if (Number(options.maxLength) > 200 || type === 'textarea')
    return `<textarea rows="2" class="form-control" ${named}${longest}></textarea>`;
  if (type === 'textbox') return `<input type="text" class="form-control" ${named}${longest}>`;
  if (type === 'numberbox') return `<input type="number" step="any" inputmode="decimal" class="form-control" ${named}>`;
  if (type === 'combobox') return `<select class="form-control bootstrap-combobox" ${named} ${optionText(options)}></select>`;
  return `<input type="text" class="form-control bootstrap-${type}" ${named} ${optionText(options)}>`;
}

/** Shows a value that nobody enters. */
export const shownValue = (name: string): string => `<input type="text" class="form-control" name="${markup(name)}" readonly>`;

interface RowLook {
  size?: string;
  /** Which end of a range it is: a word of its own, so that it is read in the user's language. */
  end?: string;
}

export const fieldRow = (
  title: string,
  options: Options,
  control: string,
  { size = '', end }: RowLook = {},
): string => `<div class="form-group ${size}">
  <div class="col-sm-4"><label class="form-field" ${optionText(options)}>${markup(title)}${end ? ` <span>${end}</span>` : ''}</label></div>
  <div class="col-sm-8 form-editor">${control}</div></div>`;

export const button = (look: string, text: string, more = '', icon = ''): string =>
  `<button type="button" class="btn btn-${look}" ${more}>${icon && `<i class="glyphicon glyphicon-${icon}" aria-hidden="true"></i> `}<span class="btn-text">${markup(text)}</span></button>`;

export const dialog = (id: string, title: string, options: Options, body: string, buttons: string, size = ''): string => `
  <div id="${markup(id)}" class="bootstrap-form modal fade" ${optionText(options)}><div class="modal-dialog ${size}"><div class="modal-content">
    <div class="modal-header bg-primary"><a href="#" class="close" role="button" aria-label="Close">&times;</a>
      <h4 class="modal-title">${markup(title)}</h4></div>
    <div class="modal-body">${body}</div><div class="modal-footer form-buttons">${buttons}</div></div></div></div>`;
