// Commands whose rows come from a query of a table: what is saved goes to the table itself, under its own names.
import type { Command } from './data/commands.ts';
import type { Row } from './database.ts';

/** Where the rows of a command are read. */
export const sourceOf = ({ query, table }: Command): string => query?.view ?? table;

/** The column of the table behind one that the command reads; nothing behind one that is worked out. */
export const storedName = ({ query }: Command, name: string): string | undefined => (query ? query.stored.get(name) : name);

/** The same command over its whole table, whichever rows the query leaves out. */
export function inTable(command: Command): Command {
  const { query, keys, parent, ...own } = command;
  if (!query) return command;
  const stored = (name: string): string => query.stored.get(name) ?? name;
  const on = parent?.on.map(([field, detail]): [string, string] => [field, stored(detail)]);
  const columns = [...new Set(query.stored.values())].filter((name) => name !== undefined);
  return { ...own, keys: keys.map(stored), columns, parent: parent && on && { ...parent, on } };
}

/** A row as the table takes it: without what the query has worked out. */
export function toTable({ query }: Command, row: Row): Row {
  if (!query) return row;
  const known = Object.entries(row).filter(([name]) => !query.stored.has(name) || query.stored.get(name));
  return Object.fromEntries(known.map(([name, value]) => [query.stored.get(name) ?? name, value]));
}

/** A row of the table under the names of the query. */
export function fromTable({ query }: Command, row: Row): Row {
  if (!query) return row;
  return Object.fromEntries([...query.stored].flatMap(([name, stored]) => (stored ? [[name, row[stored]]] : [])));
}
