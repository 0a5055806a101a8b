// A date in drop-down lists of its year, month and day, laid out as its format says.
import $ from 'jquery';
import { notTaken } from '../../core/form/fields';
import { type DateLayout, type DateParts, daysIn, layoutOf, piecesOf, readDateParts, writeParts } from '../../data/fields/dateparts';
import { ERA } from '../../data/formats/dates';
import { text as textOf } from '../../data/texts';
import { begin, type Control, createObj, optionsOf, stateOf } from '../../kit/control/registry';

export interface DateselectOptions extends Partial<DateLayout> {
  /**
   * How the date is written and stored, from "yyyy", "mm", "dd" and words between them; "YYY" counts the years of the Republic. Without it the
   * date has words in it, so a column for dates needs "yyyy-mm-dd" here.
   */
  format?: string;
  /** The year that an empty field begins with; this one without it. */
  year?: number;
  /** The month that an empty field begins with; this one without it. */
  month?: number;
  /** The day that an empty field begins with; today without it. */
  day?: number;
  /** The first year of the list, counted from the one above; -50 without it. */
  yearRangeFrom?: number;
  /** The last year of the list, counted from the one above; 10 without it. Where the list lacks that year, an empty field stays empty until a year is chosen. */
  yearRangeTo?: number;
}

interface State {
  options: DateselectOptions;
  /** A stored year with zeros in front keeps them. */
  year?: string;
  /** A stored text that is no date stays until a list is touched. */
  stored?: string;
  /** The date was entered or set, and is not only where the lists start. */
  entered?: boolean;
  /** The user has chosen something. */
  isChanged?: boolean;
}

type Lists = JQuery<HTMLSelectElement>;
const PARTS = ['year', 'month', 'day'] as const;

const stateFor = (element: Element | undefined): State | undefined => stateOf<State>(element, 'dateselect');
const groupOf = (element: Element): JQuery => $(element).closest('.dateselect') as JQuery;

/** The year, month and day list; the last one is an empty set where there is no day. */
function listsOf(element: Element): Lists[] {
  const lists = groupOf(element).find('select') as Lists;
  const { yearsequence, monthsequence, daysequence } = $(element as HTMLElement).dateselect('options');
  return [yearsequence, monthsequence, daysequence].map((place) => lists.filter((i) => i === place));
}

const given = (number: unknown, usual: number): number => Number.parseInt(`${number}`, 10) || usual;
const numbers = (from: number, to: number): number[] => Array.from({ length: Math.max(to - from + 1, 0) }, (_, i) => from + i);
const choose = (list: Lists, value: unknown): void => void list.val(`${Number(value) || ''}`);

function layOut(element: HTMLElement, format: string): void {
  if (!groupOf(element).length) $(element).hide().wrap('<div class="dateselect input-group"></div>');
  $(element).siblings().remove();
  for (const [i, piece] of piecesOf(format).entries()) {
    if (i % 2) $(element).before('<select class="form-control"></select>');
    else if (piece.trim()) $(element).before($('<span class="input-group-addon"></span>').text(piece.trim()));
  }
  const label = element.getAttribute('aria-labelledby');
  groupOf(element).attr({ role: 'group', 'aria-labelledby': label });
  for (const [i, list] of listsOf(element).entries()) list.attr('aria-label', textOf(PARTS[i]).trim());
}

function recountDays(element: HTMLElement): void {
  const field = $(element);
  const [years, months] = listsOf(element);
  const year = field.dateselect('changeYear', years.val());
  field.dateselect('loadDayItems', field.dateselect('loadDayCount', { year, month: months.val() }));
}

function start(element: HTMLElement, record?: DateselectOptions): void {
  const options = begin<DateselectOptions>(element, 'dateselect', record);
  options.format ||= `yyyy${textOf('year')}mm${textOf('month')}dd${textOf('day')}`;
  Object.assign(options, layoutOf(options.format));
  layOut(element, options.format);
  groupOf(element)
    .off('.dateselect')
    .on('change.dateselect', 'select', ({ currentTarget }) => {
      Object.assign(stateFor(element) ?? {}, { stored: undefined, entered: true, isChanged: true });
      if (!listsOf(element)[2].is(currentTarget)) recountDays(element);
      $(element).trigger('change');
    });
  $(element).dateselect('loadData');
}

