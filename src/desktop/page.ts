// What desktop pages and their controls call on `$`. Each file adds its own helpers; a page's later scripts may put others in their place, so
// they are always called from here, by name.
import $ from 'jquery';
import type { Transport } from '../core/transport';
import type { PageParameters } from '../platform/address';

/** `declare module './page' { interface Page { cloneObj: typeof cloneObj } }` */
export interface Page extends Transport {
  callFunction(name: string, argument?: unknown, receiver?: unknown): unknown;
  getEncryptParameters(): PageParameters | undefined;
  getEncryptParameter(name: string): unknown;
  getDefaultValue(rule?: string | null): unknown;
  getParameter(name: string): string;
}

export const page = $ as unknown as Page;

export const install = (helpers: object): void => void Object.assign($, helpers);
