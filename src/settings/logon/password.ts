// The session has ended, and the password that the device keeps is refused, or there is none: its user types it over what he was doing.
import { takeHandedMenu } from '../../data/handedMenu';
import { isForeign, isReaderKnown, logonTime, readerOfPage } from '../../data/reader';
import { shown } from '../../kit/beside/shown';
import { manners } from '../../kit/guard';
import type { AskPassword } from '../../kit/logonOver';
import { appPage } from '../../platform/appFolder';
import { dropSecret } from '../../platform/phone/reach';
import { local, session } from '../../platform/storage';
import { goingOnTexts } from '../strings/goingOn';
import { logonFrame, make, makeButton, openOver } from './over';

export const askPassword: AskPassword = (end) => {
  const texts = goingOnTexts(local.get('langCode') || navigator.language);
  const record = session.get('clientInfo');
  if (isReaderKnown()) dropSecret('password'); // the log-on page would offer it, and it was refused
  const before = logonTime();
  const [host, dialog] = openOver(texts.ended);
  const below = shown.close;
  const close = (renewed: boolean): void => {
    shown.close = below;
    host.remove();
    end(renewed);
  };
  const notNow = (): void => close(false);
  shown.close = notNow;
  const frame = logonFrame(appPage('index.html?relogin'), texts.ended, readerOfPage(), () => {
    if (!host.isConnected) return;
    if (isForeign()) manners.startAfresh();
    else if (logonTime() === before) close(false);
    else {
      session.set('clientInfo', record);
      takeHandedMenu(); // no main page follows
      close(true);
    }
  });
  dialog.replaceChildren(make('h1', texts.ended), make('p', texts.stays), frame, makeButton(texts.notNow, notNow));
};
