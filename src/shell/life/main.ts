// The main page's own life: what starts when the phone is ready, on resume, and offline.
import $ from 'jquery';
import { getErrorMessage, isSessionOver, SESSION_ENDED } from '../../data/answers';
import { isTakenOver, readerOfPage } from '../../data/reader';
import { renewForRequests, renewSession } from '../../data/session';
import { text } from '../../data/texts';
import { hasUnsaved } from '../../data/unsaved';
import { clientInfo, trustStorage } from '../../data/user';
import { fetchAhead } from '../../kit/ahead';
import { shown } from '../../kit/beside/shown';
import { afterTyping } from '../../kit/lateMessages';
import { afterPaint } from '../../kit/painted';
import { answerFrames } from '../../platform/askApp';
import { isEmulator, isOnline, phone } from '../../platform/phone';
import { type Failure, send } from '../../platform/requests';
import { local } from '../../platform/storage';
import { memberOf } from '../../platform/windows';
import { contactsTable } from '../contacts/table';
import { askToExit } from '../exit';
import { framedAddress } from '../frame/home';
import { askMenu, askMenuAhead } from '../menu/request';
import { call, publish } from '../page';
import { afterCheck, askSessionAhead, autoLogon2, checkNet2, checkSession, regainClientInfo, trustSession } from '../session/check';
import { isLeaving, leaveFor, TIME_OUT } from '../session/pages';
import { configAddress, currentVersion, isOlderThan, offerUpdate, openInstaller } from '../session/version';
import { getNow, todayString } from './dates';

const CONTACTS_PAGE = 'VELDMARK/pvqCONTACT.html';

const openContactsPage = (): void => void call('addTab', 'menu_CONTACT', text('AddressBook'), CONTACTS_PAGE);

const MINIMUM = { key: 'minVersion' };

function offerNewVersion(lowest: string, platform: string): void {
  if (isLeaving() || !isOlderThan(lowest) || !offerUpdate(lowest)) return;
  openInstaller(platform).then(
    (opened) => opened && phone().lifecycle.exit(),
    (error: Error) => window.alert(`${text('OpenTheInstallationAPPURLerror')}${error.message}`),
  );
}

export function checkVersion({ platform } = phone().device, isBeside = false): void {
  if (!currentVersion()) return;
  const failure: Failure = ({ status }, kind, statusText) => console.log(`readConfig error: ${kind},${statusText || status}`);
  const success = (lowest: string): void => offerNewVersion(lowest, platform);
  if (isBeside) send(configAddress(), MINIMUM, { success: (lowest) => afterTyping(lowest, () => success(lowest)), failure });
  else send(configAddress(), MINIMUM, { sync: true, success, failure });
}

/** Only a page without anything to lose gives way to the time-out page. */
function onTimeOut(): void {
  if (hasUnsaved()) phone().dialogs.alert(text('sessionOver')).catch(console.error);
  else leaveFor(TIME_OUT);
}

/** On a weak line the answers are long in coming: the page goes on meanwhile. */
function onResume(): void {
  if (!isOnline() || isTakenOver()) return;
  const asked = Date.now();
  const judge = (isHis?: boolean): void => {
    if (isHis === false) renewSession(asked, false, (renewed) => renewed || onTimeOut());
  };
  judge(call('checkSession', readerOfPage()[0], judge)); // a page script's own answers at once
  call('checkVersion', undefined, true);
}

function onBackKeyDown(): void {
  if (shown.close) {
    shown.close();
    return;
  }
  if (!isOnline()) {
    window.alert(text('LostInternetConnection'));
    if (framedAddress() !== CONTACTS_PAGE) openContactsPage();
    return;
  }
  const target = local.get('onBackKeyDown');
  if (!target) return;
  if (framedAddress() !== undefined) call('loadMainMenu', target === 'root' ? undefined : target);
  else if (target !== 'root') call('loadMainMenu');
  else void askToExit();
}

/** Empties the address book kept on the phone. */
function deleteAllRecords(): void {
  contactsTable()
    .then((database) => database.run({ sql: 'DELETE FROM APP_SQ_AD_USER_V' }))
    .catch(console.log);
}

function startOnline(): void {
  const former = clientInfo();
  const nameOf = (info: typeof former): string => `${info?.UserID}`.toLowerCase();
  call('autoLogon2'); // perhaps the last one here was somebody else, such as a developer
  if ((!former || nameOf(former) !== nameOf(clientInfo())) && !isLeaving() && regainClientInfo()) {
    window.location.reload(); // the user's name and menu are part of the page's start
    return;
  }
  afterCheck(() => {
    call('loadMainMenu');
    call('load_fav_menu');
  });
  askMenu(
    () => undefined,
    () =>
      afterPaint(() => {
        afterCheck(() => {
          call('loadMenu');
          call('checkANNOUNCEMENT');
        });
        void fetchAhead();
        window.setTimeout(() => call('checkContact'), 100);
      }),
  );
}

/** Started offline, the page has only the address book; the panels' buttons start it anew once there is a network. */
function startOffline(): void {
  openContactsPage();
  const restart = (event: MouseEvent): void => {
    if (!isOnline() || !$(event.target as Element).closest('.open-left-sidebar, .open-right-sidebar').length) return;
    event.preventDefault();
    event.stopPropagation();
    window.location.reload();
  };
  document.addEventListener('click', restart, true);
}

async function onDeviceReady(): Promise<void> {
  const { lifecycle, browser } = phone();
  lifecycle.onResume(onResume);
  browser.onClosed(onResume); // somebody else may have logged on there
  lifecycle.onBackButton(onBackKeyDown);
  const startRest = (): void => {
    if (!isEmulator()) call('openContacts');
    call('onDeviceReady');
  };
  if (isOnline()) {
    await askSessionAhead();
    startOnline();
    afterPaint(startRest);
  } else {
    startRest();
    startOffline();
  }
}

/**
 * A log-on in a frame, as after a change of the password, opens a main page inside the old one: the new one takes its place. A page that logs
 * on in place goes on by itself.
 */
function takeOuterPlace(): boolean {
  if (window.top === window) return false;
  if (memberOf('top', 'sessionEnded')) return true;
  const isInside = memberOf('top', 'loadMainMenu') !== undefined;
  if (isInside) window.top?.location.replace(window.location.href);
  return isInside;
}

/** Called once by the main page's script, after the other parts have published their functions. */
export function startMainPage(): void {
  if (takeOuterPlace()) return;
  trustStorage();
  renewForRequests((answer) => isSessionOver(getErrorMessage(answer), SESSION_ENDED));
  answerFrames({ clientInfo: async () => clientInfo() });
  publish({ autoLogon2, checkSession, checkVersion, checkNet2, getNow, todayString, deleteAllRecords });
  // At once: its elements stand above the page's scripts, and the other scripts' start takes its texts from the table.
  window.setLocale(local.get('langCode'));
  if (askMenuAhead()) trustSession();
  else void askSessionAhead();
  phone().lifecycle.ready(onDeviceReady);
}
