// The page on which a logged-on user changes the password. In the app he then logs on again with the new one; at a desk he goes on working.
import $ from 'jquery';
import { getErrorMessage, isSessionOver, SESSION_ENDED } from '../data/answers';
import { sendPassword } from '../data/password';
import { renewForRequests } from '../data/session';
import { clientInfo } from '../data/user';
import { getParameter } from '../platform/address';
import { local } from '../platform/storage';
import { callWindow } from '../platform/windows';
import { byId } from './fields';
import { leaveForLogon, sendLogoff } from './logoff';
import { failureText } from './logon/result';

const TIME_TO_READ = 1000;

const isAtDesk = (): boolean => getParameter('type') === 'changeP';

let underWay = false;

const typed = (id: string): string => byId<HTMLInputElement>(id)?.value ?? '';

function show(message: string, changed = false): void {
  const area = byId('pwdMessage');
  if (!area) return;
  area.textContent = message;
  area.classList.toggle('changed', changed);
}

function setBusy(busy: boolean): void {
  underWay = busy;
  for (const button of document.querySelectorAll<HTMLButtonElement>('#formChangePWD [type=submit]')) button.disabled = busy;
}

/** At a desk the page around this one has other work open. */
function changed(): void {
  const message = locale.password + locale.change + locale.success;
  show(message, true);
  if (isAtDesk()) callWindow('top', 'changePasswordCallback', message);
  else {
    setBusy(true);
    setTimeout(() => sendLogoff({ success: leaveForLogon, failure: () => setBusy(false) }), TIME_TO_READ);
  }
}

/** Sends the old and the new password; one change at a time, up to the log-off that follows it. */
export function submitAccount(): void {
  const userID = clientInfo()?.UserID?.toLowerCase();
  if (!userID || underWay) return;
  setBusy(true);
  show('');
  const address = `${$.url_SystemHandle}?Type=ChangePassword&UserID=${encodeURIComponent(userID)}`;
  sendPassword(
    address,
    { OPassword: typed('opassword'), NPassword: typed('password') },
    {
      end: () => setBusy(false),
      changed,
      refused: (message) => show(message || 'ChangeError'),
      failed: (request) => show(failureText(request)),
    },
  );
}

/** Marks the confirmation when it differs from the new password. */
function isConfirmed(): boolean {
  for (const mark of document.querySelectorAll('#formChangePWD .formErrorMesg')) mark.remove();
  if (typed('cpassword') === typed('password')) return true;
  const mark = document.createElement('p');
  mark.className = 'formErrorMesg';
  mark.textContent = locale.passwordNotMatch;
  byId('cpassword')?.parentElement?.append(mark);
  return false;
}

function setTexts(): void {
  window.setLocale(local.get('langCode'));
  document.title = (locale.change + locale.password).trim();
  for (const button of document.querySelectorAll('#formChangePWD [type=submit]')) button.textContent = locale.ok.trim();
  const labels = {
    opassword: locale.old + locale.password,
    password: locale.new + locale.password,
    cpassword: locale.confirm + locale.new + locale.password,
  };
  for (const [field, text] of Object.entries(labels)) {
    for (const label of document.querySelectorAll(`label[for="${field}"]`)) label.textContent = text;
  }
}

export function startPasswordPage(): void {
  const form = byId('formChangePWD');
  if (!form) return;
  setTexts();
  renewForRequests((answer) => isSessionOver(getErrorMessage(answer), SESSION_ENDED));
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    if (isConfirmed()) window.submitAccount();
  });
}

declare global {
  interface Window {
    submitAccount(): void;
  }
}
