// Reads rows without a control: the command stands in the address, the condition alone in the form.
import $ from 'jquery';
import { changedSince } from '../../data/conditions';
import type { DatasetResult } from '../../data/records';
import { clientInfo } from '../../data/user';
import type { Failure } from '../../platform/requests';
import { send } from '../../platform/requests';
import { local } from '../../platform/storage';

/** A colleague as the server sends one. */
export interface Contact {
  USER_ID: number;
  FULL_NAME?: string | null;
  DISPLAYNAME?: string | null;
  TELEPHONENUMBER?: string | null;
  EMAIL?: string | null;
  COMPANY_NAME?: string | null;
  /** Both are the number 1 for people who belong into the address book. */
  ACCOUNT_TYPE?: unknown;
  ENABLED?: unknown;
}

interface Steps<Answer> {
  success(answer: Answer): void;
  failure: Failure;
  completion?(): void;
}

function read<Answer>(remoteName: string, where: string, includeRows: boolean, steps: Steps<Answer>): void {
  const table = remoteName.split('.')[1];
  const address = `${$.url_JqDataHandle}?RemoteName=${remoteName}&TableName=${table}&IncludeRows=${includeRows}`;
  // The server decodes a condition once more than the other fields.
  send<Answer>(address, where ? { whereString: encodeURIComponent(where) } : {}, { json: true, ...steps });
}

/** With its total, keys and the like. */
export const readDataset = (remoteName: string, where: string, steps: Steps<DatasetResult>): void => read(remoteName, where, true, steps);

export const readContacts = (steps: Steps<Contact[]>): void => read('sCONTACT.FULL_DATA', '', false, steps);

/** The day of the last complete synchronisation ("yyyy-mm-dd"), or "" while the address book was never complete. */
export function lastUpdate(): string {
  const day = local.get('lastUpdateTime');
  return /^\d{4}-\d\d-\d\d$/.test(day) && Date.parse(day) ? day : '';
}

/** The day that the server's clock may still show when this one begins here: the last zone of all is UTC-12. */
const dayBehind = (day: string): string => new Date(Date.parse(`${day}T00:00`) - 12 * 3600000).toISOString().slice(0, 10);

/** The contacts that changed since the last complete synchronisation. Without a log-on nothing is asked. */
export function readChanges(steps: Steps<Contact[]>): void {
  const info = clientInfo();
  if (info) read('sCONTACT.APP_SQ_AD_USER_V', changedSince(dayBehind(lastUpdate()), info.DatabaseType), false, steps);
  else steps.completion?.();
}
