// Appointments in rows: how their moments are read from date and time fields, and written back.
import { formatDate, readDate } from './formats/dates';
import type { Row } from './records';

export interface ScheduleFields {
  /** The field with the appointment's title. */
  titleField?: string;
  /** The field with its further text. */
  textField?: string;
  /** The field with the day on which it starts, and with the time as long as there is no `timeFromField`. */
  dateField?: string;
  /** The field with the day on which it ends; without one it ends on the day on which it starts. */
  dateToField?: string;
  /** The field with the time at which it starts. */
  timeFromField?: string;
  /** The field with the time at which it ends. */
  timeToField?: string;
  /** How changed dates are stored: "varchar8" as 20240503, "datetime" as 2024-05-03; without it a date that carries no time as the former. */
  dateFormat?: 'varchar8' | 'datetime' | (string & {});
  /** How changed times are stored: "HH:mm" as 09:30, else as 0930. */
  timeFormat?: 'HH:mm' | (string & {});
}

export interface ScheduleEvent {
  /** Position of the row in the answer. */
  id: number;
  title: unknown;
  text: unknown;
  /** The event's colour, by a class name. */
  class?: string;
  /** The row itself; a save changes it in place. */
  row: Row;
  /** Milliseconds; NaN for a moment that cannot be read. */
  start: number;
  end: number;
}

/** Both ends of an appointment. */
type Ends = Pick<ScheduleEvent, 'start' | 'end'>;

/** Hours and minutes of a time text: 08:30, 0830 or the number 830. */
function clock(text: string): [hour: number, minute: number] {
  const parts = /^(\d{1,2}):?(\d{2})(?!\d$)/.exec(text);
  const number = Number.parseInt(text, 10) || 0;
  return parts ? [Number(parts[1]), Number(parts[2])] : [Math.floor(number / 100), number % 100];
}

/** A moment on the device's own clock, whatever zone its date text names; NaN when the date cannot be read. */
export function momentOf(date: unknown, time: unknown): number {
  const found = readDate(date);
  if (!found) return Number.NaN;
  const text = `${time ?? ''}`.trim();
  return text ? new Date(found).setHours(...clock(text)) : found.getTime();
}

export function eventOf(row: Row, id: number, fields: ScheduleFields, itemClass?: string): ScheduleEvent {
  const value = (field?: string): unknown => (field ? row[field] : undefined);
  return {
    id,
    title: value(fields.titleField),
    text: value(fields.textField),
    class: itemClass,
    row,
    start: momentOf(value(fields.dateField), value(fields.timeFromField)),
    end: momentOf(value(fields.dateToField || fields.dateField), value(fields.timeToField)),
  };
}

/** Where an appointment ends that begins at another time: as long after it as before. Without a day of its own the end stays on that of the start. */
export function endAfter(start: number, before: Ends, { dateToField }: ScheduleFields): number {
  const end = start + before.end - before.start;
  return dateToField ? end : Math.min(end, new Date(start).setHours(23, 59, 0, 0));
}

/** Whether an appointment would be stored as one that ends before it begins. */
export function endsBefore(start: Date | undefined, end: Date | undefined, { dateToField }: ScheduleFields): boolean {
  if (!start || !end) return false;
  return (dateToField ? end.getTime() : new Date(start).setHours(end.getHours(), end.getMinutes())) < start.getTime();
}

const isMidnight = (time: number): boolean => new Date(time).getHours() + new Date(time).getMinutes() === 0;

/** An appointment without any time of day takes its whole days. */
export const isAllDay = ({ start, end }: { start: number; end: number }): boolean =>
  isMidnight(start) && (Number.isNaN(end) || (end >= start && isMidnight(end)));

/**
 * Writes both moments into the row's fields, as far as they differ from those that the user has seen: a day without a time gets none by being
 * moved. One that is empty or cannot be read leaves its fields as they were.
 */
export function writeMoments(row: Row, start: Date | undefined, end: Date | undefined, fields: ScheduleFields, seen?: Ends): void {
  const { dateField, dateToField, timeFromField, timeToField, dateFormat, timeFormat } = fields;
  const write = (moment: Date | undefined, before = Number.NaN, day?: string, time?: string): void => {
    if (!moment) return;
    const differs = (pattern: string): boolean =>
      Number.isNaN(before) || formatDate(moment, pattern) !== formatDate(new Date(before), pattern);
    const carriesTime = !time && dateFormat !== 'varchar8';
    const pattern = carriesTime ? 'yyyy-MM-dd hh:mm:00' : dateFormat === 'datetime' ? 'yyyy-MM-dd' : 'yyyyMMdd';
    if (day && differs(pattern)) row[day] = formatDate(moment, pattern);
    if (time && differs('hhmm')) row[time] = formatDate(moment, timeFormat === 'HH:mm' ? 'hh:mm' : 'hhmm');
  };
  write(start, seen?.start, dateField, timeFromField);
  write(end, seen?.end, dateToField, timeToField);
}

const HOUR = 3_600_000;

/**
 * Writes the moments of an appointment that was moved by hand. Without an end of its own it leaves empty end fields empty; an end time
 * that would no longer follow the start becomes an hour later, as calendars show it.
 */
export function moveEvent(event: ScheduleEvent, start: Date, end: Date | undefined, fields: ScheduleFields): void {
  const { row, end: before } = event;
  const { timeToField = '' } = fields;
  const time = row[timeToField];
  const isTimed = `${time ?? ''}`.trim() !== '';
  const usual = isTimed ? new Date(start.getTime() + HOUR) : start;
  writeMoments(row, start, end ?? (Number.isNaN(before) ? undefined : usual), fields, event);
  if (!end && !isTimed && timeToField) row[timeToField] = time;
}
