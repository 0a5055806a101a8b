// The small members of the helper table.
import '../core/model';
import '../core/patterns';
import { getParameter, getRandomId, type PageParameters } from '../platform/address';
import { session } from '../platform/storage';
import { install } from './page';

/** A copy of a record or list that shares nothing with it. */
function cloneObj<T>(value: T): T {
  if (value === null || (typeof value !== 'object' && typeof value !== 'function')) return value;
  if (value instanceof Date) return new Date(value) as T;
  if (Array.isArray(value)) return value.map(cloneObj) as T;
  if (typeof value === 'function') throw new Error("Unable to copy obj! Its type isn't supported.");
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, cloneObj(member)])) as T;
}

/** @internal Keeps a record as this page's parameters; a page that was opened without any keeps none. */
function setEncryptParameters(parameters: PageParameters): void {
  const key = getParameter('p');
  if (key) session.set(key, JSON.stringify(parameters));
}

const helpers = {
  cloneObj,
  /** Eight random digits, for an element's id. */
  getRandomId,
  getParameter,
  setEncryptParameters,
};
install(helpers);

type Helpers = typeof helpers;

declare module './page' {
  interface Page extends Helpers {}
}
