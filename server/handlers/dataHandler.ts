// handler/JqDataHandle.ashx: reads, saves, locks and server methods in the handler dialect.
import { decodeOnce } from '../conditions.ts';
import type { Command } from '../data/commands.ts';
import type { Row } from '../database.ts';
import { commandOf, type Query, readChangeSets } from '../dataset.ts';
import { exportRows } from '../exports.ts';
import { Fields } from '../fields.ts';
import { callMethod, makeToken } from '../methods.ts';
import { oneOf, Refusal, wrongRequest } from '../refusal.ts';
import { addressed } from './addressed.ts';
import { type Call, type Handler, numberOf } from './call.ts';
import { type QueryWord, queryOf, split } from './queries.ts';
import { pageEndpoint } from './system.ts';

/** A read names the command by the module of `RemoteName` and `TableName`: for a detail `RemoteName` is its master. */
function commandRead(fields: Fields): Command {
  return commandOf(split(fields.get('RemoteName'))[0], fields.get('TableName'));
}

/**
 * Members beyond these three are refused by name instead of being passed on. A request without the
 * field has an empty query.
 */
function querySent(call: Call, command: Command): Query {
  const word = call.fields.json<QueryWord>('queryWord', {});
  const strange = Object.keys(word).find((name) => !['whereString', 'parentTableName', 'parentRow'].includes(name));
  if (strange) throw wrongRequest(`queryWord has no member "${strange}".`);
  return queryOf(call, command, word);
}

function read(call: Call): unknown {
  const { fields, world } = call;
  // The result isn't needed: the call stops a request whose session has expired before anything is
  // read.
  call.session();
  // All of them are required, but may be empty: an empty `page` or `rows` becomes undefined
  // through `numberOf`.
  fields.expect('read', 'RemoteName TableName includeRows queryWord page sort order rows totalColumn');
  const command = commandRead(fields);
  const result = world.dataset.read(command, {
    ...querySent(call, command),
    page: numberOf(fields.get('page')),
    rows: numberOf(fields.get('rows')),
    sort: fields.get('sort'),
    order: fields.get('order'),
    totals: fields.json('totalColumn', {}) ?? {},
  });
  if (!['true', 'false'].includes(fields.get('includeRows'))) throw wrongRequest('read: "includeRows" is "true" or "false".');
  return fields.get('includeRows') === 'false' ? result.rows : result;
}

/** Pages of the handler edition name the source of a read, an export or a lock as every dialect names that of a save. */
const speaksEdition = ({ fields }: Call): boolean => fields.has('remoteName');

/**
 * Serves both spellings of the source, the edition's first. The table is `tableName` in either
 * case, unlike in `commandRead`.
 */
const commandNamed = (fields: Fields): Command =>
  commandOf(split(fields.get('remoteName') || fields.get('RemoteName'))[0], fields.get('tableName'));

/** Their condition and the master's row stand in fields of their own; the query record may repeat them. */
function editionQuery(call: Call, command: Command): Query {
  const { fields } = call;
  // The second fallback is for a sent `null`, which `json` hands on as it is.
  const { whereString, ...word } = fields.json<QueryWord>('queryWord', {}) ?? {};
  const parent = fields.get('parentTable') && { parentTableName: fields.get('parentTable'), parentRow: fields.json<Row>('parentRow', {}) };
  // The order decides who wins. A `whereString` in the query record, even an empty one, goes
  // before the fields `whereString` and `whereStr`. With the master it is the other way round: the
  // fields are spread last and replace what the record says.
  return queryOf(call, command, {
    whereString: whereString ?? (fields.get('whereString') || fields.get('whereStr')),
    ...word,
    ...(parent || {}),
  });
}

/**
 * Optional for `getDataset`, but required by `export`.
 */
const editionConditions = 'whereStr whereItems parentTable parentRow queryWord';

const lockFields = 'mode RemoteName tableName keys rows';
/**
 * The same fields with a small first letter in `remoteName`; a list of its own is needed because
 * `expect` minds letter case.
 */
const editionLock = lockFields.replace('Remote', 'remote');

