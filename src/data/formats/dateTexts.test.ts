/*
 * Checks the way of a date from a stored or typed text to a Date and back into a pattern. Stored
 * texts go through readDate; typed ones go through readTyped, which turns to readDate when the
 * pattern yields no year. The last tables check the time of day and the raw parts on their own.
 */
import { describe, expect, it } from 'vitest';
import { readDate } from './dates';
import { fromDigits, readClock, readParts, readTyped, splitPattern, toDigits, writeDate } from './dateTexts';

const DAY = 'yyyy-mm-dd';
const TIME = 'yyyy-mm-dd hh:ii';

describe('stored dates', () => {
  it.each([
    ['2024-05-03T00:00:00', 'yyyy/mm/dd', '2024/05/03'],
    ['2024-05-03 10:20:30.500', TIME, '2024-05-03 10:20'],
    ['2024-05-03T10:20:30.123Z', TIME, '2024-05-03 10:20'],
    ['2024-05-03T10:20:30.1234567+08:00', TIME, '2024-05-03 10:20'],
    ['2024-05-03T10:20:30-0500', TIME, '2024-05-03 10:20'],
    ['2024-05-03T23:59:00Z', DAY, '2024-05-03'],
    ['2024/5/3', DAY, '2024-05-03'],
    ['2024-05-03', 'YYY/mm/dd', '113/05/03'],
    ['2009-12-31', 'YYY/mm/dd', '98/12/31'],
  ])('%s as %s', (stored, pattern, shown) => {
    expect(writeDate(readDate(stored) as Date, pattern)).toBe(shown);
  });

  // February 30 rolls over into March, which no longer matches the month asked for; "99/05/03"
  // lacks a year of four digits.
  it.each(['', 'soon', '2024-02-30', '99/05/03', 'Order 2024'])('"%s" is none', (stored) => {
    expect(readDate(stored)).toBeUndefined();
  });

  it.each([
    ['20240503', '2024-05-03'],
    [' 20240503 ', '2024-05-03'],
    ['2024053', ''],
    ['', ''],
    [null, ''],
  ])('eight digits: %s', (digits, text) => {
    expect(fromDigits(digits)).toBe(text);
    if (text) expect(toDigits(text)).toBe('20240503');
  });
});

// "0990503" gives the era year 099, so 99 + 1911 = 2010, and is written as "99" again.
// "2024-05-03" doesn't follow dd/mm/yyyy, as no separator comes after its first two digits, and is
// read as a stored date.
describe('typed dates', () => {
  it.each([
    ['2024/5/3', DAY, '2024-05-03'],
    ['20240503', DAY, '2024-05-03'],
    ['2024-05-03', 'dd/mm/yyyy', '03/05/2024'],
    ['3/5/2024', 'dd/mm/yyyy', '03/05/2024'],
    ['202405031020', TIME, '2024-05-03 10:20'],
    ['2024-05-03', TIME, '2024-05-03 00:00'],
    ['99/5/3', 'YYY/mm/dd', '99/05/03'],
    ['0990503', 'YYY/mm/dd', '99/05/03'],
    ['2024-05', 'yyyy-mm', '2024-05'],
  ])('%s for %s', (typed, pattern, text) => {
    expect(writeDate(readTyped(typed, pattern) as Date, pattern)).toBe(text);
  });

  // "May" does follow the pattern, with "M" and "a" taken as separators and all parts empty;
  // having no year, it goes to readDate, which finds none.
  it.each(['2024-13-01', '2024-05', '12', 'May'])('%s is none', (typed) => {
    expect(readTyped(typed, DAY)).toBeUndefined();
  });
});

// With a half of the day the hour is first taken modulo 12: 6 PM is 6 + 12 = 18, and 12:05 in the
// morning is hour 0.
it.each([
  ['9:05', 9],
  ['0905', 9],
  ['2024-05-03T09:05:30Z', 9],
  ['6:05 PM', 18],
  ['下午 6:05', 18],
  ['6:05下午', 18],
  ['2024/5/3 上午12:05', 0],
  ['晚上 6:05', undefined],
])('the time in "%s" is in hour %s', (text, hour) => expect(readClock(text)?.getHours()).toBe(hour));

describe('parts of a text', () => {
  it.each([
    ['113/05/03', 'YYY/mm/dd', ['113', '05', '03']],
    ['99/05/03', 'YYY/mm/dd', ['99', '05', '03']],
    ['990503', 'YYYmmdd', ['99', '05', '03']],
    ['113//03', 'YYY/mm/dd', ['113', '', '03']],
    ['//', 'YYY/mm/dd', ['', '', '']],
    ['99年05月03日', 'YYY年mm月dd日', ['99', '05', '03']],
  ])('%s by %s', (text, pattern, parts) => {
    // The parts are keyed by letter in the pattern's order, so their values compare as a list.
    expect(Object.values(readParts(text, splitPattern(pattern)) ?? {})).toEqual(parts);
  });
});
