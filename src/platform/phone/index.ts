// The one way to the phone. Pages in a frame load no phone script of their own: they use the port of the window around them.
import { findBridge } from './bridge';
import type { Phone } from './contract';
import { createPhone } from './port';
import { reachPhone } from './reach';

export type * from './contract';

let own: Phone | undefined;

const ownPort = (): Phone => {
  own ??= createPhone(findBridge());
  return own;
};

Object.assign(globalThis, { phonePort: ownPort });

export const phone = (): Phone => reachPhone() ?? ownPort();

export const isOnline = (): boolean => phone().network.type() !== 'none';

/** Android and what descends from it; all other phones are treated alike. */
export const isAndroid = (): boolean => ['android', 'Android', 'amazon-fireos'].includes(phone().device.platform);

/** A desktop emulator serves the app's pages under this address; there the local database and the push service stay off. */
export const isEmulator = (): boolean => globalThis.location.href.toLowerCase().includes('localhost:');
