// Whose is what the device keeps: user, database and solution together.
import { isSame, isTakenOver, knownLogon } from '../../data/reader';
import { type ClientInfo, isStranger } from '../../data/user';

let own = knownLogon();

/** The last one on this device; a page that somebody else has taken over still keeps for its own user. One that doesn't know him keeps nothing. */
export function owner(): string {
  if (isStranger()) return '';
  if (!isTakenOver()) own = knownLogon();
  return JSON.stringify(own);
}

/** Whether the server's log-on is the device's. */
export const isLoggedOn = ({ UserID = '', Database = '', Solution = '' }: ClientInfo): boolean =>
  isSame([UserID.toLowerCase(), Database, Solution], knownLogon());
