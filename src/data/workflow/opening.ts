// How the page of a workflow item opens its record.
import type { FlowRow } from './item';

export type ItemStatus = 'updated' | 'inserted' | 'view';

export function openingStatus({ NAVIGATOR_MODE: mode, NAVMODE }: FlowRow): ItemStatus {
  if (`${mode}` === '2') return 'updated';
  return `${mode}` === '1' || NAVMODE === 'Insert' ? 'inserted' : 'view';
}
