// Scripts and sheets that are fetched when they are first needed.
import { text } from '../../data/texts';
import { page } from './page';

/** Set by the build: the scripts that must stand before a part. */
declare const FETCHED_BEFORE: Record<string, string[]>;
const before = typeof FETCHED_BEFORE === 'undefined' ? {} : FETCHED_BEFORE;

/** All that come from one release have the same `?v=`. */
const release = (): string => document.querySelector<HTMLScriptElement>('script[src*="?v="]')?.src.split('?')[1] ?? '';
const released = (address: string): string => (release() ? `${address}?${release()}` : address);

const underWay = new Map<string, Promise<unknown>>();
const resolved = (address: string): string => new URL(address, document.baseURI).href;
const found = (address: string): HTMLScriptElement | undefined => [...document.scripts].find(({ src }) => src === resolved(address));
/** In the page, and run. */
const standing = (address: string): HTMLScriptElement | undefined => (underWay.has(resolved(address)) ? undefined : found(address));

/** Requests for one that is under way share it; one that failed can be asked for again. */
function bring(address: string): Promise<unknown> {
  const whole = resolved(address);
  const coming = underWay.get(whole) ?? (found(address) && Promise.resolve());
  if (coming) return coming;
  const script = Object.assign(document.createElement('script'), { src: whole });
  const brought = new Promise((done, failed) => {
    script.onload = done;
    script.onerror = () => {
      script.remove();
      failed(new Error(`${address} could not be loaded`));
    };
  }).finally(() => underWay.delete(whole));
  underWay.set(whole, brought);
  document.head.append(script);
  return brought;
}

function tellFailure(error: unknown): void {
  console.error(error);
  page.showError({ responseText: text('LostInternetConnection') });
}

function bringAll(addresses: string[], callback?: () => void, failed?: () => void): void {
  if (addresses.every(standing)) callback?.();
  else
    Promise.all(addresses.map(bring)).then(callback, (error) => {
      tellFailure(error);
      failed?.();
    });
}

/** Calls back when the script has run, with its element as the receiver; at once when the page has it already. */
export const loadJs = (address: string, callback?: (this: HTMLScriptElement) => void): void =>
  bringAll([address], () => callback?.call(found(address) as HTMLScriptElement));

export function loadCss(address: string, callback?: (this: HTMLLinkElement) => void): void {
  const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', type: 'text/css', media: 'screen', href: address });
  document.head.append(link);
  callback?.call(link);
}

/**
 * Fetches a script or a sheet of this release, with the scripts that belong before it. `failed` runs when it can't be had, which the user
 * is told.
 */
export function using(name: string, callback?: () => void, failed?: () => void): void {
  if (/\.css$/i.test(name)) loadCss(released(name), callback);
  if (!/\.js$/i.test(name)) return;
  const [, folder, part] = /^(.*?)([^/]*)\.js$/i.exec(name) ?? [];
  const needed = (before[part] ?? []).map((other) => `${folder}${other}.js`);
  bringAll([...needed, name].map(released), callback, failed);
}

Object.assign(globalThis, { using, loadCss, loadJs });
