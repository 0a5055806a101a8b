// One row in fields, without a page: what each status locks, which values are in order, what the fields hold.

import { keyFields, type Row, valueIn, type WhereItem } from '../records';
import { text } from '../texts';
import { isEmpty } from '../values';
import { type FieldPort, fill, hasChanged, valueToSave } from './filled';

/** "select" is a row that was merely chosen in its list: like "view", it is only looked at. */
export type Status = 'view' | 'select' | 'inserted' | 'updated' | (string & {});

export const isViewed = (status: Status | undefined): boolean => status === 'view' || status === 'select';

/** The options of a field's label. A control without a label carries `required`, `validType` and `title` itself. */
export interface FieldOptions {
  /** The field of the record. */
  field?: string;
  /** The caption in a report's condition. What the user reads is the label's own text. */
  title?: string;
  /** The field must have a value before the record is saved; 0 is one. */
  required?: boolean;
  /** The rule that a value must pass before the record is saved, such as `maxLength[200]`. */
  validType?: string;
  /** The rule that gives a new record its value, such as `varaible['today']`; in a query form, what the field begins with. */
  defaultValue?: string;
  /** In a query form: the `name` of the control, where two ask for the same field, such as from and to. */
  queryName?: string;
  /** Nothing reads it: the source of the rows knows the table of each field. */
  queryTable?: string;
  /** In a query form: how the value is compared, such as "%" for "begins with" and "%%" for "contains". */
  operator?: WhereItem['operator'];
  /** In a query form: how the value is written for the database, as in a condition. */
  dataType?: WhereItem['dataType'];
  /** In a query form: the field holds text in national characters, as in a condition. */
  isNvarChar?: boolean;
  /** Stands at the control, not at the label: nobody can change the value. */
  readonly?: boolean;
}

export interface FormField extends FieldPort {
  /** Stands for the field whenever it is asked what has changed: its control on the page. */
  readonly element: object;
  /** The control's name; "" for one that has none. */
  readonly name: string;
  /** The options of its label; undefined for a control without one. */
  readonly label?: FieldOptions;
  readonly caption: string;
  /** The control's own options. */
  readonly own: FieldOptions;
  /** Stands in a block that repeats the value of the field before it. */
  readonly repeats?: boolean;
  /** The row's member that the field stands for; "" for none. */
  readonly member: string;
}

/** Shows a row; a member that is absent or null shows as an empty field. */
export function writeRow(fields: readonly FormField[], row: Row): void {
  for (const field of fields) {
    const name = field.name || field.member;
    if (name) fill(field.element, field, valueIn(row, name));
  }
}

/** The values of the fields; of two fields for one member the later one counts. */
export function readRow(fields: readonly FormField[]): Row {
  const row: Row = {};
  for (const { member, read } of fields) if (member) row[member] = read();
  return row;
}

/**
 * What is saved of a stored row that was opened, made of the row that the fields read: a member that nobody changed has the very value
 * that its field was filled with, and stays away when the opened row lacks it. Of two fields for one member a changed one counts.
 */
export function rowToSave(fields: readonly FormField[], read: Row, opened: Row): Row {
  const row = { ...read };
  const present = readRow(fields);
  const changed = fields.filter((field) => hasChanged(field.element, field));
  for (const field of [...fields.filter((one) => !changed.includes(one)), ...changed]) {
    const name = field.member;
    if (!name || read[name] !== present[name]) continue; // what a page script has made of it counts
    const value = valueToSave(field.element, field);
    if (value !== undefined) row[name] = value;
    else if (opened[name] === undefined) delete row[name];
  }
  return row;
}

/** Whether a field reads otherwise than when it was filled, whoever has written it since. */
export const isChanged = (fields: readonly FormField[]): boolean =>
  fields.some((field) => field.member && hasChanged(field.element, field));

/** A row that is looked at locks every field, "updated" the key fields; otherwise a field's own option decides. */
export function lockFields(fields: readonly FormField[], status: Status, keys: string | undefined): void {
  const locked = status === 'updated' ? keyFields(keys) : [];
  for (const field of fields) {
    const forGood = isViewed(status) || locked.includes(field.name);
    field.lock(forGood || field.own.readonly === true, forGood);
  }
}

export interface Complaint<Field extends FormField = FormField> {
  field: Field;
  message: string;
  /** The message with the field's caption. */
  line: string;
}

/** What is wrong with the fields, in their order; only the first complaint unless `all`. */
export function checkFields<Field extends FormField>(
  fields: readonly Field[],
  validate: (rule: string | undefined, value: unknown) => string,
  all: boolean,
): Complaint<Field>[] {
  const complaints: Complaint<Field>[] = [];
  for (const field of fields) {
    if (!field.name) continue;
    const { required, validType } = field.label ?? field.own;
    const value = field.read();
    const isMissing = required && (isEmpty(value) || field.blank?.());
    const message = field.fault?.() || (isMissing ? text('validateNull') : validate(validType, value));
    if (message) complaints.push({ field, message, line: `${field.label ? field.caption : (field.own.title ?? '')} - ${message}` });
    if (message && !all) break;
  }
  return complaints;
}

/**
 * The conditions of a query form: one for each filled field. A repeating field takes the value of the last one before it. What a field only
 * shows for an empty value, such as a switch that nobody has touched, is no condition.
 */
export function whereItemsOf(fields: readonly FormField[], or: boolean): WhereItem[] {
  const items: WhereItem[] = [];
  let value: unknown = '';
  for (const field of fields.filter(({ name }) => name)) {
    if (!field.repeats) value = field.entered?.() === false ? '' : field.read();
    if (!value || !field.label) continue; // an untouched number 0 must not filter
    const { title, field: of = '', operator = '', dataType, isNvarChar } = field.label;
    items.push({ title, field: of, operator, value, or, dataType, isNvarChar });
  }
  return items;
}
