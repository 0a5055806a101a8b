// Whose is what the device keeps: user, database and solution together.
import { isReaderKnown, isSame, isTakenOver, knownLogon, type Logon, logonTime, readerOfPage } from '../../data/reader';
import { type ClientInfo, isStranger } from '../../data/user';

let own = knownLogon();

/**
 * Also one whom the device doesn't log on by itself, such as a developer; nobody after a log-off. A page that somebody else has taken over still
 * belongs to its own user.
 */
function ownLogon(): Logon | undefined {
  if (isTakenOver()) return own;
  if (isReaderKnown()) own = knownLogon();
  else if (logonTime()) own = readerOfPage();
  else return undefined;
  return own;
}

/** A page that doesn't know its user keeps nothing. */
export const owner = (): string => (isStranger() ? '' : (JSON.stringify(ownLogon()) ?? ''));

/** Whether the server's log-on is that of the page's user. */
export const isLoggedOn = ({ UserID = '', Database = '', Solution = '' }: ClientInfo): boolean =>
  isSame([UserID.toLowerCase(), Database, Solution], ownLogon() ?? ['', '', '']);
