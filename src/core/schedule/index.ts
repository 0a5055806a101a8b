// The rows of a data source as appointments in a calendar, which can be changed and deleted there.
import $ from 'jquery';
import type { LoadParams, Row } from '../../data/records';
import { isUnderWay, RowSet } from '../../data/rowset';
import { eventOf, type ScheduleEvent, writeMoments } from '../../data/schedule';
import { text } from '../../data/texts';
import { begin, type Control, contextOf, createObj, guard, optionsOf } from '../../kit/control/registry';
import type { CalendarHandle } from '../../lazy/calendar';
import { deleteRow } from '../saveRow';
import { failed, open, shownEvents, startCalendar } from './calendar';
import { changeCovered, cover } from './cover';
import { createDialog, dialogOf, faultIn, loadTemplate, readDialog } from './dialog';
import { showOutside } from './outside';
import { containerOf, stateFor } from './state';
import { type ScheduleOptions, type ScheduleState, VIEWS, type Where } from './types';

type DateField = { datebox?: (operation: 'setValue', value: unknown) => void };

/**
 * The keys become the `data-move` values that a press hands to `calendar.move`. An empty sign
 * means that the caption comes from the texts, so `today` gets a word and the other two their
 * arrows.
 */
const MOVES = { prev: '<<', today: '', next: '>>' };
function button(name: 'data-move' | 'data-view', value: string, caption: string): JQuery {
  return $('<button type="button" class="btn btn-default"></button>').attr(name, value).text(caption);
}

function load(schedule: HTMLElement): void {
  const { options, rowSet } = stateFor(schedule);
  const { whereStr, whereItems, onBeforeLoad, onRenderItem, defaultItemClass } = options;
  const params: LoadParams = { total: false, whereStr, whereItems: (whereItems ? JSON.stringify(whereItems) : null) as string };
  // The handler gets the very object that is sent below, so what it changes in `params` goes into
  // the request. What it returns is not looked at.
  guard('schedule onBeforeLoad', schedule, () => onBeforeLoad?.call(contextOf(schedule), params), undefined);
  const container = containerOf(schedule);
  const asked = rowSet.read<Row[]>(params, {
    success(rows) {
      const events = rows.map((row, i) => eventOf(row, i, options, defaultItemClass));
      // Runs before the events are handed on, so a change that the handler makes to an event is
      // what the calendar shows.
      for (const event of events) guard('schedule onRenderItem', schedule, () => onRenderItem?.call(contextOf(schedule), event), undefined);
      $(schedule).schedule('loadData', events);
    },
    failure: (request) => $.showError(request),
    completion: () => $.loaded(container),
  });
  if (asked) $.loading(container);
}

/** The row behind the dialog, unless it is being saved already. */
function shownRow(schedule: HTMLElement): Row | undefined {
  // `shown` is cleared as soon as the dialog starts to hide, so a late press on save or delete
  // finds no row here and does nothing.
  const row = stateFor(schedule).shown?.row;
  return row && !isUnderWay(row) ? row : undefined;
}

function saved(schedule: HTMLElement): void {
  dialogOf(schedule).modal('hide');
  $(schedule).schedule('load');
}

