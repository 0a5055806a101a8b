// The page's own address, random keys, and the parameters that one page hands to the next.
import { baseAddress } from './settings';
import { readRecord, session } from './storage';

const RESERVED_IN_PATTERNS = /[.*+?^${}()|[\]\\]/g;

/** Escapes of reserved characters stay, and a malformed escape gives the raw text. */
export function decodeParameter(value: string): string {
  try {
    return decodeURI(value);
  } catch {
    return value;
  }
}

/** As it stands in the query, or "". Names match in any letter case. */
const rawParameter = (query: string, name: string): string =>
  new RegExp(`[?&]${name.replace(RESERVED_IN_PATTERNS, '\\$&')}=([^&]+)`, 'i').exec(query)?.[1] ?? '';

/** The value of a parameter in an address's query, or "". */
export const parameterOf = (query: string, name: string): string => decodeParameter(rawParameter(query, name));

/** A stored name may lead through folders: their slashes stay, but no ".." leads out of them. */
export const encodePath = (path: string): string =>
  path
    .split('/')
    .filter((part) => !/^\.\.?$/.test(part))
    .map(encodeURIComponent)
    .join('/');

/** A parameter of the page's own address, or "". */
export const getParameter = (name: string): string => parameterOf(window.location.search, name);

/** The same with nothing left escaped. */
export function getWholeParameter(name: string): string {
  const value = rawParameter(window.location.search, name);
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}

/** Eight random lower-case hexadecimal digits. Plain http pages have no randomUUID, so the digits are drawn one by one. */
export function getRandomId(): string {
  return Array.from(crypto.getRandomValues(new Uint8Array(4)), (byte) => byte.toString(16).padStart(2, '0')).join('');
}

export type PageParameters = Record<string, unknown>;

/** "A=1&B=2" as a record: both sides exactly as written, pieces without exactly one "=" skipped, the last of a name wins. */
export function readPairs(list: string): Record<string, string> {
  const pairs = list.split('&').map((piece) => piece.split('='));
  return Object.fromEntries(pairs.filter((pair) => pair.length === 2 && pair.join('') !== ''));
}

/** The record that the opening page stored for this one under the key in its parameter `p`. */
export function getPageParameters(): PageParameters | undefined {
  const key = getParameter('p');
  return key ? readRecord<PageParameters>(session, key) : undefined;
}

/** Keeps a record for the page that is opened next and returns its key, to be sent as `?p=`. */
export function storePageParameters(record: PageParameters): string {
  const key = getRandomId();
  session.set(key, JSON.stringify(record));
  return key;
}

/** A workflow item as page parameters: the pairs of its PARAMETERS become members, that member itself is left out. */
export function itemParameters({ PARAMETERS, ...item }: PageParameters): PageParameters {
  return { ...item, ...readPairs(typeof PARAMETERS === 'string' ? PARAMETERS : '') };
}

const originOf = (address: string): string => new URL(address, window.location.href).origin;

export const isOnServer = (address: string): boolean => originOf(address) === originOf(baseAddress());

/**
 * Whether a frame or the page itself may be sent there: http, https, or whatever the page itself came by, since an iPhone shows the
 * app's pages under a protocol of its own; never a script or data address.
 */
export function isPageAddress(address: string): boolean {
  const { href, protocol: own } = window.location;
  try {
    const { protocol } = new URL(address, href);
    return /^https?:$/.test(protocol) || protocol === own;
  } catch {
    return false;
  }
}

/** What a page in a frame may use of the phone: those of the app and its server do, and menus open foreign ones in the same place. */
export const allowedFor = (address: string): string | null =>
  isPageAddress(address) && (isOnServer(address) || originOf(address) === window.location.origin)
    ? 'camera; microphone; geolocation'
    : null;
