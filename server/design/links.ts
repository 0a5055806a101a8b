// Who or what belongs together: groups and their users, menu entries and the groups that find them, parts of the organisation and their roles.
import type { SqlValue } from 'sql.js';
import type { Row } from '../database.ts';
import type { ChangeSet } from '../dataset.ts';
import { Refusal, wrongRequest } from '../refusal.ts';
import type { World } from '../world.ts';
import type { DesignCall } from './call.ts';
import { accessKey, accessOf, entriesOf } from './menuEntries.ts';

interface Links {
  table: string;
  /** The column of the record that has members, and that of its members. */
  key: string;
  member: string;
  /** All who can be members. */
  from: string;
}
const USERS = { member: 'USERID', from: 'SELECT USERID, USERNAME FROM USERS ORDER BY USERID' };
const GROUPS = { member: 'GROUPID', from: 'SELECT GROUPID, GROUPNAME FROM ROLES ORDER BY GROUPID' };

const links: Record<string, Links> = {
  GROUPUSERS: { table: 'GROUP_USERS', key: 'GROUPID', ...USERS },
  MENUGROUPS: { table: 'MENU_GROUPS', key: 'MENUID', ...GROUPS },
  ORGROLES: { table: 'ORG_ROLES', key: 'ORG_NO', ...GROUPS },
};
export const linksNamed = (command: string): Links | undefined => links[command];

/** Entries of two solutions may have the same name. */
const keyIn = ({ solution }: DesignCall, { key }: Links, id: unknown): string => (key === 'MENUID' ? accessKey(solution, id) : `${id}`);

/**
 * A list to tick has all candidates, the members first, with the record's key in them: `whereItems` names the record. As the details of a
 * master, named by `parentRow`, there are its members alone.
 */
export function readMembers(call: DesignCall, own: Links): { rows: Row[]; total: number; keys: string } {
  const { fields, world } = call;
  const [asked] = fields.json<{ value?: string }[]>('whereItems', []);
  const master = fields.json<Row>('parentRow', {})[own.key];
  const id = asked?.value ?? master ?? '';
  const key = keyIn(call, own, id);
  const linked = world.data.all(`SELECT ${own.member} AS ID FROM ${own.table} WHERE ${own.key} = ?`, [key]).map(({ ID }) => ID);
  const isOpen = own.key === 'MENUID' && !accessOf(world).has(key);
  const all = world.data.all(own.from).map((row) => ({ ...row, [own.key]: isOpen || linked.includes(row[own.member]) ? id : '' }));
  const isMember = (row: Row): boolean => row[own.key] !== '';
  const rows = [...all.filter(isMember), ...(asked ? all.filter((row) => !isMember(row)) : [])];
  return { rows, total: rows.length, keys: own.member };
}

/** Somebody else may have deleted a record while its members were being chosen: whoever gets its name later must begin without them. */
function isThere({ world, solution }: DesignCall, { key }: Links, id: SqlValue): boolean {
  if (key === 'MENUID') return entriesOf(world, solution).some(({ MENUID }) => MENUID === id);
  return world.data.all(`SELECT 1 FROM ${key === 'GROUPID' ? 'ROLES' : 'ORGANISATION'} WHERE ${key} = ?`, [id]).length > 0;
}

/** Replaces all members of the record that the one deleted link names. An entry that all groups find is open to everybody, as it shows. */
export function saveMembers(call: DesignCall, own: Links, { inserted, deleted: [master] }: ChangeSet): void {
  const { data } = call.world;
  if (!master?.[own.key]) throw wrongRequest(`The list of members does not say whose they are: "${own.key}" is missing.`);
  if (!isThere(call, own, master[own.key])) throw new Refusal(`"${master[own.key]}" no longer exists.`);
  const key = keyIn(call, own, master[own.key]);
  const all = data.all(own.from).map((row) => row[own.member]);
  const members = inserted.map((row) => row[own.member]).filter((member) => all.includes(member));
  const isOpen = own.key === 'MENUID' && all.every((member) => members.includes(member));
  if (own.key === 'MENUID') members.push(''); // from now on the entry is open to these alone
  data.transaction(() => {
    data.run(`DELETE FROM ${own.table} WHERE ${own.key} = ?`, [key]);
    for (const member of isOpen ? [] : members)
      data.run(`INSERT INTO ${own.table} (${own.key}, ${own.member}) VALUES (?, ?)`, [key, member]);
  });
}

/** What is gone belongs to nothing any more: somebody who gets the same name later begins without it. */
export function forgetMember({ data }: World, column: string, value: SqlValue): void {
  const tables = Object.values(links).filter(({ key, member }) => [key, member].includes(column));
  for (const { table } of tables) data.run(`DELETE FROM ${table} WHERE ${column} = ?`, [value]);
}
