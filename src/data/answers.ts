// What a failed answer says.
import type { FailedRequest } from '../platform/requests';
import { text } from './texts';

/** The title of a server's error page, or the whole text. */
export function getErrorMessage(answer?: string | null): string {
  const text = answer ?? '';
  const start = text.indexOf('<title>');
  const end = text.indexOf('</title>');
  return start > 0 && end > start + '<title>'.length ? text.slice(start + '<title>'.length, end) : text;
}

/** The server's word for an ended session. */
export const SESSION_ENDED = 'Timeout, relogon please';

/** Whether a message tells that the session is over; `timeoutText` is the server's own word for it, where the page knows one. */
export const isSessionOver = (message: string, timeoutText?: string): boolean =>
  message === timeoutText || message.indexOf('not logoned.') > 0;

/** What is known of a failure that brought no words of the server's; without a status it was not reached at all. */
export const unanswered = (status = 0): string => (status < 300 ? text('LostInternetConnection') : `HTTP ${status}`);

const BROKEN_OFF = /^\s*([[{]|$)/;

/**
 * Whether a failed request may have been done all the same: the answer never came or broke off, or a gateway has spoken in the server's
 * place.
 */
export const isUnanswered = ({ responseText, status = 0 }: FailedRequest): boolean =>
  (status < 300 && BROKEN_OFF.test(responseText ?? '')) || status === 502 || status === 504;
