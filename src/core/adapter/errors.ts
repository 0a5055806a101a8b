// Failures on the app's own pages: the title of the server's error page, or, when the session is over, the time-out page.
import $ from 'jquery';
import { errorDisplay, getErrorMessage } from '../errors';

/** A page that stands in no other window is one of the app's own folder, where the app's time-out page lies beside it. */
const timeoutPage = (): string => (window.parent === window ? 'timeout.html' : '../PVQTimeout.aspx');

Object.assign($, { getErrorMessage, showError: errorDisplay(timeoutPage) });

declare global {
  interface JQueryStatic {
    getErrorMessage: typeof getErrorMessage;
    /** The server's text for an ended session, set by the script that knows the app's time-out page. */
    OrvoTimeOutMessage?: string;
  }
}
