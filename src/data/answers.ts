// What a failed answer says.

/** The title of a server's error page, or the whole text. */
export function getErrorMessage(answer?: string | null): string {
  const text = answer ?? '';
  const start = text.indexOf('<title>');
  const end = text.indexOf('</title>');
  return start > 0 && end > start + '<title>'.length ? text.slice(start + '<title>'.length, end) : text;
}

/** Whether a message tells that the session is over; `timeoutText` is the server's own word for it, where the page knows one. */
export const isSessionOver = (message: string, timeoutText?: string): boolean =>
  message === timeoutText || message.indexOf('not logoned.') > 0;
