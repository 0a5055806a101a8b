// How the page of a workflow item opens its record.
import type { FlowRow } from './item';

export type ItemStatus = 'updated' | 'inserted' | 'view';

/** Nothing can be done with an item of the past: what is typed there could not be saved. */
export function openingStatus({ FLNAVIGATOR_MODE, NAVIGATOR_MODE: mode, NAVMODE }: FlowRow): ItemStatus {
  if (`${FLNAVIGATOR_MODE}` === '6') return 'view';
  if (`${mode}` === '2') return 'updated';
  return `${mode}` === '1' || NAVMODE === 'Insert' ? 'inserted' : 'view';
}
