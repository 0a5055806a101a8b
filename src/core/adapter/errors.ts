// Failures on the app's own pages: the title of the server's error page, or, when the session is over, the time-out page.
import $ from 'jquery';
import { renewForRequests } from '../../data/session';
import { appPage } from '../../platform/appFolder';
import { errorDisplay, getErrorMessage, tellsTimeOut } from '../errors';

/** Inside another window it is the server's; a page that stands alone has the app's own. */
const timeoutPage = (): string => (window.parent === window ? appPage('timeout.html') : '../PVQTimeout.aspx');

Object.assign($, { getErrorMessage, showError: errorDisplay(timeoutPage) });
renewForRequests(tellsTimeOut);
