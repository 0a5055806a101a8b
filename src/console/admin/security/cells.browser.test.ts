// Dates, times and kinds of users, as their cells show them.
import { expect, test } from 'vitest';
import '../../../bundles/desktopkit';
import { writeStored } from '../../../kit/desktop/fields/storedDates';
import { cells } from './cells';
import { organisation } from './organisation';

/** Markup as its text, with "!" before what is red. */
const shown = (markup: string): string => markup.replace(/<span class="cell-bad">/, '!').replace(/<.*?>/g, '');
const inDays = (days: number): string => writeStored(new Date(Date.now() + days * 24 * 3600 * 1000));

// The letters are matched by case: a small c is an ordinary user like null, not a cloud user.
test.each([
  ['S', 'Admin'],
  ['C', 'Cloud User '],
  ['V', '!Inactive'],
  ['X', '!Disabled'],
  ['c', 'User '],
  [null, 'User '],
])('users of type %j are called "%s"', (type, name) => {
  expect(shown(cells.formatUserType(type))).toBe(name);
});

test('what has ended is red: a user the day after his last one, an agent at the very second', () => {
  const [today, yesterday] = [inDays(0), inDays(-1)];
  // Red needs more than 24 hours since the start of the stored day, so yesterday is red and today
  // is not. What is no date comes back escaped, and not red.
  expect(['', today, yesterday, '<b>'].map((value) => shown(cells.formatExpiryDate(value)))).toEqual([
    '',
    today,
    `!${yesterday}`,
    '&lt;b&gt;',
  ]);
  const at = (ms: number) => {
    const end = new Date(Date.now() + ms);
    // Times are kept in whole seconds, so the ends lie a minute off now; with a few milliseconds
    // the cut could turn a coming end into a past one.
    return { END_DATE: writeStored(end), END_TIME: end.toTimeString().slice(0, 8) };
  };
  // The last two have no readable time: endOf gives NaN, which is never less than now, so they are
  // not red.
  const ends = [at(-60_000), at(60_000), { END_DATE: '', END_TIME: '' }, { END_DATE: today, END_TIME: 'noon' }];
  expect(ends.map((row) => cells.styleAgent(0, row))).toEqual(['color:#f00;', undefined, undefined, undefined]);
});

test('dates of 8 digits and times of 6 are written out; others stay as they are', () => {
  const last = (LASTDATE: unknown, LASTTIME: unknown) => cells.formatLogonDatetime(LASTDATE, { LASTDATE, LASTTIME });
  expect([last('20260105', '093000'), last('2026010', '093000'), last(null, null)]).toEqual(['2026-01-05 09:30:00', '2026010', '']);
  // Only whole forms are rewritten: START_TIME has 4 digits and END_DATE is no run of 8, so both
  // stay, and NOTE stays though it looks like a day.
  const row = { START_DATE: '20260105', START_TIME: '0930', END_DATE: '2026-01-06', END_TIME: '235959', NOTE: '20260105' };
  const { rows, keys } = organisation.loadAgentFilter({ rows: [row], total: 1, keys: 'AGENT' });
  expect([rows, keys]).toEqual([[{ ...row, START_DATE: '2026-01-05', END_TIME: '23:59:59' }], 'AGENT']);
  expect([cells.formatStartDatetime('', rows[0]), cells.formatEndDatetime('', { END_DATE: '2026-01-06' })]).toEqual([
    '2026-01-05 0930',
    '',
  ]);
});