/** Shows the initial date. */
function reset(element: HTMLElement): void {
  const { options } = Object.assign(stateFor(element) as State, { year: undefined, stored: undefined, entered: false, isChanged: false });
  const now = new Date();
  const year = given(options.year, now.getFullYear()) - (options.mgn ? ERA : 0);
  const [years, months, days] = listsOf(element);
  const first = Math.max(year + given(options.yearRangeFrom, -50), 0);
  years.dateselect('loadSelectData', numbers(first, year + given(options.yearRangeTo, 10)));
  months.dateselect('loadSelectData', numbers(1, 12));
  choose(years, year);
  choose(months, years.val() && given(options.month, now.getMonth() + 1)); // a month alone is no date
  recountDays(element);
  choose(days, given(options.day, now.getDate()));
}

/** A stored year that the list lacks takes its place in it. */
function addYear(list: Lists, year: number): void {
  const entries = list.find('option').get();
  if (!year || entries.some(({ value }) => Number(value) === year)) return;
  const later = entries.find(({ value }) => Number(value) > year);
  list.get(0)?.insertBefore(new Option(`${year}`, `${year}`), later ?? null);
}

function show(element: HTMLElement, text: string): void {
  const state = stateFor(element) as State;
  const parts = readDateParts(text, state.options.format ?? '');
  Object.assign(state, { year: parts?.year, stored: parts ? undefined : text, entered: true, isChanged: false });
  const [years, months, days] = listsOf(element);
  addYear(years, Number(parts?.year));
  choose(years, parts?.year);
  choose(months, parts?.month);
  recountDays(element);
  choose(days, parts?.day);
}

const isHalf = (element: HTMLElement): boolean => listsOf(element).some((list) => list.length && !list.val());

function read(element: HTMLElement): string {
  const { options, year, stored, entered } = stateFor(element) as State;
  if (stored !== undefined) return stored;
  if (!entered && isHalf(element)) return ''; // the list of years may begin later or end earlier than now
  const chosen = Object.fromEntries(listsOf(element).map((list, i) => [PARTS[i], list.val() ?? ''])) as unknown as DateParts;
  if (year && Number(year) === Number(chosen.year)) chosen.year = year;
  return writeParts(options.format ?? '', chosen);
}

const methods = {
  options: (set: JQuery): DateselectOptions => optionsOf<DateselectOptions>(set, 'dateselect'),
  init(set: JQuery, record?: DateselectOptions): void {
    for (const element of set.get()) start(element, record);
  },
  loadData(set: JQuery): void {
    set.get().filter(stateFor).forEach(reset);
  },
  /** The year of the common calendar for one of the list. */
  changeYear: (set: JQuery, year: unknown): unknown => (set.dateselect('options').mgn && year ? Number(year) + ERA : year),
  /** Offers that many days; the chosen one stays where the month has it. */
  loadDayItems(set: JQuery, count = 0): void {
    for (const element of set.get()) {
      const days = listsOf(element)[2];
      const day = days.val();
      days.dateselect('loadSelectData', numbers(1, count));
      choose(days, day);
    }
  },
  /** Fills the drop-down lists of the set. */
  loadSelectData(set: JQuery, values: readonly unknown[]): void {
    for (const list of set.get()) list.replaceChildren(...values.map((value) => new Option(`${value}`, `${value}`)));
  },
  loadDayCount: (_set: JQuery, { year, month }: { year?: unknown; month?: unknown } = {}): number | undefined => daysIn(year, month),
  getValue: (set: JQuery): string | undefined => set.get().slice(0, 1).map(read)[0],
  setValue(set: JQuery, value?: unknown): void {
    for (const element of set.get()) {
      if (value === undefined || value === null || value === '') $(element).dateselect('loadData');
      else show(element, `${value}`);
    }
  },
  entered: (set: JQuery): boolean => !!stateFor(set.get(0))?.entered,
  /** A month may lack the day that was chosen before. What was stored stays until somebody changes it. */
  fault: (set: JQuery): string =>
    set
      .get()
      .filter((element) => stateFor(element)?.isChanged && isHalf(element))
      .map((element) => notTaken(read(element)))[0] ?? '',
  readonly: (set: JQuery, locked = false): void => {
    for (const element of set.get()) groupOf(element).find('select').prop('disabled', locked);
  },
};

$.fn.dateselect = createObj('dateselect', { methods });
type DateselectMethods = typeof methods;

declare global {
  interface DateselectOps extends DateselectMethods {}
  interface JQuery {
    dateselect: Control<DateselectOps, DateselectOptions>;
  }
}
