// The databases that the console offers. Each is a file of the server's own: connection strings are kept, and never opened.
import type { Row } from '../database.ts';
import { isPassword } from '../passwords.ts';
import { Refusal } from '../refusal.ts';
import type { World } from '../world.ts';
import type { DesignCall, Modes } from './call.ts';
import { chosen } from './choices.ts';
import { ensureDefinitions } from './coldef.ts';

interface Connection {
  name: string;
  conn_str: string;
  type: string;
  setting: string;
}

/** A deleted connection stays in the table, which knows its file. */
const REMOVED = 'removed';
const living = `SETTING IS NOT '${REMOVED}'`;

const stored = ({ data }: World): Connection[] =>
  data.all(
    `SELECT NAME AS name, CONN_STR AS conn_str, TYPE AS type, SETTING AS setting FROM CONNECTIONS WHERE ${living}`,
  ) as unknown as Connection[];
const isCloud = ({ setting }: Connection): boolean => setting === 'cloud';
const nodes = (connections: Connection[]): object[] =>
  connections.map(({ name, ...attributes }) => ({ id: name, text: name, iconCls: 'icon-database', attributes }));

/** A new database is empty. One that comes again, by its name and where it leads, has the data that it had. */
async function add({ world }: DesignCall, { name, conn_str, type, setting }: Connection): Promise<void> {
  const former = [name, conn_str, REMOVED];
  const where = 'WHERE NAME = ? AND CONN_STR = ? AND SETTING = ?';
  const [known] = world.data.all(`SELECT FILE FROM CONNECTIONS ${where}`, former);
  const file = `${known?.FILE ?? `database-${Date.now()}`}`;
  world.databases.set(name, await world.data.another(file));
  if (known) world.data.run(`DELETE FROM CONNECTIONS ${where}`, former);
  world.data.run('INSERT INTO CONNECTIONS VALUES (?, ?, ?, ?, ?)', [name, conn_str, type, setting, file]);
}

const isUsed = (world: World, name: string): boolean =>
  [...world.sessions.values()].some((session) => chosen(world, session).database === name);

function refuseUsed(world: World, name: string): void {
  if (isUsed(world, name)) throw new Refusal(`Somebody works in "${name}" now.`);
}

/** Its file stays: whoever deletes a connection does not mean the data. A database of the cloud is dropped. */
function remove({ world }: DesignCall, connection: Connection): void {
  const { name } = connection;
  refuseUsed(world, name);
  if (isCloud(connection)) world.data.run(`DELETE FROM CONNECTIONS WHERE NAME = ? AND ${living}`, [name]);
  else world.data.run(`UPDATE CONNECTIONS SET SETTING = ? WHERE NAME = ? AND ${living}`, [REMOVED, name]);
  world.databases.get(name)?.close();
  world.databases.delete(name);
}

function rename({ world }: DesignCall, former: Connection, name: string): void {
  const database = world.databases.get(former.name);
  refuseUsed(world, former.name);
  if (database) world.databases.set(name, database);
  world.databases.delete(former.name);
  world.data.run(`UPDATE CONNECTIONS SET NAME = ? WHERE NAME = ? AND ${living}`, [name, former.name]);
}

/**
 * Takes the whole list. The page changes one database at a time: a list that differs in more was read before somebody else changed it. A
 * new name for the same connection keeps the data.
 */
async function save(call: DesignCall): Promise<void> {
  const list = call.fields.json<Connection[]>('datas', []);
  const known = stored(call.world);
  const names = list.map(({ name }) => name.trim());
  const twice = names.find((name, i) => !name || names.indexOf(name) < i || known.some((one) => isCloud(one) && one.name === name));
  if (twice !== undefined) throw new Refusal(twice ? `There is a database "${twice}" already.` : 'A database needs a name.');
  const [gone, ...moreGone] = known.filter((one) => !isCloud(one) && !names.includes(one.name));
  const [fresh, ...moreFresh] = list.filter(({ name }) => !known.some((one) => one.name === name));
  const system = known.find(({ setting }) => setting === 'system');
  if (!list.some(({ name, conn_str, type }) => name === system?.name && conn_str === system.conn_str && type === system.type))
    throw new Refusal(`The system itself works in "${system?.name}". It has a page of its own, which asks for your password.`);
  const isSame = gone?.conn_str === fresh?.conn_str;
  if (moreGone.length || moreFresh.length || (gone && fresh && !isSame))
    throw new Refusal('More than one thing has changed. Please open the list again, and save a new name before a new connection.');
  if (gone && fresh) rename(call, gone, fresh.name);
  else if (gone) remove(call, gone);
  else if (fresh) await add(call, fresh);
  for (const { name, conn_str, type } of list)
    call.world.data.run(`UPDATE CONNECTIONS SET CONN_STR = ?, TYPE = ? WHERE NAME = ? AND ${living}`, [conn_str, type, name]);
}

/** A connection that names no database leads nowhere. */
function test({ fields }: DesignCall): void {
  if (!/(^|;)\s*(database|initial catalog)\s*=\s*[^;\s]/i.test(fields.get('conn_str')))
    throw new Refusal('The connection names no database.');
}

const named = ({ world, fields }: DesignCall): Connection | undefined => stored(world).find(({ name }) => name === fields.get('name'));

export const connections: Modes = {
  load: ({ world }) => nodes(stored(world).filter((one) => !isCloud(one))),
  loadCloud: ({ world }) => nodes(stored(world).filter(isCloud)),
  save,
  test,
  create(call) {
    test(call);
    const connection = stored(call.world).find(({ conn_str }) => conn_str === call.fields.get('conn_str'));
    const database = call.world.databases.get(connection?.name ?? '');
    if (database) ensureDefinitions(database);
  },
  /** It is there as soon as the connection is saved. */
  createDB({ fields }) {
    if (!fields.get('dbName').trim()) throw new Refusal('The connection names no database.');
  },
  /** The key is the password of whoever asks. What is answered is shown. */
  saveAdmin({ world, developer, fields }) {
    if (!isPassword(fields.get('key'), `${world.user(developer.user)?.PASSWORD}`)) return 'The password is wrong.';
    const [{ conn_str = '', type = '' } = {}] = fields.json<Row[]>('datas', []);
    world.data.run("UPDATE CONNECTIONS SET CONN_STR = ?, TYPE = ? WHERE SETTING = 'system'", [conn_str, type]);
    return '';
  },
  async addCloud(call) {
    const name = call.fields.get('name').trim();
    if (!name || named(call)) throw new Refusal('databaseExist');
    await add(call, { name, conn_str: '', type: '', setting: 'cloud' });
  },
  removeCloud(call) {
    const connection = named(call);
    if (!connection) return;
    if (!isCloud(connection) || isUsed(call.world, connection.name)) throw new Refusal('currentDatabase');
    remove(call, connection);
  },
};

/** For the page of the system's own database. */
export const systemConnection = (world: World): Connection | undefined => stored(world).find(({ setting }) => setting === 'system');
