import $ from 'jquery';
import { reasonOf } from '../../data/answers';
import { readMenu, takeHandedMenu } from '../../data/handedMenu';
import { logonTime } from '../../data/reader';
import { local } from '../../platform/storage';
import type { MenuItem } from './items';

/** The language that was chosen when the page loaded. */
export const language = local.get('langCode');

interface Reader {
  success(menu: MenuItem[]): void;
  completion?(): void;
  /** Gets what the server says against it, or that there is no network. */
  failure?(reason: string): void;
}
let readers: Reader[] = [];

let refusal = '';
const ask = (): Promise<unknown> =>
  readMenu($.url_PVQHandler, (request) => {
    refusal = reasonOf(request);
  });

let ahead: { sent: number; menu: Promise<unknown> } | undefined;

/**
 * For the page's start: the menu is on its way while the page gets ready and the session is being checked. True when the log-on page has
 * brought it along.
 */
export function askMenuAhead(): boolean {
  const handed = takeHandedMenu();
  ahead = { sent: Date.now(), menu: handed ? Promise.resolve(handed) : ask() };
  return !!handed;
}

/** What was asked ahead counts once, and only for the session that it was asked in. */
function takeAhead(): Promise<unknown> | undefined {
  const taken = ahead;
  ahead = undefined;
  return taken && logonTime() <= taken.sent ? taken.menu : undefined;
}

async function tellReaders(): Promise<void> {
  const all = readers;
  readers = [];
  const menu = (await takeAhead()) ?? (await ask());
  try {
    if (Array.isArray(menu)) for (const { success } of all) success(menu);
    else for (const { failure } of all) failure?.(refusal);
  } finally {
    for (const { completion } of all) completion?.();
  }
}

/** Asks for the user's menu; an answer that is no menu counts as none. Calls of one moment, as at the start, share a request. */
export function askMenu(success: Reader['success'], completion?: Reader['completion'], failure?: Reader['failure']): void {
  if (readers.push({ success, completion, failure }) === 1) queueMicrotask(tellReaders);
}
