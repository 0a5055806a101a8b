// The user of this phone as all pages keep it: the server's answer for this run of the app, and what a later log-on needs by itself.
import { askApp, isGuest } from '../platform/askApp';
import { dropSecret, reachPhone } from '../platform/phone/reach';
import { ANSWERED, type RequestOptions, send } from '../platform/requests';
import { handlerAddress } from '../platform/settings';
import { cookies, local, readRecord, session } from '../platform/storage';
import { memberOf } from '../platform/windows';
import { noteLogoff, noteLogon, readerOfPage } from './reader';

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

/** Pages at a desk have other names for the user than those on phones; both read this record. */
const NAMES = [
  ['UserID', 'user'],
  ['UserName', 'userName'],
  ['Database', 'database'],
  ['Solution', 'solution'],
];

/**
 * In a frame of the app, as of any other site, a page of the server has a storage of its own: it knows nobody, or whoever once logged on there,
 * until the page has learned whose session it is in. The app's main page checks that itself there, also for the pages that it opens.
 */
let isLearned = false;
export const isStranger = (): boolean => !isLearned && isGuest() && !memberOf('parent', 'loadMainMenu');

/** For the main page: what is kept there counts when it is about the last who has logged on. */
export function trustStorage(): void {
  isLearned = `${readRecord<ClientInfo>(session, 'clientInfo')?.UserID}`.toLowerCase() === readerOfPage()[0];
}

export function clientInfo(): ClientInfo | undefined {
  const info = isStranger() ? undefined : readRecord<ClientInfo>(session, 'clientInfo');
  return info && named(info);
}

function named(info: ClientInfo): ClientInfo {
  for (const [one, other] of NAMES) {
    info[one] ??= info[other];
    info[other] ??= info[one];
  }
  return info;
}

/** What this page itself has been told of its user. */
export function storeClientInfo(record: string): void {
  session.set('clientInfo', record);
  isLearned = true;
}

export function keepClientInfo(answer: unknown): void {
  storeClientInfo(JSON.stringify(answer));
  const { UserID = '', Database = '', Solution = '' } = clientInfo() ?? {};
  noteLogon([UserID.toLowerCase(), Database, Solution]);
}

/** For the next log-on, and for all that the device keeps for its user. */
function keepNames({ UserID, Database, Solution }: ClientInfo): void {
  local.set('userID', `${UserID ?? ''}`.toLowerCase());
  local.set('database', `${Database ?? ''}`);
  local.set('solution', `${Solution ?? ''}`);
}

function learn(info?: ClientInfo | null): void {
  if (!info?.UserID || !isStranger()) return;
  keepNames(info);
  keepClientInfo(info);
}

/** Whom the server knows. */
export const askServer = (options: RequestOptions<ClientInfo | null>): void =>
  send(`${handlerAddress('SystemHandle.ashx')}?type=ClientInfo`, {}, { json: true, ...options });

export const askWho = (): Promise<ClientInfo> =>
  new Promise((done, failure) => askServer({ success: (info) => done(info ?? {}), failure }));

let learning: Promise<void> | undefined;

/** Done when a page in another site's frame knows whose session it is in, or can't find out: it asks again after the server's next answer. */
export function learnUser(): Promise<void> {
  learning ??= isStranger() ? findUser() : Promise.resolve();
  return learning;
}

/** The app knows it without a network; its former versions, and other sites, don't answer. */
async function findUser(): Promise<void> {
  learn((await askApp('clientInfo', undefined)) ?? (await askWho().catch(() => undefined)));
  learning = undefined;
  if (isStranger()) window.addEventListener(ANSWERED, () => void learnUser(), { once: true });
}

let told: ClientInfo | undefined;
let hasWaited = false;
let isAsking = false;

function note(info: ClientInfo | null): void {
  learn(info);
  told = info ? named(info) : undefined;
}

/** For what can follow later: nothing where the page knows its user, else done once `certainClientInfo` holds nobody up any more. */
export const clientInfoToCome = (): Promise<void> | undefined =>
  clientInfo() || told
    ? undefined
    : askWho()
        .then(note, console.error)
        .then(() => {
          hasWaited = true;
        });

/**
 * For what must have it at once: a page that doesn't know its user, as in a new tab, stands still until the server answers. It does so only once:
 * after a failure the next answer is there for whoever asks later.
 */
export function certainClientInfo(): ClientInfo | undefined {
  const known = clientInfo() ?? told;
  if (known || isAsking) return known;
  isAsking = true;
  const sync = !hasWaited;
  hasWaited = true;
  askServer({
    sync,
    success: note,
    completion() {
      isAsking = false;
    },
  });
  return told;
}

export const isAccepted = (answer?: ClientInfo | null): boolean => `${answer?.LogonResult}` === '1';

export interface KnownUser {
  userID: string;
  database: string;
  solution: string;
  /** The device's identifier. */
  uuid: string;
}

export const knownUser = (): KnownUser => ({
  userID: local.get('userID'),
  database: local.get('database'),
  solution: local.get('solution'),
  uuid: local.get('uuid'),
});

export const isKnown = ({ userID, database, solution }: KnownUser): boolean => Boolean(userID && database && solution);

/** How often automatic log-ons of this device failed since the last good one. */
export const failures = {
  any: (): boolean => Number(local.get('LogonErrorCount')) > 0,
  raise: (): void => local.set('LogonErrorCount', `${Math.max(Number(local.get('LogonErrorCount')) || 0, 0) + 1}`),
  reset: (): void => local.set('LogonErrorCount', '0'),
};

export interface TypedLogon {
  user: string;
  password: string;
  database: string;
  solution: string;
}

const COOKIE_DAYS = 7;

/** Keeps what the next start logs on with. The password goes to the phone's protected store only. */
export async function keepLogon(answer: ClientInfo, typed: TypedLogon): Promise<void> {
  failures.reset();
  keepClientInfo(answer);
  for (const name of ['user', 'database', 'solution'] as const) cookies.set(name, typed[name], COOKIE_DAYS);
  keepNames(answer);
  // A store that refuses costs the automatic log-on, not this one.
  await reachPhone()?.credentials.set('password', typed.password).catch(console.error);
}

/** Forgets who was logged on; database, solution and device stay known. */
export function forgetUser(): void {
  noteLogoff();
  session.remove('clientInfo');
  local.remove('userID');
  dropSecret('password');
}

/** When a silent log-on fails, or the user turns it down, the name in the cookie goes too; a plain log-off leaves that. */
export function dropCredentials(): void {
  forgetUser();
  cookies.remove('user');
}

/** The log-on request of a known user. The main page and the time-out page send the same fields but for the text `test`. */
export const logonFields = ({ userID, database, solution, uuid }: KnownUser, password: string, more: { test?: string } = {}) => ({
  mode: 'logon',
  data: JSON.stringify({ userID, password, database, solution, deviceID: uuid, ...more }),
  locale: navigator.language,
  user: userID,
  password,
  designer: '',
});

/** Asks whether this user may go on with this device without a password. */
export const deviceFields = ({ userID, database, solution, uuid }: KnownUser) => ({
  mode: 'checkDevice',
  userID: userID.toLowerCase(),
  deviceID: uuid,
  database,
  solution,
  developerID: '',
});
