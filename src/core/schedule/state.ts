// What a schedule keeps on its element.
import $ from 'jquery';
import { stateOf } from '../../kit/control/registry';
import type { ScheduleState } from './types';

export const stateFor = (schedule: HTMLElement): ScheduleState => stateOf<ScheduleState>(schedule, 'schedule') as ScheduleState;
/**
 * Only the direct parent counts: where it lacks the class, the result is an empty set, not null.
 */
export const containerOf = (schedule: HTMLElement): JQuery => $(schedule).parent('.schedule-container');
