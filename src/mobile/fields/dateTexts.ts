// Dates as date boxes write them: "yyyy" or "yy" is the year, "YYY" or "YY" that of the Republic, "mm" the month and "dd" the day.
import { ERA, formatDate, readDate } from '../../data/formats/dates';

const CODES = /(yyyy|yy|mm|dd|YYY|YY)/;

const isOfRepublic = (format: string): boolean => /YY/.test(format);

/** The year nearest to today that ends in these two digits. */
function nearestYear(digits: number, today: Date): number {
  const now = today.getFullYear();
  const year = now - (now % 100) + digits;
  return [year - 100, year, year + 100].reduce((best, other) => (Math.abs(other - now) < Math.abs(best - now) ? other : best));
}

function yearOf(code: string, digits: string, today: Date): number {
  const era = code.startsWith('Y') ? ERA : 0;
  const year = Number(digits) + era;
  return code !== 'YYY' && digits.length < 3 ? nearestYear(year % 100, today) : year;
}

/** The date that a stored value names; a month alone stands for its first day. */
export const readValue = (value: unknown): Date | undefined =>
  typeof value === 'number' ? readDate(new Date(value)) : readDate(/^\d{4}-\d\d$/.test(`${value}`) ? `${value}-01` : value);

const signsIn = (text: string, numbers: RegExp): string => text.replace(numbers, '0').replace(/\s/g, '');

/**
 * The date that was typed, by the box's format or as it is stored. Other signs may stand between the numbers, or none at all, but not beside a
 * short year: who types "28.3.27" where years come first means the 28th.
 */
export function readTyped(text: string, format: string, today = new Date()): Date | undefined {
  const codes = format.split(CODES).filter((_, at) => at % 2);
  const isWhole = /^\d+$/.test(text.trim());
  const parts = codes.map((code) => (isWhole ? `(\\d{${code.length}})` : `(\\d{1,${Math.max(code.length, /y/i.test(code) ? 3 : 2)}})`));
  const found = codes.length ? new RegExp(`^\\D*${parts.join(isWhole ? '' : '\\D+')}\\D*$`).exec(text) : null;
  if (!found) return readValue(text);
  // Nobody means the year 115: that of the Republic is not asked for.
  if (codes.some((code, at) => code.startsWith('y') && found[at + 1].length === 3)) return undefined;
  const isShort = codes.some((code, at) => /y/i.test(code) && found[at + 1].length < 3);
  if (isShort && !isWhole && signsIn(text, /\d+/g) !== signsIn(format, new RegExp(CODES, 'g'))) return undefined;
  const read = { y: today.getFullYear(), m: 1, d: 1 };
  codes.forEach((code, at) => {
    const digits = found[at + 1];
    if (/y/i.test(code)) read.y = yearOf(code, digits, today);
    else read[code[0] as 'm' | 'd'] = Number(digits);
  });
  return readDate(`${`${read.y}`.padStart(4, '0')}-${read.m}-${read.d}`);
}

/** As rows keep a date. With a year of the Republic and no day the month is all that is stored. */
export const storedText = (date: Date, format: string): string =>
  formatDate(date, isOfRepublic(format) && !format.includes('dd') ? 'yyyy-MM' : 'yyyy-MM-dd');

/** A stored time on the clock of twelve hours; any other text stays as it is. */
export function clockText(value: unknown): string {
  const text = `${value ?? ''}`;
  const [, hours, minutes] = /^(\d\d):(\d\d)$/.exec(text) ?? [];
  const hour = Number(hours);
  if (!hours || hour > 23) return text;
  return `${hour > 12 ? `${hour - 12}`.padStart(2, '0') : hours}:${minutes} ${hour < 12 ? 'AM' : 'PM'}`;
}
