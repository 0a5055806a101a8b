import $ from 'jquery';
import { logonTime } from '../../data/reader';
import { send } from '../../platform/requests';
import { local } from '../../platform/storage';
import type { MenuItem } from './items';

/** The language that was chosen when the page loaded. */
export const language = local.get('langCode');

interface Reader {
  success(menu: MenuItem[]): void;
  completion?(): void;
}
let readers: Reader[] = [];

const readMenu = (): Promise<unknown> =>
  new Promise((done) => {
    const fields = { mode: 'getMenus', MODULETYPE: 'PVQ' };
    send<unknown>($.url_PVQHandler, fields, { json: true, success: done, completion: () => done(undefined) });
  });

let ahead: { sent: number; menu: Promise<unknown> } | undefined;

/** For the page's start: the menu is on its way while the page gets ready and the session is being checked. */
export function askMenuAhead(): void {
  ahead = { sent: Date.now(), menu: readMenu() };
}

/** What was asked ahead counts once, and only for the session that it was asked in. */
function takeAhead(): Promise<unknown> | undefined {
  const taken = ahead;
  ahead = undefined;
  return taken && logonTime() <= taken.sent ? taken.menu : undefined;
}

async function ask(): Promise<void> {
  const all = readers;
  readers = [];
  const menu = (await takeAhead()) ?? (await readMenu());
  try {
    if (Array.isArray(menu)) for (const { success } of all) success(menu);
  } finally {
    for (const { completion } of all) completion?.();
  }
}

/** Asks for the user's menu; an answer that is no menu counts as none. Calls of one moment, as at the start, share a request. */
export function askMenu(success: Reader['success'], completion?: Reader['completion']): void {
  if (readers.push({ success, completion }) === 1) queueMicrotask(ask);
}
