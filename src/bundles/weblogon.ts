// For the log-on page that the server delivers to browsers.
import { installWebLogon } from '../settings/weblogon';

installWebLogon();
