// Whether the server's session still belongs to the user of this phone, and the silent log-on when it does not.
import { isTakenOver } from '../../data/reader';
import { type LogonInPlace, type LogonRefusal, logOnAgain } from '../../data/session';
import { text } from '../../data/texts';
import { type ClientInfo, clientInfo, deviceFields, dropCredentials, isAccepted, keepClientInfo, knownUser } from '../../data/user';
import { ifItStays } from '../../platform/leaving';
import { isOnline, phone } from '../../platform/phone';
import { ask, send } from '../../platform/requests';
import { handlerAddress } from '../../platform/settings';
import { local } from '../../platform/storage';
import { memberOf } from '../../platform/windows';
import { call } from '../page';
import { isLeaving, LOGON_AGAIN, leaveFor, START } from './pages';
import { configAddress } from './version';

const QUESTION = { key: 'checkSession' };
let asked: Promise<void> | undefined;
let answerAhead: string | undefined;

/** For the page's start right after a log-on: the first check needs no question. */
export function trustSession(): void {
  answerAhead = knownUser().userID.toLowerCase();
  asked = Promise.resolve();
}

/** For the page's start: whose session it is gets asked while the page gets ready, and counts for the first check. */
export function askSessionAhead(): Promise<void> {
  asked ??= new Promise((done) => {
    const success = (answer: string): void => {
      answerAhead = answer;
    };
    send(configAddress(), QUESTION, { success, completion: done });
  });
  return asked;
}

/**
 * True when the server's session is that user's, letter for letter. No answer counts as another user. With `later` the server is asked beside
 * the page: that gets its answer, if one comes.
 */
export function checkSession(userID: string, later?: (isHis: boolean) => void): boolean | undefined {
  if (later) {
    send(configAddress(), QUESTION, { success: (answer) => later(answer === userID), failure: ({ status }) => status && later(false) });
    return undefined;
  }
  const answer = answerAhead ?? ask(configAddress(), QUESTION, ({ status }) => console.log(`checkSession error: ${status}`));
  answerAhead = undefined;
  return answer === userID;
}

function read(answer: string | undefined): ClientInfo | null {
  try {
    return JSON.parse(answer ?? 'null');
  } catch {
    return null;
  }
}

/** A page that holds something unsaved stays, and its user logs on over it. */
function leaveOrAsk(leave: () => void, isAsked = true): void {
  const logOn = memberOf<LogonInPlace>('top', 'sessionEnded');
  if (!logOn) leave();
  else if (isAsked) logOn(() => undefined);
}

/** Without an answer there is nothing to ask the user. */
function giveUp({ message, answered }: LogonRefusal): void {
  if (isLeaving()) return;
  leaveOrAsk(() => {
    phone().dialogs.alert(message, text('AutoLoginFailed')).catch(console.error);
    dropCredentials();
    leaveFor(LOGON_AGAIN);
  }, answered);
}

let isChecked = false;

/** Runs steps that would each check the session again, which has been done a moment ago. */
export function afterCheck(steps: () => void): void {
  isChecked = true;
  try {
    steps();
  } finally {
    isChecked = false;
  }
}

/**
 * Makes sure that the session belongs to this phone's user before a menu or a page is opened; framed pages call it too.
 * Its work is done when it returns, so its requests block the page.
 */
export function autoLogon2(): void {
  if (!isOnline() || isLeaving() || isChecked || isTakenOver()) return;
  const { userID, uuid } = knownUser();
  if (!userID) leaveOrAsk(() => leaveFor(LOGON_AGAIN));
  else if (call('checkSession', userID.toLowerCase())) return;
  else if (!uuid) leaveOrAsk(() => leaveFor(START));
  else
    logOnAgain(true, (refusal) => {
      if (refusal?.answered) giveUp(refusal);
      else if (refusal) ifItStays(() => giveUp(refusal));
    });
}

/**
 * What the server told at the log-on is gone when the main page was opened from a browser's history, or after a start without
 * a network: the device asks for it again. The answer tells whether it is there.
 */
export function regainClientInfo(): boolean {
  if (!clientInfo()) {
    const answer = read(ask(handlerAddress('PVQHandler.ashx'), deviceFields(knownUser())));
    if (isAccepted(answer)) keepClientInfo(answer);
  }
  return clientInfo() !== undefined;
}

/** Notes and answers whether the phone is online. */
export function checkNet2(): boolean {
  const online = isOnline();
  if (online) local.set('onLineState', 'true');
  else local.remove('onLineState');
  return online;
}
