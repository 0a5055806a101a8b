// How the app's framed pages tell that the session is over: the window around them goes to the app's time-out page.
import $ from 'jquery';
import { errorDisplay, getErrorMessage } from '../core/errors';
import { SESSION_ENDED } from '../data/answers';
import { appPage } from '../platform/appFolder';

Object.assign($, {
  OrvoTimeOutMessage: SESSION_ENDED,
  getErrorMessage,
  showError: errorDisplay(() => appPage('timeout.html')),
});
