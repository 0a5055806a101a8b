import $ from 'jquery';
import { send } from '../../platform/requests';
import { local } from '../../platform/storage';
import type { MenuItem } from './items';

/** The language that was chosen when the page loaded. */
export const language = local.get('langCode');

/** Asks for the user's menu; an answer that is no menu counts as none. */
export function askMenu(success: (menu: MenuItem[]) => void, completion?: () => void): void {
  const take = (answer: MenuItem[]): void => void (Array.isArray(answer) && success(answer));
  send($.url_PVQHandler, { mode: 'getMenus', MODULETYPE: 'PVQ' }, { json: true, success: take, completion });
}