/** The key fields that the page sends must be the command's: they came from there. */
function checkKeys(fields: Fields, command: Command): void {
  // Compared as one text, so the order counts as well: for the keys A,B a page that sends B,A is
  // refused.
  const keys = fields.json<string[]>('keys', []).join(',');
  if (keys !== command.keys.join(',')) throw wrongRequest(`The keys of ${command.command} are ${command.keys.join(',')}, not "${keys}".`);
}

/**
 * `names` are the required fields in the spelling of the mode. `session` is taken out of the call
 * and called alone, so it must work without `this`.
 */
function lock({ fields, world, session }: Call, names: string): unknown {
  const mode = fields.get('mode');
  fields.expect(mode, `${names} lockType lockmode`);
  if (!['updating', 'deleting'].includes(fields.get('lockType'))) throw wrongRequest(`${mode}: "lockType" is "updating" or "deleting".`);
  const command = commandNamed(fields);
  checkKeys(fields, command);
  // Only the first row is locked, whatever else was sent; without one the lock gets an empty row.
  const [row] = fields.json<Row[]>('rows', []);
  const held = world.dataset.lock(command, row ?? {}, session(), fields.get('lockType'));
  // With a holder the answer is the kind of that lock and no rows. Otherwise it is "idle", with
  // the row if the lock gave one.
  return held.heldBy ? { result: held.kind, rows: [] } : { result: 'idle', rows: held.row ? [held.row] : [] };
}

/** The older page scripts ask here for default values and checks, and encode these texts once more. */
const asPage: Handler = (call) => {
  const entries = call.fields.entries.map(([name, value]): [string, string] => [name, decodeOnce(value)]);
  // The page endpoint gets a copy of the call with decoded values, while names stay as sent. A
  // spread copies own properties alone, so the methods of a call must be such. Files don't go
  // along.
  return pageEndpoint({ ...call, fields: new Fields(entries) });
};

const modes: Record<string, Handler> = {
  default: asPage,
  validate: asPage,
  // Three fields are required and the rest may be left out. Unlike in `read`, any text in
  // `includeRows` brings the whole result.
  getDataset: (call) => {
    const { fields, world } = call;
    fields.expect('getDataset', 'mode remoteName tableName', `rows page includeRows total whereString sort order ${editionConditions}`);
    const command = commandNamed(fields);
    const [page, rows] = ['page', 'rows'].map((name) => numberOf(fields.get(name)));
    const [sort, order] = ['sort', 'order'].map((name) => fields.get(name));
    const result = world.dataset.read(command, { ...editionQuery(call, command), page, rows, sort, order });
    return fields.get('includeRows') ? result : result.rows;
  },
  // The field `remoteName` tells the two dialects apart. Only the edition chooses its file type;
  // the other one gets a workbook.
  export: (call) => {
    if (speaksEdition(call)) {
      const { fields } = call;
      fields.expect('export', `mode remoteName tableName fileType columns ${editionConditions}`);
      const command = commandNamed(fields);
      return exportRows(call, command, editionQuery(call, command), fields.json('columns', []), fields.get('fileType'));
    }
    call.fields.expect('export', 'mode RemoteName TableName columns queryWord');
    const command = commandRead(call.fields);
    return exportRows(call, command, querySent(call, command), call.fields.json('columns', []), 'excel');
  },
  duplicate: ({ fields, world }) => {
    fields.expect('duplicate', 'mode remoteName tableName data', 'duplicateCheck');
    const sets = readChangeSets(fields.json('data', []), 'tableName');
    // "true" means that no duplicate was found, as in the requests by address.
    return world.dataset.duplicate(split(fields.get('remoteName'))[0], sets) === undefined ? 'true' : 'false';
  },
  update: ({ fields, world, session }) => {
    fields.expect('update', 'mode remoteName tableName data', 'duplicateCheck');
    const sets = readChangeSets(fields.json('data', []), 'tableName');
    // The check comes before the save and only when the page asks for it; a duplicate ends the
    // request with nothing saved.
    const twice = fields.get('duplicateCheck') === 'true' ? world.dataset.duplicate(split(fields.get('remoteName'))[0], sets) : undefined;
    if (twice !== undefined) throw new Refusal(`duplicate:${twice}`);
    // The answer is about the first saved set, its inserted rows before the updated ones. Requests
    // by address answer the last.
    const [saved] = world.dataset.save(split(fields.get('remoteName'))[0], sets, session());
    return saved ? [...saved.inserted, ...saved.updated] : [];
  },
  addLock: (call) => lock(call, lockFields),
  recordlock: (call) => lock(call, editionLock),
  removerecordlock: (call) => {
    const { fields, world, session } = call;
    // Either spelling of the source is taken, but the kind is `locktype` here and `lockType` where
    // a lock is set.
    fields.expect('removerecordlock', `${speaksEdition(call) ? editionLock : lockFields} locktype`);
    const command = commandNamed(fields);
    checkKeys(fields, command);
    // All sent rows are released, while `lock` takes only the first.
    world.dataset.unlock(command, fields.json('rows', []), session());
    return '';
  },
  method: ({ fields, query, world, session }) => {
    // Without a source in the address the form names module and method, and the parameters are
    // JSON. With one, `addressedMethod` gets them as plain text.
    if (!query.has('RemoteName')) {
      fields.expect('method', 'mode module method parameters');
      return callMethod(fields.get('module'), fields.get('method'), fields.json('parameters', {}), world, session());
    }
    query.expect('method by address', 'RemoteName');
    fields.expect('method by address', 'mode method parameters');
    return addressedMethod(query.get('RemoteName'), fields, world, session());
  },
  databasetype: ({ fields, world }) => {
    fields.expect('databasetype', 'mode');
    return world.settings.databaseType;
  },
};

