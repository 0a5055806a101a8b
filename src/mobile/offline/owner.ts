// Whose is what the device keeps: user, database and solution together.
import { isSame, isTakenOver, knownLogon, noteLogon } from '../../data/reader';
import { isGuest } from '../../platform/askApp';
import { patience } from '../../platform/leaving';
import { local } from '../../platform/storage';
import { askWho, reasonOf } from './server';

let own = knownLogon();

/**
 * In the app's frame the storage knows nobody, or whoever once logged on there: the server says whose session it is. The first page waits
 * for that, since all that the device keeps has its owner's name.
 */
export async function learnOwner(): Promise<void> {
  if (!isGuest()) return;
  const who = await askWho().catch((fault): ClientInfo | undefined => (reasonOf(fault) === 'lost' ? undefined : {}));
  if (!who) {
    await new Promise((done) => setTimeout(done, patience.moment));
    return learnOwner();
  }
  local.set('userID', who.UserID ?? '');
  local.set('database', who.Database ?? '');
  local.set('solution', who.Solution ?? '');
  noteLogon();
}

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
