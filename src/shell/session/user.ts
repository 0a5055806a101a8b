// What this phone knows of its user, and the log-ons that need nobody to type.

import { phone } from '../../platform/phone';
import { cookies, local, session } from '../../platform/storage';

export interface KnownUser {
  userID: string;
  database: string;
  solution: string;
  /** The device's identifier. */
  uuid: string;
}

export const knownUser = (): KnownUser => ({
  userID: local.get('userID'),
  database: local.get('database'),
  solution: local.get('solution'),
  uuid: local.get('uuid'),
});

export const isKnown = ({ userID, database, solution }: KnownUser): boolean => Boolean(userID && database && solution);

/** The server's answer to a log-on or a device check; the other members are only kept. */
export interface ClientInfo {
  /** 1 on success. */
  LogonResult?: unknown;
  /** The text of a refusal. */
  UserPara1?: string;
  [member: string]: unknown;
}

export const isAccepted = (answer?: ClientInfo | null): boolean => `${answer?.LogonResult}` === '1';

export const keepClientInfo = (answer: ClientInfo | null): void => session.set('clientInfo', JSON.stringify(answer));

/** Forgets who was logged on; database, solution and device stay known. */
export function dropCredentials(): void {
  session.remove('clientInfo');
  local.remove('userID');
  cookies.remove('user');
  phone().credentials.remove('password').catch(console.error);
}

/** How often automatic log-ons of this device failed since the last good one. */
export const failures = {
  any: (): boolean => Number(local.get('LogonErrorCount')) > 0,
  raise: (): void => local.set('LogonErrorCount', `${Math.max(Number(local.get('LogonErrorCount')) || 0, 0) + 1}`),
  reset: (): void => local.set('LogonErrorCount', '0'),
};

/** The log-on request of a known user. The main page and the time-out page send the same fields but for the text `test`. */
export const logonFields = ({ userID, database, solution, uuid }: KnownUser, password: string, more: { test?: string } = {}) => ({
  mode: 'logon',
  data: JSON.stringify({ userID, password, database, solution, deviceID: uuid, ...more }),
  locale: navigator.language,
  user: userID,
  password,
  designer: '',
});

/** Asks whether this user may go on with this device without a password. */
export const deviceFields = ({ userID, database, solution, uuid }: KnownUser) => ({
  mode: 'checkDevice',
  userID: userID.toLowerCase(),
  deviceID: uuid,
  database,
  solution,
  developerID: '',
});
