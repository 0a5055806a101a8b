// A data page in a window of its own, such as one that a link of another page has opened: no main page around it keeps what is typed there.
import { text } from '../data/texts';
import { confirm } from '../kit/desktop/messages';
import { appPage } from '../platform/appFolder';
import { memberOf } from '../platform/windows';

export const isAlone = (): boolean => window.top === window && !memberOf('top', 'sessionEnded');

let isOffered = false;

/** The session has ended: its user logs on again in a window beside this one, and then goes on here. Several requests may find that out. */
export async function offerLogon(message: string): Promise<void> {
  if (isOffered) return;
  isOffered = true;
  const agreed = await confirm(message, { icon: 'error', answers: { yes: text('LoginAgain').trim() } });
  isOffered = false;
  if (agreed) window.open(appPage('timeout.html'), '_blank', 'noopener');
}
