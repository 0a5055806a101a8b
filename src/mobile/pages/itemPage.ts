// Opens the page of a workflow item.
import type { FlowRow } from '../../data/workflow/item';
import { noPage, pageOf } from '../../data/workflow/page';
import { local } from '../../platform/storage';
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

/** The page finds the item in its address, and the pages of the workflow client in the store. */
export const storeItem = (item: FlowRow): void => local.set('flowrow', toJSONString(item));

/** Answers whether the item has a page; that takes the place of the present one. */
export function openItemPage(item: FlowRow): boolean {
  const address = addressOf(item);
  if (address) {
    storeItem(item);
    window.location.assign(address);
  } else {
    console.error(`"${item.FLOW_DESC}": ${noPage(item)}`);
    void tell(`${controlNamed('flow')?.defaults.noPageText ?? ''}`);
  }
  return !!address;
}
