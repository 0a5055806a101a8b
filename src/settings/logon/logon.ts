// The log-on itself, and the log-on of a known device.
import '../../platform/phone'; // whose store keeps the password
import $ from 'jquery';
import { handMenuOn } from '../../data/handedMenu';
import { findText, text } from '../../data/texts';
import { type ClientInfo, deviceFields, isAccepted, keepClientInfo, keepLogon, knownUser, type TypedLogon } from '../../data/user';
import { encryptionReady } from '../../kit/encryption';
import { type FailedRequest, send } from '../../platform/requests';
import { local } from '../../platform/storage';
import { byId, fieldOf, readField } from '../fields';
import { getParameter, openMain } from './address';
import { failureText, setBusy, showResult } from './result';

let underWay = false;

function end(message: unknown): void {
  underWay = false;
  setBusy(false);
  showResult(message);
}

function read(form: HTMLElement): TypedLogon {
  const [user, password, database, solution] = ['user', 'password', 'database', 'solution'].map((name) => readField(form, name));
  return { user: user.trim().toLowerCase(), password, database, solution };
}

/** Milliseconds that the main page waits at most for a menu that it could read itself. */
const PATIENCE = 300;

/** The server's session stands; the main page opens when its workflow side answers too. */
async function finish(answer: ClientInfo, typed: TypedLogon): Promise<void> {
  const kept = keepLogon(answer, typed);
  const menu = handMenuOn($.url_PVQHandler);
  const soon = (): Promise<void> => Promise.race([menu, new Promise<void>((done) => window.setTimeout(done, PATIENCE))]);
  const success = (): void => void kept.then(soon).then(openMain);
  // Without cookies the session is lost at once: the server only knows that there is none.
  const failure = (request: FailedRequest): void => end(navigator.cookieEnabled ? failureText(request) : text('noCookies'));
  send(`${$.url_SystemHandle}?type=IsWorkflow`, {}, { success, failure });
}

function refuse(form: HTMLElement, answer: ClientInfo | null): void {
  window.changecCaptcha();
  end(findText(`${answer?.message ?? ''}`) ?? answer?.UserPara1);
  fieldOf(form, 'password')?.focus();
}

export async function logon(): Promise<void> {
  const form = byId('logon');
  if (!form || underWay) return;
  const deviceID = local.get('uuid') || null;
  local.remove('pushKey');
  showResult('');
  const typed = read(form);
  if (!typed.user) {
    showResult(`${locale.user.trim()}: ${locale.validateNull}`);
    fieldOf(form, 'user')?.focus();
    return;
  }
  underWay = true;
  setBusy(true);
  try {
    await encryptionReady();
    const { user: userID, ...rest } = typed;
    const data = JSON.stringify({ userID, ...rest, deviceID, test: 'abc' });
    const fields = window.encryptData({ data, mode: 'logon', locale: navigator.language }, form);
    send<ClientInfo | null>(
      $.url_PVQHandler,
      { ...fields, designer: getParameter('designer') },
      {
        json: true,
        success: (answer) => void (answer && isAccepted(answer) ? finish(answer, typed) : refuse(form, answer)),
        failure: (request) => end(failureText(request)),
      },
    );
  } catch (error) {
    console.error(error);
    end(locale.keyWrong);
  }
}

/** Logs a known device on without asking; a refusal changes nothing. */
export function deviceLogon(deviceID: string): void {
  const user = knownUser();
  if (!user.userID) return;
  send<ClientInfo | null>($.url_PVQHandler, deviceFields({ ...user, uuid: deviceID }), {
    json: true,
    success(answer) {
      if (!isAccepted(answer)) return;
      keepClientInfo(answer);
      openMain();
    },
    failure: (request) => document.body.append(failureText(request)),
  });
}

/** A page that the browser brings back from its history has no log-on under way. */
export function resetWhenBroughtBack(): void {
  window.addEventListener('pageshow', ({ persisted }) => {
    if (persisted) end('');
  });
}
