// The menu page. The page's own script binds the buttons.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import { forgetUser } from '../../data/user';
import { fetchAhead } from '../../kit/ahead';
import { local } from '../../platform/storage';
import { kit } from '../control/kit';
import { createControl } from '../control/registry';
import { waiting, waitingReady } from '../offline/store';
import { developerID } from '../server/address';
import { hasNetwork } from '../server/network';
import * as system from '../server/system';
import { showFailure } from '../texts/messages';
import { countMessages, nameButtons } from './buttons';
import { menuMarkup, previewMarkup } from './menu';
import { menuKeeper, storedMenu } from './storedMenu';

const defaults = {
  refreshText: 'Refresh',
  logoutText: 'Logout',
  menuText: 'Menu',
  flowText: 'Flow',
  messageText: 'Mesage',
  changePasswordText: 'Change Password',
  placeholderText: 'Search menu',
  unsentMessage: 'Changes that wait on this device and are not sent: {0}. Log out all the same?',
};

/** What a list got from here, to be replaced when the menu is built again. */
const entries = new WeakMap<Element, JQuery>();

function fill(list: HTMLElement, markup: string): void {
  entries.get(list)?.remove();
  entries.set(list, $(markup).appendTo(list));
  kit().refresh(list);
}

/** The menu is on its way; whoever has left the page by then, or has another one on the way, needs it no more. */
const reads = new WeakMap<Element, symbol>();

function readMenu(list: HTMLElement): void {
  const own = Symbol('read');
  reads.set(list, own);
  const isWanted = (): boolean => list.isConnected && reads.get(list) === own;
  const keep = menuKeeper();
  const steps = <T>(show: (items: T[]) => void) => ({
    success: (items: T[]): void => void (isWanted() && show(items)),
    failure(request: { responseText: string; status?: number }): void {
      if (!isWanted()) return;
      const shown = kit().activePage();
      const isLeft = !!shown && !shown.contains(list); // whoever types elsewhere by now is not led away
      if (isUnanswered(request) || isLeft) {
        fill(list, menuMarkup(storedMenu())); // the server that can't be reached has no log-on page either
        if (!isLeft) showFailure(request);
        return;
      }
      local.set('onLineState', 'false');
      window.location.replace('logon.html');
    },
    completion: kit().showLoading(),
  });
  if (developerID()) system.getPreviewMenus(steps((items) => fill(list, previewMarkup(items))));
  else
    system.getMenus(
      steps((items) => {
        fill(list, menuMarkup(items));
        keep(items);
        void fetchAhead();
      }),
    );
}

function label(list: JQuery): void {
  const { refreshText, logoutText, placeholderText } = defaults;
  $('a.refresh').attr('title', refreshText);
  $('a.logout').attr('title', logoutText);
  nameButtons();
  list.prev('.ui-input-search').find('input').add('#menuSearch').attr('placeholder', placeholderText);
}

function initialize(element: JQuery): void {
  const list = element.find('#menu');
  const isOnline = local.get('onLineState') !== 'false' && hasNetwork();
  local.set('onLineState', `${isOnline}`);
  for (const one of list) {
    if (isOnline) readMenu(one);
    else fill(one, menuMarkup(storedMenu()));
  }
  label(list);
  countMessages();
}

/** Logs off and leads to the log-on page. The next person at this device must not get in as this one. */
async function logout(): Promise<void> {
  await waitingReady();
  const count = waiting().length;
  if (count && !window.confirm(defaults.unsentMessage.replace('{0}', `${count}`))) return;
  forgetUser();
  system.logOut();
  kit().changePage('logon.html', { transition: 'slidedown' });
}

const control = createControl('main', { marker: 'tarn-main', defaults, methods: { initialize, logout } });

declare module '../control/registry' {
  interface Controls {
    main: typeof control;
  }
}
