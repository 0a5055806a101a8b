// What pages see of the schedule, and what it keeps while it runs.
import type { LoadParams, WhereItem } from '../../data/records';
import type { RowSet, RowSetState } from '../../data/rowset';
import type { ScheduleEvent, ScheduleFields } from '../../data/schedule';
import type { CalendarHandle } from '../../lazy/calendar';

export interface ScheduleOptions extends RowSetState, ScheduleFields {
  /** May change the parameters; it cannot stop the read. */
  onBeforeLoad?: (this: HTMLElement, params: LoadParams) => unknown;
  /** The colour of every event, as a class name such as "event-info". */
  defaultItemClass?: string;
  /** May change an event before it is shown. */
  onRenderItem?: (this: HTMLElement, event: ScheduleEvent) => unknown;
  /** Names of the views that get a button: "month,week,day". */
  views?: string;
  defaultView?: string;
  /** Minutes of one row of the day and week views. */
  timeSplit?: number;
  startHour?: number;
  endHour?: number;
  /** Whether appointments can be changed, moved and deleted. */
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
