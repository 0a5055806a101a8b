// The helper table of the console.
import $ from 'jquery';
import { reasonOf } from '../../data/answers';
import { copyOf } from '../../data/copy';
import { getPropertyValues, setPropertyValues } from '../../data/properties/rows';
import { cover } from '../../kit/desktop/mask';
import { alert } from '../../kit/desktop/messages';
import type { Page } from './page';

/** The design endpoint's whole answer to a developer whose session has ended. */
const TIMEOUT = 'Timeout';

/**
 * Looked up at each failure, so a dialog opener that is set after this module has loaded still
 * counts.
 */
const handlers = globalThis as { design?: { openLogonDialog?(): void } };

/**
 * Only an answer that is exactly "Timeout" opens the log-on; "<b>Timeout</b>, relogon please" is
 * shown as a message, and so is "Timeout" itself where no opener is set.
 */
function showError({ responseText, status, isGivenUp }: Parameters<Page['showError']>[0]): void {
  if (isGivenUp) return;
  if (responseText === TIMEOUT && handlers.design?.openLogonDialog) handlers.design.openLogonDialog();
  else void alert(reasonOf({ responseText, status }), { icon: 'error' });
}

/**
 * What takes each cover away again.
 */
const covers = new WeakMap<Element, () => void>();

/**
 * Calls aren't counted: after two of them a single `loaded` uncovers the element.
 */
function loading(container: JQuery | Element): void {
  const [element] = $(container as HTMLElement).get();
  if (!element || covers.has(element)) return;
  if ($(element).css('position') === 'static') element.style.position = 'relative';
  covers.set(element, cover(element));
}

/**
 * Without the delete, `loading` would take the element for covered and never cover it again.
 */
function loaded(container: JQuery | Element): void {
  const [element] = $(container as HTMLElement).get();
  if (!element) return;
  covers.get(element)?.();
  covers.delete(element);
}

// `satisfies` makes a missing helper a type error, which the cast in `page` would hide.
Object.assign($, { showError, cloneObj: copyOf, loading, loaded, getPropertyValues, setPropertyValues } satisfies Page);
