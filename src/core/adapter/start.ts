// What the app's own pages do once their controls stand: device inputs, the home button's label, and the kind of database.
import $ from 'jquery';
import { text } from '../../data/texts';
import { isOnline } from '../../platform/phone';
import { send } from '../../platform/requests';
import { callWindow } from '../../platform/windows';
import { startControls } from '../startup';
import { page, storedDatabaseType } from './handlers';
import { offerWayHome } from './home';

export const DEVICE_INPUTS = ['geolocation', 'scan', 'capture', 'call', 'msgPush'] as const;

function askDatabaseType(): void {
  send(
    $.url_JqDataHandle,
    { mode: 'databasetype' },
    {
      sync: true,
      success: (answer) => {
        page.databaseType = answer;
      },
      failure({ status }) {
        if (status !== 500) return;
        callWindow('parent', 'autoLogon2');
        page.databaseType = storedDatabaseType();
      },
    },
  );
}

/** The message list brings its own dialog, so it starts on pages without a marked element too. */
function startMessages(this: JQuery & { msgPush?: (operation: 'init') => void }): void {
  this.msgPush?.('init');
}

function startDeviceInputs(): void {
  startControls(DEVICE_INPUTS);
  if (!$('.bootstrap-msgPush').length) startMessages.call($());
  $('#lhomepage').text(text('homepage'));
}

function learnDatabaseType(): void {
  if (!isOnline()) return;
  page.databaseType ||= storedDatabaseType();
  if (!page.databaseType) askDatabaseType();
}

/** In their order; another build of this script has steps of its own. */
export const steps = { offerWayHome, startDeviceInputs, learnDatabaseType };

export function startAdapter(): void {
  for (const step of Object.values(steps)) step();
}
