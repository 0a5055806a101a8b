// Items that are decided in the list while their pages are open in tabs.
import $ from 'jquery';
import { text } from '../../data/texts';
import type { FlowRow } from '../../data/workflow/item';
import { openedRecord } from '../../data/workflow/lists';
import { call } from '../../kit/desktop/control';
import { holdsUnsaved } from '../../kit/desktop/workspace';
import { parameterOf } from '../../platform/address';
import { session } from '../../platform/storage';
import { page } from '../page';
import { workspace } from './workspace';

interface OpenPage {
  panel: HTMLElement;
  /** Under which the page finds its item. */
  key: string;
  item: FlowRow;
}

const pagesOf = ({ LISTID, FLOWPATH }: FlowRow): OpenPage[] =>
  call('tabs', $('#tabMain'), 'panels')
    .get()
    .map((panel) => ({ panel, key: parameterOf(panel.querySelector('iframe')?.src ?? '', 'p') }))
    .map((one) => ({ ...one, item: JSON.parse(session.get(one.key) || '{}') as FlowRow }))
    .filter(({ item }) => item.LISTID === LISTID && item.FLOWPATH === FLOWPATH);

/**
 * Goes on with the items that can be decided now. What somebody has typed in the page of another one would be saved into a record that was
 * decided without it: he is told, and led there when nothing else is left to do.
 */
export function withSaved(items: readonly FlowRow[], decide: (saved: FlowRow[]) => void): void {
  const unsaved = items.flatMap((item) => {
    const tab = pagesOf(item).find(({ panel }) => holdsUnsaved(panel));
    return tab ? [{ item, tab }] : [];
  });
  const saved = items.filter((item) => !unsaved.some((one) => one.item === item));
  const goOn = (): void => void (saved.length && decide(saved));
  if (!unsaved.length) {
    goOn();
    return;
  }
  if (!saved.length) workspace.selectTab($(unsaved[0].tab.panel));
  const names = items.length > 1 ? unsaved.map(({ item }) => `${item.FORM_PRESENT_CT || item.FLOW_DESC}`) : [];
  page.alert([text('saveData'), ...names].join('\n'), 'warning', null, goOn);
}

/** The page is there to be read from then on, and its record free for whoever has the item next. What was typed there stays. */
export function endItem(decided: FlowRow): void {
  for (const { panel, key, item } of pagesOf(decided)) {
    if (holdsUnsaved(panel)) continue;
    session.set(key, JSON.stringify(openedRecord(item, 'history')));
    panel.querySelector('iframe')?.contentWindow?.location.reload();
  }
}
