// Default values by rule texts. What a rule needs of the page comes in as functions.
import { formatDate } from '../formats/dates';
import type { Row } from '../records';
import { findRule } from './text';

/** Gives a value, or undefined or null for none. */
export type DefaultRule = (args: unknown[]) => unknown;
export type DefaultRules = Record<string, DefaultRule | undefined>;

type Day = (year: number, month: number) => Date;

/** Months count from 0; day 0 is the last of the month before. */
export const DATE_WORDS: Record<string, Day> = {
  today: () => new Date(),
  firstday: (year, month) => new Date(year, month, 1),
  lastday: (year, month) => new Date(year, month + 1, 0),
  firstdaylm: (year, month) => new Date(year, month - 1, 1),
  lastdaylm: (year, month) => new Date(year, month, 0),
  firstdayty: (year) => new Date(year, 0, 1),
  lastdayty: (year) => new Date(year, 11, 31),
  firstdayly: (year) => new Date(year - 1, 0, 1),
  lastdayly: (year) => new Date(year - 1, 11, 31),
};

/** The day that a date word names, written in the pattern; undefined for any other word. */
export function dayOf(word: string, words: Record<string, Day> = DATE_WORDS, pattern = 'yyyy/MM/dd'): string | undefined {
  const today = new Date();
  const day = Object.prototype.hasOwnProperty.call(words, word) ? words[word] : undefined;
  return day && formatDate(day(today.getFullYear(), today.getMonth()), pattern);
}

/** What the rules that all families share ask of the page. */
export interface RulePage {
  callFunction(name: string, argument: unknown): unknown;
  /** The row that the rule `row` reads. */
  row(): Row | null | undefined;
  /** A member of the client's information. */
  client(member: string): unknown;
  /** The date words of the family, and how it writes dates. */
  words?: Record<string, Day>;
  pattern?: string;
}

export const sharedDefaults = ({ callFunction, row, client, words, pattern }: RulePage) =>
  ({
    /** A fixed value: `constant['N']`. */
    constant: ([value]) => value,
    /**
     * `varaible['today']`, spelt so. "firstday" and "lastday" are those of this month, with "lm" behind them those of the last one, with "ty" and "ly"
     * those of this year and the last. Any other word is looked up in what the log-on tells of the user, such as `varaible['UserID']`.
     */
    varaible: ([word]) => dayOf(`${word}`, words, pattern) ?? client(`${word}`),
    /** What a function of the page answers: `function['nextNumber']`. */
    function: ([name, argument]) => callFunction(`${name}`, argument),
    /** A field of the record in which a lookup is opened, for the lookup's conditions: `row['CITY']`. */
    row: ([field]) => row()?.[`${field}`],
  }) satisfies DefaultRules;

export type SharedDefaults = ReturnType<typeof sharedDefaults>;

/** The next number of a sequence over rows, filled up with zeros to the width. */
export function nextNumber(rows: readonly Row[], [field, width, first, step]: unknown[]): string {
  const numbers = rows.map((row) => Number.parseInt(`${row[`${field}`] ?? ''}`, 10)).filter((number) => !Number.isNaN(number));
  const max = numbers.reduce((most, number) => Math.max(most, number), -1);
  return `${max < 0 ? first : max + Number(step)}`.padStart(Number(width) || 0, '0');
}

/** The value that a rule text gives; an empty text and a name that the table lacks give none. */
export function defaultValue(rules: DefaultRules, text: string | null | undefined): unknown {
  const found = findRule(rules, text);
  return found?.rule(found.args);
}
