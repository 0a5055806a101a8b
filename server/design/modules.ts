// Modules that developers make: pages of the kind "server". Data pages read their commands as they read those of the sample.
import { AsyncLocalStorage } from 'node:async_hooks';
import { bareName, piecesOf } from '../../src/data/sqlText.ts';
import { type Command, commands } from '../data/commands.ts';
import { hiddenTables, systemTables } from '../data/places.ts';
import type { Database } from '../database.ts';
import { Refusal } from '../refusal.ts';
import { columnsOf } from './columns.ts';
import { type Page, pageKinds, pageNamed, pagesOf } from './definitions.ts';
import { asTable, isSorted, type TableQuery, tableQuery } from './queries.ts';

const place = new AsyncLocalStorage<{ data: Database; solution: string }>();

/** Whatever this work names is looked for in one solution. */
export const inSolution = <T>({ data }: { data: Database }, solution: string, work: () => T): T => place.run({ data, solution }, work);

interface Control {
  id: string;
  type: string;
  [member: string]: string | undefined;
}

const list = (text = ''): string[] => text.split(',').filter(Boolean);

const nameIn = (names: readonly string[], name = ''): string | undefined => names.find((one) => one.toLowerCase() === name.toLowerCase());

/** What the data sources of a module say of a command: its tie to the one above it, and those of its columns that are tied. */
function tiesOf(controls: readonly Control[], id: string): { parent?: Command['parent']; tied: string[] } {
  const sources = controls.filter(({ type }) => type === 'tarndatasource');
  const source = sources.find(({ detailCommand }) => detailCommand === id);
  const details = list(source?.detailColumns);
  const on = list(source?.masterColumns).map((field, i): [string, string] => [field, details[i]]);
  const parent = source?.masterCommand && on.length && on.length === details.length ? { command: source.masterCommand, on } : undefined;
  const below = sources.filter(({ masterCommand }) => masterCommand === id).flatMap(({ masterColumns }) => list(masterColumns));
  return { parent, tied: [...(parent ? details : []), ...below] };
}

const isSystem = (table: string): boolean => systemTables.includes(table) || hiddenTables.includes(table);

/** A query is read as a view of its own. */
const viewOf = (data: Database, text: string): string => data.view(`SELECT * FROM ${asTable(text)}`);

type Rows = Pick<Command, 'table' | 'columns' | 'query'>;

/** The rows of a table as they are; nothing when it lacks a column. */
function plainRows({ items }: TableQuery, table: string, all: readonly string[], needed: readonly string[]): Rows | undefined {
  const columns = items.flatMap(({ column }) => (column === '*' ? all : (nameIn(all, column) ?? '')));
  return columns.includes('') ? undefined : { table, columns: [...new Set([...needed.filter((name) => nameIn(all, name)), ...columns])] };
}

/** Rows that the query chooses, sorts, or gives columns of its own; nothing when it does not work. */
function chosenRows(data: Database, { items, withColumns }: TableQuery, table: string, needed: readonly string[]): Rows | undefined {
  const all = [...data.columns(table).keys()];
  const read = (more: readonly string[]): Rows => {
    const view = viewOf(data, withColumns(more));
    const columns = [...items.flatMap(({ column }) => (column === '*' ? all : [nameIn(all, column)])), ...more];
    return { table, query: { view, stored: new Map([...data.columns(view).keys()].map((name, i) => [name, columns[i]])) } };
  };
  try {
    const rows = read([]);
    const missing = needed.filter((name) => !rows.query?.stored.has(name) && all.includes(name));
    return missing.length ? read(missing) : rows;
  } catch {
    return undefined; // whoever asks for its rows is told
  }
}

/** What a query reads whose rows are those of a table. */
function rowsOf(data: Database, text: string, needed: readonly string[]): Rows | undefined {
  const query = tableQuery(text);
  const [found] = data.all("SELECT name FROM sqlite_master WHERE type = 'table' AND name = ? COLLATE NOCASE", [query?.table ?? '']);
  if (!query || !found) return undefined;
  const table = `${found.name}`;
  if (!query.isPlain) return isSystem(table) ? undefined : chosenRows(data, query, table, needed);
  const all = columnsOf(data, table).map(({ name }) => name);
  return plainRows(query, table, all, needed);
}

/** A command can be saved through when each of its rows is one of a table, which the keys find there. */
function commandMade(data: Database, module: string, controls: Control[], { id, commandText = '', keys }: Control): Command {
  const own = { module, command: id, keys: list(keys), isSorted: isSorted(commandText) };
  const { parent, tied } = tiesOf(controls, id);
  const rows = rowsOf(data, commandText, [...new Set([...own.keys, ...tied])]);
  const storedKeys = own.keys.map((key) => (rows?.query ? rows.query.stored.get(key) : key));
  if (rows && storedKeys.every(Boolean)) {
    const numbered = data.columns(rows.table).get(storedKeys.at(-1) ?? '') === 'integer';
    return { ...own, ...rows, numbered, parent, readOnly: !own.keys.length || isSystem(rows.table) };
  }
  return {
    ...own,
    parent,
    readOnly: true,
    get table() {
      try {
        return viewOf(data, commandText);
      } catch (error) {
        throw new Refusal(`${module}.${id}: ${(error as Error).message}`);
      }
    },
  };
}

