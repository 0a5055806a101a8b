// Opens the address of a menu entry: in a frame of the home area, in the phone's own browser, or as another app.
import $ from 'jquery';
import { reasonOf } from '../../data/answers';
import { text } from '../../data/texts';
import { leavePage } from '../../kit/leaving';
import { allowedFor } from '../../platform/address';
import { isOnline, phone } from '../../platform/phone';
import { ask } from '../../platform/requests';
import { local } from '../../platform/storage';
import { showHeader, showTitle } from '../frame/header';
import { clearHome, framedAddress } from '../frame/home';
import { call } from '../page';
import { appOf, isPackaged, openingOf, wantsToken, withToken } from './address';

const BROWSER_OPTIONS = {
  Android:
    'location=yes,hidenavigationbuttons=yes,zoom=yes,closebuttoncaption=←,toolbarcolor=#d30000,closebuttoncolor=#FFFFFF,hideurlbar=yes,footer=no',
  other:
    'enableViewportScale=yes,location=no,toolbarposition=top,toolbartranslucent=yes,closebuttoncolor=#FFFFFF,toolbarcolor=#d30000,hidenavigationbuttons=yes,closebuttoncaption=←',
};

/** The token that lets the user into another site, which opens without it when there is none. */
function addToken(address: string): string {
  const fields = { mode: 'method', method: 'getAppToken', parameters: 0 };
  const token = ask(`${$.url_JqDataHandle}?RemoteName=sManage.USERS`, fields, (request) => {
    phone().dialogs.alert(reasonOf(request)).catch(console.error);
  });
  return token === undefined ? address : withToken(address, token);
}

/**
 * The arrow leads back to the tiles among which the entry stands in the side menu. Whoever presses it again before they have come wants to go
 * further up.
 */
function showBackArrow(id: string, title: string): void {
  for (const link of [...document.getElementsByName(`#${id}`)].filter((element) => element.closest('.sidebar-menu'))) {
    const folder = link.closest('.submenu')?.parentElement?.id;
    if (folder) local.set('onBackKeyDown', folder);
    showHeader('back', title, () => (folder && framedAddress() !== undefined ? call('loadMainMenu', folder) : call('loadMainMenu')));
  }
}

const addressOf = (url: string): string => (wantsToken(url) ? addToken(url) : url);

/** The session is checked when the page before is gone: nobody loses it who has just chosen to stay there. */
function openFrame(id: string, title: string, url: string): void {
  if (isPackaged(url)) {
    // Its files come while the session is being checked; its scripts wait for this page, and so for the end of the check.
    showFrame(id, title, url);
    call('autoLogon2');
  } else {
    clearHome();
    call('autoLogon2');
    showFrame(id, title, addressOf(url));
  }
}

function showFrame(id: string, title: string, address: string): void {
  const home = clearHome();
  if (isOnline()) showBackArrow(id, title);
  showTitle(title);
  $(document.body).addClass('page-open');
  const loading = $('<div class="page-loading">').append($('<img src="images/LoadingPage.gif">').attr('alt', text('loading').trim()));
  const frame = $('<iframe>').attr({ title, allow: allowedFor(address), src: address });
  frame.on('load', () => loading.remove());
  home.fill(frame, loading);
}

/** Without a network only what the device has itself can open: any other page would leave the browser's own error page behind. */
async function openIfThere(url: string, open: () => void): Promise<void> {
  const isThere = await fetch(url, { mode: 'no-cors' }).then(
    () => true,
    () => false,
  );
  if (isThere) open();
  else await phone().dialogs.alert(text('LostInternetConnection'));
}

async function openInBrowser(address: string): Promise<void> {
  const { browser, device } = phone();
  if (isOnline()) await browser.open(address, device.platform === 'Android' ? BROWSER_OPTIONS.Android : BROWSER_OPTIONS.other);
}

async function startApp(address: string, title: string): Promise<void> {
  const { launcher, device, dialogs } = phone();
  const target = appOf(address, device.platform);
  try {
    if (target) await launcher.launch(target);
  } catch (error) {
    const reason = error instanceof Error ? error.message : error;
    await dialogs.alert(`${text('OpenAppError')}${reason}, ${text('PleaseInstall')}: ${title}`);
  }
}

export function addTab(id: string, title: string, url: string): false {
  const opening = openingOf(url);
  if (opening === 'notice') void phone().dialogs.alert(text('Construction'));
  else if (opening === 'frame') {
    const open = (): void => leavePage(() => openFrame(id, title, url));
    if (isOnline()) open();
    else void openIfThere(url, open);
  } else if (opening === 'nothing')
    console.error(`addTab ${id}: "${url}" is no address of a page. Give a relative, http or https address.`);
  else {
    call('autoLogon2');
    if (opening === 'browser') void openInBrowser(addressOf(url));
    else void startApp(addressOf(url), title);
  }
  return false;
}
