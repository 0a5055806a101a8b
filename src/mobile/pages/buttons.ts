import $ from 'jquery';
import { send } from '../../platform/requests';
import { setCaption } from '../control/markup';
import { controlNamed } from '../control/registry';
import { page } from './helpers';

/** Captions for the buttons that lead from page to page. */
export function nameButtons(): void {
  const { menuText, flowText, logoutText, changePasswordText, messageText } = controlNamed('main')?.defaults ?? {};
  const texts = { menu: menuText, flow: flowText, logout: logoutText, password: changePasswordText, message: messageText };
  for (const [name, text] of Object.entries(texts)) setCaption($(`a.${name}`), text);
}

/** The unread messages, on the button that leads to them. */
export function countMessages(): void {
  const success = (count: string): void => {
    $('.btn_message .ui-li-count').remove();
    if (count && count !== '0') $('<span class="ui-li-count ui-body-inherit"></span>').text(count).appendTo('.btn_message');
  };
  send(page.getSystemUrl(), { mode: 'getMessageCount' }, { success });
}
