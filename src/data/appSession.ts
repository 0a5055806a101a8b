// A page in one of the app's frames has a storage of its own, where perhaps somebody else once logged on. So it never logs on by itself: the app
// renews the session, and may ask its user for the password.
import { askApp } from '../platform/askApp';
import { setRemedy } from '../platform/requests';
import { logonTime, noteLogon, readerOfPage } from './reader';

/** For a request that was told at that time that its session has ended. */
export type Renew = (sent: number, sync: boolean, end: (renewed: boolean) => void) => void;

/** A blocking request can't wait for it, and leaves the new session to the next one. */
export const renewByApp: Renew = async (sent, sync, end) => {
  if (sync) end(false);
  const renewed = !!(await askApp('renewSession', sent));
  if (renewed && sent >= logonTime()) noteLogon(readerOfPage());
  if (!sync) end(renewed);
};

/** From now on a request that finds the session ended goes out again in a new one. */
export const renewWith = (renew: Renew, tellsTimeOut: (answer: string) => boolean): void =>
  setRemedy(({ responseText }, sent, sync, end) => {
    const over = tellsTimeOut(responseText);
    if (over) renew(sent, sync, end);
    return over;
  });
