// The helper table of the console.
import $ from 'jquery';
import { unanswered } from '../../data/answers';
import { cover } from '../../kit/desktop/mask';
import { alert } from '../../kit/desktop/messages';
import { type Page, page } from './page';

/** The design endpoint's whole answer to a developer whose session has ended. */
const TIMEOUT = 'Timeout';

const handlers = globalThis as { design?: { openLogonDialog?(): void } };

function showError({ responseText, status }: Parameters<Page['showError']>[0]): void {
  if (responseText === TIMEOUT && handlers.design?.openLogonDialog) handlers.design.openLogonDialog();
  else void alert(responseText || unanswered(status), { icon: 'error' });
}

function cloneObj<T>(value: T): T {
  if (value === null || typeof value !== 'object') return value;
  if (value instanceof Date) return new Date(value) as T;
  if (Array.isArray(value)) return Array.from(value, page.cloneObj) as T;
  if (!(value instanceof Object)) throw new Error("Unable to copy obj! Its type isn't supported.");
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, page.cloneObj(member)])) as T;
}

const covers = new WeakMap<Element, () => void>();

function loading(container: JQuery | Element): void {
  const [element] = $(container as HTMLElement).get();
  if (!element || covers.has(element)) return;
  if ($(element).css('position') === 'static') element.style.position = 'relative';
  covers.set(element, cover(element));
}

function loaded(container: JQuery | Element): void {
  const [element] = $(container as HTMLElement).get();
  if (!element) return;
  covers.get(element)?.();
  covers.delete(element);
}

Object.assign($, { showError, cloneObj, loading, loaded } satisfies Page);
