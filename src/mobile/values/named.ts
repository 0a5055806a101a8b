// Values that a page names and that are only known when they are needed: defaults of new rows, conditions, numbers of a sequence.
import $ from 'jquery';
import { isText } from '../../data/conditions';
import type { Row } from '../../data/records';
import { guard } from '../../kit/control/faults';
import { createTable } from '../control/registry';
import { askDefaults, type Counted, type Sequence } from '../server/requests';
import { pageFunction } from './validation';

export interface ValueRule {
  /** One of the kinds of rules below. */
  type?: string;
  /** What the rule needs, as a list. */
  value?: readonly unknown[];
}

export interface WhereValueItem {
  /** The field that is compared. */
  field: string;
  /** The rule that gives the value which it must have. Without a value the condition is left out. */
  whereValue?: ValueRule;
}

/** The rows that a rule may read: "field" that of the master, "row" the one at hand. */
export interface RuleRows {
  master?: Row;
  row?: Row;
}

/** Page scripts may put others in their place. */
const defaultValue = createTable({
  /** A fixed value: `{type:'constant',value:['N']}`. */
  constant: ([value]: unknown[]): unknown => value,
  /** For a detail, a field of its master: `{type:'field',value:['CITY']}`. */
  field: ([name, row]: [unknown, Row?]): unknown => row?.[`${name}`],
  /** What a function of the page answers, which is named in quotes: `{type:'client',value:['today']}`. */
  client: ([name]: unknown[]): unknown => guard(`defaultValue client ${name}`, undefined, () => pageFunction(name)?.(), undefined),
  /** What the server gives under this name: `{type:'remote',value:['nextCustomerID']}`. */
  remote: askDefaults,
});

export type RuleKinds = typeof defaultValue.methods & {
  /** For conditions and `columnMatches`, a field of the row at hand: `{type:'row',value:['CITY']}`. */
  row: unknown;
};

/** What the server answered; an empty or unreadable answer gives nothing. */
export function readAnswer(answer: unknown): Row {
  try {
    const values: unknown = JSON.parse(`${answer || 'null'}`);
    return values && typeof values === 'object' ? (values as Row) : {};
  } catch {
    return {};
  }
}

export type Rules = readonly (readonly [field: string, rule: ValueRule])[];

/**
 * The values of the rules by their fields. The server gets one request for all that it knows, and its answer goes over the others; `missed` gets
 * the fields for which none came.
 */
export function valuesOf(rules: Rules, { master, row }: RuleRows = {}, missed?: (fields: string[]) => void): Row {
  const values: Row = {};
  const methods: Record<string, unknown> = {};
  const evaluate = $.fn as unknown as { defaultValue: typeof defaultValue };
  for (const [field, { type = '', value = [] }] of rules) {
    if (type === 'remote') methods[field] = value[0];
    else {
      const found = type === 'row' ? row?.[`${value[0]}`] : evaluate.defaultValue(type, type === 'field' ? [value[0], master] : value);
      if (found !== undefined) values[field] = found;
    }
  }
  if (!Object.keys(methods).length) return values;
  const answer = evaluate.defaultValue('remote', methods);
  if (!answer) missed?.(Object.keys(methods));
  return { ...values, ...readAnswer(answer) };
}

/** The condition that fields have these values; those without a value are left out. */
export function conditionOf(items: readonly WhereValueItem[], rows: RuleRows): string {
  const values = valuesOf(
    items.map(({ field, whereValue = {} }) => [field, whereValue]),
    rows,
  );
  return Object.entries(values)
    .filter(([, value]) => value)
    .map(([field, value]) => isText(field, value))
    .join(' and ');
}

/** The next number over all rows of a master: a text when it is filled up with zeros. */
export function nextNumber(rows: readonly Row[], field: string, { numDig = 0, startValue = 1, step = 1 }: Sequence): string | number {
  const by = Number.parseInt(`${step}`, 10) || 0;
  const numbers = rows.map((row) => (typeof row[field] === 'number' ? (row[field] as number) : Number.parseInt(`${row[field]}`, 10)));
  const next = Math.max(Number(startValue) - by, ...numbers.filter((number) => !Number.isNaN(number))) + by;
  const text = `${next}`;
  return text.length < numDig ? text.padStart(numDig, '0') : next;
}

/** What a new row gets in its counted fields below a master with these rows. */
export const numbersAfter = (rows: readonly Row[], counted: readonly Counted[]): Row =>
  Object.fromEntries(counted.map(({ field, sequence }) => [field, nextNumber(rows, field, sequence)]));

Object.assign($.fn, { defaultValue });
