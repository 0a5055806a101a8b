// Opens the page of a workflow item.
import type { FlowRow } from '../../data/workflow/item';
import { noPage, pageOf } from '../../data/workflow/page';
import { local, readRecord, session } from '../../platform/storage';
import { kit } from '../control/kit';
import { controlNamed } from '../control/registry';
import { toJSONString } from '../server/json';
import { tell } from '../texts/messages';

/** The item's page with all that it needs to know of it; nothing for an item without a page of this site. */
export function addressOf(item: FlowRow): string {
  const page = pageOf(item, 'M:');
  if (!page) return '';
  const parts = Object.entries(item).map(([name, value]) => `&${encodeURIComponent(name)}=${encodeURIComponent(`${value}`)}`);
  return `${page}?IsWorkflow=1${parts.join('')}`;
}

const STORED = 'flowrow';
/** Page scripts find it there. The store has one place for all tabs. */
const storeItem = (item: FlowRow): void => local.set(STORED, toJSONString(item));

/** For the page of the workflow client that comes next in this tab. */
export function handItem(item: FlowRow): void {
  storeItem(item);
  session.set(STORED, toJSONString(item));
}

/** The item that a page of the workflow client was opened for. It keeps its own: after a reload, another tab may have stored a new one. */
export function takeItem(): FlowRow | undefined {
  const { history } = window;
  const item = readRecord<FlowRow>(session, STORED) ?? (history.state?.item as FlowRow | undefined) ?? readRecord<FlowRow>(local, STORED);
  session.remove(STORED);
  if (item) history.replaceState({ ...history.state, item }, '');
  return item;
}

/** Answers whether the item has a page; that takes the place of the present one. */
export function openItemPage(item: FlowRow): boolean {
  const address = addressOf(item);
  if (address) {
    storeItem(item);
    kit().openDocument(address);
  } else {
    console.error(`"${item.FLOW_DESC}": ${noPage(item)}`);
    void tell(`${controlNamed('flow')?.defaults.noPageText ?? ''}`);
  }
  return !!address;
}
