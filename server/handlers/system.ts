// handler/SystemHandle.ashx (its operation stands in the address), the to-do list, push sends, page endpoints and uploads.

import { checks, clientInfo, defaults } from '../methods.ts';
import { hashPassword, isPassword } from '../passwords.ts';
import { oneOf, Refusal, wrongRequest } from '../refusal.ts';
import type { World } from '../world.ts';
import type { Call, Handler } from './call.ts';

const root = '<--root-->';

/** The new password also ends all that the former one has opened elsewhere: sessions, and devices that go in without any. */
function changePassword({ query, fields, world, session }: Call): string {
  query.expect('ChangePassword', 'Type', 'UserID');
  fields.expect('ChangePassword', 'OPassword NPassword', 'UserID');
  const named = (query.get('UserID') || fields.get('UserID')).toLowerCase();
  const { id, user, device = null } = session();
  const [row] = world.data.all('SELECT PASSWORD FROM USERS WHERE USERID = ?', [user]);
  if (named !== user || !isPassword(fields.get('OPassword'), String(row.PASSWORD))) return 'e';
  if (fields.get('NPassword').length < 4) return 'The new password needs at least 4 characters.';
  world.data.run('UPDATE USERS SET PASSWORD = ? WHERE USERID = ?', [hashPassword(fields.get('NPassword')), user]);
  world.data.run('DELETE FROM DEVICES WHERE USERID = ? AND DEVICEID IS NOT ?', [user, device]);
  for (const other of world.sessions.values()) if (other.user === user && other.id !== id) world.end(other);
  return 'o';
}

function updateFavourites({ fields, world, session }: Call): string {
  fields.expect('UpdateMyFavor', 'GROUPNAME', 'MENUID[] CAPTION[]');
  const captions = fields.all('CAPTION[]');
  const ids = fields.all('MENUID[]');
  if (ids.length !== captions.length) throw wrongRequest('UpdateMyFavor: every "MENUID[]" comes with a "CAPTION[]".');
  const { user } = session();
  const group = fields.get('GROUPNAME');
  world.data.transaction(() => {
    world.data.run('DELETE FROM FAVOURITES WHERE USERID = ? AND GROUPNAME = ?', [user, group]);
    for (const [i, id] of ids.entries()) world.data.run('INSERT INTO FAVOURITES VALUES (?, ?, ?, ?)', [user, group, id, captions[i]]);
  });
  return '';
}

/** Written as clients write them: some say "Type", some "type". */
const operations: Record<string, Handler> = {
  'type=IsWorkflow': (call) => {
    call.session();
    call.fields.expect('IsWorkflow', '');
    return 'true';
  },
  'Type=ChangePassword': changePassword,
  'Type=forMyFavor': ({ fields, world, session }) => {
    fields.expect('forMyFavor', 'GROUPNAME');
    const group = fields.get('GROUPNAME') || root;
    return world.data.all('SELECT GROUPNAME, MENUID, CAPTION FROM FAVOURITES WHERE USERID = ? AND GROUPNAME = ?', [session().user, group]);
  },
  'Type=UpdateMyFavor': updateFavourites,
  'type=clientinfo': ({ fields, session }) => {
    fields.expect('clientinfo', 'type key');
    const key = fields.get('key');
    return Object.hasOwn(clientInfo, key) ? clientInfo[key](session()) : '';
  },
  'type=ClientInfo': ({ fields, session }) => {
    fields.expect('ClientInfo', '');
    const { user, name, role, database, solution } = session();
    return { UserID: user, UserName: name, GroupID: role, Database: database, Solution: solution };
  },
};

export const systemHandler: Handler = (call) => {
  const [name, value] = call.query.entries[0] ?? ['', ''];
  return oneOf('operation', operations, `${name}=${value}`)(call);
};

/** Messages are read and deleted by their time, so those that a user gets at once stand a second apart. */
function freeTime({ data }: World, user: string): string {
  for (let at = Date.now(); ; at += 1000) {
    const time = new Date(at).toISOString().replace(/\D/g, '').slice(0, 14);
    if (!data.all('SELECT 1 FROM MESSAGES WHERE USERID = ? AND SENDTIME = ?', [user, time]).length) return time;
  }
}

/** Push messages reach the user's own message list here; no push service is called, and its secrets are not kept. */
export const pushHandler: Handler = ({ fields, world, session }) => {
  const user = fields.get('userID') || fields.get('users') || session().user;
  session();
  for (const one of user.toLowerCase().split(/[;,]/).filter(Boolean)) {
    const message = [one, fields.get('body'), freeTime(world, one), 'N', fields.get('paras')];
    world.data.run('INSERT INTO MESSAGES VALUES (?, ?, ?, ?, ?)', message);
  }
  return { success: 1 };
};

