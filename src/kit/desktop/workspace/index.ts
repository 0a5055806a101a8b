// The workspace of pages that work in tabs: a layout that fills the window, the user's label, themes, tabs, the change of the password, and
// the way out.
import $ from 'jquery';
import { tellLogoff } from '../../../data/reader';
import { text } from '../../../data/texts';
import { mayHoldUnsaved } from '../../../data/unsaved';
import { clientInfo, forgetUser, storeClientInfo } from '../../../data/user';
import { type FailedRequest, send } from '../../../platform/requests';
import { serverAddress } from '../../../platform/settings';
import { leaveFreely, watchWaysOut } from '../../waysOut';
import { call } from '../control';
import '../layout';
import { progress } from '../progress';
import '../tabs';
import { watchWidth } from './side';
import { makeTabs, panels } from './tabs';
import { chooseTheme } from './themes';
import type { WorkspaceProfile } from './types';

export { holdsUnsaved } from '../content';
export type { TabEntry, WorkspaceProfile } from './types';

/** What the page keeps free around its layout. */
const MARGIN = 20;
const PASSWORD = 'changeP';

function resizeLayout(): void {
  const size = { width: window.innerWidth - MARGIN, height: window.innerHeight - MARGIN };
  call('layout', $('#layoutMain'), 'resize', size);
}

export function makeWorkspace(profile: WorkspaceProfile) {
  const tabs = makeTabs(profile);
  mayHoldUnsaved(() => panels().some(profile.holdsUnsaved));
  watchWaysOut();

  return {
    ...tabs,
    resizeLayout,
    watchWidth,

    /** Keeps who the server says is logged on, and shows his name. */
    showUser(): void {
      const field = $('#_CLIENTINFO');
      if (field.length) storeClientInfo(`${field.val()}`);
      const info = clientInfo();
      if (info) $('#labelUser').text(profile.userLabel(info));
    },

    chooseTheme: (theme: string): void => chooseTheme(profile.themeCookie, theme),

    changePassword(): void {
      const open = tabs.findTab(PASSWORD);
      if (open.length) tabs.selectTab(open);
      else
        tabs.addTab({
          id: PASSWORD,
          title: `${text('change')}${text('password')}`,
          iconCls: 'icon-key',
          address: serverAddress('../account?type=changeP'),
        });
    },

    /** For the page in that tab, once the server has taken the new password. */
    async changePasswordCallback(message: string): Promise<void> {
      await profile.tell(message);
      tabs.closeTabs(tabs.findTab(PASSWORD));
    },

    /** Also forgets the stored log-on: the next person at this desk would get in with it. */
    logoff(): void {
      const end = (): void => {
        const wait = progress(); // what is entered from now on would be lost without a question
        const success = (): void => {
          forgetUser();
          tellLogoff();
          leaveFreely(profile.afterLogoff);
        };
        const failure = (request: FailedRequest): void => {
          wait.close();
          profile.logoffFailed(request);
        };
        send(serverAddress('../logon'), { mode: 'logoff' }, { success, failure });
      };
      void tabs.mayLeave($(panels()), end);
    },
  };
}
