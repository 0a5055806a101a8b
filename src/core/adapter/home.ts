// The way home from a page.
import $ from 'jquery';
import { text } from '../../data/texts';
import { leaveFor } from '../../kit/leaving';
import { appPage } from '../../platform/appFolder';
import { phone } from '../../platform/phone';
import { callWindow, memberOf } from '../../platform/windows';

/** Where the main page is, for a page that stands alone. */
export const home = { address: (): string => appPage('main.html') };

/** Back to the menu: inside the main page it shows its tiles again, elsewhere the main page is opened. */
function gotoMain(): void {
  if (typeof memberOf('top', 'loadMainMenu') === 'function') callWindow('top', 'loadMainMenu');
  else leaveFor(home.address());
}

const OWN_BUTTON = '[onclick*="gotoMain"], [data-options*="gotoMain"]';

/** iPhones tell a page how far their bars reach into it only when it says that it fills the screen. */
function fillScreen(): void {
  const viewport = document.querySelector<HTMLMetaElement>('meta[name="viewport"]');
  if (viewport && !viewport.content.includes('viewport-fit')) viewport.content += ', viewport-fit=cover';
}

/** In the app a page may stand alone, opened by a message, where nothing leads back: iPhones have no key for it. */
export function offerWayHome(): void {
  if (window.parent !== window || phone().device.platform === 'browser') return;
  fillScreen();
  if ($(OWN_BUTTON).length) return;
  const button = $('<button type="button" class="btn btn-default btn-sm">').text(text('homepage').trim());
  button.prepend('<i class="glyphicon glyphicon-home" aria-hidden="true"></i> ').on('click', () => $.gotoMain());
  $('<nav class="home-bar">').append(button).prependTo(document.body);
}

Object.assign($, { gotoMain });
Object.assign(window, { gotoMain: () => $.gotoMain() });

declare global {
  interface JQueryStatic {
    /** Leads back to the menu. */
    gotoMain(): void;
  }
}
