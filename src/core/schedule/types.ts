// What pages see of the schedule, and what it keeps while it runs.
import type { LoadParams, WhereItem } from '../../data/records';
import type { RowSet, RowSetState } from '../../data/rowset';
import type { ScheduleEvent, ScheduleFields } from '../../data/schedule';
import type { CalendarHandle } from '../../lazy/calendar';

export interface ScheduleOptions extends RowSetState, ScheduleFields {
  /** Before the rows are read. May change `params`, such as `params.whereStr`. */
  onBeforeLoad?: (this: HTMLElement, params: LoadParams) => unknown;
  /** The colour of the appointments: "event-info", "event-success", "event-warning", "event-important", "event-special" or "event-inverse". */
  defaultItemClass?: string;
  /** Before an appointment is shown. May change it, such as `event.class` by its `event.row`. */
  onRenderItem?: (this: HTMLElement, event: ScheduleEvent) => unknown;
  /** The views that have a button: "month,week,day" without it. */
  views?: string;
  /** The view that is shown first; without it the month, on phones the day. */
  defaultView?: string;
  /** Minutes of a line in the week and day views; 30 without it. */
  timeSplit?: number;
  /** The hour with which a day begins; 8 without it. */
  startHour?: number;
  /** The hour with which a day ends; 20 without it. */
  endHour?: number;
  /** Lets users change, move and delete appointments. */
  editable?: boolean;
}

export interface ScheduleState {
  options: ScheduleOptions;
  rowSet: RowSet;
  events: ScheduleEvent[];
  /** The event that the dialog shows; a read while it is open does not take it away. */
  shown?: ScheduleEvent;
  calendar?: CalendarHandle;
  /** What the user pressed last before the calendar stood. */
  turn?: (calendar: CalendarHandle) => void;
  /** What the calendar shows now. */
  period?: { view: string; from: Date; to: Date };
}

export type Where = WhereItem[] | string | null;

export const HOURS = { startHour: 8, endHour: 20 };
export const VIEWS = 'month,week,day';
