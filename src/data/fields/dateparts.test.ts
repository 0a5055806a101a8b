/*
 * Checks how a pattern decides the order of the lists, how a stored text passes through
 * readDateParts and writeParts, and how long a month is. The middle table makes the round trip
 * with one pattern, so a text already in that pattern must come back unchanged, even with parts
 * left empty.
 */
import { describe, expect, it } from 'vitest';
import { daysIn, layoutOf, readDateParts, writeParts } from './dateparts';

const CHINESE = 'yyyy年mm月dd日';
const ENGLISH = 'yyyyYear mmMonth ddDay ';

describe('dates in lists', () => {
  it.each([
    ['yyyy-mm-dd', { onlyym: false, mgn: false, yearsequence: 0, monthsequence: 1, daysequence: 2 }],
    ['dd/mm/YYY', { onlyym: false, mgn: true, yearsequence: 2, monthsequence: 1, daysequence: 0 }],
    ['mm/yyyy', { onlyym: true, mgn: false, yearsequence: 1, monthsequence: 0 }],
    [ENGLISH, { onlyym: false, mgn: false, yearsequence: 0, monthsequence: 1, daysequence: 2 }],
  ])('%s has its lists in order', (format, layout) => {
    expect(layoutOf(format)).toEqual(layout);
  });

  // A whole date under a YYY pattern loses 1911 years: 2009 becomes 98. "--" is accepted because
  // it equals the pattern written with three empty parts.
  it.each([
    ['2024-05-03', 'yyyy-mm-dd', '2024-05-03'],
    ['2024-05-03T00:00:00', 'yyyy-mm-dd', '2024-05-03'],
    ['2024年05月03日', CHINESE, '2024年05月03日'],
    ['2024Year 05Month 03Day ', ENGLISH, '2024Year 05Month 03Day '],
    ['113/02/10', 'YYY/mm/dd', '113/02/10'],
    ['99/12/31', 'YYY/mm/dd', '99/12/31'],
    ['099/12/31', 'YYY/mm/dd', '099/12/31'],
    ['991231', 'YYYmmdd', '991231'],
    ['0991231', 'YYYmmdd', '0991231'],
    ['31/12/99', 'dd/mm/YYY', '31/12/99'],
    ['2009-12-31T00:00:00', 'YYY/mm/dd', '98/12/31'],
    ['2024--', 'yyyy-mm-dd', '2024--'],
    ['--', 'yyyy-mm-dd', '--'],
    ['2024-05', 'yyyy-mm', '2024-05'],
  ])('%s in %s is written as %s', (text, format, written) => {
    const parts = readDateParts(text, format);
    expect(parts && writeParts(format, parts)).toBe(written);
  });

  it('knows no date in other texts', () => {
    expect(readDateParts('unknown', 'yyyy-mm-dd')).toBeUndefined();
  });

  // 1900 has no leap day, as a century not divisible by 400.
  it.each([
    [2024, 2, 29],
    [2023, 2, 28],
    [1900, 2, 28],
    [2024, '12', 31],
    ['', 2, undefined],
    [2024, '', undefined],
  ])('%s-%s has %s days', (year, month, days) => {
    expect(daysIn(year, month)).toBe(days);
  });
});
