// The log-on page: its functions as page scripts and markup know them, and its start.
import $ from 'jquery';
import { endFormerSession } from '../../data/logoff';
import { fetchAhead } from '../../kit/ahead';
import { textTag } from '../../platform/language';
import { isOnline, phone } from '../../platform/phone';
import { local } from '../../platform/storage';
import { byId, fieldOf } from '../fields';
import { getParameter } from './address';
import { encryptData } from './encryption';
import { deviceLogon, logon, resetWhenBroughtBack } from './logon';
import { pickerHooks, startPickers } from './pickers';
import { addMatchRule, changecCaptcha, devlogon, startWebPage } from './web';

/** The labels of the log-on fields, in the language in force. */
function localize(): void {
  for (const name of ['user', 'password', 'database', 'solution'] as const) {
    for (const label of document.querySelectorAll(`label[for="${name}"]`)) label.textContent = locale[name];
  }
}

/** Known credentials are enough to work without a network. */
function onDeviceReady(): void {
  if (isOnline()) local.set('onLineState', 'true');
  else {
    local.remove('onLineState');
    if (['userID', 'database', 'solution'].every((name) => local.get(name))) {
      window.location.replace('main.html');
      return;
    }
  }
  local.set('uuid', phone().device.uuid);
}

const functions = { logon, devlogon, deviceLogon, encryptData, getParameter, localize, changecCaptcha, onDeviceReady, ...pickerHooks };
type Functions = typeof functions;

declare global {
  interface Window extends Functions {}
}

function presetUser(form: HTMLElement): void {
  const user = fieldOf(form, 'user');
  const known = local.get('userID').toLowerCase();
  if (user && known) user.value = known;
}

/** The stored password is known a moment later; what the user typed meanwhile stands. */
function presetPassword(form: HTMLElement): void {
  const field = fieldOf(form, 'password');
  if (field && !field.value) field.value = phone().credentials.password;
}

/** With a mouse at hand the first empty field is ready for typing; a phone would raise its keyboard. */
function focusFirst(form: HTMLElement): void {
  const first = ['user', 'password'].map((name) => fieldOf(form, name)).find((field) => field && !field.value);
  if (document.activeElement === document.body && window.matchMedia('(pointer: fine)').matches) first?.focus({ preventScroll: true });
}

/** Enter anywhere on the page logs on. */
function logonOnEnter(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || event.isComposing) return;
  const start = byId('devlogon') ? 'devlogon' : byId('logon') ? 'logon' : undefined;
  if (!start) return;
  event.preventDefault();
  void window[start]();
}

function startPage(): void {
  const form = byId('logon');
  // Who comes here first has chosen none yet.
  if (form) window.setLocale(local.get('langCode') || textTag());
  window.localize();
  if (form) presetUser(form);
  startWebPage();
  startPickers();
  const fields = form ?? byId('devlogon');
  if (fields) focusFirst(fields);
  document.addEventListener('keydown', logonOnEnter);
  if (!form) return;
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    void window.logon();
  });
  resetWhenBroughtBack();
  endFormerSession($.url_PVQHandler);
  phone().lifecycle.ready(() => {
    presetPassword(form);
    phone().viewer.forget().catch(console.error); // whoever logs on finds no files of somebody else's
    window.onDeviceReady();
    void fetchAhead();
  });
}

export function installLogonPage(): void {
  Object.assign(window, functions);
  addMatchRule();
  $(startPage);
}
