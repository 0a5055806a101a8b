// What only the log-on page that the server delivers to browsers has: developers' log-on, captcha, QR code.
import $ from 'jquery';
import { findText } from '../../data/texts';
import { keepClientInfo } from '../../data/user';
import { drawQrCode } from '../../kit/codes';
import { encryptionReady } from '../../kit/encryption';
import { send } from '../../platform/requests';
import { serverAddress } from '../../platform/settings';
import { byId, fieldOf } from '../fields';
import { getParameter } from './address';
import { failureText, showProgress, showResult } from './result';

interface DeveloperAnswer {
  /** "LogonSuccess", else the key of a text, or a text. */
  message?: string;
  clientInfo?: object;
}

const textFields = (form: HTMLFormElement): Record<string, string> => {
  const all = [...new FormData(form)].filter((field): field is [string, string] => typeof field[1] === 'string');
  return Object.fromEntries(all);
};

export async function devlogon(): Promise<void> {
  const form = byId<HTMLFormElement>('devlogon');
  if (!form) return;
  showResult('');
  if (!form.reportValidity()) return;
  const close = showProgress(locale.pleaseWait, locale.logoning);
  const refuse = (message: string): void => {
    close();
    showResult(message);
  };
  try {
    await encryptionReady();
    const fields = { ...textFields(form), mode: 'logon', dev: 'true', locale: navigator.language };
    send<DeveloperAnswer>($.url_PVQHandler, window.encryptData(fields, form), {
      json: true,
      success({ message = '', clientInfo }) {
        if (message !== 'LogonSuccess') return refuse(findText(message) ?? message);
        keepClientInfo(clientInfo);
        (window.top ?? window).location.href = '../design';
      },
      failure: (request) => refuse(failureText(request)),
    });
  } catch (error) {
    console.error(error);
    refuse(locale.keyWrong);
  }
}

/** Fetches a new captcha picture. */
export function changecCaptcha(): void {
  const form = byId('logon');
  form?.querySelector('#captchaImg')?.setAttribute('src', serverAddress(`../captcha.png?_${Date.now()}`));
  const field = form && fieldOf(form, 'captcha');
  if (field) field.value = '';
}

const QR_HEIGHT = 160;

function topAddress(): string {
  try {
    return (window.top ?? window).location.href;
  } catch {
    return window.location.href;
  }
}

export function startWebPage(): void {
  for (const [name, row] of [
    ['database', 'trDatabase'],
    ['solution', 'trSolution'],
  ]) {
    if (getParameter(name)) byId(row)?.setAttribute('hidden', '');
  }
  window.changecCaptcha();
  const code = byId('qrcode');
  if (code) void drawQrCode(code, { value: topAddress(), height: QR_HEIGHT });
}

interface Rule {
  validator(this: HTMLElement, value: string, parameters?: unknown): boolean;
  message: string;
}

/** Lets fields of the desktop kit ask for the same text as the form's password field; the message is the rule's first parameter. */
export function addMatchRule(): void {
  const kit = ($.fn as { validatebox?: { defaults?: { rules?: Record<string, Rule> } } }).validatebox;
  if (!kit?.defaults?.rules) return;
  kit.defaults.rules.matchPassword = {
    validator(value) {
      return value === $(this).closest('form').find('#password, [name=password]').first().val();
    },
    message: '{0}',
  };
}
