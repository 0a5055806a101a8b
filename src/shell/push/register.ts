// Makes this phone known to the push service and to the server.
import $ from 'jquery';
import { loadSettings } from '../../kit/pushSettings';
import { isAndroid, isEmulator, isOnline, phone } from '../../platform/phone';
import { send } from '../../platform/requests';
import { baseAddress } from '../../platform/settings';
import { local } from '../../platform/storage';
import { call } from '../page';

/** @internal */
const getUrlFixed = (): string => baseAddress();
/** @internal */
const url_PVQHandler_Push = (): string => `${$.getUrlFixed()}/handler/PVQHandler.ashx`;
const addresses = { getUrlFixed, url_PVQHandler_Push };
Object.assign($, addresses);
type Addresses = typeof addresses;

declare global {
  interface JQueryStatic extends Addresses {}
}

const settings = (): string => (window.location.href.includes('main.html') ? 'orvoApp.xml' : '../orvoApp.xml');

export function onDeviceReady(): void {
  if (!isEmulator()) call('registerDevice');
}

export function registerDevice(): void {
  loadSettings(settings(), () =>
    phone().push.start({
      registration: (event) => call('successHandler', event),
      notification: (event) => call('onNotificationAcitve', event),
      error: ({ message }) => window.alert(message),
    }),
  );
}

export function successHandler({ registrationId }: { registrationId: string }): void {
  call('registerDeviceLogon', registrationId);
}

/** Tells the server how to reach this phone. Offline it is told at the next start. */
export function registerDeviceLogon(registrationId: string): void {
  if (!isOnline()) return;
  const [regID, tokenID] = isAndroid() ? [registrationId, ''] : ['', registrationId];
  const fields = { mode: 'registerDevice', userID: local.get('userID'), deviceID: local.get('uuid'), regID, tokenID };
  send($.url_PVQHandler_Push(), fields, {
    json: true,
    success: () => local.set('pushKey', registrationId),
    failure: ({ status, responseText }, kind) => console.error(`registerDevice error: ${status} ${kind} ${responseText}`),
  });
}
