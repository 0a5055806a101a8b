// The lists that an action needs before it can go out: the roles to act in, the steps to return to, the files that go along.
import $ from 'jquery';
import type { Row } from '../../../data/records';
import { text } from '../../../data/texts';
import { isForRole } from '../../../data/workflow/item';
import { rolesFor } from '../../../data/workflow/receivers';
import { call, start } from '../../../kit/desktop/control';
import { pause } from '../../../kit/desktop/progress';
import { serverAddress } from '../../../platform/settings';
import type { FlowItem } from '../types';
import { caption, labelled, tell } from './builder';

export const flowAddress = (): string => serverAddress('../flow');

interface Needed {
  name: string;
  /** Whether the list is there by now; one that could not be read is asked for again. */
  isRead(): Promise<boolean>;
}

const lists = new WeakMap<Element, Needed>();

interface ListOptions {
  queryParams: Record<string, unknown>;
  /** Runs once, when the list is there. */
  arrived?(): void;
  [name: string]: unknown;
}

/** Starts a control that shows a list which the server is asked for. */
export function startList(control: 'combobox' | 'datagrid', element: JQuery, name: string, { arrived, ...options }: ListOptions): void {
  let state: 'reading' | 'read' | 'failed' = 'reading';
  const waiting: (() => void)[] = [];
  const end = (ended: 'read' | 'failed'): void => {
    if (state === 'read') return;
    state = ended;
    if (ended === 'read') arrived?.();
    for (const go of waiting.splice(0)) go();
  };
  const next = (): Promise<void> => new Promise((go) => void waiting.push(go));
  const isRead = async (): Promise<boolean> => {
    if (state === 'reading') await next();
    if (state === 'failed') {
      state = 'reading';
      call(control, element, 'reload');
      await next();
    }
    return state === 'read';
  };
  lists.set(element[0], { name, isRead });
  start(control, element, { ...options, url: flowAddress(), onLoad: () => end('read'), onLoadError: () => end('failed') });
}

/**
 * Runs an action once these lists are there: without them an item would go out without its role, or without its files. The wait is part of the
 * action, so a second press can't begin another one.
 */
export async function whenRead(dialog: JQuery, elements: JQuery, then: () => void): Promise<void> {
  const release = pause(text('loading').trim());
  tell(dialog, { Status: 'Normal' });
  const needed = elements.get().flatMap((element) => lists.get(element) ?? []);
  const read = await Promise.all(needed.map(({ isRead }) => isRead()));
  const missing = needed.filter((_, i) => !read[i]).map(({ name }) => name);
  release(() => {
    if (missing.length) tell(dialog, { Status: 'Exception', Message: `${missing.join(', ')}: ${text('notRead')}` });
    else if (dialog[0].isConnected) then();
  });
}

const choice = (): JQuery => $('<input>');
const LIST = { editable: false, panelHeight: 400, fresh: true };

/** The role in which the user acts; an item that waits for a role is acted on in that one alone. */
export function roleField(item: FlowItem = {}): { line: JQuery; role: JQuery } {
  const role = choice();
  const line = labelled(caption('sender', 'role'), role);
  startList('combobox', role, caption('sender', 'role'), {
    ...LIST,
    queryParams: { mode: 'getFlowData', dataType: 'userRole' },
    valueField: 'GROUPID',
    textField: 'GROUPNAME',
    loadFilter: (roles: Row[]) => (roles.length ? rolesFor(item, roles) : roles),
    arrived() {
      const [first] = call('combobox', role, 'getData');
      if (!first) return;
      call('combobox', role, 'setValue', isForRole(item) ? item.SENDTO_ID : first.GROUPID);
      if (isForRole(item)) call('combobox', role, 'disable');
    },
  });
  return { line, role };
}

/** The step to which an item goes back: the last one, unless the user chooses another. */
export function stepField(item: FlowItem): { line: JQuery; step: JQuery; chosen(): string | undefined } {
  const last = text('lastActivity');
  const step = choice();
  const line = labelled(caption('returnTo'), step);
  startList('combobox', step, caption('returnTo'), {
    ...LIST,
    queryParams: { mode: 'getFlowPath', parameters: JSON.stringify(item) },
    valueField: 'value',
    textField: 'value',
    loadFilter: (steps: Row[]) => [{ value: last }, ...steps],
    arrived: () => call('combobox', step, 'setValue', last),
  });
  const chosen = (): string | undefined => {
    const value = call('combobox', step, 'getValue');
    return value === last ? undefined : value;
  };
  return { line, step, chosen };
}
