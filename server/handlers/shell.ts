// handler/PVQHandler.ashx: log-on, menus, devices and push messages; handler/readConfig.ashx.
import type { SqlValue } from 'sql.js';
import { type Barred, barred, isDeveloper } from '../accounts.ts';
import type { MenuItem } from '../data/menus.ts';
import { databases, solutions } from '../data/places.ts';
import { consoleInfo } from '../design/choices.ts';
import { menusOf } from '../design/newPages.ts';
import { inLanguage } from '../languages.ts';
import { decrypt, isPassword } from '../passwords.ts';
import { oneOf, wrongRequest } from '../refusal.ts';
import type { Session, World } from '../world.ts';
import type { Call, Handler } from './call.ts';

/**
 * The answer to a successful log-on, with LogonResult 1 where refused gives 0. The password
 * log-on, the device log-on and the developer log-on all build on it.
 */
export function clientInfo(world: World, session: Session): object {
  return {
    LogonResult: 1,
    UserID: session.user,
    UserName: session.name,
    GroupID: session.role,
    Database: session.database,
    Solution: session.solution,
    DatabaseType: world.settings.databaseType,
    UserPara1: '',
  };
}

/**
 * The message holds the code of a fault, or nothing when the place is wrong; the readable sentence
 * goes in UserPara1.
 */
const refused = (message: string, text: string): object => ({ LogonResult: 0, message, UserPara1: text });

/** The user when one of the sent passwords is right: plain in the record, plain or encrypted in the field. */
function check(world: World, user: string, passwords: string[]): Fault | undefined {
  const row = world.user(user);
  if (!row) return 'userNotFound';
  // Each text is tried once: decrypted if decrypt gives a result, otherwise as it was sent. One
  // match among them is enough.
  const right = passwords.some((text) => isPassword(decrypt(world, text) ?? text, String(row.PASSWORD)));
  // Whether the account is barred is told only after a right password; with a wrong one the answer
  // is the same for active and disabled users.
  return right ? barred(row) : 'passwordWrong';
}

type Fault = 'passwordWrong' | Barred;
/**
 * The Record type makes the compiler demand a text for each fault, so a new kind of Barred needs
 * an entry here.
 */
const texts: Record<Fault, string> = {
  userNotFound: 'User not found',
  passwordWrong: 'User and password does not match',
  userInactive: 'User is not active',
  userDisabled: 'User is disabled',
};

export interface LogonData {
  userID?: string;
  password?: string;
  database?: string;
  solution?: string;
  deviceID?: string | null;
}

function logon(call: Call): unknown {
  const { fields } = call;
  // The developer log-on reads other fields and answers in another form, so it branches off before
  // the fields are checked for the ordinary one.
  if (fields.get('dev') === 'true') return developerLogon(call);
  fields.expect('logon', 'data mode locale user password designer');
  const data = fields.json<LogonData>('data', {});
  // An empty userID counts as missing because of "||". Then the user field is taken, decrypted
  // where that works and as sent where it doesn't.
  const user = data.userID || decrypt(call.world, fields.get('user')) || fields.get('user');
  return enter(call, data, user, [data.password ?? '', fields.get('password')]);
}

/**
 * Gives the sentence to show, or undefined when both places exist. A missing database or solution
 * matches no entry and is refused like an unknown one.
 */
const notThere = ({ database, solution }: LogonData): string | undefined => {
  if (!databases.some(({ value }) => value === database)) return `There is no database "${database ?? ''}".`;
  return solutions.some(({ ID }) => ID === solution) ? undefined : `There is no solution "${solution ?? ''}".`;
};

