// Dates as patterns write them, and the stored forms in which they come.

type Part = (date: Date) => number;

const NUMBERS: readonly (readonly [letter: string, part: Part])[] = [
  ['M', (date) => date.getMonth() + 1],
  ['d', (date) => date.getDate()],
  ['h', (date) => date.getHours()],
  ['m', (date) => date.getMinutes()],
  ['i', (date) => date.getMinutes()],
  ['s', (date) => date.getSeconds()],
  ['q', (date) => Math.floor(date.getMonth() / 3) + 1],
];

/** The year of the Republic's era. */
export const ERA = 1911;

/** A year whole, or its last digits; a run longer than the year's usual length keeps only as many as are over. */
const year = (value: number, usual: number, run: number): string => {
  const text = `${value}`;
  return run === usual ? text : text.slice(-(run > usual ? run - usual : run));
};

/**
 * A date by a pattern: the first run of each letter stands for its part, all else stays.
 * In picker mode, as date pickers write their patterns, "mm" is the month and "ii" the minutes.
 */
export function formatDate(date: Date, pattern: string, picker = false): string {
  const runs = new Map<string, string>();
  const written = (letter: string, run: number): string => {
    if (letter === 'Y') return year(date.getFullYear() - ERA, 3, run);
    if (letter === 'y') return year(date.getFullYear(), 4, run);
    if (letter === 'S') return `${date.getMilliseconds()}00`.slice(0, run);
    const part = picker && letter === 'm' ? 'M' : letter;
    const number = NUMBERS.find(([name]) => name === part)?.[1](date) ?? 0;
    return run === 1 ? `${number}` : `${number}`.padStart(2, '0');
  };
  return pattern.replace(/([YySMdhmisq])\1*/g, (run, letter: string) => {
    if (runs.has(letter)) return run;
    runs.set(letter, run);
    return written(letter, run.length);
  });
}

const STORED =
  /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:[T ]+(\d{1,2}):(\d{1,2})(?::(\d{1,2})(?:[.,](\d{1,9}))?)?)?\s*(?:Z|[-+]\d{2}:?\d{2})?$/i;
const DIGITS = /^(\d{4})(\d{2})(\d{2})$/;
const WITH_YEAR_LAST = /^\d{1,2}\/\d{1,2}\/\d{4}(\s|$)/;

/** Undefined for a day or an hour that the calendar does not have. */
function local(year: number, month: number, day: number, hour = 0, minute = 0, second = 0, milliseconds = 0): Date | undefined {
  const date = new Date(2000, 0, 1, hour, minute, second, milliseconds);
  date.setFullYear(year, month - 1, day);
  const real = date.getMonth() === month - 1 && date.getDate() === day && hour < 24 && minute < 60 && second < 60;
  return real ? date : undefined;
}

/**
 * The date that a stored text names, or undefined, by the clock on the wall: whatever zone a server writes behind it, 10:20 stays 10:20,
 * as in the fields of forms. Eight digits are a day too.
 */
export function readDate(value: unknown): Date | undefined {
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? undefined : value;
  const text = `${value ?? ''}`.trim();
  const found = STORED.exec(text) ?? DIGITS.exec(text);
  if (!found) return WITH_YEAR_LAST.test(text) && !Number.isNaN(Date.parse(text)) ? new Date(text) : undefined;
  const [years, months, days, hours, minutes, seconds] = found.slice(1, 7).map((part) => Number(part ?? 0));
  return local(years, months, days, hours, minutes, seconds, Number((found[7] ?? '').padEnd(3, '0').slice(0, 3)));
}
