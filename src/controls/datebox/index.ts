// A date field: its text follows a pattern, and its button opens a calendar.
import $ from 'jquery';
import { notTaken } from '../../core/form/fields';
import { addButton, buttonOf, lockInput, onEntered, writeInput, writtenIn } from '../../core/inputButton';
import { readDate } from '../../data/formats/dates';
import { fromDigits, readClock, readTyped, toDigits, writeDate } from '../../data/formats/dateTexts';
import { text } from '../../data/texts';
import { begin, type Control, contextOf, createObj, guard, optionsOf } from '../../kit/control/registry';
import { pickDate } from '../../kit/datePicker';

export interface DateboxOptions {
  /** How the date is written and stored: "yyyy-mm-dd" without it. "mm" is the month, "ii" the minutes: "yyyy/mm/dd hh:ii". */
  format?: string;
  /** What is picked: "month" a day, "hour" also the time, "year" a month, "decade" a year, "time" a time. */
  minView?: 'month' | 'hour' | 'year' | 'decade' | 'time' | (string & {});
  /** Where the calendar opens: "top-right", "top-left", "bottom-left"; else below the field, where it has room. */
  pickerPosition?: string;
  /** A selector of the element that the calendar stands in; else the page. */
  container?: string;
  /** Dates are picked, never typed. */
  selectOnly?: boolean;
  /** "varchar8" stores the date as eight digits, 20240503. */
  dataType?: 'varchar8' | (string & {});
  /** Nothing reads it: the calendar opens at the date of the field. */
  startView?: string;
  /** A date has been picked, or the field has been left. */
  onSelect?: (this: JQuery & HTMLInputElement, text: string) => void;
}

const inputs = (set: JQuery): HTMLInputElement[] => set.get() as HTMLInputElement[];
const formatOf = (input: HTMLInputElement): string => $(input).datebox('options').format ?? '';

function tell(input: HTMLInputElement): void {
  const { onSelect } = $(input).datebox('options');
  if (onSelect) guard('datebox onSelect', input, () => onSelect.call(contextOf(input), input.value), undefined);
}

/** What was typed; a pattern without a year takes a time. */
const readEntry = (entry: string, format: string): Date | undefined =>
  readTyped(entry, format) ?? (!/y/i.test(format) && format.includes('h') ? readClock(entry) : undefined);

/** Whether it is a date as the pattern writes it, which stays as it is: in 05/03 the day may stand first. */
function isWritten(value: unknown, format: string): boolean {
  const date = readTyped(`${value ?? ''}`, format);
  return !!date && writeDate(date, format) === value;
}

/** A pattern with neither a year nor a time has nothing that could be wrong. */
const isDate = (entry: string, format: string): boolean => !!readEntry(entry, format) || !/[yh]/i.test(format);

/** Writes what the user has typed as the pattern has it; what is no date stays for him to correct. */
function tidy(input: HTMLInputElement): void {
  const date = input.value === writtenIn(input) ? undefined : readEntry(input.value, formatOf(input));
  if (date) writeInput(input, writeDate(date, formatOf(input)));
}

/** What is picked in the calendar's finest view; in any other one a day. */
const PICKED: Record<string, Parameters<typeof pickDate>[2]['kind']> = {
  hour: 'datetime',
  day: 'datetime',
  year: 'month',
  decade: 'year',
  time: 'time',
};

function pick(input: HTMLInputElement, button: HTMLElement): void {
  const { minView, pickerPosition, container } = $(input).datebox('options');
  pickDate(input, button, {
    kind: PICKED[`${minView}`] ?? 'date',
    at: readTyped(input.value, formatOf(input)) ?? readClock(input.value),
    position: pickerPosition,
    container,
    picked(date) {
      input.value = date ? writeDate(date, formatOf(input)) : '';
      $(input).trigger('change');
      tell(input);
    },
  });
}

const methods = {
  options: (set: JQuery): DateboxOptions => optionsOf<DateboxOptions>(set, 'datebox'),
  init(set: JQuery, given?: DateboxOptions): void {
    for (const input of inputs(set)) {
      const options = begin<DateboxOptions>(input, 'datebox', given);
      options.format = (options.format || 'yyyy-mm-dd').replace(/mm/gi, 'mm');
      addButton(input, { icon: 'calendar', title: text('datetime').trim() });
      $(input).attr({ autocomplete: 'off', inputmode: 'numeric' }).datebox('bindEvent');
      if (options.selectOnly === true) input.readOnly = true;
    }
  },
  bindEvent(set: JQuery): void {
    for (const input of inputs(set)) {
      const button = buttonOf(input).on('click', ({ currentTarget }) => pick(input, currentTarget));
      $(input)
        .off('.datebox')
        .on('blur.datebox', () => tell(input));
      onEntered($(input), 'datebox', () => tidy(input));
      button.attr('aria-haspopup', 'dialog');
    }
  },
  /** "2024-05-03" as "20240503". */
  dateToChar8: (_set: JQuery, date?: string): string => toDigits(date),
  /** "20240503" as "2024-05-03"; anything else gives the empty text. */
  char8ToDate: (_set: JQuery, digits?: string): string => fromDigits(digits),
  getValue(set: JQuery): string {
    const shown = `${set.val() ?? ''}`;
    const { dataType, format = '' } = set.datebox('options');
    const date = dataType === 'varchar8' ? readTyped(shown, format) : undefined;
    return date ? set.datebox('dateToChar8', writeDate(date, 'yyyy-mm-dd')) : shown;
  },
  /** Shows a stored date; a text that is no date stays as it is. */
  setValue(set: JQuery, value?: unknown): void {
    for (const input of inputs(set)) {
      const { dataType, format = '' } = $(input).datebox('options');
      const stored = dataType === 'varchar8' ? $(input).datebox('char8ToDate', value as string) : value;
      const date = isWritten(value, format) ? undefined : readDate(stored);
      writeInput(input, date ? writeDate(date, format) : `${value ?? ''}`);
    }
  },
  /** Only what the user has typed has to be a date: a stored text stays as it is. */
  fault: (set: JQuery): string =>
    inputs(set)
      .filter((input) => input.value.trim() && input.value !== writtenIn(input) && !isDate(input.value, formatOf(input)))
      .map(({ value }) => notTaken(value))[0] ?? '',
  readonly: (set: JQuery, locked?: boolean): void => lockInput(set, locked),
};

$.fn.datebox = createObj('datebox', { methods });
type DateboxMethods = typeof methods;

declare global {
  interface DateboxOps extends DateboxMethods {}
  interface JQuery {
    datebox: Control<DateboxOps, DateboxOptions>;
  }
}
