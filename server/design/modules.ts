// Modules that developers make: pages of the kind "server". Data pages read their commands as they read those of the sample.
import { AsyncLocalStorage } from 'node:async_hooks';
import { type Command, commands } from '../data/commands.ts';
import { hiddenTables, systemTables } from '../data/places.ts';
import type { Database } from '../database.ts';
import { Refusal } from '../refusal.ts';
import { columnsOf } from './columns.ts';
import { type Page, pagesOf } from './definitions.ts';

const place = new AsyncLocalStorage<{ data: Database; solution: string }>();

/** Whatever this work names is looked for in one solution. */
export const inSolution = <T>({ data }: { data: Database }, solution: string, work: () => T): T => place.run({ data, solution }, work);

interface Control {
  id: string;
  type: string;
  [member: string]: string | undefined;
}

const list = (text = ''): string[] => text.split(',').filter(Boolean);

/** Names joined by commas, those with a blank in brackets. */
const names = (text: string): string[] =>
  (text.match(/\[(?:[^\]]|\]\])+\]|[^,\s][^,]*/g) ?? []).map((name) =>
    name
      .trim()
      .replace(/^\[|\]$/g, '')
      .replaceAll(']]', ']'),
  );

/** The table and the columns of a command that reads columns of one table: its rows can be changed. */
function tableRead(data: Database, text: string): { table: string; columns: string[] } | undefined {
  const [, wanted, source] = /^\s*SELECT\s+((?:\[(?:[^\]]|\]\])+\]|[^()[\]])+?)\s+FROM\s+(\[.+\]|[^\s,()]+)\s*$/i.exec(text) ?? [];
  const [table] = source ? data.all("SELECT name FROM sqlite_master WHERE type = 'table' AND name = ? COLLATE NOCASE", names(source)) : [];
  if (!table) return undefined;
  const all = columnsOf(data, String(table.name)).map(({ name }) => name);
  const columns = wanted === '*' ? all : names(wanted).map((name) => all.find((one) => one.toUpperCase() === name.toUpperCase()) ?? '');
  return columns.includes('') ? undefined : { table: String(table.name), columns };
}

function commandMade(data: Database, module: string, controls: Control[], { id, commandText = '', keys }: Control): Command {
  const own = { module, command: id, keys: list(keys) };
  const read = tableRead(data, commandText);
  if (!read)
    return {
      ...own,
      readOnly: true,
      get table() {
        try {
          return data.view(commandText);
        } catch (error) {
          throw new Refusal(`${module}.${id}: ${(error as Error).message}`);
        }
      },
    };
  const source = controls.find(({ type, detailCommand }) => type === 'tarndatasource' && detailCommand === id);
  const details = list(source?.detailColumns);
  const on = list(source?.masterColumns).map((field, i): [string, string] => [field, details[i]]);
  return {
    ...own,
    table: read.table,
    columns: [...new Set([...own.keys, ...read.columns])],
    numbered: data.columns(read.table).get(own.keys.at(-1) ?? '') === 'integer',
    readOnly: !own.keys.length || systemTables.includes(read.table) || hiddenTables.includes(read.table),
    parent: source?.masterCommand && on.length && on.length === details.length ? { command: source.masterCommand, on } : undefined,
  };
}

function commandsMade(data: Database, { NAME, CONTENT }: Page): Command[] {
  const { controls } = JSON.parse(CONTENT) as { controls: Control[] };
  return controls.filter(({ type }) => type === 'tarncommand').map((control) => commandMade(data, NAME, controls, control));
}

/** All commands that a request can name. */
export function knownCommands(): Command[] {
  const asked = place.getStore();
  if (!asked) return commands;
  return [...commands, ...pagesOf(asked, asked.solution, 'server').flatMap((page) => commandsMade(asked.data, page))];
}
