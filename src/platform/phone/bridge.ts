// The hybrid runtime puts its bridge into the app's main window, with one object for each installed plug-in.
import { memberOf } from '../windows';

export interface Bridge {
  Plugins: Record<string, unknown>;
  getPlatform(): string;
  isNativePlatform(): boolean;
  /** The address under which a page can read a file of the phone. */
  convertFileSrc(path: string): string;
}

/** The bridge that answers, or nothing in a plain browser. */
export function findBridge(): Bridge | undefined {
  const found = memberOf<Bridge>('top', 'Capacitor') ?? memberOf<Bridge>('parent', 'Capacitor');
  return found?.isNativePlatform?.() ? found : undefined;
}

export const pluginOf = <T>(bridge: Bridge | undefined, name: string): T | undefined => bridge?.Plugins[name] as T | undefined;

/** The text of whatever a service was refused with. */
export const reasonOf = (error: unknown): string =>
  error && typeof error === 'object' && 'message' in error ? `${error.message}` : `${error ?? ''}`;
