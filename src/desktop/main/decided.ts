// Items that were decided in the list while their pages are open in tabs.
import $ from 'jquery';
import type { FlowRow } from '../../data/workflow/item';
import { openedRecord } from '../../data/workflow/lists';
import { call } from '../../kit/desktop/control';
import { holdsUnsaved } from '../../kit/desktop/workspace';
import { session } from '../../platform/storage';

/** The page is there to be read from then on, and its record free for whoever has the item next. What was typed there stays. */
export function endItem({ LISTID, FLOWPATH }: FlowRow): void {
  for (const panel of call('tabs', $('#tabMain'), 'panels').get()) {
    const key = `${$(panel).data('id')}`;
    const item: FlowRow = JSON.parse(session.get(key) || '{}');
    if (item.LISTID !== LISTID || item.FLOWPATH !== FLOWPATH || holdsUnsaved(panel)) continue;
    session.set(key, JSON.stringify(openedRecord(item, 'history')));
    panel.querySelector('iframe')?.contentWindow?.location.reload();
  }
}
