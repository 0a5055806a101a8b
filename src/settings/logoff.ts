// Logging off: the session on the server ends, and this phone forgets its user.
import '../platform/phone'; // whose store has kept the password
import $ from 'jquery';
import { endSession } from '../data/logoff';
import { forgetUser } from '../data/user';

/** Forgets the user and asks for a new log-on. */
export function leaveForLogon(): void {
  forgetUser();
  window.location.replace('index.html?relogin');
}

/** Ends the session on the server. */
export function sendLogoff(steps: { success?: () => void; failure?: () => void }): void {
  endSession($.url_PVQHandler, steps);
}
