/*
 * Checks date and time texts in both directions: a stored value is shown by a format and read
 * back, typed text is turned into a stored date or refused, and clock times get their half of the
 * day.
 */
import { describe, expect, it } from 'vitest';
import { getFormatedValue } from '../values/formatter';
import { clockText, readTyped, readValue, storedText } from './dateTexts';

/**
 * A fixed day, 23 December 2026 as months count from 0, so that results don't hang on when the
 * tests run.
 */
const today = new Date(2026, 11, 23);
const stored = (text: string, format: string): string | undefined => {
  const date = readTyped(text, format, today);
  return date && storedText(date, format);
};

describe('a date box', () => {
  // `YYY` and `YY` count years from 1911: 2015 - 1911 = 104. `YY` keeps two digits, so 04 must
  // come back as 104, thus 2015, and not as 1915.
  it.each([
    ['2015-08-28', 'yyyy/mm/dd', '2015/08/28'],
    ['2015-08-28T23:10:00', 'yyyy/mm/dd', '2015/08/28'],
    ['2015-08-28', 'YYY/mm/dd', '104/08/28'],
    ['1988-01-05', 'YYY.mm.dd', '077.01.05'],
    ['2015-08', 'YYY/mm', '104/08'],
    ['2010-12-31', 'YY-mm-dd', '99-12-31'],
    ['2015-12-31', 'YY-mm-dd', '04-12-31'],
    ['2015-12-31', 'dd.mm.yy', '31.12.15'],
  ])('shows %s by %s as %s and reads it again', (value, format, shown) => {
    expect(getFormatedValue(readValue(value), `D-${format}`)).toBe(shown);
    expect(stored(shown, format)).toBe(value.slice(0, 10));
  });

  // Separators may differ from the format's, but the order of the parts may not: `28.3.27` is a
  // date by `dd.mm.yyyy` and refused by `yyyy/mm/dd`.
  it.each([
    ['104/8/5', 'YYY/mm/dd', '2015-08-05'],
    ['1040805', 'YYY/mm/dd', '2015-08-05'],
    ['99/8/5', 'YYY/mm/dd', '2010-08-05'],
    ['5.8.99', 'YYY/mm/dd', undefined],
    ['104.8.5', 'YYY/mm/dd', '2015-08-05'],
    ['104/08/05', 'YY/mm/dd', '2015-08-05'],
    ['2015-08-05', 'YYY/mm/dd', '2015-08-05'],
    ['15/8/5', 'yyyy/mm/dd', '2015-08-05'],
    ['28.3.27', 'yyyy/mm/dd', undefined],
    ['2027.3.28', 'yyyy/mm/dd', '2027-03-28'],
    ['28.3.27', 'dd.mm.yyyy', '2027-03-28'],
    ['27-3-28', 'dd.mm.yyyy', undefined],
    ['28-3-2027', 'dd.mm.yyyy', '2027-03-28'],
    ['20150805', 'yyyy/mm/dd', '2015-08-05'],
    ['2015/02/30', 'yyyy/mm/dd', undefined],
    ['soon', 'yyyy/mm/dd', undefined],
    ['115/12/24', 'yyyy/mm/dd', undefined],
  ])('takes the typed %s by %s as %s', (text, format, value) => expect(stored(text, format)).toBe(value));
});

// Only times of the form `HH:MM` get a suffix; 18:45 loses twelve hours, yet 00:15 keeps its
// zeros.
it.each([
  ['08:05', '08:05 AM'],
  ['12:30', '12:30 PM'],
  ['18:45', '06:45 PM'],
  ['00:15', '00:15 AM'],
  ['8:05', '8:05'],
  ['08:05:00', '08:05:00'],
  ['later', 'later'],
  [null, ''],
])('a time box shows %s as %s', (value, shown) => expect(clockText(value)).toBe(shown));
