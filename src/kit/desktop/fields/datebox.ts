// A date that is typed or picked. How it is written and read is the page's choice.

import { unanswered } from '../../../data/answers';
import type { Options } from '../../../data/options';
import { text } from '../../../data/texts';
import { contextOf, guard } from '../../control/registry';
import { pickDate } from '../../datePicker';
import { manners } from '../../late';
import { controlNamed, optionsOf } from '../control';
import { alert } from '../messages';
import { frameOf, setValue, type TextOptions, tellValue, type Wording } from './frame';
import { storedDates } from './storedDates';
import { defineField } from './textbox';

// The calendar loads at the first press.
Object.assign(manners, {
  wait(button: HTMLElement) {
    button.setAttribute('aria-busy', 'true');
    return () => button.removeAttribute('aria-busy');
  },
  unanswered: () => void alert(unanswered(), { icon: 'error' }),
});

export interface DateOptions extends TextOptions {
  /** Answers the text for a day. `this` is the record of options. */
  formatter?(this: unknown, date: Date): string;
  /** Answers the day that a typed text means, or nothing when it means none. */
  parser?(this: unknown, text: string): Date | undefined;
  /** The user has picked a day in the calendar. */
  onSelect?(this: JQuery, date: Date): void;
}

const optionsFor = (source: Element): DateOptions => optionsOf<DateOptions>(source, 'datebox') ?? {};

/** Both read the field's options, which are their receiver. */
const writeDate = (source: Element, date: Date): string =>
  (optionsFor(source).formatter ?? storedDates.formatter).call(optionsFor(source), date);
const readDate = (source: Element, shown: string): Date | undefined => {
  const date = (optionsFor(source).parser ?? storedDates.parser).call(optionsFor(source), shown);
  return date && !Number.isNaN(date.getTime()) ? date : undefined;
};

/** The value is the date as it is written. What names no date is not taken. */
const dates: Wording = {
  read(typed, source) {
    const date = typed.trim() && readDate(source, typed.trim());
    return date ? writeDate(source, date) : typed.trim() ? undefined : '';
  },
  write: (value) => value,
};

function pick(source: HTMLElement, button: HTMLElement): void {
  const own = frameOf(source);
  if (!own) return;
  const picked = (date?: Date): void => {
    const former = own.value.value;
    setValue(own, date ? writeDate(source, date) : '');
    if (date) guard('datebox onSelect', source, () => optionsFor(source).onSelect?.call(contextOf(source), date), undefined);
    tellValue(own, 'datebox', former);
  };
  pickDate(own.frame, button, { kind: 'date', at: readDate(source, own.value.value), picked });
}

const methods = defineField<DateOptions>('datebox', dates, (options, source) => ({
  ...options,
  icons: [
    {
      iconCls: 'icon-date',
      text: text('select'),
      handler(this: HTMLElement) {
        pick(source, this);
      },
    },
  ],
}));
Object.assign(controlNamed('datebox')?.defaults as Options, storedDates);

declare module '../control' {
  interface Controls {
    datebox: typeof methods;
  }
}
