// Somebody else has logged on in another window: who goes on with this page?
import type { Logon } from '../../data/reader';
import { dropCredentials } from '../../data/user';
import type { AskWho } from '../../kit/guard';
import { local, session } from '../../platform/storage';
import { goingOnTexts } from '../strings/goingOn';
import { logonFrame, make, makeButton, openOver } from './over';

/** Longer than the log-on page needs to keep the password once it has an answer. */
const PATIENCE = 3000;

/** Where two log-ons differ in the place alone, it is named, too. */
const nameOf = ([user, ...place]: Logon, [other]: Logon): string => (user === other ? [user, ...place.filter(Boolean)].join(' · ') : user);

export const askWho: AskWho = ({ own, other, logonPage, startAfresh }) => {
  const texts = goingOnTexts(local.get('langCode') || navigator.language);
  const record = session.get('clientInfo');
  const words = (name: 'title' | 'explanation' | 'logOn' | 'goOn'): string =>
    texts[name].replace(/{own}/g, () => nameOf(own, other())).replace(/{other}/g, () => nameOf(other(), own));
  const [host, dialog] = openOver(words('title'));
  let isOver = false;

  function ask(): void {
    dialog.setAttribute('aria-label', words('title'));
    const first = makeButton(words('logOn'), logOn);
    first.className = 'first';
    dialog.replaceChildren(make('h1', words('title')), make('p', words('explanation')), first, makeButton(words('goOn'), startAfresh));
    first.focus();
  }

  function logOn(): void {
    dropCredentials(); // the log-on page would offer the other user's
    dialog.replaceChildren(logonFrame(logonPage, words('logOn'), own, () => (isOver ? host.remove() : ask())));
  }

  ask();
  return () => {
    isOver = true;
    session.set('clientInfo', record);
    if (dialog.querySelector('iframe')) window.setTimeout(() => host.remove(), PATIENCE);
    else host.remove();
  };
};
