import $ from 'jquery';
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

function ask(): void {
  const all = readers;
  readers = [];
  send<MenuItem[]>(
    $.url_PVQHandler,
    { mode: 'getMenus', MODULETYPE: 'PVQ' },
    {
      json: true,
      success(menu) {
        if (Array.isArray(menu)) for (const { success } of all) success(menu);
      },
      completion() {
        for (const { completion } of all) completion?.();
      },
    },
  );
}

/** Asks for the user's menu; an answer that is no menu counts as none. Calls of one moment, as at the start, share a request. */
export function askMenu(success: Reader['success'], completion?: Reader['completion']): void {
  if (readers.push({ success, completion }) === 1) queueMicrotask(ask);
}
