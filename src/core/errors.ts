// How failures of the server are told to the user. A page's later scripts put their own `showError` in place.
import $ from 'jquery';
import { isSessionOver, unanswered } from '../data/answers';
import { renewSession } from '../data/session';
import { text } from '../data/texts';
import { hasUnsaved } from '../data/unsaved';
import { isGuest } from '../platform/askApp';
import type { FailedRequest } from '../platform/requests';
import { callWindow, memberOf, openIn } from '../platform/windows';
import { family } from './family';

export { getErrorMessage } from '../data/answers';

/** Controls that lose the server at the same moment tell it once. */
function tellOnce(message: string): void {
  if (!family().skin.isTold(message)) $.alert(message, 'danger');
}

function tell(message: string, status?: number): void {
  if (message) $.alert(message, 'danger');
  else tellOnce(unanswered(status));
}

/** Tells the user why a request has failed: `$.showError(request)`, or `$.showError({responseText:'The period is closed.'})`. */
export function showError({ responseText, status }: FailedRequest): void {
  tell(responseText, status);
}

export const tellsTimeOut = (answer: string): boolean => isSessionOver($.getErrorMessage(answer), $.OrvoTimeOutMessage);

/**
 * Makes a `showError` that names an error page by its title. When the session is over and there is no new one, the window around the
 * page is led to `address`, unless something there would be lost.
 */
export const errorDisplay =
  (address: () => string) =>
  ({ responseText, status, isTried }: FailedRequest): void => {
    if (!tellsTimeOut(responseText)) {
      tell($.getErrorMessage(responseText), status);
      return;
    }
    const end = (renewed: boolean): void => {
      if (renewed) $.alert(text('loggedOnAgain'), 'warning');
      else if (isGuest() || memberOf('top', 'sessionEnded') || (callWindow('parent', 'hasUnsaved') ?? hasUnsaved()))
        tellOnce(text('sessionOver'));
      else openIn('parent', address());
    };
    if (isTried) end(false);
    else renewSession(Date.now(), false, end); // a page's own requests have not tried
  };

declare global {
  interface JQueryStatic {
    /** @internal */
    getErrorMessage(answer?: string | null): string;
    /** @internal The server's text for an ended session, set by the script that knows the app's time-out page. */
    OrvoTimeOutMessage?: string;
  }
}
