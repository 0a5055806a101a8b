// How the app's framed pages tell that the session is over: the window around them goes to the app's time-out page.
import $ from 'jquery';
import { getErrorMessage, isSessionOver } from '../data/answers';
import type { FailedRequest } from '../platform/requests';
import { openIn } from '../platform/windows';

const TIME_OUT_PAGE = '/timeout.html';

function showError({ responseText }: Pick<FailedRequest, 'responseText'>): void {
  const message = $.getErrorMessage(responseText);
  if (isSessionOver(message, $.OrvoTimeOutMessage)) openIn('parent', TIME_OUT_PAGE);
  else $.alert(message, 'danger');
}

Object.assign($, { OrvoTimeOutMessage: 'Timeout, relogon please', getErrorMessage, showError });
