// The main page's client: its functions as the page's other scripts, markup and framed pages know them, and its start.
// Scripts loaded later may replace any of them, so they are called by name.
import $ from 'jquery';
import { leaveFor } from '../../kit/leaving';
import { getRandomId, isPageAddress } from '../../platform/address';
import { setting } from '../../platform/settings';
import { createMenuItem, loadMenu } from './accordion';
import { localize, setThTitle } from './captions';
import { fillWindow } from './layout';
import { changePasswordCallback, closeCurrentTab, reloadFlowGrid } from './tabs';
import { changePassword, logoff, showMsg, showUser } from './user';

/** Opens an entry in place of this page, for pages without a home area. */
function addTab(_id: string, _title: string, url: string): void {
  if (!isPageAddress(url)) return;
  leaveFor(url.includes('http://') ? `inAppBrowser.html?url=${url}` : url);
}

const resizeLayout = (): void => fillWindow();

const functions = {
  resizeLayout,
  logoff,
  changePasswordCallback,
  loadMenu,
  createMenuItem,
  addTab: addTab as (id: string, title: string, url: string) => unknown,
  localize,
  setThTitle,
  changePassword,
  getNewID: getRandomId,
  showMsg,
};
type Functions = typeof functions;

declare global {
  interface Window extends Functions {}
}

/** Framed pages find these on the outermost window; one of another site takes nothing. */
function offerToFrames(): void {
  const offered = { closeCurrentTab, reloadFlowGrid };
  try {
    Object.assign(window.top ?? window, offered);
  } catch {
    Object.assign(window, offered);
  }
}

export function installMenuPage(): void {
  Object.assign(window, functions);
  offerToFrames();
  $(window).on('resize', () => window.resizeLayout());
  $(() => {
    window.resizeLayout();
    showUser();
    if (setting('isFlow')) window.localize();
  });
}
