// The condition of a request to the data handler, and the command that it names.
import { decodeOnce } from '../conditions.ts';
import type { Command } from '../data/commands.ts';
import type { Row } from '../database.ts';
import type { Query } from '../dataset.ts';
import type { Call } from './call.ts';

export interface QueryWord {
  whereString?: string;
  parentTableName?: string;
  parentRow?: Row;
}

export function split(remoteName: string): [module: string, command: string] {
  const [module, command = ''] = remoteName.split('.');
  return [module, command];
}

/** Pages made for phones send a word for each blank. */
const withBlanks = (whereString: string): string => whereString.replaceAll('markspace', ' ');

export function queryOf(call: Call, command: Command, { whereString, parentTableName, parentRow }: QueryWord): Query {
  const where = call.world.dataset.condition(command, decodeOnce(withBlanks(whereString ?? '')));
  return { where, parent: parentTableName ? { command: parentTableName, row: parentRow ?? {} } : undefined };
}
