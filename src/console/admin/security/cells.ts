// Dates and times as the server gives them, and how the cells of these pages show them.
import { escapeText } from '../../../data/markup';
import type { Row } from '../../../data/records';
import { text } from '../../../data/texts';
import { asText } from '../../../data/values';
import { readStored, writeStored } from '../../../kit/desktop/fields/storedDates';

const DAY = 24 * 60 * 60 * 1000;

const red = (words: string): string => `<span class="cell-bad">${escapeText(words)}</span>`;

/** Of 8 digits, as these pages write days; anything else stays. */
export function dateText(value: unknown): unknown {
  const [, year, month, day] = /^(....)(..)(..)$/.exec(asText(value)) ?? [];
  const date = day && readStored(`${year}-${month}-${day}`);
  return date ? writeStored(date) : value;
}

/** The same of 6 digits. */
export const timeText = (value: unknown): unknown => (asText(value).length === 6 ? asText(value).replace(/^(..)(..)/, '$1:$2:') : value);

const period = (date: unknown, time: unknown): string => (date && time ? escapeText(`${date} ${time}`) : '');

/** Since when an agent no longer acts, in the time of this place. */
function endOf({ END_DATE: date, END_TIME: time }: Row): number {
  const day = readStored(asText(date));
  const [, hours, minutes, seconds] = /^(\d+):(\d+):(\d+)$/.exec(asText(time)) ?? [];
  return day && seconds ? day.setHours(Number(hours), Number(minutes), Number(seconds)) : Number.NaN;
}

export const cells = {
  formatUserType(type: unknown): string {
    if (type === 'V' || type === 'X') return red(text(type === 'V' ? 'inactive' : 'disabled'));
    return escapeText(type === 'S' ? text('admin') : `${type === 'C' ? text('cloud') : ''}${text('user')}`);
  },

  /** Red once the whole day has passed. */
  formatExpiryDate(value: unknown): string {
    const date = value ? readStored(asText(value)) : undefined;
    if (!date) return escapeText(value);
    const shown = writeStored(date);
    return Date.now() - date.setHours(0, 0, 0, 0) > DAY ? red(shown) : escapeText(shown);
  },

  formatLogonDatetime(value: unknown, { LASTDATE: date, LASTTIME: time }: Row): string {
    const isKnown = asText(date).length === 8 && asText(time).length === 6;
    return escapeText(isKnown ? `${dateText(date)} ${timeText(time)}` : value);
  },

  formatStartDatetime: (_value: unknown, { START_DATE: date, START_TIME: time }: Row): string => period(date, time),
  formatEndDatetime: (_value: unknown, { END_DATE: date, END_TIME: time }: Row): string => period(date, time),

  formartParAgent: (value: unknown): string =>
    value === 'Y' ? `<span class="icon-ok cell-check" role="img" aria-label="${escapeText(text('Yes'))}"></span>` : '',

  styleAgent: (_index: number, row: Row): string | undefined => (endOf(row) < Date.now() ? 'color:#f00;' : undefined),
};
