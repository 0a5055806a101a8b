// How failures of the server are told to the user.
import $ from 'jquery';
import type { FailedRequest } from '../platform/requests';

/** The title of a server's error page, or the whole text. */
export function getErrorMessage(answer?: string | null): string {
  const text = answer ?? '';
  const start = text.indexOf('<title>');
  const end = text.indexOf('</title>');
  return start > 0 && end > start + 7 ? text.slice(start + 7, end) : text;
}

/** Every failed request ends here; a caller with only a message gives a record with that `responseText`. */
export function showError(request: Pick<FailedRequest, 'responseText'>): void {
  $.alert(request.responseText, 'danger');
}