/** Lets the user in when one of the passwords is right, and keeps the device as his alone. */
export function enter(call: Call, data: LogonData, name: string, passwords: string[]): object {
  const { world } = call;
  const user = name.toLowerCase();
  // "test" is accepted here although LogonData doesn't declare it. A new member must be added to
  // this list as well as to the interface, or log-ons that send it are refused.
  const strange = Object.keys(data).find((name) => !['userID', 'password', 'database', 'solution', 'deviceID', 'test'].includes(name));
  if (strange) throw wrongRequest(`logon: "data" has no member "${strange}".`);
  const fault = check(world, user, passwords);
  if (fault) return refused(fault, texts[fault]);
  // The place is checked after the password and before the device is written, so a refused log-on
  // leaves DEVICES as it was.
  const strangePlace = notThere(data);
  if (strangePlace) return refused('', strangePlace);
  if (data.deviceID) {
    // Rows of other users go first: if "ann" used device D1 and "bob" now logs on with it, ann's
    // row is deleted, and checkDevice will no longer let her in from D1.
    world.data.run('DELETE FROM DEVICES WHERE DEVICEID = ? AND USERID <> ?', [data.deviceID, user]);
    // A second log-on from the same device finds its row here, so no duplicate is inserted and its
    // REGID and TOKENID are kept.
    const known = world.data.all('SELECT 1 FROM DEVICES WHERE USERID = ? AND DEVICEID = ?', [user, data.deviceID]).length;
    if (!known) world.data.run('INSERT INTO DEVICES (USERID, DEVICEID) VALUES (?, ?)', [user, data.deviceID]);
  }
  return begun(call, user, data);
}

/**
 * The last step of both enter and checkDevice, which must have checked the user and the place
 * before they call it.
 */
function begun(call: Call, user: string, { database = '', solution = '', deviceID }: LogonData): object {
  const session = call.begin(user, database, solution);
  // Without a device ID the session keeps the device it has. logOff later uses this value to
  // forget the device.
  session.device = deviceID || session.device;
  return clientInfo(call.world, session);
}

/** The log-on of the design console, sent by the server's own log-on page and by the console itself. */
export function developerLogon(call: Call): object {
  const { fields, world, request } = call;
  const known = world.captchas.get(request.ip ?? '');
  if (fields.has('captcha') && fields.get('captcha') !== known) return { message: 'captchaWrong' };
  const user = (decrypt(world, fields.get('user')) ?? fields.get('user')).toLowerCase();
  const fault = check(world, user, fields.all('password'));
  if (fault) return { message: fault };
  if (!isDeveloper(world.user(user))) return { message: 'accessDenied' };
  // An empty database or solution falls back to the first one listed, where the ordinary log-on
  // would refuse it.
  const session = call.begin(user, fields.get('database') || databases[0].value, fields.get('solution') || solutions[0].ID);
  // Where both objects have a member of the same name, the one from consoleInfo wins, as it is
  // spread last.
  return { message: 'LogonSuccess', clientInfo: { ...clientInfo(world, session), ...consoleInfo(world, session) } };
}

/** A device that its user has logged on from before goes in without a password. */
function checkDevice(call: Call): object {
  const { fields, world } = call;
  fields.expect('checkDevice', 'mode userID deviceID database solution developerID');
  const [user, device] = [fields.get('userID').toLowerCase(), fields.get('deviceID')];
  // An empty device ID skips the query and counts as unknown.
  const known = device && world.data.all('SELECT 1 FROM DEVICES WHERE USERID = ? AND DEVICEID = ?', [user, device]).length;
  if (!known) return refused('', 'This device is not known. Please log on.');
  // The row in DEVICES only shows an earlier log-on. The account may have been barred since, so
  // its state is read again.
  const fault = barred(world.user(user));
  if (fault) return refused(fault, texts[fault]);
  const data = { database: fields.get('database'), solution: fields.get('solution'), deviceID: device };
  const strangePlace = notThere(data);
  return strangePlace ? refused('', strangePlace) : begun(call, user, data);
}

/** The caption for clients that don't choose one of the three languages themselves. */
export const ownCaption = ({ CAPTION0, CAPTION1, CAPTION2 }: MenuItem, language = ''): string =>
  inLanguage([CAPTION0, CAPTION1, CAPTION2], language);

/** Captions in the browser's first language; addresses of this server stand in the menu as "{server}". */
function menu(call: Call): MenuItem[] {
  const [language] = call.request.acceptsLanguages();
  const server = `${call.request.protocol}://${call.request.headers.host}`;
  const filled = (items: MenuItem[]): MenuItem[] =>
    items.map((item) => {
      // Submenus are filled by the same function, level by level. They are spread last below, so
      // that they replace the unfilled ones that came with the item.
      const children = item.MENUTABLE1 && { MENUTABLE1: filled(item.MENUTABLE1) };
      const IMAGEURL = item.MENUTABLE1 ? 'folder.svg' : 'page.svg';
      return { ...item, IMAGEURL, CAPTION: ownCaption(item, language), FORM: item.FORM.replace('{server}', server), ...children };
    });
  return filled(menusOf(call.world, call.session()));
}

