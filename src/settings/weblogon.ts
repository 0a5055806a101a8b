// The log-on page that the server delivers to browsers: opening it ends the user's session.
import $ from 'jquery';
import { send } from '../platform/requests';
import { session } from '../platform/storage';
import { fillWindow } from './menu/layout';

const GAP = 20;

function logoff(): void {
  send('../logon', { mode: 'logoff' }, { success: () => session.remove('clientInfo') });
}

/** The tab panes end above the window's lower edge. */
const resizeLayout = (): void => fillWindow(($('#tab ul').first().outerHeight() ?? 0) + GAP);

export function installWebLogon(): void {
  Object.assign(window, { logoff, resizeLayout });
  $(window).on('resize', () => window.resizeLayout());
  $(() => window.logoff());
}
