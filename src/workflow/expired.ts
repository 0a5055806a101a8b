// How the app's framed pages tell that the session is over: the window around them goes to the app's time-out page.
import $ from 'jquery';
import { errorDisplay, getErrorMessage } from '../core/errors';

Object.assign($, {
  OrvoTimeOutMessage: 'Timeout, relogon please',
  getErrorMessage,
  showError: errorDisplay(() => '/timeout.html'),
});