/**
 * Knows two methods by their full names, letter case included, and refuses all others. A new one
 * needs its own branch before the last line.
 */
function addressedMethod(remoteName: string, fields: Fields, world: Call['world'], session: ReturnType<Call['session']>): string {
  const name = `${remoteName} ${fields.get('method')}`;
  if (name === 'sManage.USERS getAppToken') return makeToken(session);
  if (name === 'sANNOUNCEMENT.APP_MT_ANNOUNCEMENT WriteAnnouncementLog') {
    // "12|Anna" gives the number 12 and the user "Anna", who must be the session's own. Only the
    // sent name is put in small letters, so `session.user` has to be so already. A 0 is refused
    // like a text that is no number, and without "|" there is no user.
    const [id, user] = fields.get('parameters').split('|');
    if (!Number(id) || user?.toLowerCase() !== session.user) throw wrongRequest('WriteAnnouncementLog takes the number, "|" and the user.');
    // `OR IGNORE` passes over a row that would break a unique key of the table, without an error.
    world.data.run('INSERT OR IGNORE INTO ANNOUNCEMENT_LOG VALUES (?, ?)', [Number(id), session.user]);
    return '';
  }
  throw wrongRequest(`${remoteName} has no method "${fields.get('method')}".`);
}

/** Some pages tell the device, the user, the database and the solution with every request. */
function withoutDevice(call: Call): Call {
  // The field must go before a handler sees the call, since `expect` would refuse it as unknown.
  // Only the count of its parts is checked; their values are not used here. The given call stays
  // as it was.
  const { fields } = call;
  if (!fields.has('cordovaP')) return call;
  if (fields.get('cordovaP').split(',').length !== 4) throw wrongRequest('"cordovaP" has four parts, joined by commas.');
  return { ...call, fields: new Fields(fields.entries.filter(([name]) => name !== 'cordovaP')) };
}

/**
 * The order matters. A `TableName` in the address goes first, even when a mode was sent, because
 * `addressed` has modes of its own; a request without a mode is a read. Both look at the session
 * themselves. For the others it is done here, so that an expired session is told before an unknown
 * mode.
 */
export const dataHandler: Handler = (given) => {
  const call = withoutDevice(given);
  if (call.query.has('TableName')) return addressed(call);
  if (!call.fields.has('mode')) return read(call);
  call.session();
  return oneOf('mode', modes, call.fields.get('mode'))(call);
};
