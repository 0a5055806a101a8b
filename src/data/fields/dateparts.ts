// A date in lists of its year, month and day, laid out by a pattern of "yyyy" or "YYY" (years of the Republic), "mm" and "dd".
import { ERA, readDate } from '../formats/dates';
import { readParts } from '../formats/dateTexts';

const CODES = /(yyyy|YYY|mm|dd)/;

/** What a pattern says about the lists: which of them there are, and the place of each. */
export interface DateLayout {
  /** @internal Without a day. */
  onlyym: boolean;
  /** @internal Years of the Republic. */
  mgn: boolean;
  /** @internal */
  yearsequence: number;
  /** @internal */
  monthsequence: number;
  /** @internal */
  daysequence?: number;
}

/** The pattern as words and codes in turn, beginning with a word that may be empty. */
export const piecesOf = (format: string): string[] => format.split(CODES);

export function layoutOf(format: string): DateLayout {
  const codes = piecesOf(format).filter((_, i) => i % 2);
  const mgn = codes.includes('YYY') && !codes.includes('yyyy');
  const layout = {
    onlyym: !codes.includes('dd'),
    mgn,
    yearsequence: codes.indexOf(mgn ? 'YYY' : 'yyyy'),
    monthsequence: codes.indexOf('mm'),
  };
  return layout.onlyym ? layout : { ...layout, daysequence: codes.indexOf('dd') };
}

/** Nothing without a year or a month. */
export function daysIn(year: unknown, month: unknown): number | undefined {
  if (!Number(year) || !Number(month)) return undefined;
  const last = new Date(2000, 0, 1);
  last.setFullYear(Number(year), Number(month), 0);
  return last.getDate();
}

export interface DateParts {
  /** As it is written: "99" and "099" are one year. */
  year: string;
  month: string;
  day: string;
}

const twoDigits = (part: string): string => (part ? part.padStart(2, '0') : '');

export function writeParts(format: string, { year, month, day }: DateParts): string {
  const written: Record<string, string> = { y: year, Y: year, m: twoDigits(month), d: twoDigits(day) };
  return piecesOf(format)
    .map((piece, i) => (i % 2 ? written[piece[0]] : piece))
    .join('');
}

/** The parts of a value; those that are missing are empty. Nothing for a text that is no date. */
export function readDateParts(text: string, format: string): DateParts | undefined {
  const { y, Y, m = '', d = '' } = readParts(text.trim(), piecesOf(format)) ?? {};
  const found = { year: y || Y || '', month: m, day: d };
  if (found.year || m || d || text === writeParts(format, found)) return found;
  const date = readDate(text);
  const era = layoutOf(format).mgn ? ERA : 0;
  return date && { year: `${date.getFullYear() - era}`, month: `${date.getMonth() + 1}`, day: `${date.getDate()}` };
}
