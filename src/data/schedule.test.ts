/*
 * Checks how appointments pass between row fields and moments on the device's own clock. Readings
 * are compared with moments built by a local helper, so the expectations hold in whatever zone the
 * tests run. The writing cases go out through `writeMoments` and come back through `eventOf`,
 * while the moving cases first read an event, since its old start and end decide which fields
 * change.
 */
import { expect, it } from 'vitest';
import { endAfter, endsBefore, eventOf, momentOf, moveEvent, type ScheduleFields, writeMoments } from './schedule';

/**
 * Months count from zero, so 1 is February, which has 28 days in 2018: day 29 rolls over to 1
 * March.
 */
const at = (day: number, hour = 0, minute = 0): number => new Date(2018, 1, day, hour, minute).getTime();

// A filled time field replaces the time in the date text, whose zone is ignored. The text '5' is
// too short for the hour and minute pattern, so it is split as a number: 0 hundreds and 5 left,
// hence 00:05.
it.each([
  ['20180227', '', at(27)],
  ['20180227', '0830', at(27, 8, 30)],
  ['2018-02-27', '08:30', at(27, 8, 30)],
  ['2018-02-27', '08:30:00', at(27, 8, 30)],
  ['2018-02-27', 830, at(27, 8, 30)],
  ['2018-02-27', '0000', at(27)],
  ['2018-02-27', '5', at(27, 0, 5)],
  ['2018-02-27T14:05:00Z', null, at(27, 14, 5)],
  ['2018-02-27T14:05:00+08:00', '', at(27, 14, 5)],
  ['2018/2/27 14:05:00.000', undefined, at(27, 14, 5)],
  ['2018-02-27 14:05:00', '09:00', at(27, 9)],
  ['', '0830', Number.NaN],
  ['soon', '', Number.NaN],
])('the moment of %s and %s', (date, time, moment) => expect(momentOf(date, time)).toBe(moment));

it('ends on the start date without an end date', () => {
  const row = { D: '20180227', F: '09:00', T: '10:30', N: 'Call' };
  const event = eventOf(
    row,
    4,
    { titleField: 'N', dateField: 'D', timeFromField: 'F', timeToField: 'T', timeFormat: 'HH:mm' },
    'event-info',
  );
  expect(event).toEqual({ id: 4, title: 'Call', text: undefined, class: 'event-info', row, start: at(27, 9), end: at(27, 10, 30) });
  // `toEqual` would accept a copy, but `moveEvent` writes into `event.row`, so it must be the same
  // object.
  expect(event.row).toBe(row);
});

const fields = { dateField: 'D', dateToField: 'E' };
const times = { timeFromField: 'F', timeToField: 'T' };
it.each<[string, ScheduleFields, object]>([
  [
    'a date text and times',
    { ...fields, ...times, dateFormat: 'datetime', timeFormat: 'HH:mm' },
    { D: '2018-02-27', E: '2018-02-28', F: '14:05', T: '09:00' },
  ],
  ['a date text that carries the time', { ...fields, dateFormat: 'datetime' }, { D: '2018-02-27 14:05:00', E: '2018-02-28 09:00:00' }],
  ['eight digits and four', { ...fields, ...times, dateFormat: 'varchar8' }, { D: '20180227', E: '20180228', F: '1405', T: '0900' }],
  ['eight digits alone', { ...fields, dateFormat: 'varchar8' }, { D: '20180227', E: '20180228' }],
  ['another format with times', { ...fields, ...times }, { D: '20180227', E: '20180228', F: '1405', T: '0900' }],
  ['another format without', fields, { D: '2018-02-27 14:05:00', E: '2018-02-28 09:00:00' }],
  ['no end fields', { dateField: 'D', timeFromField: 'F' }, { D: '20180227', F: '1405' }],
])('writes %s, and reads it back', (_, options, expected) => {
  const row = {};
  writeMoments(row, new Date(at(27, 14, 5)), new Date(at(28, 9)), options);
  expect(row).toEqual(expected);
  const { start } = eventOf(row, 0, options);
  // With varchar8 and no time field only the day is stored, so the start reads back as midnight.
  expect(start).toBe(options.timeFromField || options.dateFormat !== 'varchar8' ? at(27, 14, 5) : at(27));
});

it('leaves the fields of an empty or unreadable moment as they were', () => {
  const row = { D: 'old', E: 'old', F: 'old', T: 'old' };
  writeMoments(row, undefined, undefined, { ...fields, ...times });
  expect(row).toEqual({ D: 'old', E: 'old', F: 'old', T: 'old' });
});

// With an end date alone, T briefly becomes 1405 and is then put back to null. The time 0000
// counts as filled, so that end lands an hour after the new start, at 1505.
it.each([
  ['an end', { E: '20180227', T: '0900' }, at(28, 15), { E: '20180228', T: '1500' }],
  ['no end at all', { E: null, T: '' }, undefined, { E: null, T: '' }],
  ['an end date alone', { E: '20180227', T: null }, undefined, { E: '20180228', T: null }],
  ['a whole day until now', { E: '20180227', T: '0000' }, undefined, { E: '20180228', T: '1505' }],
])('moves an appointment with %s', (_, ends, end, expected) => {
  const options = { ...fields, ...times, dateFormat: 'varchar8' };
  const row = { D: '20180227', F: '0000', ...ends };
  moveEvent(eventOf(row, 0, options), new Date(at(28, 14, 5)), end ? new Date(end) : undefined, options);
  expect(row).toEqual({ D: '20180228', F: '1405', ...expected });
});

it('a whole day without times gets none by being moved', () => {
  const options = { ...fields, ...times, dateFormat: 'varchar8' };
  const row = { D: '20180227', E: '20180227', F: null, T: '' };
  // Midnight to midnight leaves hhmm unchanged, so only the dates are written.
  moveEvent(eventOf(row, 0, options), new Date(at(28)), new Date(at(28)), options);
  expect(row).toEqual({ D: '20180228', E: '20180228', F: null, T: '' });
});

it('an end without a day of its own stays on that of the start', () => {
  const before = { start: at(27, 9), end: at(27, 11) };
  // Two hours from 23:00 reach 01:00 the next day, or stop at 23:59 without an end date field.
  expect([fields, {}].map((own) => endAfter(at(28, 23), before, own))).toEqual([at(29, 1), at(28, 23, 59)]);
  const [start, end] = [new Date(at(27, 9)), new Date(at(28, 8))];
  // Without an end date field, 08:00 is set on the start's day and falls before 09:00.
  expect([fields, {}].map((own) => endsBefore(start, end, own))).toEqual([false, true]);
  expect(endsBefore(end, start, fields)).toBe(true);
});
