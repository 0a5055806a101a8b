// The logged-on user as the pages keep it: the server's answer for this run of the app, and what a later log-on needs by itself.
import $ from 'jquery';
import { phone } from '../platform/phone';
import { send } from '../platform/requests';
import { cookies, local, readRecord, session } from '../platform/storage';

/** The answer of a log-on or of a device check, kept whole in session storage. */
export interface ClientInfo {
  /** 1 when it succeeded. */
  LogonResult?: number | string;
  UserID?: string;
  UserName?: string;
  Database?: string;
  Solution?: string;
  DatabaseType?: string;
  /** The server's own text, such as the reason of a refusal. */
  UserPara1?: string;
  /** The key of the text that tells the reason. */
  message?: string;
  [member: string]: unknown;
}

export const clientInfo = (): ClientInfo | undefined => readRecord<ClientInfo>(session, 'clientInfo');
export const keepClientInfo = (answer: unknown): void => session.set('clientInfo', JSON.stringify(answer));
export const isSuccess = (answer?: ClientInfo | null): answer is ClientInfo => `${answer?.LogonResult}` === '1';

export interface TypedLogon {
  user: string;
  password: string;
  database: string;
  solution: string;
}

const COOKIE_DAYS = 7;

/** Keeps what the next start logs on with. The password goes to the phone's protected store only. */
export async function keepLogon(answer: ClientInfo, typed: TypedLogon): Promise<void> {
  local.set('LogonErrorCount', '0');
  keepClientInfo(answer);
  for (const name of ['user', 'database', 'solution'] as const) cookies.set(name, typed[name], COOKIE_DAYS);
  local.set('userID', `${answer.UserID ?? ''}`.toLowerCase());
  local.set('database', `${answer.Database ?? ''}`);
  local.set('solution', `${answer.Solution ?? ''}`);
  // A store that refuses costs the automatic log-on, not this one.
  await phone().credentials.set('password', typed.password).catch(console.error);
}

/** Forgets the user and asks for a new log-on. Database, solution and device stay known. */
export function forgetUser(): void {
  session.remove('clientInfo');
  local.remove('userID');
  void phone().credentials.remove('password').catch(console.error);
  window.location.replace('index.html?relogin');
}

/** Ends the session on the server. */
export function sendLogoff(steps: { success?: () => void; failure?: () => void }): void {
  send($.url_PVQHandler, { mode: 'logout' }, steps);
}
