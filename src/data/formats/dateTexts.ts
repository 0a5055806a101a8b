// Dates as fields keep them: texts in a pattern of the date pickers ("mm" is the month, "ii" the minutes), or eight digits.
import { ERA, formatDate, readDate } from './dates';

/** "2024/05-03" as "20240503". */
export const toDigits = (text: unknown): string => `${text ?? ''}`.replace(/[-/]/g, '');

/** "20240503" as "2024-05-03"; anything that is not eight characters long gives the empty text. */
export function fromDigits(text: unknown): string {
  const digits = `${text ?? ''}`.trim();
  return digits.length === 8 ? `${digits.slice(0, 4)}-${digits.slice(4, 6)}-${digits.slice(6)}` : '';
}

/** A pattern as words and codes in turn, beginning with a word that may be empty. */
export const splitPattern = (pattern: string): string[] => pattern.split(/(y+|Y+|m+|d+|h+|i+|s+)/);

/** The digits that a code stands for; the era's years may be shorter than their code. */
const digitsOf = ([letter]: string, exact: boolean): string => {
  if (letter === 'y') return '\\d{4}';
  if (letter === 'Y') return '\\d{1,3}';
  return exact ? '\\d\\d' : '\\d\\d?';
};

/**
 * The digits of a text by the first letters of the pattern's codes, or undefined when the text doesn't follow the pattern. Other signs
 * may stand between them than the pattern has, or none at all; with signs, parts may be missing.
 */
export function readParts(text: string, pieces: readonly string[]): Record<string, string> | undefined {
  const exact = /^\d+$/.test(text);
  const source = pieces.map((piece, i) => {
    if (i % 2) return exact ? `(${digitsOf(piece, exact)})` : `(${digitsOf(piece, exact)}|)`;
    return exact || !piece || i === pieces.length - 1 ? '' : `\\D{${piece.length}}`;
  });
  const found = new RegExp(`^${source.join('')}${exact ? '$' : '(?!\\d)'}`).exec(text);
  const codes = pieces.filter((_, i) => i % 2);
  return found ? Object.fromEntries(codes.map(([letter], i) => [letter, found[i + 1]])) : undefined;
}

/** The date that a user typed into a field with this pattern, in the pattern's order or in a stored form. */
export function readTyped(text: string, pattern: string): Date | undefined {
  const { y, Y, m = '1', d = '1', h = '0', i = '0', s = '0' } = readParts(text.trim(), splitPattern(pattern)) ?? {};
  const year = y || (Y && `${Number(Y) + ERA}`);
  return year ? readDate(`${year}-${m}-${d} ${h}:${i}:${s}`) : readDate(text);
}

export const writeDate = (date: Date, pattern: string): string => formatDate(date, pattern, true);

/** The time of day in "9:05", "0905", "9:05 PM", "下午 9:05" or at the end of a stored date. Other words before it may turn it into another time. */
export function readClock(value: unknown): Date | undefined {
  const text = `${value ?? ''}`.trim();
  const [, before, hours, minutes, after] =
    /(?:^|\d[T ])(?:([上下]午)\s*)?(\d{1,2}):?(\d{2})(?::\d{2}(?:\.\d+)?)?\s*([ap]m|[上下]午)?Z?$/i.exec(text) ?? [];
  if (!hours) return undefined;
  const half = before ?? after;
  const hour = half ? (Number(hours) % 12) + (/p|下/i.test(half) ? 12 : 0) : Number(hours);
  return readDate(`2000-01-01 ${hour}:${minutes}`);
}
