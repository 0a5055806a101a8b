// The lowest version of the app that the server still accepts, and the offer of a newer one.
import { text } from '../../data/texts';
import { phone } from '../../platform/phone';
import { baseAddress, handlerAddress, setting } from '../../platform/settings';

/** Answers a setting of the server by its name: "minVersion", "checkSession". */
export const configAddress = (): string => handlerAddress('readConfig.ashx');

/** Empty when the server is never asked for a newer version. */
export const currentVersion = (): string => setting('currentVersion') ?? '';

/** Compared as texts, character by character: "1.1.8" is older than "1.2.0" but not older than "1.1.10". */
export const isOlderThan = (lowest: string): boolean => currentVersion() < lowest;

/** Asks the user whether to update now. */
export function offerUpdate(lowest: string): boolean {
  const required = `${text('MinimumVersionNumberRequired')}${lowest} ,`;
  return window.confirm(`${text('CurrentVersionNumber')}${currentVersion()} ,${required}${text('DoYouWantToUpdateNow')}`);
}

const INSTALLERS: Record<string, string> = { Android: '/app/PVQ.apk', iOS: '/ios' };

/** Hands the installer's address to the phone; false on a platform that has none. */
export async function openInstaller(platform: string): Promise<boolean> {
  const path = INSTALLERS[platform];
  if (path) await phone().launcher.launch({ uri: `${baseAddress()}${path}` });
  return Boolean(path);
}
