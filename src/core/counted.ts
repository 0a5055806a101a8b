// The numbers of new rows: which rows they are counted over, and who gets them.
import $ from 'jquery';
import type { LoadParams, Row } from '../data/records';
import type { RowSetState } from '../data/rowset';
import { numbers } from '../data/rowset/numbers';

interface Source extends RowSetState {
  onBeforeLoad?: unknown;
}

/** Rows that are added in one go share the answers: the page stands still for each question. */
const found = new Map<string, Row | undefined>();

/**
 * The rows of a grid, and the one with the highest number: that may stand on another page, was not looked for, or is somebody else's. Lines that
 * two people give to one master are told apart when they are saved.
 */
export function countedRows(
  shown: readonly Row[],
  { remoteName, pageCount = 1, whereStr, whereItems, onBeforeLoad, parentTable, parentRow }: Source,
  field: string,
  membersOf = (params: LoadParams): LoadParams => params,
): readonly Row[] {
  const { counted } = $.fn.defaultValue.defaults;
  if (counted) return counted;
  if (parentTable && pageCount <= 1 && !whereStr && !whereItems?.length && !onBeforeLoad) return shown;
  const params = membersOf(parentTable ? { parentTable, parentRow: JSON.stringify(parentRow ?? {}) } : {});
  const question = JSON.stringify([remoteName, field, params]);
  if (!found.has(question)) found.set(question, $.findHighest(remoteName, field, params));
  queueMicrotask(() => found.clear());
  return [...shown, found.get(question) ?? []].flat();
}

/** A number that `count` has counted for the present grid may be somebody else's by the time the row is saved. */
export function noteCounted(row: Row, field: string, count: () => unknown): void {
  const { defaults: context } = $.fn.defaultValue;
  numbers.set(row, [...(numbers.get(row) ?? []), { field, value: row[field], count, context, datagrid: context.datagrid }]);
}

/** Gives a new row what a rule says, and answers that: nothing, or null, for a rule that gives no value. */
export function giveDefault(row: Row, field: string, rule?: string | null): unknown {
  const value = $.getDefaultValue(rule);
  if (value !== undefined && value !== null) {
    row[field] = value;
    if (`${rule}`.startsWith('autoseq')) noteCounted(row, field, () => $.getDefaultValue(rule));
  }
  return value;
}
