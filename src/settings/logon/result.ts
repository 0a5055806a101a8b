// What the log-on page tells its user, and its busy state.
import { getErrorMessage } from '../../core/errors';
import { messageMarkup } from '../../data/markup';
import type { FailedRequest } from '../../platform/requests';
import { byId } from '../fields';

/** Shows a message in the result area; the empty text clears it. */
export function showResult(message: unknown): void {
  const area = byId('result');
  if (area) area.innerHTML = messageMarkup(message);
}

/** The server's own words when it answered, else what is known of the failure. */
export function failureText({ responseText, status }: FailedRequest): string {
  if (responseText) return getErrorMessage(responseText);
  return status ? `HTTP ${status}` : locale.LostInternetConnection;
}

/** While a log-on is under way its button waits too. */
export function setBusy(busy: boolean): void {
  const button = byId<HTMLButtonElement>('ok');
  if (!button) return;
  button.disabled = busy;
  button.setAttribute('aria-busy', `${busy}`);
  button.textContent = busy ? locale.logoning : locale.logon;
}

/** A box that stands until it is closed by the function that comes back. */
export function showProgress(title: string, message: string): () => void {
  const box = document.createElement('div');
  box.className = 'progress-box';
  box.setAttribute('role', 'status');
  for (const [tag, text] of [
    ['strong', title],
    ['span', message],
  ]) {
    box.appendChild(document.createElement(tag)).textContent = text;
  }
  document.body.append(box);
  return () => box.remove();
}
