// How failures of the server are told to the user. A page's later scripts put their own `showError` in place.
import $ from 'jquery';
import { isSessionOver, unanswered } from '../data/answers';
import { openDialogs } from '../kit/dialogs';
import type { FailedRequest } from '../platform/requests';
import { openIn } from '../platform/windows';

export { getErrorMessage } from '../data/answers';

/** Controls that lose the server at the same moment tell it once. */
const isOnScreen = (message: string): boolean => openDialogs().some((dialog) => $(dialog).find('.alert-danger h4').text() === message);

function tell(message: string, status?: number): void {
  const known = message || unanswered(status);
  if (message || !isOnScreen(known)) $.alert(known, 'danger');
}

/** Every failed request ends here; a caller with only a message gives a record with that `responseText`. */
export function showError({ responseText, status }: FailedRequest): void {
  tell(responseText, status);
}

/** Makes a `showError` that names an error page by its title, and leads the window around the page to `address` when the session is over. */
export const errorDisplay =
  (address: () => string) =>
  ({ responseText, status }: FailedRequest): void => {
    const message = $.getErrorMessage(responseText);
    if (isSessionOver(message, $.OrvoTimeOutMessage)) openIn('parent', address());
    else tell(message, status);
  };
