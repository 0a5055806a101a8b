// The rows behind stored values: which row a value stands for, and the conditions under which it is looked for.
import $ from 'jquery';
import type { Row, WhereItem } from '../data/records';
import { call, controlNamed } from '../kit/desktop/control';
import { marked } from '../kit/desktop/names';
import { fillsMany, lookUpTogether } from '../kit/together';
import { install, page } from './page';
import { inRow } from './rules';

/** A condition whose value is a rule text. */
export interface WhereTemplate extends Pick<WhereItem, 'field' | 'operator'> {
  /** A rule for default values, such as `row['CITY']` or `constant['open']`. */
  value: string;
}

export interface LookupOptions {
  /** The server's source of the rows, as "module.command". */
  remoteName?: string;
  /** The field of those rows that is stored. */
  valueField?: string;
  /** @internal The name of the same in a combo grid. */
  idField?: string;
  /** The field of those rows that the user reads. */
  textField?: string;
  /** Several can be chosen. The field holds all their values, joined by the `separator`. */
  multiple?: boolean;
  /** What stands between several values; "," without it. */
  separator?: string;
  /** Fixed choices in place of a `remoteName`: `[{value:'S',text:'Small'},{value:'L',text:'Large'}]`. */
  items?: { value: unknown; text: string }[];
  /**
   * Conditions on those rows: `[{field:'City',operator:'=',value:'row[\'CITY\']'}]`. Each value is a rule for default values, so `row` reads another field
   * of the same record.
   */
  whereItems?: WhereTemplate[];
  /** The record that those rules read, in place of the one around the field. */
  row?: Row;
}

/** The values of the row in which a field stands: one in edit in its grid, or that of its form. */
function rowAround(field: Element | undefined): Row {
  const grid = $(field ?? [])
    .closest('.datagrid')
    .find('.datagrid-main');
  if (grid.length) return call('datagrid', grid, 'getRow');
  const form = $(field ?? []).closest(marked('form'));
  return (form.length && (controlNamed('form')?.call(form, 'getRow') as Row | undefined)) || {};
}

/** The conditions of a lookup for the row around a field. One whose rule gives nothing is left out; an empty text is a value. */
export function whereItemsFor(field: Element | undefined, { whereItems, row }: LookupOptions): WhereItem[] {
  if (!whereItems?.length) return [];
  return inRow(row ?? rowAround(field), () =>
    whereItems
      .map(({ field: of, operator, value }) => ({ field: of, operator, value: page.getDefaultValue(value) }))
      .filter(({ value }) => value !== undefined && value !== null),
  );
}

/** The values that a text holds. Without a separator they are divided by commas. */
export const valuesOf = (value: unknown, { separator = ',' }: LookupOptions): string[] => `${value ?? ''}`.split(separator).filter(Boolean);

/** With `multiple` the result is a list. The field is the receiver. */
function getDisplayText(
  this: Element | JQuery | undefined,
  value: unknown,
  options: LookupOptions,
  result: (found?: Row | Row[] | null) => void,
): void {
  const { remoteName, valueField, idField, multiple, items } = options;
  if (value === null || value === undefined || Number.isNaN(value)) {
    result(null);
    return;
  }
  const values = multiple ? valuesOf(value, options) : [`${value}`];
  if (remoteName) {
    const [field] = $((this ?? []) as JQuery).get();
    const own = { field: valueField ?? idField ?? '', operator: multiple ? 'in' : '=', value: multiple ? values.join(',') : value };
    const whereItems = JSON.stringify([own, ...whereItemsFor(field, options)]);
    const found = (rows: Row[]): void => result(rows.length ? (multiple ? rows : rows[0]) : null);
    page.loadData(remoteName, { total: false, whereItems }, found, () => result());
  } else {
    const found = (items ?? []).filter((item) => values.includes(`${item.value}`)) as unknown as Row[];
    result(multiple ? found : (found[0] ?? null));
  }
}

type Found = Parameters<typeof getDisplayText>[2];

/**
 * The same for cells, which are many: one request for all of a column, as long as no page script brings an operation of its own. `target`
 * is the receiver.
 */
export function findDisplayText(target: Element | JQuery | undefined, value: unknown, options: LookupOptions, result: Found): void {
  const { remoteName, valueField, idField, multiple, whereItems } = options;
  const ask = (what: unknown, more: object, found: Found): void => page.getDisplayText.call(target, what, { ...options, ...more }, found);
  if (page.getDisplayText !== getDisplayText || !remoteName || multiple || Number.isNaN(value)) {
    ask(value, {}, result);
    return;
  }
  const source = JSON.stringify([remoteName, whereItems, $(target as JQuery)[0]?.id]);
  const alone = (found: (row?: Row | null) => void): void => ask(value, {}, found as Found);
  const all = (values: string[], found: (rows?: Row[] | null) => void): void =>
    ask(values.join(), { multiple: true, separator: ',' }, found as Found);
  lookUpTogether({ source, field: valueField ?? idField ?? '', value, alone, all }, result);
}

/** For a field: together with the others of its form when a row is shown, else at once. */
export const findTextFor = (field: Element, value: unknown, options: LookupOptions, result: Found): void =>
  fillsMany() ? findDisplayText(field, value, options, result) : page.getDisplayText.call(field, value, options, result);

install({ getDisplayText });

declare module './page' {
  interface Page {
    /**
     * Finds the row behind a value: `$.getDisplayText('ALFKI',{remoteName:'sBasic.Customers',valueField:'CustomerID'},function(row){…})`. `row` is `null` when
     * there is none, and missing when it could not be looked up.
     */
    getDisplayText: typeof getDisplayText;
  }
}
