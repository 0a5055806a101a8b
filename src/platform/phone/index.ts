// The one way to the phone. Pages in a frame load no phone script of their own: they use the port of the window around them.
import { callWindow } from '../windows';
import { findBridge } from './bridge';
import type { Phone } from './contract';
import { createPhone } from './port';

export type * from './contract';

let own: Phone | undefined;

const ownPort = (): Phone => {
  own ??= createPhone(findBridge());
  return own;
};

Object.assign(globalThis, { phonePort: ownPort });

/**
 * The top window's port, else the parent's, else this window's own: on some phones
 * a frame has plug-ins too, which never answer.
 */
export function phone(): Phone {
  return (callWindow('top', 'phonePort') ?? callWindow('parent', 'phonePort') ?? ownPort()) as Phone;
}

export const isOnline = (): boolean => phone().network.type() !== 'none';

/** A desktop emulator serves the app's pages under this address; there the local database and the push service stay off. */
export const isEmulator = (): boolean => globalThis.location.href.toLowerCase().includes('localhost:');
