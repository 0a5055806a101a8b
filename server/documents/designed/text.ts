// What a text of a designed report says for a row: fields, totals of the rows around it, and variables of the report.
import { formatDate, readDate } from '../../../src/data/formats/dates.ts';
import { formatNumber } from '../../../src/data/formats/numbers.ts';
import { type Filled, readValue } from '../../../src/data/reportValue.ts';
import type { Row } from '../../database.ts';
import { type Decimals, shown } from '../table.ts';

type Value = Row[string] | undefined;
export type Variables = Record<string, string>;

/** Where a text stands. */
export interface TextPlace {
  row?: Row;
  /** Those that its totals are over. */
  rows: readonly Row[];
  decimals: Decimals;
}

/** As the database sorts: what is empty first. */
export function compare(one: Value, other: Value): number {
  const [a, b] = [one ?? null, other ?? null];
  if (a === b) return 0;
  if (a === null || b === null) return a === null ? -1 : 1;
  return a < b ? -1 : 1;
}

const sum = (values: readonly Value[]): number => Number(values.reduce((all: number, value) => all + Number(value), 0).toFixed(6));
const last = (values: readonly Value[], way: number): Value =>
  values.reduce((found, value) => (compare(value, found) * way > 0 ? value : found), values[0]);

function formatted(value: Value, format: string): string {
  const text = shown(value);
  const [, kind, digits] = /^([NT])(\d+)$/.exec(format) ?? [];
  if (kind === 'T') return text.slice(0, Number(digits));
  if (kind === 'N') return (text && formatNumber(value, Number(digits))) ?? text;
  const date = readDate(value);
  return date ? formatDate(date, format) : text;
}

/** Without decimals it is a number as it is stored: that of an order has no thousands. */
const written = (value: Value, decimals?: number): string =>
  typeof value === 'number' && decimals !== undefined ? `${formatNumber(value, decimals)}` : shown(value);

const TOTALS: Record<string, (values: readonly Value[], decimals?: number) => [value: Value, decimals?: number]> = {
  Sum: (values, decimals = 0) => [sum(values), decimals],
  Avg: (values, decimals = 2) => [values.length ? sum(values) / values.length : 0, decimals],
  Count: (values) => [values.length, 0],
  Max: (values, decimals) => [last(values, 1), decimals],
  Min: (values, decimals) => [last(values, -1), decimals],
};

/** A name that nothing has is shown as it was written, and so is a total that can't be made of what there is. */
function found({ method, name }: Filled, { row, rows, decimals }: TextPlace, variables: Variables): [value: Value, decimals?: number] {
  if (method === '$' || method === '@') return [variables[name] ?? `${method}${name}`];
  if (method === '#') return [row && (Object.hasOwn(row, name) ? row[name] : `#${name}`), decimals[name]];
  const values = rows.map((one) => one[name]).filter((value) => value !== undefined && value !== null && value !== '');
  const total = !rows.length || Object.hasOwn(rows[0], name) ? TOTALS[method]?.(values, decimals[name]) : undefined;
  return total && !Number.isNaN(total[0]) ? total : [`${method}(${name})`];
}

export const textOf = (value: string, place: TextPlace, variables: Variables): string =>
  readValue(value)
    .map((term) => {
      if ('text' in term) return term.text;
      const format = term.format ?? (term.name === 'today' ? 'yyyy/MM/dd' : '');
      const [result, decimals] = found(term, place, variables);
      return format ? formatted(result, format) : written(result, decimals);
    })
    .join('');
