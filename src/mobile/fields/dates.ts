// Boxes for dates and times. Either can be typed, or picked with the device's own picker or a calendar.
import $ from 'jquery';
import { formatDate } from '../../data/formats/dates';
import { readClock } from '../../data/formats/dateTexts';
import { pickDate } from '../../kit/datePicker';
import { manners } from '../../kit/late';
import { kit } from '../control/kit';
import { call, createControl, readMarkup, textOf } from '../control/registry';
import { page } from '../pages/helpers';
import { showFailure } from '../texts/messages';
import { addButton } from './button';
import { clockText, readTyped, readValue, storedText } from './dateTexts';

Object.assign(manners, { wait: () => kit().showLoading(), unanswered: () => showFailure({ responseText: '' }) });

/** In a place of their own: the page's kit may keep options for the same element. */
const OPTIONS = 'moptions';

export interface DateboxOptions {
  /**
   * How the date is shown: "yyyy" or "yy" is the year, "YYY" or "YY" that of the Republic, "mm" the month and "dd" the day; "yyyy-mm-dd" without it.
   * Without a day a month is picked.
   */
  format?: string;
}

const inputs = (set: JQuery): HTMLInputElement[] => set.get() as HTMLElement[] as HTMLInputElement[];
const formatOf = (input: HTMLInputElement): string => ($(input).data(OPTIONS) as DateboxOptions | undefined)?.format || 'yyyy-mm-dd';

/** What a box was given: its text may say less than that. */
const written = new WeakMap<Element, { text: string; value: string }>();

function write(input: HTMLInputElement, text: string, value: string): void {
  input.value = text;
  written.set(input, { text: input.value, value });
}

type BoxName = 'mdatebox' | 'mtimebox';

/** How each box reads what was typed: as it is stored, or undefined when it can't be read. */
const READ: Record<BoxName, (input: HTMLInputElement) => string | undefined> = {
  mdatebox(input) {
    const date = readTyped(input.value, formatOf(input));
    return date && storedText(date, formatOf(input));
  },
  mtimebox({ value }) {
    const time = readClock(value);
    return time && formatDate(time, 'hh:mm');
  },
};

function valueIn(name: BoxName, input: HTMLInputElement): string | undefined {
  const before = written.get(input);
  if (!input.value) return '';
  return before?.text === input.value ? before.value : READ[name](input);
}

/** `open` asks for the date or time; what is picked goes through the control and counts as entered. */
function start(
  name: BoxName,
  input: HTMLInputElement,
  options: object | undefined,
  icon: string,
  open: (button: HTMLElement) => void,
): void {
  $(input)
    .data(OPTIONS, { ...readMarkup(input), ...options })
    .attr({ autocomplete: 'off' })
    .off(`.${name}`)
    .on(`change.${name}`, () => {
      const value = valueIn(name, input);
      if (value !== undefined) call(name, input, 'setValue', value);
    });
  addButton(input, icon, '', open);
}

const enter =
  (name: BoxName, input: HTMLInputElement, pattern: string) =>
  (date?: Date): void => {
    call(name, input, 'setValue', date ? formatDate(date, pattern) : '');
    $(input).trigger('change');
  };

/** What both boxes can say of what they hold. */
const operations = (name: BoxName) => ({
  options: (set: JQuery): object => set.data(OPTIONS) ?? {},
  getValue: (set: JQuery): string | undefined =>
    inputs(set)
      .slice(0, 1)
      .map((input) => valueIn(name, input) ?? input.value)[0],
  /** Whether it can be stored: what was typed may be no date or time. */
  isReadable: (set: JQuery): boolean => inputs(set).every((input) => valueIn(name, input) !== undefined),
});

const dateBox = createControl('mdatebox', {
  marker: 'tarn-datebox',
  methods: {
    initialize(set, options) {
      const [input] = inputs(set);
      start('mdatebox', input, options, 'calendar', (button) =>
        pickDate(input, button, {
          kind: formatOf(input).includes('dd') ? 'date' : 'month',
          at: readValue(valueIn('mdatebox', input)),
          picked: enter('mdatebox', input, 'yyyy-MM-dd'),
        }),
      );
    },
    ...operations('mdatebox'),
    setValue(set, value?: unknown) {
      for (const input of inputs(set).slice(0, 1)) {
        const date = readValue(value);
        const plain = `${value ?? ''}`;
        const text = page.getFormatedValue(date ? formatDate(date, 'yyyy-MM-dd') : plain, `D-${formatOf(input)}`);
        write(input, text, date ? storedText(date, formatOf(input)) : plain);
      }
    },
  },
});

const timeBox = createControl('mtimebox', {
  marker: 'tarn-time',
  methods: {
    initialize(set, options) {
      const [input] = inputs(set);
      start('mtimebox', input, options, 'clock', (button) =>
        pickDate(input, button, {
          kind: 'time',
          at: readClock(input.value),
          doneText: textOf('form', 'okText'),
          picked: enter('mtimebox', input, 'hh:mm'),
        }),
      );
    },
    ...operations('mtimebox'),
    setValue(set, value?: unknown) {
      for (const input of inputs(set)) write(input, clockText(value), `${value ?? ''}`);
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    mdatebox: typeof dateBox;
    mtimebox: typeof timeBox;
  }
}
