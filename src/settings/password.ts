// The page on which a logged-on user changes the password. Whoever changed it logs on again with the new one.
import $ from 'jquery';
import { clientInfo } from '../data/user';
import { send } from '../platform/requests';
import { byId } from './fields';
import { leaveForLogon, sendLogoff } from './logoff';

const TIME_TO_READ = 1000;
const NOT_EQUAL = '两次密码输入不一致';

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

function changed(): void {
  show(locale.password + locale.change + locale.success, true);
  setTimeout(() => sendLogoff({ success: leaveForLogon, failure: () => setBusy(false) }), TIME_TO_READ);
}

/** Sends the old and the new password; one change at a time, up to the log-off that follows it. */
export function submitAccount(): void {
  const userID = clientInfo()?.UserID?.toLowerCase();
  if (!userID || underWay) return;
  setBusy(true);
  show('');
  const address = `${$.url_SystemHandle}?Type=ChangePassword&UserID=${encodeURIComponent(userID)}`;
  send(
    address,
    { OPassword: typed('opassword'), NPassword: typed('password') },
    {
      success(answer) {
        if (answer === 'o') return changed();
        setBusy(false);
        show(answer === 'e' || !answer ? 'ChangeError' : answer);
      },
      failure: () => setBusy(false),
    },
  );
}

/** Marks the confirmation when it differs from the new password. */
function isConfirmed(): boolean {
  for (const mark of document.querySelectorAll('#formChangePWD .formErrorMesg')) mark.remove();
  if (typed('cpassword') === typed('password')) return true;
  const mark = document.createElement('p');
  mark.className = 'formErrorMesg';
  mark.textContent = NOT_EQUAL;
  byId('cpassword')?.parentElement?.append(mark);
  return false;
}

function setLabels(): void {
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
  setLabels();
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
