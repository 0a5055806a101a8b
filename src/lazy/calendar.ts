// The calendar with its month, week and day views, loaded only on pages that have a schedule.
import { Calendar, type EventApi } from 'fullcalendar';
import dayGrid from 'fullcalendar/daygrid';
import interaction from 'fullcalendar/interaction';
import simplified from 'fullcalendar/locales/zh-cn';
import traditional from 'fullcalendar/locales/zh-tw';
import classic from 'fullcalendar/themes/classic';
import timeGrid from 'fullcalendar/timegrid';
import { isAllDay } from '../data/schedule';
import { text } from '../data/texts';
import { loadSheet } from '../kit/sheets';

export interface CalendarEvent {
  id: number;
  title: string;
  text: string;
  class?: string;
  start: number;
  end: number;
}

export interface CalendarSettings {
  /** Minutes of one row of the day and week views. */
  rowMinutes?: number;
  /** "month", "week" or "day". */
  view: string;
  startHour: number;
  endHour: number;
  /** Whether events can be moved by hand. */
  editable: boolean;
  language: string;
  /** After a view was drawn, also for another period, which ends before `to`. */
  drawn(view: string, title: string, from: Date, to: Date): void;
  opened(id: number): void;
  /** An event without an end keeps none; `back` returns it to its old place. */
  moved(id: number, start: Date, end: Date | undefined, back: () => void): void;
}

export interface CalendarHandle {
  move(to: 'prev' | 'today' | 'next'): void;
  show(view: string): void;
  setEvents(events: CalendarEvent[]): void;
}

const VIEWS: Record<string, string> = { month: 'dayGridMonth', week: 'timeGridWeek', day: 'timeGridDay' };
const nameOf = (type: string): string => Object.keys(VIEWS).find((name) => VIEWS[name] === type) ?? type;

/** Its last day belongs to an appointment of whole days; the calendar wants the day after. */
function toInput({ id, title, text, class: className, start, end }: CalendarEvent): object {
  const allDay = isAllDay({ start, end });
  const last = new Date(Number.isNaN(end) ? start : end);
  if (allDay) last.setDate(last.getDate() + 1);
  return { id: `${id}`, title, className, allDay, start, end: last.getTime() > start ? last : undefined, extendedProps: { text } };
}

/** "Wed 12 / 23"; on a narrow screen the weekday stands above. */
function dayHead(weekday: string, date: Date): HTMLElement[] {
  const part = (className: string, text: string): HTMLElement =>
    Object.assign(document.createElement('span'), { className, textContent: text });
  return [part('schedule-weekday', `${weekday} `), part('schedule-date', `${date.getMonth() + 1} / ${date.getDate()}`)];
}

const CLOCK = { hour: '2-digit', minute: '2-digit', hour12: false } as const;
const hour = (value: number): string => `${value}:00`.padStart(5, '0');

export async function startCalendar(element: HTMLElement, settings: CalendarSettings): Promise<CalendarHandle> {
  await loadSheet('calendar', import.meta.url);
  const { rowMinutes, view, startHour, endHour, editable, language, drawn, opened, moved } = settings;
  const place = ({ event, revert }: { event: EventApi; revert(): void }): void => {
    const start = event.start ?? new Date();
    const end = event.end || event.allDay ? new Date(event.end ?? start) : undefined;
    if (event.allDay && end && end > start) end.setDate(end.getDate() - 1);
    moved(Number(event.id), start, end, revert);
  };
  const calendar = new Calendar(element, {
    plugins: [dayGrid, timeGrid, interaction, classic],
    locales: [traditional, simplified],
    locale: language,
    timedText: text('datetime').trim(), // missing in the tables
    headerToolbar: false,
    initialView: VIEWS[view] ?? VIEWS.month,
    height: 'auto',
    slotDuration: { minutes: rowMinutes || 30 },
    slotMinHeight: 30,
    slotMinTime: hour(startHour),
    slotMaxTime: hour(endHour),
    nowIndicator: true,
    fixedWeekCount: false,
    eventTimeFormat: CLOCK,
    slotHeaderFormat: CLOCK,
    eventColor: 'var(--event)',
    eventClass: 'schedule-item',
    blockEventClass: 'schedule-block',
    blockEventInnerClass: 'schedule-inner',
    columnEventTitleClass: ({ isShort }) => (isShort ? '' : 'schedule-name'),
    views: {
      timeGridWeek: { dayHeaderContent: ({ weekdayText, date }) => ({ domNodes: dayHead(weekdayText, date) }) },
      timeGridDay: { dayHeaders: false, titleFormat: { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' } },
    },
    navLinks: true,
    navLinkDayClick: VIEWS.day,
    dayMaxEvents: 3,
    popoverClass: 'schedule-list',
    popoverCloseClass: 'schedule-list-close',
    editable,
    datesSet: (info) => drawn(nameOf(info.view.type), info.view.title, info.start, info.end),
    eventClick({ event }) {
      document.querySelector<HTMLElement>('.schedule-list-close')?.click();
      opened(Number(event.id));
    },
    // The number of a day is too small for a finger: a tap anywhere on the day opens it.
    dateClick({ date, view }) {
      if (view.type === VIEWS.month && matchMedia('(pointer: coarse)').matches) calendar.changeView(VIEWS.day, date);
    },
    eventDidMount: ({ event, el }) => {
      el.title = [event.title, event.extendedProps.text].filter(Boolean).join('\n');
    },
    eventDrop: place,
    eventResize: place,
  });
  calendar.render();
  return {
    move: (to) => calendar[to](),
    show: (name) => calendar.changeView(VIEWS[name] ?? name),
    setEvents(events) {
      calendar.removeAllEventSources();
      calendar.addEventSource({ events: events.filter(({ start }) => !Number.isNaN(start)).map(toInput) });
    },
  };
}
