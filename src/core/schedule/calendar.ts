// The calendar behind a schedule: it loads on its own, tells what it shows, and what the user opens and moves.
import $ from 'jquery';
import { isUnderWay } from '../../data/rowset';
import { moveEvent, type ScheduleEvent } from '../../data/schedule';
import { report } from '../../kit/control/registry';
import { changeCovered } from './cover';
import { loadTemplate, openDialog } from './dialog';
import { showOutside } from './outside';
import { containerOf, stateFor } from './state';
import { HOURS, type ScheduleOptions, VIEWS } from './types';

const SMALL = '(max-width: 767px)';

/** The calendar has drawn a view: the header follows. */
function drawn(schedule: HTMLElement, view: string, title: string, from: Date, to: Date): void {
  const state = stateFor(schedule);
  state.period = { view, from, to };
  $(schedule).toggleClass('schedule-day', view === 'day');
  const header = containerOf(schedule).children('.schedule-header');
  header.find('.schedule-title').text(title);
  for (const one of header.find('[data-view]').get()) $(one).toggleClass('active', one.dataset.view === view);
  showOutside(containerOf(schedule), state);
}

export async function open(schedule: HTMLElement, id: number): Promise<void> {
  const state = stateFor(schedule);
  const event = state.events.find((one) => one.id === id);
  if (!event) return;
  state.shown = event;
  try {
    openDialog(schedule, event, state.options, await loadTemplate($.fn.schedule.defaults.tmpl_path));
  } catch (error) {
    failed(schedule, error);
  }
}

/** A part of the calendar could not be loaded. */
export function failed(schedule: HTMLElement, error: unknown): void {
  report('schedule', schedule, error);
  $.showError({ responseText: error instanceof Error ? error.message : `${error}` });
}

/** An appointment was moved by hand: a refused change goes back to where it was, unless it has been stored all the same. */
function moved(schedule: HTMLElement, id: number, start: Date, end: Date | undefined, back: () => void): void {
  const { events, options } = stateFor(schedule);
  const event = events.find((one) => one.id === id);
  if (!event || isUnderWay(event.row)) {
    back();
    return;
  }
  const move = (): void => moveEvent(event, start, end, options);
  const read = (): void => void $(schedule).schedule('load');
  const refused = (): void => {
    back();
    read();
  };
  changeCovered(schedule, event.row, move, read, refused);
}

/** The calendar's languages; a page in any other one shows English. */
function language(): string {
  const { lang } = document.documentElement;
  if (!/^zh/i.test(lang)) return 'en';
  return /cn|sg|hans/i.test(lang) ? 'zh-cn' : 'zh-tw';
}

/** Without a default view, phones open on the day. */
function firstView({ defaultView, views = VIEWS }: ScheduleOptions): string {
  const usual = window.matchMedia(SMALL).matches ? 'day' : 'month';
  return defaultView || (views.includes(usual) ? usual : views.split(',')[0].trim());
}

export async function startCalendar(schedule: HTMLElement): Promise<void> {
  const state = stateFor(schedule);
  const { timeSplit, startHour = HOURS.startHour, endHour = HOURS.endHour, editable = false } = state.options;
  const { startCalendar: start } = await import('../../lazy/calendar');
  state.calendar = await start(schedule, {
    rowMinutes: timeSplit,
    view: firstView(state.options),
    startHour,
    endHour,
    editable,
    language: language(),
    drawn: (...given) => drawn(schedule, ...given),
    opened: (id) => void open(schedule, id),
    moved: (...given) => moved(schedule, ...given),
  });
  state.turn?.(state.calendar);
  state.calendar.setEvents(shownEvents(state.events));
}

export const shownEvents = (events: ScheduleEvent[]) =>
  events.map((one) => ({ ...one, title: `${one.title ?? ''}`, text: `${one.text ?? ''}` }));
