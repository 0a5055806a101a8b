// Whose page this is: what stands and is typed on it is theirs. All windows of a browser share one session, and it belongs to whoever has
// logged on last.
import { local, readRecord } from '../platform/storage';

export type Logon = readonly [user: string, database: string, solution: string];

const KEY = 'logon';
const TIME = 'logonTime';
/** Kept while the server has not heard that the last user has logged off. */
export const LOGOFF_DUE = 'logoffDue';

/** Whom this device logs on by itself. */
export const knownLogon = (): Logon => [local.get('userID').toLowerCase(), local.get('database'), local.get('solution')];

/** The last log-on in any window, also one that the device doesn't keep, such as a developer's. */
export const currentLogon = (): Logon => readRecord<[string, string, string]>(local, KEY) ?? knownLogon();

/** When the session in force began; 0 after a log-off. */
export const logonTime = (): number => Number(local.get(TIME));

/** Where the log-on page offers no database or solution, the server has chosen. */
export const isSame = ([user, ...names]: Logon, [other, ...others]: Logon): boolean =>
  user === other && names.every((name, at) => !name || !others[at] || name === others[at]);

let reader = currentLogon();
export const readerOfPage = (): Logon => reader;
/** For a page that belongs to somebody else than the last one whom the server has logged on. */
export const setReader = (next: Logon): void => {
  reader = next;
};

/** This window itself has begun a new session: from now on the page is that user's. */
export function noteLogon(logon = knownLogon()): void {
  local.set(TIME, `${Date.now()}`);
  local.set(KEY, JSON.stringify(logon));
  local.remove(LOGOFF_DUE);
  reader = logon;
  globalThis.dispatchEvent?.(new Event('logon'));
}

/** Nobody is logged on any more. */
export const noteLogoff = (): void => local.remove(TIME);

/** Under this name all other windows hear that their user has logged off, once the server has ended his session. */
export const LOGGED_OFF = 'loggedOff';
export const tellLogoff = (): void => local.set(LOGGED_OFF, `${Date.now()}`);

/** Whether this device can log the page's user on again by itself. */
export const isReaderKnown = (): boolean => isSame(reader, knownLogon());

/** Whether somebody else has logged on since, in another window or before a way back: what the page sends would be stored as theirs. */
export function isForeign(): boolean {
  const last = currentLogon();
  if (!reader[0]) reader = last; // the device did not know who it was
  return !!last[0] && !isSame(reader, last);
}

/** The device, too, has a new user. */
export const isTakenOver = (): boolean => isForeign() && !isReaderKnown();