/** From now on the device asks for a password again. */
export function logOff(world: World, session: Session): void {
  // The row is deleted by device alone, whoever the user is. A session without a device is just
  // ended.
  if (session.device) world.data.run('DELETE FROM DEVICES WHERE DEVICEID = ?', [session.device]);
  world.end(session);
}

/**
 * Empty parts are dropped, so "a;b;" gives two times and an empty field gives none.
 */
const dateTimes = (text: string): SqlValue[] => text.split(';').filter(Boolean);

/**
 * The keys are the values of the "mode" field, by which byMode picks the handler.
 */
export const modes: Record<string, Handler> = {
  getDatabases: ({ fields }) => {
    fields.expect('getDatabases', 'mode designer');
    return databases;
  },
  getSolutions: ({ fields }) => {
    fields.expect('getSolutions', 'mode designer');
    return solutions;
  },
  logon,
  checkDevice,
  logout: (call) => {
    call.fields.expect('logout', 'mode');
    logOff(call.world, call.session());
    return '';
  },
  getMenus: (call) => {
    call.session();
    call.fields.expect('getMenus', 'mode MODULETYPE');
    if (!['PVQ', 'PVQApp'].includes(call.fields.get('MODULETYPE'))) throw wrongRequest('getMenus: "MODULETYPE" is "PVQ" or "PVQApp".');
    return menu(call);
  },
  registerDevice: ({ fields, world, sessionId }) => {
    fields.expect('registerDevice', 'mode userID deviceID regID tokenID', 'developerID');
    const own = world.session(sessionId);
    // The session remembers the device, so that a later logout also removes the row written below.
    own.device = fields.get('deviceID') || own.device;
    const values = [fields.get('regID'), fields.get('tokenID'), own.user, fields.get('deviceID')];
    // The number of changed rows decides: with none, the row is inserted. Both statements bind the
    // same array, so their columns must keep the order REGID, TOKENID, USERID, DEVICEID.
    if (!world.data.run('UPDATE DEVICES SET REGID = ?, TOKENID = ? WHERE USERID = ? AND DEVICEID = ?', values))
      world.data.run('INSERT INTO DEVICES (REGID, TOKENID, USERID, DEVICEID) VALUES (?, ?, ?, ?)', values);
    return {};
  },
  getMessages: ({ fields, world, session }) => {
    fields.expect('getMessages', 'mode');
    return world.data.all('SELECT MESSAGE, SENDTIME, STATUS, PARAS FROM MESSAGES WHERE USERID = ? ORDER BY SENDTIME DESC', [
      session().user,
    ]);
  },
  readMessage: ({ fields, world, session }) => {
    fields.expect('readMessage', 'mode datetime');
    // SENDTIME serves as the key of a message within one user's list, which is why the user
    // belongs in the condition: others may have messages of the same second.
    world.data.run("UPDATE MESSAGES SET STATUS = 'Y' WHERE USERID = ? AND SENDTIME = ?", [session().user, fields.get('datetime')]);
    return '';
  },
  deleteMessages: ({ fields, world, session }) => {
    fields.expect('deleteMessages', 'mode datetimes');
    for (const time of dateTimes(fields.get('datetimes')))
      world.data.run('DELETE FROM MESSAGES WHERE USERID = ? AND SENDTIME = ?', [session().user, time]);
    return '';
  },
  deleteAllMessages: ({ fields, world, session }) => {
    fields.expect('deleteAllMessages', 'mode');
    world.data.run('DELETE FROM MESSAGES WHERE USERID = ?', [session().user]);
    return '';
  },
};

/**
 * Makes one handler out of a table of them. The mode is looked up on each call, and the handler
 * found gets the same call.
 */
export const byMode =
  (known: Record<string, Handler>): Handler =>
  (call) =>
    oneOf('mode', known, call.fields.get('mode'))(call);

export const shellHandler = byMode(modes);

export const readConfig: Handler = ({ fields, world, sessionId }) => {
  fields.expect('readConfig', 'key');
  if (fields.get('key') === 'minVersion') return world.settings.minVersion;
  if (fields.get('key') !== 'checkSession') throw wrongRequest(`There is no setting "${fields.get('key')}".`);
  // A missing or ended session gives an empty text instead of an error, so clients can ask whether
  // they are still logged on.
  return world.sessions.get(sessionId ?? '')?.user ?? '';
};
