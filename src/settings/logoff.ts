// Logging off: the session on the server ends, and this phone forgets its user.
import '../platform/phone'; // whose store has kept the password
import $ from 'jquery';
import { forgetUser } from '../data/user';
import { send } from '../platform/requests';

/** Forgets the user and asks for a new log-on. */
export function leaveForLogon(): void {
  forgetUser();
  window.location.replace('index.html?relogin');
}

/** Ends the session on the server. */
export function sendLogoff(steps: { success?: () => void; failure?: () => void }): void {
  send($.url_PVQHandler, { mode: 'logout' }, steps);
}
