// A time field, on the 24-hour clock.
import $ from 'jquery';
import { begin, type Control, createObj, optionsOf } from '../../core/registry';
import { formatDate } from '../../data/formats/dates';
import { readClock } from '../../data/formats/dateTexts';
import { text } from '../../data/texts';
import { addButton, buttonOf, lockInput, onEntered } from '../../kit/bootstrap/inputButton';
import { pickDate } from '../../kit/datePicker';

export interface TimeboxOptions {
  /** Minutes between two choices of the clock. */
  minuteStep?: number;
}

const inputs = (set: JQuery): HTMLInputElement[] => set.get() as HTMLInputElement[];

/** Writes a time as "09:05"; what is no time stays as it is. */
const clockText = (value: unknown): string => {
  const time = readClock(value);
  return time ? formatDate(time, 'hh:mm') : `${value ?? ''}`;
};

function pick(input: HTMLInputElement, button: HTMLElement): void {
  const picked = (time?: Date): void =>
    void $(input)
      .val(time ? formatDate(time, 'hh:mm') : '')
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
      onEntered($(input).off('.timebox'), 'timebox', () => void $(input).val(clockText(input.value)));
    }
  },
  getValue: (set: JQuery): string => `${set.val() ?? ''}`,
  setValue: (set: JQuery, value?: unknown): void => void set.val(clockText(value)),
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
