// The protocol around the pages: one function for each request to the server's handler for log-on, menu and messages.
// But for the log-on, none says who asks: the server knows that from the log-on.
import { endSession } from '../../data/logoff';
import { isForeign } from '../../data/reader';
import { type RequestOptions, send } from '../../platform/requests';
import { local } from '../../platform/storage';
import { page } from '../pages/helpers';
import { developerID } from './address';
import { toJSONString } from './json';

type Steps<T> = Pick<RequestOptions<T>, 'success' | 'failure' | 'completion'>;

const request = (mode: string, fields: object = {}, steps: Steps<string> = {}): void =>
  send(page.getSystemUrl(), { mode, ...fields }, steps);
const read = <T>(mode: string, steps: Steps<T>): void => send<T>(page.getSystemUrl(), { mode }, { json: true, ...steps });

export interface Solution {
  ID: string;
  Name: string;
}

export const getDatabases = (steps: Steps<string[]>): void => read('getDatabases', steps);
export const getSolutions = (steps: Steps<Solution[]>): void => read('getSolutions', steps);

export interface LogonFields {
  userID: string;
  password: string;
  deviceID?: string;
  database?: string;
  solution?: string;
}

/** Any answer that is no failure lets the user in. Pages that a developer previews log on elsewhere. */
export function logOn(fields: LogonFields, steps: Steps<string>): void {
  const developer = developerID();
  if (developer) send(`${page.getSDSystemUrl()}?type=LogOn`, { ...fields, user: fields.userID, developer }, steps);
  else request('logon', { data: toJSONString(fields) }, steps);
}

const stored = (name: string): string => local.get(name);

/** The empty text for a device that may go on without a password, else the reason why not. */
export function checkDevice(deviceID: string, steps: Steps<string>): void {
  const user = { userID: stored('userID'), deviceID, database: stored('database'), solution: stored('solution') };
  request('checkDevice', { ...user, developerID: developerID() }, steps);
}

/** Where the push service reaches this device: one of the two. */
export interface PushAddress {
  regID?: string;
  tokenID?: string;
}

export const registerDevice = ({ regID, tokenID }: PushAddress): void =>
  request('registerDevice', { userID: stored('userID'), deviceID: stored('uuid'), regID, tokenID, developerID: developerID() });

export interface MenuItem {
  MENUID: string;
  /** The group that it belongs to. */
  PARENT?: string | null;
  CAPTION: string;
  PACKAGE?: string | null;
  FORM?: string | null;
  ITEMPARAM?: string | null;
  IMAGEURL?: string | null;
}

/** An entry of a menu for previews. */
export interface PreviewItem {
  MODULETYPE?: string;
  CAPTION: string;
  FORM: string;
  IMAGEURL?: string | null;
  MENUTABLE1?: PreviewItem[] | null;
}

export const getMenus = (steps: Steps<MenuItem[]>): void => read('getMenus', steps);
export const getPreviewMenus = (steps: Steps<PreviewItem[]>): void =>
  send<PreviewItem[]>(`${page.getSDSystemUrl()}?type=MenuTables`, { mode: 'Runtime' }, { json: true, ...steps });

/** A session that somebody else has begun since is his. */
export function logOut(): void {
  if (!isForeign()) endSession(page.getSystemUrl());
}
