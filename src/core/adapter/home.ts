// The home button of a page.
import $ from 'jquery';
import { appPage } from '../../platform/appFolder';
import { callWindow, memberOf } from '../../platform/windows';

/** Where the main page is, for a page that stands alone. */
export const home = { address: (): string => appPage('main.html') };

/** Back to the menu: inside the main page it shows its tiles again, elsewhere the main page is opened. */
function gotoMain(): void {
  if (typeof memberOf('top', 'loadMainMenu') === 'function') callWindow('top', 'loadMainMenu');
  else window.location.href = home.address();
}

Object.assign($, { gotoMain });
Object.assign(window, { gotoMain: () => $.gotoMain() });

declare global {
  interface JQueryStatic {
    gotoMain(): void;
  }
}
