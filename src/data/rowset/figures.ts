// What can be computed from rows alone: totals, the window of page numbers, the values a detail row takes from its master.
import type { Row } from '../records';

/** Sums carry no binary noise: 15 significant digits; whole numbers stay as they are. */
export const rounded = (value: number): number => (Number.isInteger(value) ? value : Number(value.toPrecision(15)));

type Fold = (result: number, value: number) => number;
const TOTALS: Record<string, Fold | undefined> = { sum: (result, value) => result + value, max: Math.max, min: Math.min };

export const isNumber = (value: unknown): boolean => `${value ?? ''}`.trim() !== '' && !Number.isNaN(Number(value));

/** One footer record with the totals of the given fields ("sum", "max", "min"; any other kind gives 0). */
export function totalsOf(rows: readonly Row[], kinds: Record<string, string>): Row {
  const total = (field: string, kind: string): number => {
    const fold = TOTALS[kind];
    const numbers = fold
      ? rows
          .map((row) => row[field])
          .filter(isNumber)
          .map(Number)
      : [];
    return fold && numbers.length ? rounded(numbers.reduce((result, value) => fold(result, value))) : 0;
  };
  return Object.fromEntries(Object.entries(kinds).map(([field, kind]) => [field, total(field, kind)]));
}

interface Totalled {
  field: string;
  total?: unknown;
}

const hasTotal = ({ total }: Totalled): boolean => !!total && total !== 'none';

/** The totalled columns with their kinds. */
export const totalKinds = (columns: readonly Totalled[]): Record<string, string> =>
  Object.fromEntries(columns.filter(hasTotal).map(({ field, total }) => [field, `${total}`]));

/** Of several columns of one field only those that ask for a total show it. */
export const showsTotal = (column: Totalled, columns: readonly Totalled[]): boolean =>
  hasTotal(column) || !columns.some((one) => one.field === column.field && hasTotal(one));

/** The page numbers to show around a page: `half` on either side, moved into 1..count. */
export function pageWindow(page: number, count: number, half = 2): number[] {
  const size = Math.min(2 * half + 1, count);
  const start = Math.max(Math.min(page - half, count - size + 1), 1);
  return Array.from({ length: size }, (_, i) => start + i);
}

/** The detail fields that the relation keys ("M1,M2;D1,D2") fill from a master row. */
export function relatedValues(relationKeys: string | undefined, master: Row): Row {
  const [masters, details] = (relationKeys ?? '').split(';').map((list) => list.split(','));
  return details ? Object.fromEntries(masters.map((field, i) => [details[i], master[field]])) : {};
}
