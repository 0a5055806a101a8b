// Where the entries of a choice come from: rows of the server, fixed items, or the system's own parameters.
import type { LoadParams, Row, WhereItem } from '../records';
import { asText } from '../values';

/** The options that every field with a list shares. */
export interface ListOptions {
  /** The server's source of the entries, as "module.command". All its rows are read, so keep it short. */
  remoteName?: string;
  /** The field of those rows that is stored. */
  valueField?: string;
  /** The field of those rows that the user reads. */
  textField?: string;
  /** A condition on those rows as SQL text. Prefer `whereItems`: text that is put together from what users type is unsafe. */
  whereStr?: string | null;
  /** Conditions on those rows. */
  whereItems?: WhereItem[] | null;
  /** Fixed entries in place of a `remoteName`: `[{value:'S',text:'Small'},{value:'L',text:'Large'}]`. */
  items?: Row[];
  /** The entries are those that the system's parameters hold under the name of this field, in place of a `remoteName`. */
  fromSysParameters?: boolean;
}

export interface Entry {
  value: string;
  text: string;
}

export const entriesOf = (rows: readonly Row[], { valueField = '', textField = '' }: ListOptions): Entry[] =>
  rows.map((row) => ({ value: asText(row[valueField]), text: asText(row[textField]) }));

/**
 * The rows of a list, and one for each value of the field that none of them has, so that it stays in sight until its user changes it. `known` are
 * rows that the field has shown before.
 */
export function withHeld(rows: readonly Row[], held: readonly string[], fields: ListOptions, known: readonly Row[] = []): readonly Row[] {
  const { valueField = '', textField = '' } = fields;
  const rowFor = (value: string, among: readonly Row[]): Row | undefined => among.find((row) => asText(row[valueField]) === value);
  const missing = [...new Set(held)].filter((value) => value && !rowFor(value, rows));
  return [...rows, ...missing.map((value) => rowFor(value, known) ?? { [valueField]: value, [textField]: value })];
}

export const areSame = (rows: readonly Row[], others: readonly Row[]): boolean =>
  rows.length === others.length && rows.every((row, at) => row === others[at]);

/** Turns the options into a read of the values that the system keeps for this field. */
export function readSystemParameters(options: ListOptions, field: string): void {
  const whereItems = [{ field: 'COLUMNNAME', operator: '=', value: field }];
  Object.assign(options, { remoteName: 'SystemTable.sysParas', valueField: 'VALUE', textField: 'VALUE', whereItems });
}

export const listParams = ({ whereStr, whereItems }: ListOptions): LoadParams => ({
  total: false,
  whereStr,
  whereItems: whereItems ? JSON.stringify(whereItems) : null,
});

/** A list of conditions takes the place of a condition text, and a text that of a list; anything else changes nothing. */
export function setCondition(options: { whereStr?: string | null; whereItems?: unknown[] | null }, where: unknown): void {
  if (Array.isArray(where)) Object.assign(options, { whereItems: where, whereStr: null });
  else if (typeof where === 'string') Object.assign(options, { whereStr: where, whereItems: null });
}

/** The values of a text that holds several; without a separator it is one value. */
export const splitValue = (value: unknown, separator: string | undefined): string[] =>
  separator ? asText(value).split(separator) : [asText(value)];

/** The same for so many places: the last one takes what is left over. */
export function spreadValue(value: unknown, separator: string | undefined, places: number): string[] {
  const parts = splitValue(value, separator);
  return [...parts.slice(0, places - 1), parts.slice(places - 1).join(separator)];
}
