// The columns that the page wizard lists, as its user has set them, and what becomes of each on the page.
import { type FieldEditor, lookupEditors } from '../../data/properties/fieldEditors';
import { ruleText } from '../../data/rules/text';
import { titleOf } from './names';

/** What the server knows of a command's column. */
export interface ColumnRecord {
  value: string;
  text?: string;
  seq?: number;
  default?: string;
  validate?: boolean;
  editor?: string;
  maxLength?: number | string;
  query?: string;
  dataType?: string;
}

export interface PageColumn {
  field: string;
  title?: string;
  default?: string;
  /** It must not stay empty. */
  validate?: boolean;
  editor: string;
  maxLength?: number | string;
  /** How it is searched: by one value, between two, or not at all. */
  query?: string;
  /** Whether the grid and the form show it. */
  grid: boolean;
  form: boolean;
  /** Where a lookup reads, what it stores and what it shows. */
  remoteName?: string;
  valueField?: string;
  valueTitle?: string;
  textField?: string;
  textTitle?: string;
}

export const isLookup = (editor: unknown): boolean => lookupEditors.includes(`${editor}`);

/** It has been set to choose from other rows, but not which of their values is stored. */
export const lacksStored = ({ editor, valueField, grid, form, query }: PageColumn): boolean =>
  isLookup(editor) && valueField === '' && (grid || form || query === 'normal' || query === 'range');

/** A list's records in the order of their numbers; one without a number stays where it is. */
export const inOrder = (records: readonly ColumnRecord[]): ColumnRecord[] =>
  [...records].sort((a, b) => (a.seq && b.seq ? a.seq - b.seq : 0));

/** Only a master's columns are searched. */
export const pageColumn = ({ value, text, editor, query, ...record }: ColumnRecord, isMaster: boolean): PageColumn => ({
  field: value,
  title: titleOf({ value, text }),
  default: record.default,
  validate: record.validate,
  editor: editor || 'textbox',
  maxLength: record.maxLength,
  ...(isMaster && { query }),
  grid: true,
  form: true,
});

export function createEditor(column: PageColumn, width: number): object {
  const { editor: type, remoteName, textField, textTitle, valueField, valueTitle, maxLength } = column;
  const lookup = { type, width, remoteName, textField, textTitle };
  if (type === 'combogrid') return { ...lookup, idField: valueField, idTitle: valueTitle };
  if (isLookup(type)) return { ...lookup, valueField, valueTitle };
  return { type, width, ...(type === 'textbox' && maxLength && { maxLength }) };
}

const WIDTHS = { grid: 80, form: 180, query: 120 };
const OPERATORS: Record<string, string[] | undefined> = { normal: ['='], range: ['>=', '<='] };

/**
 * Pages of the responsive family edit in their forms alone: a grid only looks up what it shows, and draws what is ticked in the form as a
 * box, a date as one.
 */
const IN_LISTS: Record<FieldEditor, 'editor' | 'relation' | undefined> = {
  checkbox: 'editor',
  combobox: 'relation',
  combogrid: 'relation',
  refval: 'relation',
  textbox: undefined,
  numberbox: undefined,
  datebox: 'editor',
};

export function gridColumn(column: PageColumn, kind: string): object {
  const { field, title } = column;
  const editor = createEditor(column, WIDTHS.grid);
  const place = kind === 'bootstrap' ? IN_LISTS[column.editor as FieldEditor] : 'editor';
  return { field, title, width: WIDTHS.grid, ...(place && { [place]: editor }) };
}

export const formColumn = (column: PageColumn): object => {
  const { field, title } = column;
  return { field, title, editor: createEditor(column, WIDTHS.form) };
};

export const queryColumns = (column: PageColumn): object[] => {
  const { field, title, query = '' } = column;
  const editor = createEditor(column, WIDTHS.query);
  return (OPERATORS[query] ?? []).map((operator) => ({ field, title, newRow: true, span: 1, operator, editor }));
};

export const defaultColumn = ({ field, default: value }: PageColumn): object => ({
  field,
  defaultValue: ruleText('constant', `${value}`),
});

export const validationColumn = ({ field }: PageColumn): object => ({ field, required: true, validType: '' });
