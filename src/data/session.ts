// The silent log-on: when the server's session has ended, the page's user gets a new one without a question, if this device knows him.
import { reachPhone } from '../platform/phone/reach';
import { send, setRemedy } from '../platform/requests';
import { handlerAddress } from '../platform/settings';
import { memberOf } from '../platform/windows';
import { isReaderKnown, logonTime } from './reader';
import { type ClientInfo, isKnown, keepClientInfo, knownUser, logonFields } from './user';

export interface LogonRefusal {
  /** The server's own text. */
  message: string;
  answered: boolean;
}

/** Sends the stored log-on; `end` gets nothing when it was accepted. */
export function logOnAgain(sync: boolean, end: (refusal?: LogonRefusal) => void): void {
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

/** When the last silent log-on was refused. */
let refused = 0;
let waiting: ((renewed: boolean) => void)[] | undefined;

/**
 * For a request that was refused since its session has ended, and was sent at that time. Requests that were refused together share one
 * log-on. A refused log-on is not repeated: some servers lock a user after a few.
 */
export function renewSession(sent: number, sync: boolean, end: (renewed: boolean) => void): void {
  const user = knownUser();
  const inPlace = memberOf<LogonInPlace>('top', 'sessionEnded');
  const giveUp = (ask: typeof end): void => (inPlace && !sync ? inPlace(ask) : ask(false));
  if (inPlace?.isOpen) giveUp(end);
  else if (sent < logonTime()) end(true);
  else if (refused > logonTime() || !isKnown(user) || !user.uuid || !isReaderKnown() || !reachPhone()) giveUp(end);
  else if (waiting && !sync) waiting.push(end);
  else {
    const all = [end];
    if (!sync) waiting = all;
    logOnAgain(sync, (refusal) => {
      if (!sync) waiting = undefined;
      if (refusal?.answered) refused = Date.now();
      for (const one of all) {
        if (refusal?.answered) giveUp(one);
        else one(!refusal);
      }
    });
  }
}

/** From now on a request that finds the session ended goes out again in a new one. */
export const renewForRequests = (tellsTimeOut: (answer: string) => boolean): void =>
  setRemedy(({ responseText }, sent, sync, end) => {
    const over = tellsTimeOut(responseText);
    if (over) renewSession(sent, sync, end);
    return over;
  });
