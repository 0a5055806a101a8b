// What a failed answer says.
import type { TransferError } from '../platform/phone/contract';
import type { FailedRequest } from '../platform/requests';
import { text } from './texts';

/** The reason in what the server has answered to a failed request: `$.getErrorMessage(request.responseText)`. */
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

const NO_CONNECTION = 3;

/** Whether no answer came to a file that was sent: its code says nothing to whoever sent it. */
export const isUploadLost = ({ code, body }: TransferError): boolean => code === NO_CONNECTION && BROKEN_OFF.test(body);

export const tellsSession = ({ responseText }: FailedRequest): boolean => isSessionOver(getErrorMessage(responseText), SESSION_ENDED);

/** Whether the server has refused what a save sent. `saveOnce` tells a save without an answer by the status 0. */
export const isRefusal = (request: FailedRequest): boolean => request.status !== 0 && !tellsSession(request);

/** Why a request has failed, in words. */
export const reasonOf = ({ responseText, status }: FailedRequest): string => getErrorMessage(responseText) || unanswered(status);

/** The same failure for whoever sees no button with which he could save again. */
export const withoutButton = (request: FailedRequest, words: string): FailedRequest =>
  request.responseText === text('maybeStored') ? { ...request, responseText: words } : request;

/** The same failure with more to say; an ended session speaks for itself. */
export const withNote = (request: FailedRequest, note: string): FailedRequest =>
  tellsSession(request) ? request : { ...request, responseText: `${reasonOf(request)}\n${note}` };