/** The server page behind a page of the app: client information, default values and checks. */
export const pageEndpoint: Handler = ({ fields, world, session }) => {
  const mode = fields.get('mode');
  const user = session();
  if (mode === 'clientinfo') {
    fields.expect(mode, 'mode key');
    return oneOf('client information', clientInfo, fields.get('key'))(user);
  }
  if (mode === 'default') {
    fields.expect(mode, 'mode method');
    const named = Object.entries(fields.json<Record<string, string>>('method', {}));
    return Object.fromEntries(named.map(([field, method]) => [field, oneOf('default value', defaults, method)(world, user)]));
  }
  if (mode !== 'validate') throw wrongRequest(`A page has no mode "${mode}", only clientinfo, default and validate.`);
  fields.expect(mode, 'mode method value');
  return oneOf('check', checks, fields.get('method'))(fields.get('value'), world);
};

/** Pages made for phones take "true" alone for a yes. */
export const mobileEndpoint: Handler = (call) => {
  const answer = pageEndpoint(call);
  return call.fields.get('mode') === 'validate' ? String(String(answer).toLowerCase() === 'true') : answer;
};

const overLimit = (size: number, limited: string): boolean => Number(limited) > 0 && size > Number(limited) * 1024;

/** For callers that expect a refusal inside an ordinary answer. */
function attempt(work: () => unknown, refused: (message: string) => unknown): unknown {
  try {
    return work();
  } catch (error) {
    if (error instanceof Refusal) return refused(error.message);
    throw error;
  }
}

/** Uploads: pictures of the camera name their folder in the address, the file fields in the form. Limits count kilobytes. */
export const upload: Handler = ({ query, fields, files, session }) => {
  session();
  const sent = fields.files[0];
  if (!sent) throw wrongRequest('The upload brings no file.');
  if (query.entries.length) {
    query.expect('upload', 'folder limited');
    if (overLimit(sent.bytes.length, query.get('limited')))
      return { ret: 1, message: `File size is over limited (${query.get('limited')} KB)` };
    const name = /\.\w+$/.test(sent.name) ? sent.name : `${sent.name || 'photo'}.jpg`;
    return attempt(
      () => ({ ret: 0, message: files.store(name, sent.bytes, query.get('folder'), true) }),
      (message) => ({ ret: 1, message }),
    );
  }
  fields.expect('upload', 'type', 'limited isAutoNum folder filter fileName');
  if (!['pvqFile', 'pvqFlow', 'flow'].includes(fields.get('type'))) throw wrongRequest(`There is no upload type "${fields.get('type')}".`);
  if (overLimit(sent.bytes.length, fields.get('limited'))) return `File size is over limited (${fields.get('limited')} KB)`;
  const allowed = fields.get('filter').toLowerCase().split('|').filter(Boolean);
  const extension = sent.name.split('.').pop()?.toLowerCase() ?? '';
  if (allowed.length && !allowed.includes(extension))
    throw new Refusal(`A file ".${extension}" is not taken here, only ${allowed.join(', ')}.`);
  // Phones name no folder for what goes with a workflow item, and often give all their pictures the same name.
  if (fields.get('type') === 'flow') return files.store(sent.name.split('/').pop() || 'photo.jpg', sent.bytes, 'WorkFlow', true);
  const name = files.store(sent.name, sent.bytes, fields.get('folder'), fields.get('isAutoNum') === 'true');
  return [{ name, size: sent.bytes.length }];
};

/** Uploads of pages made for phones. Their answer comes into a frame, which shows plain text. */
export const mobileUpload: Handler = ({ fields, files, session, response }) => {
  session();
  fields.expect('upload', 'filter isAutoNum UpLoadFolder fileSizeLimited', '');
  const [sent] = fields.files;
  if (!sent) throw wrongRequest('The upload brings no file.');
  const limit = fields.get('fileSizeLimited');
  const stored = (): object => ({
    result: 'success',
    message: files.store(sent.name, sent.bytes, fields.get('UpLoadFolder'), fields.get('isAutoNum') === 'true'),
    size: sent.bytes.length,
  });
  const answer = overLimit(sent.bytes.length, limit)
    ? { result: 'error', message: `File size is over limited (${limit} KB)` }
    : attempt(stored, (message) => ({ result: 'error', message }));
  return response.type('text/plain').send(JSON.stringify(answer));
};

/** "file": uploads of the main endpoint's pages. */
export const mainUpload: Handler = ({ fields, files, session }) => {
  session();
  fields.expect('upload', '', 'folder type limited isAutoNum filter');
  const sent = fields.files.filter(({ name }) => name);
  return attempt(
    () => sent.map(({ name, bytes }) => ({ name: files.store(name, bytes, fields.get('folder')), size: bytes.length })),
    (error) => ({ error }),
  );
};
