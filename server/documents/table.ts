// What all exported documents are made of: titles and rows, without a word about their format.
import type { SqlValue } from 'sql.js';

export interface Column {
  field: string;
  title: string;
  /** In pixels. */
  width: number;
}
export interface Sheet {
  title: string;
  columns: Column[];
  rows: Record<string, SqlValue>[];
}

const dateForm = /^(\d{4}-\d\d-\d\d)T(\d\d:\d\d):\d\d$/;

/** The days since 1900 by which workbooks count, for a value that is a date. */
export function dayNumber(value: SqlValue): number | undefined {
  return typeof value === 'string' && dateForm.test(value) ? Date.parse(`${value}Z`) / 86400000 + 25569 : undefined;
}

/** A value as people read it. */
export function shown(value: SqlValue | undefined): string {
  const date = typeof value === 'string' ? dateForm.exec(value) : null;
  if (date) return date[2] === '00:00' ? date[1] : `${date[1]} ${date[2]}`;
  return value === null || value === undefined ? '' : String(value);
}

/** How many the numbers of a field are written with, so that they stand below each other. */
export type Decimals = Record<string, number | undefined>;

/** What a sum leaves behind is none, and a fraction without an end, which fills all digits that a number has, tells nothing. */
function decimalsIn(value: number): number {
  const [, { length } = ''] = `${Number(value.toFixed(6))}`.split('.');
  return length === 6 && `${value}`.length > 14 ? 0 : length;
}

/** Fields with fractions: as many decimals as the longest has, but two at least. */
export function decimalsOf(rows: Sheet['rows']): Decimals {
  const decimals: Decimals = Object.create(null); // a field may have the name of something that every object has
  for (const [field, value] of rows.flatMap((row) => Object.entries(row)))
    if (typeof value === 'number' && value % 1) decimals[field] = Math.max(decimals[field] ?? 2, decimalsIn(value));
  return decimals;
}

/** The same in a column whose numbers have so many decimals. */
export const cellText = (value: SqlValue | undefined, decimals?: number): string =>
  typeof value === 'number' && decimals !== undefined ? value.toFixed(decimals) : shown(value);

export const markup = (text: string): string =>
  text
    // biome-ignore lint/suspicious/noControlCharactersInRegex: documents may not hold them
    .replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f]/g, '')
    .replace(/&/g, '&amp;')
    .replace(/</g, '&lt;')
    .replace(/>/g, '&gt;')
    .replace(/"/g, '&quot;');

/** "ORDER_DATE" and "CompanyName" as people would write them. */
export function caption(field: string): string {
  const words = field
    .replace(/_/g, ' ')
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .toLowerCase();
  return (words.charAt(0).toUpperCase() + words.slice(1)).replace(/\bid\b/gi, 'ID');
}
