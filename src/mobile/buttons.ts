import $ from 'jquery';
import { call, controlNamed } from './registry';

/** Captions for the buttons that lead from page to page. */
export function nameButtons(): void {
  const { menuText, flowText, logoutText, changePasswordText, messageText } = controlNamed('main')?.defaults ?? {};
  const texts = { menu: menuText, flow: flowText, logout: logoutText, password: changePasswordText, message: messageText };
  for (const [name, text] of Object.entries(texts)) call('setText', $(`a.${name}`), text);
}
