// The silent log-on: when the server's session has ended, the page's user gets a new one without a question, if this device knows him.
import { isGuest } from '../platform/askApp';
import { reachPhone } from '../platform/phone/reach';
import { send } from '../platform/requests';
import { handlerAddress } from '../platform/settings';
import { memberOf } from '../platform/windows';
import { renewByApp, renewWith } from './appSession';
import { isReaderKnown, logonTime } from './reader';
import { type ClientInfo, isKnown, keepClientInfo, knownUser, logonFields } from './user';

export interface LogonRefusal {
  /** The server's own text. */
  message: string;
  answered: boolean;
}

/** Sends the stored log-on; `end` gets nothing when it was accepted. */
export function logOnAgain(sync: boolean, end: (refusal?: LogonRefusal) => void): void {
  if (isGuest()) return void renewByApp(Date.now(), sync, (renewed) => end(renewed ? undefined : { message: '', answered: false }));
  const user = knownUser();
  const fields = logonFields({ ...user, userID: user.userID.toLowerCase() }, reachPhone()?.credentials.password ?? '', { test: 'abc' });
  send<ClientInfo | null>(handlerAddress('PVQHandler.ashx'), fields, {
    sync,
    json: true,
    success(answer) {
      if (answer?.LogonResult !== 1) return end({ message: answer?.UserPara1 ?? '', answered: true });
      keepClientInfo(answer);
      end();
    },
    failure: ({ status }) => end({ message: '', answered: !!status }),
  });
}

/** What the page has that shows others in its tabs: the user logs on there, and then the refused requests may go out again. */
export interface LogonInPlace {
  (end: (renewed: boolean) => void): void;
  /** Somebody is logging on; who it is shows at the end. */
  isOpen?: boolean;
}

const logonInPlace = (): LogonInPlace | undefined => memberOf('top', 'sessionEnded');

/** When the last silent log-on was refused. */
let refused = 0;
let waiting: ((refusal?: LogonRefusal) => void)[] | undefined;

/**
 * For a request that was refused since its session has ended, and was sent at that time. Requests that were refused together share one
 * log-on. A refused log-on is not repeated: some servers lock a user after a few.
 */
export function renewSession(sent: number, sync: boolean, end: (renewed: boolean) => void, inPlace = logonInPlace): void {
  if (isGuest()) return void renewByApp(sent, sync, end);
  const user = knownUser();
  const giveUp = (): void => {
    const logOn = inPlace();
    if (logOn && !sync) logOn(end);
    else end(false);
  };
  const settle = (refusal?: LogonRefusal): void => (refusal?.answered ? giveUp() : end(!refusal));
  if (inPlace()?.isOpen) giveUp();
  else if (sent < logonTime()) end(true);
  else if (refused > logonTime() || !isKnown(user) || !user.uuid || !isReaderKnown() || !reachPhone()) giveUp();
  else if (waiting && !sync) waiting.push(settle);
  else {
    const all = [settle];
    if (!sync) waiting = all;
    logOnAgain(sync, (refusal) => {
      if (!sync) waiting = undefined;
      if (refusal?.answered) refused = Date.now();
      for (const one of all) one(refusal);
    });
  }
}

/** From now on a request that finds the session ended goes out again in a new one. */
export const renewForRequests = (tellsTimeOut: (answer: string) => boolean): void => renewWith(renewSession, tellsTimeOut);
