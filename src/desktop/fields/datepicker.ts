// A date as the page's users write it; what is stored has the page's one form for dates.
import { ERA, formatDate } from '../../data/formats/dates';
import { asText } from '../../data/values';
import { contextOf, guard } from '../../kit/control/registry';
import { call, controlNamed, start } from '../../kit/desktop/control';
import type { DateOptions } from '../../kit/desktop/fields/datebox';
import { readStored, writeStored } from '../../kit/desktop/fields/storedDates';
import { tellChange } from '../../kit/typing';
import { common, groupOf, handedOn, installField, makeGroup, shownIn } from './group';

export interface PickerOptions extends DateOptions {
  /** How the user reads and writes the date: "yyyy/MM/dd", "yyyy.MM.dd" or "yyyy-MM-dd". What is stored doesn't depend on it. */
  format?: string;
  /** Counts the years of the Republic, from 1912 on. A year that is typed with four digits is a common one. */
  rocYear?: boolean;
}

/** An earlier year is a day that somebody has written first. */
const FIRST = 1000;

const signOf = ({ format }: PickerOptions): string => (format === 'yyyy/MM/dd' ? '/' : format === 'yyyy.MM.dd' ? '.' : '-');

/** How dates are shown and read under these options, which are the receiver. */
const display = {
  formatter(this: PickerOptions, date: Date): string {
    const sign = signOf(this);
    return `${date.getFullYear() - (this.rocYear ? ERA : 0)}${sign}${formatDate(date, `MM${sign}dd`)}`;
  },
  parser(this: PickerOptions, text: string): Date | undefined {
    const [year, month, day] = text.split(signOf(this)).map((part) => Number.parseInt(part, 10));
    const date = new Date(2000, 0, 1);
    date.setFullYear(year + (this.rocYear && year < FIRST ? ERA : 0), month - 1, day);
    const isReal = date.getMonth() === month - 1 && date.getDate() === day; // 31 February is none
    return isReal && date.getFullYear() >= FIRST ? date : undefined;
  },
};

/** A page may put another pair in its place. */
const displayInForce = (): typeof display => controlNamed('datepicker')?.defaults as typeof display;

/** Always shows what is stored: a stored text that is no date as it stands. */
function show(source: Element): void {
  const own = groupOf(source);
  if (!own) return;
  const stored = own.value.value;
  const date = stored ? readStored(stored) : undefined;
  const { formatter = writeStored } = call('datebox', own.shown, 'options') as DateOptions;
  call('datebox', own.shown, 'setValue', date ? formatter.call(call('datebox', own.shown, 'options'), date) : stored);
}

const shared = common<PickerOptions>('datepicker', (source, options) => {
  const { shown, value } = makeGroup(source, 'datepicker');
  const { width = source.style.width || undefined, format, rocYear, formatter, parser, ...others } = options;
  const own = rocYear || format ? displayInForce() : { ...(formatter && { formatter }), ...(parser && { parser }) };
  const onChange = (typed: string): void => {
    const read = call('datebox', shown, 'options') as DateOptions;
    const former = value.value;
    const date = typed ? (read.parser ?? readStored).call(read, typed) : undefined;
    if (date || !typed) value.value = date ? writeStored(date) : '';
    show(source);
    if (value.value !== former)
      guard('datepicker onChange', source, () => options.onChange?.call(contextOf(source), value.value, former), undefined);
  };
  const stored = (): string => value.value;
  start('datebox', shown, { editable: false, ...others, format, rocYear, ...own, width, onSelect: undefined, onChange, stored });
});

const methods = {
  ...shared,
  ...handedOn('datepicker', 'datebox'),
  getValue(set: JQuery): string {
    tellChange(shownIn(set).parent());
    return shared.getValue(set);
  },
  setValue(set: JQuery, value?: unknown): void {
    for (const source of set.get()) {
      const own = groupOf(source);
      if (!own) continue;
      own.value.value = value instanceof Date ? writeStored(value) : asText(value);
      show(source);
    }
  },
  destroy(set: JQuery): void {
    shownIn(set).parent().remove();
    set.remove();
  },
};

installField('datepicker', methods);
Object.assign(displayInForce(), display);

declare module '../../kit/desktop/control' {
  interface Controls {
    datepicker: typeof methods;
  }
}