const methods = {
  options: (set: JQuery): ScheduleOptions => optionsOf<ScheduleOptions>(set, 'schedule'),

  init(set: JQuery, given?: ScheduleOptions): void {
    for (const schedule of set.get()) {
      const options = begin<ScheduleOptions>(schedule, 'schedule', given);
      const state: ScheduleState = { options, rowSet: new RowSet(options, $), events: [] };
      // The steps below look the state up by element, so it has to be stored before them.
      $(schedule).data('schedule', state);
      // A second `init` finds the container in place and doesn't wrap the element again.
      if (!containerOf(schedule).length) $(schedule).wrap('<div class="schedule-container"></div>');
      $(schedule).schedule('createHeader');
      $(schedule).schedule('createModal');
      void loadTemplate($.fn.schedule.defaults.tmpl_path).catch(() => undefined); // asked again when the dialog opens
      // Not awaited, so calendar and rows may arrive in either order. If the rows are first,
      // `loadData` only keeps them in `state.events` and `startCalendar` draws them at its end;
      // otherwise `loadData` draws them itself.
      startCalendar(schedule).catch((error) => failed(schedule, error));
      $(schedule).schedule('load');
      $(schedule).schedule('bindEvent');
    }
  },

  createHeader(set: JQuery): void {
    for (const schedule of set.get()) {
      containerOf(schedule).children('.schedule-header').remove();
      const { views = VIEWS } = $(schedule).schedule('options');
      const group = '<div class="btn-group"></div>';
      const moves = $(group).append(Object.entries(MOVES).map(([to, sign]) => button('data-move', to, sign || text(to).trim())));
      // Blank names are dropped and the others trimmed: "month, day," gives two buttons, `month`
      // and `day`.
      const names = views.split(',').filter((name) => name.trim());
      const choices = $(group).append(names.map((name) => button('data-view', name.trim(), text(name.trim()).trim())));
      const buttons = $('<div class="schedule-buttons"></div>').append(moves, choices);
      $('<div class="schedule-header"></div>')
        .append(buttons, '<h3 class="schedule-title" aria-live="polite"></h3>')
        .insertBefore(schedule);
    }
  },

  createModal(set: JQuery): void {
    for (const schedule of set.get()) createDialog(schedule, $(schedule).schedule('options'));
  },

  bindEvent(set: JQuery): void {
    for (const schedule of set.get()) {
      // Taking the old handlers off first keeps a repeated call from answering one press twice.
      // The handlers sit on the container, so they also serve buttons and events that are drawn
      // later.
      const container = containerOf(schedule).off('click.schedule');
      // A press before the calendar has loaded counts as soon as it stands.
      const turn = (work: (calendar: CalendarHandle) => void): void => {
        // Only one press is kept while the calendar loads: a later one replaces it, and
        // `startCalendar` runs the last.
        const state = stateFor(schedule);
        if (state.calendar) work(state.calendar);
        else state.turn = work;
      };
      container.on('click.schedule', '[data-move]', ({ currentTarget: { dataset } }) =>
        turn((calendar) => calendar.move(dataset.move as 'today')),
      );
      container.on('click.schedule', '[data-view]', ({ currentTarget: { dataset } }) =>
        turn((calendar) => calendar.show(dataset.view as string)),
      );
      container.on('click.schedule', '[data-event]', function (this: HTMLElement) {
        // The attribute is text, while `open` compares ids with `===`: "7" has to become 7 to find
        // its event.
        void open(schedule, Number(this.dataset.event));
      });
    }
  },

  /** The date field's operation, under the same name. */
  setValue(set: JQuery, value: unknown): void {
    (set as JQuery & DateField).datebox?.('setValue', value);
  },

  load(set: JQuery): void {
    for (const schedule of set.get()) load(schedule);
  },

  /** Shows events in place of the present ones. */
  loadData(set: JQuery, events: ScheduleEvent[]): void {
    for (const schedule of set.get()) {
      const state = stateFor(schedule);
      // `shown` stays as it is, so an open dialog keeps the event and row it was opened with, even
      // when the list is replaced behind it.
      state.events = events;
      state.calendar?.setEvents(shownEvents(events));
      showOutside(containerOf(schedule), state);
    }
  },

  /** Deletes the appointment in the dialog. */
  delete_row(set: JQuery): void {
    for (const schedule of set.get()) {
      const row = shownRow(schedule);
      // With no answer from the server (status 0) the row may be gone, so the dialog closes and
      // the rows are read again. After a plain refusal the dialog stays open.
      const steps = { saved: () => saved(schedule), failed: (isUnsure: boolean) => void (isUnsure && saved(schedule)) };
      // `cover` is passed as a function because `deleteRow` calls it only once the user has
      // confirmed; what it returns then lifts the cover after the answer.
      if (row) deleteRow($(schedule).schedule('options').remoteName, row, steps, () => cover(schedule));
    }
  },

  /** Saves the appointment in the dialog. */
  submit(set: JQuery): void {
    for (const schedule of set.get()) {
      const row = shownRow(schedule);
      if (!row) continue;
      const options = $(schedule).schedule('options');
      const fault = faultIn(schedule, options);
      if (fault) {
        $.alert(fault, 'warning');
        continue;
      }
      const { shown } = stateFor(schedule);
      const { title, text: note, start, end } = readDialog(schedule);
      // `changeRow` calls this after copying the row, so that a refused save can put the old
      // values back. Undefined means that the user left the field alone: if only the title was
      // edited, the text field of the row is not written.
      const change = (): void => {
        if (options.titleField && title !== undefined) row[options.titleField] = title;
        if (options.textField && note !== undefined) row[options.textField] = note;
        writeMoments(row, start, end, options, shown);
      };
      // If the row ends up no different, `changeRow` reports it as saved without sending anything,
      // and the dialog closes. No step is given for a refusal, so the dialog then stays open with
      // what was typed.
      changeCovered(schedule, row, change, () => saved(schedule));
    }
  },

  /** Takes a condition for the next `load`. */
  setWhere(set: JQuery, where?: Where): void {
    for (const schedule of set.get()) {
      const options = $(schedule).schedule('options');
      // Each kind of condition clears the other, since `load` passes on both. An empty array
      // counts as a condition and replaces a former text; with neither an array nor a text the
      // present condition stays.
      if (Array.isArray(where)) Object.assign(options, { whereItems: where, whereStr: undefined });
      else if (typeof where === 'string') Object.assign(options, { whereStr: where, whereItems: undefined });
    }
  },
};

// Schedules on a page share this folder. `loadTemplate` drops the last slash and asks for
// `../scripts/calendar/event.html`, which the browser resolves against the page's address.
$.fn.schedule = createObj('schedule', { methods, defaults: { tmpl_path: '../scripts/calendar/' } });
type CoreSchedule = typeof methods;

declare global {
  // An interface rather than a type alias, so that other modules can add operations to it by
  // declaration merging.
  interface ScheduleOps extends CoreSchedule {}
  interface JQuery {
    schedule: Control<ScheduleOps, ScheduleOptions, { tmpl_path: string }>;
  }
}
