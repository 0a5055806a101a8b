// The forms that an entry's address can have.
import { isPageAddress } from '../../platform/address';

export type Opening = 'notice' | 'browser' | 'frame' | 'app' | 'nothing';

/** A web address that receives the application's token before it opens. */
export const wantsToken = (address: string): boolean => address.startsWith('http') && address.includes('ParaToken=');

export function withToken(address: string, token: string): string {
  const place = address.indexOf('ParaToken=') + 'ParaToken='.length;
  return address.slice(0, place) + token + address.slice(place);
}

/** A page of the app's own: the server delivers no part of it that needs a session. */
export const isPackaged = (address: string): boolean => !/^([a-z][a-z\d+.-]*:|\/\/)/i.test(address) && /\.html?([?#]|$)/i.test(address);

const APP = 'app:';

export function openingOf(address: string): Opening {
  if (address.includes('/.html')) return 'notice'; // an entry without a page
  const isApp = address.startsWith(APP);
  if (!isApp && !isPageAddress(address)) return 'nothing'; // a script or data address would run inside the app
  if (address.includes('inappbrowser=true')) return 'browser';
  return isApp ? 'app' : 'frame';
}

/** "app:" names the app for Android (package name or address) and, after a semicolon, the one for iOS. */
export function appOf(address: string, platform: string): { packageName: string } | { uri: string } | undefined {
  const [android = '', ios = ''] = address.slice(APP.length).split(';');
  if (platform === 'Android') return android.includes('http') ? { uri: android } : { packageName: android };
  return platform === 'iOS' ? { uri: ios } : undefined;
}
