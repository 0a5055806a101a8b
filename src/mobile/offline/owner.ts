// Whose is what the device keeps: user, database and solution together.
import { local } from '../../platform/storage';

const nameOwner = (user: string, database: string, solution: string): string => JSON.stringify([user.toLowerCase(), database, solution]);

/** Those of the last log-on. */
export const owner = (): string => nameOwner(local.get('userID'), local.get('database'), local.get('solution'));

/** What the server says of the log-on that it knows. */
export interface ClientInfo {
  UserID?: string;
  Database?: string;
  Solution?: string;
}

/** Whether the server's log-on is the device's. Where the log-on page offers no database or solution, the server has chosen. */
export function isLoggedOn({ UserID = '', Database = '', Solution = '' }: ClientInfo): boolean {
  const [database, solution] = [local.get('database') && Database, local.get('solution') && Solution];
  return owner() === nameOwner(UserID, database, solution);
}