export function commandsMade(data: Database, { NAME, CONTENT }: Page): Command[] {
  const { controls } = JSON.parse(CONTENT) as { controls: Control[] };
  return controls.filter(({ type }) => type === 'tarncommand').map((control) => commandMade(data, NAME, controls, control));
}

/** The pages and reports of a solution in which such a remote name stands, in their controls or in their scripts. */
const pagesWith = (keeper: { data: Database }, solution: string, isMeant: (remoteName: string) => boolean): string[] =>
  pageKinds
    .flatMap((kind) => (kind === 'server' ? [] : pagesOf(keeper, solution, kind)))
    .filter(({ CONTENT }) => CONTENT.split(/\\*["']/).some(isMeant))
    .map(({ NAME }) => NAME);

/** Those that need a module, or some of its commands. */
export const usersOf = (keeper: { data: Database }, solution: string, module: string, commands: readonly string[]): string[] =>
  pagesWith(keeper, solution, (name) =>
    commands.length ? commands.some((command) => name === `${module}.${command}`) : name.startsWith(`${module}.`),
  );

const commandsIn = ({ CONTENT }: Pick<Page, 'CONTENT'>): string[] =>
  (JSON.parse(CONTENT) as { controls: Control[] }).controls.filter(({ type }) => type === 'tarncommand').map(({ id }) => id);

/** Those that need commands which are gone when these pages take the place of others with their names. */
export function usersOfFormer(keeper: { data: Database }, solution: string, pages: readonly Pick<Page, 'KIND' | 'NAME' | 'CONTENT'>[]) {
  const users = pages.flatMap((page) => {
    const former = page.KIND === 'server' ? pageNamed(keeper, solution, page.KIND, page.NAME) : undefined;
    const gone = former ? commandsIn(former).filter((id) => !commandsIn(page).includes(id)) : [];
    return gone.length ? usersOf(keeper, solution, page.NAME, gone) : [];
  });
  return [...new Set(users)];
}

const namesIn = (text: string): string[] => piecesOf(text).map((piece) => bareName(piece.text).toUpperCase());

/** What a command of the system reads by name. */
const namesOf = ({ table, keys, columns = [], texts = {}, parent }: Command): string[] =>
  [table, ...keys, ...columns, ...Object.values(texts).flat(), ...(parent?.on.map(([, field]) => field) ?? [])].map((name) =>
    name.toUpperCase(),
  );

/**
 * Those whose commands name a table and, where some are given, one of these columns of it, or a view that does: without them such a query finds
 * nothing.
 */
export function usersOfTable(keeper: { data: Database }, solution: string, table: string, columns: readonly string[]): string[] {
  const [origin, ...gone] = [table, ...columns].map((name) => name.toUpperCase());
  const broken: string[] = [];
  const isBroken = (names: readonly string[]): boolean =>
    (names.includes(origin) && (!gone.length || gone.some((name) => names.includes(name)))) || broken.some((view) => names.includes(view));
  const views = keeper.data.all("SELECT name, sql FROM sqlite_master WHERE type = 'view'");
  const next = () => views.find(({ name, sql }) => !broken.includes(`${name}`.toUpperCase()) && isBroken(namesIn(`${sql}`)));
  for (let view = next(); view; view = next()) broken.push(`${view.name}`.toUpperCase());
  const made = pagesOf(keeper, solution, 'server').flatMap(({ NAME, CONTENT }) => {
    const { controls } = JSON.parse(CONTENT) as { controls: Control[] };
    return controls.flatMap(({ type, id, commandText = '' }) =>
      type === 'tarncommand' && isBroken(namesIn(commandText)) ? [`${NAME}.${id}`] : [],
    );
  });
  const own = commands.filter((one) => isBroken(namesOf(one))).map(({ module, command }) => `${module}.${command}`);
  return pagesWith(keeper, solution, (name) => made.includes(name) || own.includes(name));
}

/** What pages read and their solution does not have. */
export function missingFor(keeper: { data: Database }, solution: string, pages: readonly Pick<Page, 'CONTENT'>[]): string[] {
  const known = inSolution(keeper, solution, knownCommands).map(({ module, command }) => `${module}.${command}`);
  const named = pages.flatMap(({ CONTENT }) => [...CONTENT.matchAll(/"remoteName":"([^"\\]+)"/g)].map(([, name]) => name));
  return [...new Set(named)].filter((name) => !known.includes(name));
}

/** All commands that a request can name. */
export function knownCommands(): Command[] {
  const asked = place.getStore();
  if (!asked) return commands;
  return [...commands, ...pagesOf(asked, asked.solution, 'server').flatMap((page) => commandsMade(asked.data, page))];
}
