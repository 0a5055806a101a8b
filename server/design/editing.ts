// Changes from the console to rows that users work with, too: what one of them is editing stays as it is, and users keep their rules.
import { barred, isDeveloper } from '../accounts.ts';
import type { Database, Row } from '../database.ts';
import type { ChangeSet } from '../dataset.ts';
import { Refusal } from '../refusal.ts';
import { storedName } from '../stored.ts';
import { leaveFlows } from '../workflow/people.ts';
import type { World } from '../world.ts';
import type { DesignCall } from './call.ts';
import { forgetMember } from './links.ts';
import { knownCommands } from './modules.ts';
import { saveRows } from './rows.ts';

const isSame = (one: string, other: string): boolean => one.toUpperCase() === other.toUpperCase();

/** Refuses a row that somebody has locked, by the keys of whatever reads its table. */
function refuseEdited({ data, world, developer }: DesignCall, table: string): (row: Row) => void {
  if (data !== world.data) return () => undefined; // pages read the first database
  const locking = knownCommands().filter((one) => !one.readOnly && isSame(one.table, table));
  return (row) => {
    for (const one of locking) {
      const keys = one.keys.map((key) => row[storedName(one, key) ?? '']);
      const other = world.locks.other(one.table, keys, developer);
      if (other) throw new Refusal(`${table} ${keys.join(', ')} is being edited by ${other.user}.`);
    }
  };
}

/** The same for all rows, which are to be replaced or dropped. */
export function refuseEditedIn({ world, developer }: DesignCall, data: Database, table: string): void {
  const locks = data === world.data ? world.locks.all() : [];
  const other = locks.find(({ TABLE_NAME, USERID }) => isSame(TABLE_NAME, table) && USERID !== developer.user);
  if (other) throw new Refusal(`${table} ${other.KEYS} is being edited by ${other.USERID}.`);
}

/** Somebody who gets the name of a deleted user later begins without all that was his. */
export function forgetUser(world: World, name: string): void {
  const { data } = world;
  forgetMember(world, 'USERID', name);
  for (const table of ['DEVICES', 'MESSAGES', 'FAVOURITES']) data.run(`DELETE FROM ${table} WHERE USERID = ?`, [name]);
  data.run('DELETE FROM ROLE_AGENTS WHERE AGENT = ?', [name]);
  data.run('DELETE FROM ANNOUNCEMENT_LOG WHERE SENDING_TARGET_ID = ?', [name]);
  data.run('UPDATE ORGANISATION SET ORG_MAN = NULL WHERE ORG_MAN = ?', [name]);
  leaveFlows(data, name);
}

/**
 * Whatever changes users: their names are in small letters, as they are looked for at the log-on, and nobody shuts himself out. Who is logged
 * on has his new role at once. A new password ends all that the former one has opened, but for the developer's own session.
 */
export function changeUsers<T>({ world, developer }: DesignCall, change: () => T): T {
  const { data } = world;
  const passwords = (): Map<string, unknown> =>
    new Map(data.all('SELECT USERID, PASSWORD FROM USERS WHERE USERID IS NOT NULL').map((row) => [`${row.USERID}`, row.PASSWORD]));
  const former = passwords();
  const isChanged = (name: string): boolean => former.has(name) && former.get(name) !== world.user(name)?.PASSWORD;
  const result = data.transaction(() => {
    const changed = change();
    for (const name of passwords().keys()) {
      const small = name.trim().toLowerCase();
      if (small === name) continue;
      if (world.user(small)) throw new Refusal(`There is a user "${small}" already.`);
      data.run('UPDATE USERS SET USERID = ? WHERE USERID = ?', [small, name]);
    }
    if (!isDeveloper(world.user(developer.user)))
      throw new Refusal('You would shut yourself out. Please let another administrator do this.');
    for (const name of [...former.keys()].filter(isChanged)) {
      if (world.user(name)) data.run('DELETE FROM DEVICES WHERE USERID = ?', [name]);
      else forgetUser(world, name);
    }
    return changed;
  });
  for (const session of world.sessions.values()) {
    const user = world.user(session.user);
    if (barred(user) || (isChanged(session.user) && session.id !== developer.id)) world.end(session);
    else Object.assign(session, { name: `${user?.USERNAME}`, role: `${user?.ROLE ?? ''}` });
  }
  return result;
}

/** Saves what a table's editor, or a spreadsheet, brings. */
export function changeRows(call: DesignCall, changes: ChangeSet): void {
  const save = (): void => saveRows(call.data, changes, refuseEdited(call, changes.table));
  if (call.data === call.world.data && isSame(changes.table, 'USERS')) changeUsers(call, save);
  else save();
}
