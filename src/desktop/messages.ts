// What desktop pages tell their user, and ask. Shared code calls these as every family has them.
import $ from 'jquery';
import { tableOf } from '../core/sameRecord';
import { getErrorMessage, isSessionOver, SESSION_ENDED, unanswered } from '../data/answers';
import { renewForRequests, renewSession } from '../data/session';
import { text } from '../data/texts';
import type { Resemblance } from '../data/unanswered';
import * as messages from '../kit/desktop/messages';
import { marked } from '../kit/desktop/names';
import { comesLate } from '../kit/lateMessages';
import type { FailedRequest } from '../platform/requests';
import { isAlone, offerLogon } from './alone';
import { install, page } from './page';

const ICONS: Record<string, messages.MessageOptions['icon']> = { danger: 'error', warning: 'warning' };

/**
 * What an answer of the server brings while somebody types is nothing that his keys are meant for. In a form only errors stay beside him: a refused
 * lock closes it, with all that stands there.
 */
function comesBeside(isError: boolean): boolean {
  const places = isError ? `.is-edited, ${marked('form')} .field-text` : '.is-edited';
  return comesLate() && !!document.activeElement?.closest(places);
}

/** Shows a message, of the type "warning", "danger" or "info". `callback` runs when the user presses OK. */
function alert(message: unknown, type = 'warning', buttons?: { cancel?: boolean } | null, callback?: (ok: true) => void): void {
  const icon = ICONS[type] ?? 'info';
  if (buttons?.cancel) void messages.confirm(message, { icon }).then((ok) => ok && callback?.(true));
  else void messages.alert(message, { icon, beside: comesBeside(icon === 'error') }).then(() => callback?.(true));
}

/** Asks a question. `callback` runs when the user presses OK, and nothing does when he cancels. */
const confirm = (message: unknown, callback?: (ok: true) => void): void => page.alert(message, 'warning', { cancel: true }, callback);

const tellsTimeOut = (answer: string): boolean => isSessionOver(getErrorMessage(answer), SESSION_ENDED);

/** Tells the user why a request has failed: `$.showError(request)`, or `$.showError({responseText:'The period is closed.'})`. */
function showError({ responseText, status, isTried }: FailedRequest): void {
  const message = getErrorMessage(responseText) || unanswered(status);
  const tell = (): void => page.alert(message, 'danger');
  const end = (renewed: boolean): void => {
    if (renewed) page.alert(text('loggedOnAgain'));
    else if (isAlone()) void offerLogon(message);
    else tell();
  };
  if (!tellsTimeOut(responseText)) tell();
  else if (isTried) end(false);
  else renewSession(Date.now(), false, end); // a page's own requests have not tried
}

/** @internal */
const askIfSame = (resemblance: Resemblance, answer: (same: boolean) => void): void =>
  void messages
    .confirm(text('isSame'), {
      title: text('isStored'),
      content: tableOf(resemblance, $(`${marked('form')}, ${marked('datagrid')}`)),
      answers: { yes: text('isMine'), no: text('notSame') },
    })
    .then(answer);

const helpers = { alert, confirm, showError, askIfSame };
install(helpers);
renewForRequests(tellsTimeOut);

type Helpers = typeof helpers;

declare module './page' {
  interface Page extends Helpers {}
}
