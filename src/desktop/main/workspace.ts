// The main page's workspace: what differs from those of other pages.
import { text } from '../../data/texts';
import { hasUnsaved } from '../../data/unsaved';
import { holdsUnsaved, makeWorkspace } from '../../kit/desktop/workspace';
import { logonInPlace } from '../../kit/desktop/workspace/logon';
import { manners } from '../../kit/guard';
import { page } from '../page';

export const workspace = makeWorkspace({
  themeCookie: 'mainTheme',
  userLabel: ({ userName }) => `${text('user').trim()}: ${userName ?? ''}`,
  holdsUnsaved,
  tell: (message) => window.alert(message),
  afterLogoff: () => window.location.reload(),
  logoffFailed: (request) => page.showError(request),
});

/** What was typed in the tabs belongs to the former user. */
export const sessionEnded = logonInPlace(manners.startAfresh);
Object.assign(manners, { isInUse: () => hasUnsaved() || window.length > 0 });
