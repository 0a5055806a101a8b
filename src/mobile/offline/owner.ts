// Whose is what the device keeps: user, database and solution together.
import { local } from '../../platform/storage';

type Logon = [user: string, database: string, solution: string];

/** The last one on this device. */
const logon = (): Logon => [local.get('userID').toLowerCase(), local.get('database'), local.get('solution')];
export const owner = (): string => JSON.stringify(logon());

/** Where the log-on page offers no database or solution, the server has chosen. */
const isSame = ([user, ...names]: Logon, [other, ...others]: Logon): boolean =>
  user === other && names.every((name, at) => !name || !others[at] || name === others[at]);

/** Whose page this is: what stands and is typed on it is theirs. */
let reader = logon();
/** The log-on page stays in the document. */
export const noteLogon = (): void => {
  reader = logon();
};

/** Whether somebody else has logged on since, in another window or before a way back. The page then loads anew, and must keep and send nothing. */
export function isForeign(): boolean {
  const now = logon();
  if (!reader[0]) noteLogon(); // the device did not know who it was
  const isLeft = !!now[0] && !isSame(reader, now);
  if (isLeft) window.location.reload();
  return isLeft;
}
for (const event of ['storage', 'pageshow', 'visibilitychange']) globalThis.addEventListener?.(event, isForeign);

/** What the server says of the log-on that it knows. */
export interface ClientInfo {
  UserID?: string;
  Database?: string;
  Solution?: string;
}

/** Whether the server's log-on is the device's. */
export const isLoggedOn = ({ UserID = '', Database = '', Solution = '' }: ClientInfo): boolean =>
  isSame([UserID.toLowerCase(), Database, Solution], logon());
