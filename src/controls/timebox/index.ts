// A time field, on the 24-hour clock.
import $ from 'jquery';
import { notTaken } from '../../core/form/fields';
import { addButton, buttonOf, lockInput, onEntered, writeInput, writtenIn } from '../../core/inputButton';
import { formatDate } from '../../data/formats/dates';
import { readClock } from '../../data/formats/dateTexts';
import { text } from '../../data/texts';
import { begin, type Control, createObj, optionsOf } from '../../kit/control/registry';
import { pickDate } from '../../kit/datePicker';

export interface TimeboxOptions {
  /** Minutes from one choice of the clock to the next. */
  minuteStep?: number;
}

const inputs = (set: JQuery): HTMLInputElement[] => set.get() as HTMLInputElement[];

const clockText = (time: Date): string => formatDate(time, 'hh:mm');

/** What the user has typed and what is no time; it stays for him to correct. */
const refusedIn = (input: HTMLInputElement): string =>
  input.value === writtenIn(input) || readClock(input.value) ? '' : input.value.trim();

/** What the field holds, a time as "09:05". While an entry is no time that is the former text, which may be anything that was stored. */
function textOf(input: HTMLInputElement): string {
  const time = readClock(input.value);
  if (time) return clockText(time);
  return input.value.trim() ? writtenIn(input) : '';
}

function pick(input: HTMLInputElement, button: HTMLElement): void {
  const picked = (time?: Date): void =>
    void $(input)
      .val(time ? clockText(time) : '')
      .trigger('change');
  pickDate(input, button, { kind: 'time', at: readClock(input.value) ?? new Date(), ...$(input).timebox('options'), picked });
}

const methods = {
  options: (set: JQuery): TimeboxOptions => optionsOf<TimeboxOptions>(set, 'timebox'),
  init(set: JQuery, given?: TimeboxOptions): void {
    for (const input of inputs(set)) {
      begin<TimeboxOptions>(input, 'timebox', given);
      addButton(input, { icon: 'time', title: text('datetime').trim() });
      $(input).attr({ autocomplete: 'off', inputmode: 'numeric' }).timebox('bindEvent');
    }
  },
  bindEvent(set: JQuery): void {
    for (const input of inputs(set)) {
      buttonOf(input).on('click', ({ currentTarget }) => pick(input, currentTarget));
      onEntered($(input).off('.timebox'), 'timebox', () => refusedIn(input) || writeInput(input, textOf(input)));
    }
  },
  getValue: (set: JQuery): string => inputs(set).slice(0, 1).map(textOf)[0] ?? '',
  setValue(set: JQuery, value?: unknown): void {
    const time = readClock(value);
    for (const input of inputs(set)) writeInput(input, time ? clockText(time) : `${value ?? ''}`);
  },
  fault: (set: JQuery): string => notTaken(inputs(set).map(refusedIn)[0] ?? ''),
  readonly: (set: JQuery, locked?: boolean): void => lockInput(set, locked),
};

$.fn.timebox = createObj('timebox', { methods });
type TimeboxMethods = typeof methods;

declare global {
  interface TimeboxOps extends TimeboxMethods {}
  interface JQuery {
    timebox: Control<TimeboxOps, TimeboxOptions>;
  }
}
