// What stands around a control on its page: the page itself, its pop-up for messages, and the masters of a detail.
import $ from 'jquery';
import type { Master, QueryWord, Source } from '../server/requests';
import { openMessage, warn } from '../texts/messages';
import { masterOf } from './owners';
import { optionsOf } from './registry';

/** The page that an element stands on, else its dialog. */
export const pageAround = (element?: Element): HTMLElement | undefined =>
  element?.closest<HTMLElement>('[data-role="page"]') ?? element?.closest<HTMLElement>('[data-role="dialog"]') ?? undefined;

/** The page or dialog on which it stands. */
export const pageObject = (set: JQuery): JQuery | object => (set.length ? $(pageAround(set[0]) ?? []) : {});

/** The colour of messages that something is wrong. */
export const ALERT = 'var(--bad, red)';

/** Shows a message in the pop-up of the element's page. A page that has none, or has been left, uses that of all pages. */
export function warnOn(element: Element | undefined, message: unknown, color = ''): void {
  const page = pageAround(element);
  const popup = document.getElementById(`${page?.id}_popup`);
  if (!popup || !page?.getClientRects().length) {
    warn(message);
    return;
  }
  openMessage(popup, message, color);
}

interface GridOptions extends Source, QueryWord {
  parentObjectID?: string | null;
  keys?: string[];
}

/** Where no master is known, since a page script has opened the detail, it is the first grid of the page that the detail names. */
export function nearestMaster(detail: HTMLElement, parentObjectID: string): HTMLElement | undefined {
  return masterOf(detail) ?? $(parentObjectID).find<HTMLElement>('.tarn-datagrid')[0];
}

/** The rows of a grid's masters, which go along with its changes, the nearest first, and where the changes are sent to. */
export function mastersOf(grid?: HTMLElement): { rows: Master[]; source?: Source } {
  const rows: Master[] = [];
  let source: Source | undefined;
  const passed = new Set<HTMLElement>();
  for (let detail = grid; detail && !passed.has(detail); ) {
    passed.add(detail);
    const { remoteName, tableName, parentObjectID, parentTableName = '', parentRow = {} } = optionsOf<GridOptions>($(detail));
    source = { remoteName, tableName };
    if (!parentObjectID) break;
    detail = nearestMaster(detail, parentObjectID);
    const { remoteName: above = '', keys = [] } = optionsOf<GridOptions>($(detail ?? []));
    rows.push({ remoteName: above, tableName: parentTableName, keys, row: parentRow });
  }
  return { rows, source };
}
