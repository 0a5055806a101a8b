// Appointments before the first and after the last hour of the day and week views: the calendar has no rows for them, so they stand in
// lists above and below it.
import $ from 'jquery';
import { isAllDay, type ScheduleEvent } from '../../data/schedule';
import { HOURS, type ScheduleState } from './types';

/** The given hour of the day on which `time` lies, or of one of the next. */
function hourOf(time: number, hour: number, days = 0): number {
  const day = new Date(time);
  day.setDate(day.getDate() + days);
  return day.setHours(hour, 0, 0, 0);
}

function button({ id, title, text, start, class: colour }: ScheduleEvent, view: string): JQuery {
  const time = new Date(start).Format(view === 'week' ? 'M/d hh:mm' : 'hh:mm');
  return $('<button type="button" class="schedule-event"></button>')
    .addClass(colour ?? '')
    .attr({ 'data-event': id, title: `${text ?? ''}` })
    .append($('<span class="schedule-time"></span>').text(time), document.createTextNode(`${title ?? ''}`));
}

export function showOutside(container: JQuery, { events, period, options }: ScheduleState): void {
  container.children('.schedule-early, .schedule-late').remove();
  if (!period || period.view === 'month') return;
  const { startHour = HOURS.startHour, endHour = HOURS.endHour } = options;
  const present = events.filter(({ start }) => start >= period.from.getTime() && start < period.to.getTime());
  const timed = present
    .filter((event) => !isAllDay(event))
    .map((event) => ({ event, first: event.start, last: Math.max(event.start, event.end || 0) }))
    .sort((a, b) => a.first - b.first);
  const early = timed.filter(({ first, last }) => first < hourOf(first, startHour) && last <= hourOf(first, startHour));
  const late = timed.filter(({ first, last }) => first >= hourOf(first, endHour) && last <= hourOf(first, startHour, 1));
  const list = (name: string, some: { event: ScheduleEvent }[]): JQuery =>
    $(`<div class="schedule-outside schedule-${name}"></div>`).append(some.map(({ event }) => button(event, period.view)));
  if (early.length) container.children('.schedule-header').after(list('early', early));
  if (late.length) container.append(list('late', late));
}
