// What developers choose in the console's header: a solution, which owns the pages, and a database.
import { isDeveloper } from '../accounts.ts';
import { solutions, systemDatabase } from '../data/places.ts';
import type { Database } from '../database.ts';
import type { Call } from '../handlers/call.ts';
import { Refusal } from '../refusal.ts';
import type { Session, World } from '../world.ts';
import type { Modes } from './call.ts';

export function developerOf({ world, sessionId }: Call): Session | undefined {
  const session = world.sessions.get(sessionId ?? '');
  return session && isDeveloper(world.user(session.user)) ? session : undefined;
}

/** Somebody who has logged on to a database that is offered no longer works in the system's own. */
export function chosen(world: World, { design, database, solution }: Session): { database: string; solution: string } {
  return design ?? { database: world.databases.has(database) ? database : systemDatabase, solution };
}

/** What the console reads of its user. */
export const consoleInfo = (world: World, session: Session): object => ({
  user: session.user,
  userName: session.name,
  ...chosen(world, session),
});

export function databaseNamed(world: World, name: string): Database {
  const data = world.databases.get(name);
  if (!data) throw new Refusal(`There is no database "${name}".`);
  return data;
}

export function choice(world: World, session: Session): { data: Database; solution: string } {
  const { database, solution } = chosen(world, session);
  return { data: databaseNamed(world, database), solution };
}

export const solution: Modes = {
  get: ({ solution }) => solutions.map(({ ID, Name }) => ({ ITEMTYPE: ID, ITEMNAME: Name, selected: ID === solution })),
  set: ({ fields, world, developer }) => {
    const value = fields.get('value');
    if (!solutions.some(({ ID }) => ID === value)) throw new Refusal(`There is no solution "${value}".`);
    developer.design = { ...chosen(world, developer), solution: value };
    developer.solution = value; // for the pages that the console opens
  },
};

export const database: Modes = {
  get: ({ developer, world }) =>
    [...world.databases.keys()].map((name) => ({ name, selected: name === chosen(world, developer).database })),
  set: ({ fields, world, developer }) => {
    databaseNamed(world, fields.get('value'));
    developer.design = { ...chosen(world, developer), database: fields.get('value') };
  },
  getSystemDatabase: () => systemDatabase,
};
