// What there is to choose from while pages are made: tables with their columns, commands with theirs, and the rows of a typed query.
import type { Command } from '../data/commands.ts';
import type { Row } from '../database.ts';
import { commandOf } from '../dataset.ts';
import { storedName } from '../stored.ts';
import type { World } from '../world.ts';
import type { DesignCall, Modes } from './call.ts';
import { definitionsOf } from './coldef.ts';
import { columnsOf, usualEditor } from './columns.ts';
import { knownCommands } from './modules.ts';
import { asTable } from './queries.ts';
import { ownTables } from './tree.ts';

interface ColumnRecord {
  value: string;
  text: string;
  seq: number;
  default: string;
  validate: boolean;
  editor: string;
  maxLength: string;
  query: string;
  dataType: string;
}

/** Some types are called otherwise in a table's declaration. */
const DECLARED: Record<string, string | undefined> = { integer: 'int', number: 'decimal' };

/** Which columns hold numbers though no table declares them so: a query has worked them out. */
function workedOut({ dataset }: World, command: Command): string[] {
  const { rows } = dataset.read(command, { rows: 20 });
  return Object.keys(rows[0] ?? {}).filter((name) => rows.some((row) => typeof row[name] === 'number'));
}

/** What is defined for a column of a table, and what its declaration tells where nothing is. */
function columnRecords(world: World, command: Command): ColumnRecord[] {
  const { data, dataset } = world;
  const { table } = command;
  const declared = new Map(columnsOf(data, table).map(({ name, type }) => [name, type]));
  const definitions = new Map(definitionsOf(data, table).map((row) => [row.FIELD_NAME, row]));
  const given = dataset.rowColumns(command);
  const columns = [...dataset.columns(command)].filter(([name]) => given.has(name));
  const numbers = workedOut(world, command);
  return columns.map(([value, type], i) => {
    const stored = storedName(command, value);
    const defined: Row = definitions.get(stored ?? '') ?? {};
    const text = (name: string, otherwise = ''): string => `${defined[name] ?? otherwise}`;
    return {
      value,
      text: (value === stored && text('CAPTION')) || value,
      seq: Number(defined.SEQ ?? i + 1),
      default: text('DEFAULT_VALUE'),
      validate: defined.CHECK_NULL === 'Y',
      editor: text('NEEDBOX', usualEditor(declared.get(stored ?? ''))).toLowerCase(),
      maxLength: text('FIELD_LENGTH'),
      query: text('QUERYMODE', 'None').toLowerCase(),
      dataType: DECLARED[type === 'text' && numbers.includes(value) ? 'number' : type] ?? type,
    };
  });
}

function getColumn({ data, fields, world }: DesignCall): object[] {
  const [remoteName, commandText] = ['remoteName', 'commandText'].map((name) => fields.get(name).trim());
  if (commandText) return data.look(`SELECT * FROM ${asTable(commandText)} LIMIT 0`).names.map((value) => ({ value, text: value }));
  if (!remoteName) return [];
  const [module, name = ''] = remoteName.split('.');
  return columnRecords(world, commandOf(module, name));
}

/** The modules in the order of the alphabet, each with its commands. */
function modules(all: readonly Command[]): object[] {
  const names = [...new Set(all.map(({ module }) => module))].sort();
  return names.map((module) => ({
    id: module,
    text: module,
    iconCls: 'icon-server',
    state: 'closed',
    children: all
      .filter((one) => one.module === module)
      .map(({ command }) => ({ id: `${module}.${command}`, text: command, iconCls: 'icon-tarncommand' })),
  }));
}

export const schema: Modes = {
  /** The columns of one table, or the tables whose names hold a text. */
  getTable({ data, fields }) {
    const [id, filter] = ['id', 'filter'].map((name) => fields.get(name));
    if (id) return columnsOf(data, id).map(({ name, isKey }) => ({ id: name, text: name, checked: true, key: isKey }));
    return ownTables(data)
      .filter((name) => name.toLowerCase().includes(filter.toLowerCase()))
      .map((name) => ({ id: name, text: name, iconCls: 'icon-table', state: 'closed' }));
  },
  getColumn,
  getCommand: () => modules(knownCommands()),
  getDetailCommand({ fields }) {
    const [module, master] = ['module', 'command'].map((name) => fields.get(name));
    return knownCommands()
      .filter((one) => one.module === module && one.parent?.command === master)
      .map(({ command }) => ({ value: command }));
  },
  viewData({ data, fields }) {
    const source = `FROM ${asTable(fields.get('commandText'))}`;
    const [page, size] = ['page', 'rows'].map((name) => Number(fields.get(name) || (name === 'page' ? 1 : -1)));
    const [{ total }] = data.look(`SELECT COUNT(*) AS total ${source}`).rows;
    return { total, rows: data.look(`SELECT * ${source} LIMIT ? OFFSET ?`, [size, Math.max(0, (page - 1) * size)]).rows };
  },
};
