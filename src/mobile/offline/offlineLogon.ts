// A log-on or a log-off without a network changes nothing on the server. After a log-on that may still have the session of somebody else, such as
// one who has worked in the console of the same browser: so before anything goes out, it is asked whose session it has. After a log-off nothing goes
// out until a log-on page has ended the session.
import $ from 'jquery';
import { SESSION_ENDED } from '../../data/answers';
import { renewByApp } from '../../data/appSession';
import { knownLogon, LOGOFF_DUE, logonTime, noteLogon, readerOfPage, setReader } from '../../data/reader';
import { hasUnsaved } from '../../data/unsaved';
import { askServer, type ClientInfo, isStranger } from '../../data/user';
import { manners } from '../../kit/guard';
import { setGate } from '../../platform/requests';
import { local } from '../../platform/storage';
import { developerID } from '../server/address';
import { hasNetwork } from '../server/network';
import { isLoggedOn } from './owner';

const KEY = 'offlineLogon';

/** Whether nobody has logged on with a network since, or logged off. Pages that a developer previews have a log-on of their own. */
const isUnsure = (): boolean => !developerID() && !!local.get('userID') && local.get(KEY) === `${logonTime()}`;

const followLogon = (): void => void (isUnsure() && setReader(knownLogon()));

/** The device's own user goes on here, and on all pages made for phones that are opened from now on. */
export function noteOfflineLogon(): void {
  local.set(KEY, `${logonTime()}`);
  followLogon();
}

/** What somebody needs who isn't logged on, or logs on again or off. */
const FREE = /^(logon|logout|checkDevice|getDatabases|getSolutions)$/;

/** A log-off in another window: pages that need the server go on until that has ended the session, these can begin afresh and show nothing. */
window.addEventListener('storage', ({ key, newValue }) => {
  if (key === LOGOFF_DUE && newValue && !hasNetwork() && !hasUnsaved()) manners.startAfresh();
});

const ended = { responseText: SESSION_ENDED, status: 500 };

/** Whether a request would go out in the session of somebody who has logged off. A log-on first names its user, then begins his time. */
const isTooLate = (address: string, mode: unknown): boolean =>
  !developerID() && !!local.get(LOGOFF_DUE) && !logonTime() && !local.get('userID') && /\.as[hp]x/.test(address) && !FREE.test(`${mode}`);

// What page scripts ask by themselves, as with `$.post`, knows no gate.
$.ajaxTransport('+*', ({ url = '', data }) => {
  const [, mode] = /[?&]mode=(\w+)/.exec(`${url}&${data}`) ?? [];
  if (!isTooLate(url, mode)) return undefined;
  return { send: (_headers, end) => end(ended.status, 'error', { text: ended.responseText }), abort: () => undefined };
});

followLogon();
setGate(({ address, fields, sync }, go) => {
  if (isTooLate(address, (fields as { mode?: unknown }).mode)) {
    const end = (renewed: boolean): void => go(renewed ? undefined : ended);
    // The app around a frame may have somebody logged on who is not known there yet.
    if (isStranger()) renewByApp(Date.now(), !!sync, end);
    else end(false);
  } else if (!isUnsure() || !/\.as[hp]x/.test(address)) go();
  else if (/ClientInfo$/.test(address) || FREE.test(`${(fields as { mode?: unknown }).mode}`)) go(null);
  else {
    const success = (info: ClientInfo | null): void => {
      const isOwn = isLoggedOn(info ?? {});
      if (isOwn) noteLogon(readerOfPage());
      go(isOwn ? undefined : ended);
    };
    askServer({ sync, success, failure: go });
  }
});
