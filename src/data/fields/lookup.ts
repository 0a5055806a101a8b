// The lookup behind a reference value: which rows it offers, what its dialog shows, and where a chosen row's columns go.
import type { Row, WhereItem } from '../records';

export interface LookupColumn {
  field: string;
  title?: string;
}

/** A condition whose value is a rule text, worked out from the current row whenever it is needed. */
export type LookupCondition = Pick<WhereItem, 'field' | 'operator'> & { value: string };

export interface ColumnMatch {
  sourceField: string;
  targetField: string;
}

export interface LookupSource {
  /** The server's source of the rows to choose from, as "module.command". */
  remoteName?: string;
  /** The field of those rows that is stored. */
  valueField?: string;
  /** The field of those rows that the user reads in its place. */
  textField?: string;
  /** The columns of the dialog: `[{field:'ProductName',title:'Product'}]`. Without them it shows the two fields above. */
  columns?: LookupColumn[];
  /** The caption of the `valueField` in a dialog without `columns`. */
  valueTitle?: string;
  /** The caption of the `textField` in a dialog without `columns`. */
  textTitle?: string;
  /**
   * Conditions on the rows to choose from. Each value is a rule for default values: `row['CITY']` is a field of the record that is edited,
   * `constant['A']` a fixed value. One that comes out empty asks for nothing.
   * A stored value that doesn't meet them is shown without its text.
   */
  whereItems?: LookupCondition[] | null;
}

/** The dialog's columns; without any of its own it shows the value and, when that is another field, its text. */
export function lookupColumns({ columns, valueField = '', textField = '', valueTitle, textTitle }: LookupSource): LookupColumn[] {
  if (columns?.length) return columns;
  const value = { field: valueField, title: valueTitle || valueField };
  return textField && textField !== valueField ? [value, { field: textField, title: textTitle || textField }] : [value];
}

/** Conditions whose value comes out empty ask for nothing. */
export const resolveItems = (items: LookupCondition[] | null | undefined, evaluate: (rule: string) => unknown): WhereItem[] =>
  (items ?? []).flatMap(({ field, operator, value: rule }) => {
    const value = evaluate(rule);
    return value ? [{ field, operator, value }] : [];
  });

/** The rows that contain a text in any column. */
export const fuzzyItems = (columns: readonly LookupColumn[], value: string): WhereItem[] =>
  columns.map(({ title, field }) => ({ title, field, operator: '%%', value, or: true }));

/** What a chosen row gives to other fields. */
export const matchedValues = (matches: readonly ColumnMatch[] | undefined, row: Row): [target: string, value: unknown][] =>
  (matches ?? []).map(({ sourceField, targetField }) => [targetField, row[sourceField] ?? '']);
