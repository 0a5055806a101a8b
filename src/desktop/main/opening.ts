// Pages and work items open in tabs.
import $ from 'jquery';
import { text } from '../../data/texts';
import { openedRecord } from '../../data/workflow/lists';
import { makeFrame } from '../../kit/desktop/content';
import { call } from '../../kit/desktop/control';
import { holdsUnsaved } from '../../kit/desktop/workspace';
import { readPairs } from '../../platform/address';
import { session } from '../../platform/storage';
import { page } from '../page';
import { type Entry, main } from './functions';
import { flowTypeOf, rowAt } from './lists';
import { workspace } from './workspace';

/** Where the pages of the responsive family lie, from this page; a page may say otherwise. */
const responsiveFolder = (): string => (window as { responsiveFolder?: string }).responsiveFolder ?? 'bootstrap/';

const withKey = (address: string, key?: string): string => (key ? `${address}${address.includes('?') ? '&' : '?'}p=${key}` : address);

function keep(parameters: object): string {
  const key = main.getNewID();
  session.set(key, JSON.stringify(parameters));
  return key;
}

/**
 * A page that is open already loads afresh, unless it holds unsaved work: then the user merely wants to go back to it. What it has made of
 * its parameters, such as a draft that it has sent on, doesn't come back with it.
 */
export function openForm(id: string, title: string, iconCls: string, { form, type, param, tip }: Entry): true | undefined {
  if (!form) return undefined;
  const page = `${type === 'B' ? responsiveFolder() : 'client/'}${form}`;
  const address = (): string => withKey(page, param ? keep(readPairs(param)) : undefined);
  const open = workspace.findTab(id);
  if (open.length) {
    workspace.selectTab(open);
    if (!holdsUnsaved(open[0])) workspace.showPage(open, address());
    return true;
  }
  workspace.addTab({ id, title, tip, iconCls, address: address() });
  return undefined;
}

export const createFrame = (address: string): string => makeFrame(address)[0].outerHTML;

/** Such a tab is never found again. */
export const addTab = (_id: string, title: string, address: string): void => void workspace.addTab({ title, address });

/** "FORMS.Leave" is the page "Leave". */
const pageOf = (name: string): string => (name.includes('.') ? name.split('.')[1] : name);

export function openFlow(this: JQuery, index: number): void {
  const row = rowAt(this, index);
  const form = pageOf(`${row.WEBFORM_NAME ?? ''}`);
  if (!form) {
    page.alert(text('noItemPage'), 'warning');
    return;
  }
  const key = keep(openedRecord(row, flowTypeOf(this)));
  const title = `${row.FLOW_DESC ?? ''}`;
  const tip = [title, row.FORM_PRESENT_CT].filter(Boolean).join(': ');
  main.openForm(key, title, '', { form: withKey(form, key), tip });
}

/** The way home from the app's pages: what they know as the menu stands beside them here. */
export const loadMainMenu = (): void => call('tabs', $('#tabMain'), 'select', 0);

/** For pages that are done. One that says which it is may have been left for another tab meanwhile. The work lists stay. */
export function closeCurrentTab(page?: Window): void {
  const isAsking = (panel: Element): boolean => !!page && panel.querySelector('iframe')?.contentWindow === page;
  const asking = call('tabs', $('#tabMain'), 'panels').filter((_, panel) => isAsking(panel));
  const open = asking.length ? asking : call('tabs', $('#tabMain'), 'selected');
  if (call('tabs', $('#tabMain'), 'indexOf', open) > 0) workspace.closeTabs(open);
}
