// How failures of the server are told to the user, until a later script of the page puts its own way in place.
import $ from 'jquery';
import type { FailedRequest } from '../platform/requests';

export { getErrorMessage } from '../data/answers';

/** Every failed request ends here; a caller with only a message gives a record with that `responseText`. */
export function showError(request: Pick<FailedRequest, 'responseText'>): void {
  $.alert(request.responseText, 'danger');
}
