// Nothing goes out from here in the name of somebody who has logged on in another window since. What was typed stays, and what was to be sent
// waits, until the page's own user is back.
import { currentLogon, isForeign, isReaderKnown, isTakenOver, type Logon, readerOfPage } from '../data/reader';
import type { LogonInPlace } from '../data/session';
import { findText } from '../data/texts';
import { hasUnsaved } from '../data/unsaved';
import { learnUser } from '../data/user';
import { appPage } from '../platform/appFolder';
import { isGuest } from '../platform/askApp';
import { ifItStays, isLeaving } from '../platform/leaving';
import { dropSecret } from '../platform/phone/reach';
import { type FailedRequest, type Fields, setGuard } from '../platform/requests';
import { readRecord, session } from '../platform/storage';
import { callWindow, memberOf } from '../platform/windows';
import { followLogoffs } from './logoffs';
import { leaveForGood, watchWaysOut } from './waysOut';

/** What the question who goes on here is about. */
export interface Question {
  own: Logon;
  /** Who has logged on last by now. */
  other(): Logon;
  /** Where the page's own user logs on again. */
  logonPage: string;
  startAfresh(): void;
}

/** Asks it; what it answers ends the question. */
export type AskWho = (question: Question) => () => void;

/** A page that others stand in, or that has a way of its own to begin afresh, changes these. */
export const manners = {
  /** Whether something would be lost if the page began afresh. */
  isInUse: hasUnsaved,
  startAfresh: (): void => leaveForGood(() => window.location.reload()),
};

/** By this name a page in a frame reaches the one around it, which asks for all. */
const NAME = 'lookWhoIsHere';

/** Logs this device's user on again without a question; `end` gets nothing when that was done. */
type Renew = (sync: boolean, end: (refusal?: unknown) => void) => void;

/** A page that somebody else has taken over begins with what the server told of its former user. */
function forgetFormer(): void {
  const { UserID, user = UserID } = readRecord<{ UserID?: string; user?: string }>(session, 'clientInfo') ?? {};
  const [own] = readerOfPage();
  if (window.top === window && user && own && `${user}`.toLowerCase() !== own) session.remove('clientInfo');
}

/** `load` brings the question, which hardly ever comes up; pages without a silent log-on ask it at once. */
export function guardPage(load: () => Promise<{ askWho: AskWho }>, renew: Renew = (_sync, end) => end(true)): void {
  const waiting: (() => void)[] = [];
  const logonPage = appPage('index.html?relogin');
  let question: Promise<() => void> | undefined;
  let isRenewing = false;
  let isStartingAfresh = false;
  watchWaysOut();
  forgetFormer();
  if (isGuest()) dropSecret('password'); // from a time when such pages logged on by themselves
  void learnUser();

  /** Once: a log-on writes several things, each is told, and browsers may crash when a page is reloaded while it reloads. */
  function startAfresh(): void {
    if (isStartingAfresh) return;
    isStartingAfresh = true;
    manners.startAfresh();
    ifItStays(() => {
      isStartingAfresh = false;
    });
  }

  async function ask(): Promise<void> {
    const asked = { own: readerOfPage(), other: currentLogon, logonPage, startAfresh: () => manners.startAfresh() };
    question ??= load().then(({ askWho }) => askWho(asked));
    await question.catch(() => {
      question = undefined; // the next request tries again
    });
  }

  function endQuestion(): void {
    question?.then((end) => end()).catch(console.error);
    question = undefined;
    for (const go of waiting.splice(0)) go();
  }

  function look(mustSend = false): void {
    if (isLeaving() || isStartingAfresh) return;
    if (!isForeign()) endQuestion();
    else if (memberOf<LogonInPlace>('top', 'sessionEnded')?.isOpen)
      return; // whoever logs on there is told there
    else if (window.top !== window && memberOf('top', NAME)) callWindow('top', NAME, mustSend);
    else if (isTakenOver()) {
      if (manners.isInUse()) void ask();
      else startAfresh();
    } else if (mustSend && !isRenewing && !question) {
      // The device still knows this page's user.
      isRenewing = true;
      renew(false, (refusal) => {
        isRenewing = false;
        if (refusal) void ask();
      });
    }
  }

  followLogoffs(startAfresh);

  Object.assign(globalThis, { [NAME]: look });
  for (const event of ['logon', 'storage', 'pageshow', 'visibilitychange']) window.addEventListener(event, () => look());

  const isAboutLogon = (fields: Fields | FormData): boolean =>
    isReaderKnown() && ('key' in fields || /^(logon|checkDevice)$/.test(`${(fields as { mode?: unknown }).mode}`));

  setGuard((fields, later): FailedRequest | undefined => {
    if (!isForeign() || isAboutLogon(fields)) return undefined;
    if (later) waiting.push(later);
    look(true);
    return { responseText: findText('PleaseLoginAgain') ?? 'Please log on again', status: 401 };
  });
}
