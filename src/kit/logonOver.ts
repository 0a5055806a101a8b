// When the session has ended and can't be renewed without a question, its user logs on again over the page, which stays as it is.
import type { LogonInPlace } from '../data/session';
import { guard } from './control/registry';
import { afterTyping } from './lateMessages';

/** Asks for the password; `end` tells whether the user of the page is logged on again. Somebody else who logs on there begins afresh. */
export type AskPassword = (end: (renewed: boolean) => void) => void;

/** `load` brings the dialog, which hardly ever comes up. */
export function logonOver(load: () => Promise<AskPassword>): LogonInPlace {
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
