// What desktop pages and their controls call on `$`. Each file adds its own helpers; a page's later scripts may put others in their place, so
// they are always called from here, by name.
import $ from 'jquery';
import type { Transport } from '../core/transport';
import type { PageParameters } from '../platform/address';

/** `declare module './page' { interface Page { cloneObj: typeof cloneObj } }` */
export interface Page extends Transport {
  /** @internal */
  callFunction(name: string, argument?: unknown, receiver?: unknown): unknown;
  /** What the menu, or the page that opened this one, has handed over, as a record. Nothing of it is enciphered. */
  getEncryptParameters(): PageParameters | undefined;
  /** One of them. */
  getEncryptParameter(name: string): unknown;
  /** What a rule for default values gives: `$.getDefaultValue("varaible['today']")`. */
  getDefaultValue(rule?: string | null): unknown;
  /** A parameter of the page's own address, or "". */
  getParameter(name: string): string;
}

export const page = $ as unknown as Page;

export const install = (helpers: object): void => void Object.assign($, helpers);
