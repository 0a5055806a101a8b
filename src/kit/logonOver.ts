// When the session has ended and can't be renewed without a question, its user logs on again over the page, which stays as it is.
import { type LogonInPlace, renewSession } from '../data/session';
import { hasUnsaved } from '../data/unsaved';
import { answerFrames } from '../platform/askApp';
import { guard } from './control/registry';
import { afterTyping } from './lateMessages';

/** Asks for the password; `end` tells whether the user of the page is logged on again. Somebody else who logs on there begins afresh. */
export type AskPassword = (end: (renewed: boolean) => void) => void;

function logonOver(load: () => Promise<AskPassword>): LogonInPlace {
  const waiting: ((renewed: boolean) => void)[] = [];
  const settle = (renewed: boolean): void => {
    logOn.isOpen = false;
    for (const end of waiting.splice(0)) guard('sessionEnded', undefined, () => end(renewed), undefined);
  };
  const logOn: LogonInPlace = (end) => {
    waiting.push(end);
    if (logOn.isOpen) return;
    logOn.isOpen = true;
    load().then(
      (askPassword) => afterTyping('sessionEnded', () => askPassword(settle)),
      (error) => {
        console.error(error);
        settle(false);
      },
    );
  };
  return logOn;
}

/**
 * For a window of its own, whichever page stands there; `load` brings the dialog, which hardly ever comes up. Pages wait for it only where
 * something would be lost: any other gives way to the time-out page, unless its family has none, and `isKept` says so. Those in frames have no
 * dialog of their own.
 */
export function keepPages(load: () => Promise<AskPassword>, isKept = hasUnsaved): void {
  if (window.top !== window) return;
  const logOn = logonOver(load);
  Object.defineProperty(window, 'sessionEnded', { get: () => (logOn.isOpen || isKept() ? logOn : undefined) });
  answerFrames({ renewSession: (sent) => new Promise((done) => renewSession(sent, false, done, () => logOn)) });
}
