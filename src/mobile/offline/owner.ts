// Whose is what the device keeps: user, database and solution together.
import { isSame, isTakenOver, knownLogon } from '../../data/reader';

let own = knownLogon();

/** The last one on this device; a page that somebody else has taken over still keeps for its own user. */
export function owner(): string {
  if (!isTakenOver()) own = knownLogon();
  return JSON.stringify(own);
}

/** What the server says of the log-on that it knows. */
export interface ClientInfo {
  UserID?: string;
  Database?: string;
  Solution?: string;
}

/** Whether the server's log-on is the device's. */
export const isLoggedOn = ({ UserID = '', Database = '', Solution = '' }: ClientInfo): boolean =>
  isSame([UserID.toLowerCase(), Database, Solution], knownLogon());
