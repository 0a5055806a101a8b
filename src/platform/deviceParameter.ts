// How some of the server's handlers are told who asks, from which device.
import { local } from './storage';

/** The device, the user, the database and the solution, joined by commas; what is not known stays empty. */
export const deviceParameter = (): string => ['uuid', 'userID', 'database', 'solution'].map((name) => local.get(name)).join(',');
