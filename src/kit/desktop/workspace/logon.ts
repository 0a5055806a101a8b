// When the session has ended, its user logs on again in a dialog over the tabs, which stay as they are.
import type { LogonInPlace } from '../../../data/session';
import { text } from '../../../data/texts';
import { clientInfo } from '../../../data/user';
import { appPage } from '../../../platform/appFolder';
import { phone } from '../../../platform/phone';
import { session } from '../../../platform/storage';
import { guard } from '../../control/registry';
import { call } from '../control';
import { openDialog } from '../dialog';
import { holdKeyboard } from '../layers';

/** Where the log-on pages lead in the end. */
const MAIN_PAGE = /\/main(\.html)?$/;

/** Requests belong to a user, in one database and one solution. */
function currentUser(): string {
  const { UserID = '', Database, Solution } = clientInfo() ?? {};
  return JSON.stringify([UserID.toLowerCase(), Database, Solution]);
}

/** Nothing when the server could not be reached: a browser's own error page belongs to nobody. */
function pathIn({ contentWindow }: HTMLIFrameElement): string | undefined {
  try {
    return contentWindow?.location.pathname;
  } catch {
    return undefined;
  }
}

/** Makes the function that pages in tabs ask; `startAfresh` runs when somebody else has logged on. */
export function logonInPlace(startAfresh: () => void): LogonInPlace {
  phone(); // for all tabs: the silent log-on takes the password from its store
  const waiting: ((renewed: boolean) => void)[] = [];

  const ask: LogonInPlace = (end) => {
    waiting.push(end);
    if (!ask.isOpen) open();
  };

  function open(): void {
    ask.isOpen = true;
    const user = currentUser();
    const record = session.get('clientInfo');
    const dialog = openDialog({
      title: text('LoginAgain'),
      width: 480,
      height: 560,
      closable: false,
      frame: appPage('timeout.html'),
      onClose() {
        ask.isOpen = false;
        if (waiting.length) open(); // a browser's own way out of dialogs
      },
    });
    const close = (renewed: boolean): void => {
      const refused = waiting.splice(0);
      call('dialog', dialog, 'close');
      for (const end of refused) guard('sessionEnded', dialog.get(0), () => end(renewed), undefined);
    };
    const frame = dialog.children('iframe');
    frame.on('load', () => {
      const [page] = frame.get() as HTMLIFrameElement[];
      const path = pathIn(page);
      if (path === undefined) close(false);
      else if (!MAIN_PAGE.test(path)) {
        holdKeyboard(page.contentWindow as Window); // a password must not end up in another page
        frame.trigger('focus');
      } else if (currentUser() !== user) startAfresh();
      else {
        session.set('clientInfo', record);
        close(true);
      }
    });
  }

  return ask;
}
