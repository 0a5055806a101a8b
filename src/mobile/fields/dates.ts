// Boxes for dates and times. Either can be typed, or picked with the device's own picker or a calendar.
import $ from 'jquery';
import { formatDate } from '../../data/formats/dates';
import { readClock } from '../../data/formats/dateTexts';
import { pickDate } from '../../kit/datePicker';
import { manners } from '../../kit/late';
import { textOf } from '../form/children';
import { page } from '../helpers';
import { kit } from '../kit';
import { showFailure } from '../messages';
import { call, createControl, readMarkup } from '../registry';
import { addButton } from './button';
import { clockText, readTyped, readValue, storedText } from './dateTexts';

Object.assign(manners, { wait: () => kit().showLoading(), unanswered: () => showFailure({ responseText: '' }) });

/** In a place of their own: the page's kit may keep options for the same element. */
const OPTIONS = 'moptions';

const inputs = (set: JQuery): HTMLInputElement[] => set.get() as HTMLElement[] as HTMLInputElement[];
const formatOf = (input: HTMLInputElement): string => $(input).data(OPTIONS)?.format || 'yyyy-mm-dd';

/** What a box was given: its text may say less than the date. */
const written = new WeakMap<Element, { text: string; value: string }>();

function storedIn(input: HTMLInputElement): string {
  const before = written.get(input);
  if (before?.text === input.value) return before.value;
  const date = readTyped(input.value, formatOf(input));
  return date ? storedText(date, formatOf(input)) : input.value;
}

function write(input: HTMLInputElement, value: unknown): void {
  const date = readValue(value);
  const format = formatOf(input);
  input.value = page.getFormatedValue(date ? formatDate(date, 'yyyy-MM-dd') : (value ?? ''), `D-${format}`);
  if (date && input.value) written.set(input, { text: input.value, value: storedText(date, format) });
  else written.delete(input);
}

/** `open` asks for the date or time; what is picked goes through the control and counts as entered. */
function start(
  name: string,
  input: HTMLInputElement,
  options: object | undefined,
  icon: string,
  open: (button: HTMLElement) => void,
): void {
  $(input)
    .data(OPTIONS, { ...readMarkup(input), ...options })
    .attr({ autocomplete: 'off' })
    .off(`.${name}`)
    .on(`change.${name}`, () => call(name, input, 'setValue', call(name, input, 'getValue')));
  addButton(input, icon, '', open);
}

const enter =
  (name: string, input: HTMLInputElement, pattern: string) =>
  (date?: Date): void => {
    call(name, input, 'setValue', date ? formatDate(date, pattern) : '');
    $(input).trigger('change');
  };

createControl('mdatebox', {
  marker: 'tarn-datebox',
  methods: {
    initialize(set, options) {
      const [input] = inputs(set);
      start('mdatebox', input, options, 'calendar', (button) =>
        pickDate(input, button, {
          kind: formatOf(input).includes('dd') ? 'date' : 'month',
          at: readValue(storedIn(input)),
          picked: enter('mdatebox', input, 'yyyy-MM-dd'),
        }),
      );
    },
    options: (set) => set.data(OPTIONS) ?? {},
    getValue: (set) => inputs(set).slice(0, 1).map(storedIn)[0],
    setValue(set, value?: unknown) {
      for (const input of inputs(set).slice(0, 1)) write(input, value);
    },
  },
});

createControl('mtimebox', {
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
    options: (set) => set.data(OPTIONS) ?? {},
    getValue(set) {
      const [{ value } = { value: '' }] = inputs(set);
      const time = readClock(value);
      return time ? formatDate(time, 'hh:mm') : value;
    },
    setValue(set, value?: unknown) {
      for (const input of inputs(set)) input.value = clockText(value);
    },
  },
});
