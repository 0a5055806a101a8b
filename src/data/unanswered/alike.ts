// Whether a stored value is the one that was sent. Databases write dates, fractions and texts in ways of their own.
import { readDate } from '../formats/dates';
import { keyFields, type Row, valueIn } from '../records';
import { sentOf } from '../rowset/ownChanges';
import { isEmpty } from '../values';
import { type Doubt, doubtOf } from './doubts';
import { idOf } from './seen';

const NUMBER = /^-?(0|[1-9]\d*)(\.\d+)?$/;
const DAY = /^\d{4}[-/]\d|^\d{1,2}\/\d{1,2}\/\d{4}/;
const FLAGS: Record<string, string> = { true: '1', false: '0' };

export const isDate = (value: unknown): boolean => DAY.test(`${value ?? ''}`);

const asText = (value: unknown): string => {
  const text = `${value ?? ''}`.replace(/\r\n?/g, '\n').trimEnd();
  return valueIn(FLAGS, text) === undefined ? text : FLAGS[text];
};

const places = (number: string): number => number.split('.')[1]?.length ?? 0;

/** A column may keep fewer decimals than were sent, but two at least; behind the ninth stands the noise of binary fractions. */
function sameNumber(sent: string, stored: string): boolean {
  const kept = Math.min(Math.max(2, places(stored)), 9);
  return Math.abs(Number(sent) - Number(stored)) <= 0.5001 * 10 ** -kept;
}

/** Parts of a second may be lost, and a column of days has no time. */
function sameTime(one: unknown, other: unknown): boolean {
  const [a, b] = [readDate(one), readDate(other)];
  if (!a || !b) return false;
  const isDay = (date: Date): boolean => !date.getHours() && !date.getMinutes() && !date.getSeconds();
  return Math.abs(a.getTime() - b.getTime()) < 1000 || (a.toDateString() === b.toDateString() && (isDay(a) || isDay(b)));
}

export function isSameValue(sent: unknown, stored: unknown): boolean {
  const [one, other] = [asText(sent), asText(stored)];
  if (one === other) return true;
  if (NUMBER.test(one) && NUMBER.test(other)) return sameNumber(one, other);
  return isDate(one) && isDate(other) && sameTime(one, other);
}

/** What was sent of a row, without the fields, keys for example, that were left to the server. */
export const givenOf = (sent: Row, fields: string): Row =>
  Object.fromEntries(Object.entries(sent).filter(([field, value]) => !isEmpty(value) || !keyFields(fields).includes(field)));

/** The fields in which the stored row differs; what it lacks is not compared. */
export const differences = (given: Row, stored: Row): string[] =>
  Object.keys(given).filter((field) => field in stored && !isSameValue(given[field], stored[field]));

/**
 * Rows that have been read, without the records that may be lost new ones of the user's own: these stand beside them already. What was left empty may
 * have been filled by the server.
 */
export function withoutLost(read: readonly Row[], own: readonly Row[], keys: string): Row[] {
  const lost = own.flatMap((row) => doubtOf(row) ?? []);
  const isOwn = (row: Row, { sent, ids, record }: Doubt): boolean =>
    record
      ? idOf(record, keys) === idOf(row, keys)
      : !ids.includes(idOf(row, keys)) && !differences(givenOf(sent, Object.keys(sent).join()), row).length;
  return read.filter((row) => {
    const at = lost.findIndex((doubt) => isOwn(row, doubt));
    return at < 0 || !lost.splice(at, 1).length;
  });
}

/** The same words, written in capitals, cut off or with something added. */
function isSameText(sent: unknown, stored: unknown): boolean {
  const [one, other] = [sent, stored].map((value) => asText(value).toLowerCase().trim());
  return /\p{L}/u.test(one) && !!other && (one.includes(other) || other.includes(one));
}

/** The server may have altered what it stored: more than half of what was entered is still there. */
export function resembles(given: Row, stored: Row): boolean {
  const entered = Object.keys(given).filter((field) => !isEmpty(given[field]) && field in stored);
  const left = entered.filter((field) => isSameValue(given[field], stored[field]) || isSameText(given[field], stored[field]));
  return left.length * 2 > entered.length;
}

/** Whether a stored row is as it was, but for what a save without an answer has sent. */
export const isOwnWork = (before: Row, stored: Row): boolean =>
  Object.keys(stored).every((field) =>
    [before[field], ...(sentOf(before)?.get(field) ?? [])].some((value) => isSameValue(value, stored[field])),
  );
