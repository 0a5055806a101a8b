// "main": the same rows in the main endpoint's dialect, with the file exports and the print jobs.
import type { SqlValue } from 'sql.js';
import type { Condition } from '../conditions.ts';
import type { Command } from '../data/commands.ts';
import { quoted, type Row } from '../database.ts';
import { commandOf, type Query, readChangeSets } from '../dataset.ts';
import type { ReportTable } from '../designedReport.ts';
import { exportRecord, exportReport, exportRows, printStatus } from '../exports.ts';
import type { Fields } from '../fields.ts';
import { callMethod } from '../methods.ts';
import { oneOf, Refusal, wrongRequest } from '../refusal.ts';
import { type Call, type Handler, numberOf } from './call.ts';

/**
 * Serves the main endpoint: reading and saving datasets, row locks, server methods, exports and
 * print status. After the session is asked for, "mode" picks a handler, which turns the sent
 * module and command into a command object. Reads and exports share the code that builds
 * conditions from a where text and a list of filter items. Saving, locking and method calls also
 * pass the session on.
 */
interface Item {
  field: string;
  operator: string;
  value?: unknown;
  or?: boolean;
  title?: string;
  dataType?: string;
  isNvarChar?: boolean;
}

/** The condition of a list of items; this endpoint builds it itself. */
export function itemsCondition(call: Call, command: Command, items: Item[]): Condition[] {
  const types = call.world.dataset.readColumns(command);
  const parts = items.map((item): Condition & { or?: boolean } => {
    // The name becomes part of the SQL text, so it must be a known column before it is quoted.
    if (!types.has(item.field)) throw new Refusal(`${command.command} has no column "${item.field}".`);
    const column = quoted(item.field);
    const text = item.value === null || item.value === undefined ? '' : String(item.value);
    // "%" finds values that begin with the text, "%%" those that hold it anywhere.
    if (item.operator === '%') return { sql: `${column} LIKE ?`, values: [`${text}%`], or: item.or };
    if (item.operator === '%%') return { sql: `${column} LIKE ?`, values: [`%${text}%`], or: item.or };
    if (item.operator === 'in') {
      // "1,,2" gives two values with two placeholders. An empty text gives "IN ()", which SQLite
      // accepts and which matches no row.
      const list = text.split(',').filter(Boolean);
      return { sql: `${column} IN (${list.map(() => '?').join(', ')})`, values: list, or: item.or };
    }
    // The operator is written into the condition text below, so only these six may pass.
    if (!['=', '!=', '>=', '<=', '>', '<'].includes(item.operator)) throw wrongRequest(`There is no operator "${item.operator}".`);
    // Quotes are doubled to keep the text one literal: O'Neil becomes 'O''Neil'.
    const literal = `'${text.replace(/'/g, "''")}'`; // read as a condition, so that dates find their column's form
    return { ...call.world.dataset.condition(command, `${item.field} ${item.operator} ${literal}`)[0], or: item.or };
  });
  // Items marked "or" are merged into one condition beside the rest: A, B (or), C (or) gives A and
  // "B OR C". The values are flattened in the same order as their placeholders. The merged text
  // carries no brackets of its own.
  const either = parts.filter((part) => part.or);
  const must: Condition[] = parts.filter((part) => !part.or);
  if (either.length)
    must.push({ sql: either.map(({ sql }) => sql).join(' OR '), values: either.flatMap(({ values }): SqlValue[] => values) });
  return must;
}

const conditionFields = 'whereStr whereItems parentTable parentRow';

function querySent(call: Call, command: Command): Query {
  const { fields, world } = call;
  // The where text and the items both apply; neither replaces the other.
  const where = [
    ...world.dataset.condition(command, fields.get('whereStr')),
    ...itemsCondition(call, command, fields.json('whereItems', []) ?? []),
  ];
  const parent = fields.get('parentTable');
  // Without a parent table, "parent" stays undefined and a sent parent row is ignored.
  return {
    where,
    parent: parent ? { command: parent, row: fields.json('parentRow', {}) ?? {} } : undefined,
    sort: fields.get('sort'),
    order: fields.get('order'),
  };
}

const command = (fields: Fields): Command => commandOf(fields.get('module'), fields.get('command'));

function commandNamed(name: unknown): Command {
  // "Orders.list" gives module "Orders" and command "list". Without a dot the command is the empty
  // text, and parts after a second dot are dropped.
  const [module, one = ''] = String(name ?? '').split('.');
  return commandOf(module, one);
}

/**
 * Items may arrive as JSON text or already parsed, since they lie inside a larger JSON parameter;
 * null or undefined counts as no items.
 */
const exportedWhere = (call: Call, target: Command, text: unknown, items: unknown): Condition[] => [
  ...call.world.dataset.condition(target, String(text ?? '')),
  ...itemsCondition(call, target, (typeof items === 'string' ? JSON.parse(items) : items) ?? []),
];

function exportFile(call: Call): string {
  const { fields } = call;
  fields.expect('exportFile', 'mode type id param');
  const param = fields.json<Record<string, unknown>>('param', {});
  // A report names a command for each of its tables, so it has no single target here.
  const target = fields.get('type') === 'report' ? undefined : commandNamed(param.remoteName);
  if (fields.get('type') === 'word' && target)
    return exportRecord(call, target, (param.masterRow ?? {}) as Row, String(param.fileType ?? ''));
  if (fields.get('type') === 'excel' && target)
    return exportRows(
      call,
      target,
      { where: exportedWhere(call, target, param.whereStr, param.whereItems) },
      [],
      String(param.fileType ?? ''),
    );
  // Word and excel have returned by now, so anything but a report is refused.
  if (fields.get('type') !== 'report') throw wrongRequest(`exportFile has no type "${fields.get('type')}", only report, word and excel.`);
  return report(call, param);
}

function report(call: Call, param: Record<string, unknown>): string {
  const tables = ((param.tables ?? []) as Record<string, unknown>[]).map((table): ReportTable => {
    const { id, remoteName, sort, order, whereStr, whereItems, parentTable, parentRow } = table as Record<string, string>;
    // The parent row is JSON text inside the table's entry and needs its own parse; an empty one
    // counts as {}.
    const parent = parentTable ? { command: parentTable, row: JSON.parse(parentRow || '{}') as Row } : undefined;
    return { id, remoteName, sort, order, parent, where: exportedWhere(call, commandNamed(remoteName), whereStr, whereItems) };
  });
  return exportReport(call, call.fields.get('id'), tables, (param.parameters ?? {}) as Record<string, unknown>);
}

const modes: Record<string, Handler> = {
  getDataset: (call) => {
    const { fields, world } = call;
    fields.expect('getDataset', 'mode module command', `${conditionFields} rows page totalColumns sort order total`);
    const target = command(fields);
    const totals = fields.json<Record<string, string>>('totalColumns', {}) ?? {};
    const query = { ...querySent(call, target), totals, page: numberOf(fields.get('page')), rows: numberOf(fields.get('rows')) };
    const result = world.dataset.read(target, query);
    // With "total" set to "false" the page gets the bare rows instead of the whole result.
    return fields.get('total') === 'false' ? result.rows : result;
  },
  updateDataset: ({ fields, world, session }) => {
    fields.expect('updateDataset', 'mode module command datas', 'duplicateCheck');
    const sets = readChangeSets(fields.json('datas', []), 'table');
    // Runs before the save, so a duplicate is refused with nothing written. The comparison with
    // undefined lets even an empty value count as a find.
    const twice = fields.get('duplicateCheck') === 'true' ? world.dataset.duplicate(fields.get('module'), sets) : undefined;
    if (twice !== undefined) throw new Refusal(`duplicate:${twice}`);
    return world.dataset.save(fields.get('module'), sets, session());
  },
  addLock: ({ fields, world, session, response }) => {
    fields.expect('addLock', 'mode module command row lockType');
    if (!['edit', 'delete'].includes(fields.get('lockType'))) throw wrongRequest('addLock: "lockType" is "edit" or "delete".');
    const row = fields.json<Row>('row', {});
    const keys = command(fields).keys.join(',');
    // The joined names must match exactly: for keys A,B a row {A, B} passes, while {B, A} or one
    // with a further field is refused.
    if (Object.keys(row).join(',') !== keys) throw wrongRequest(`addLock: "row" holds the key fields ${keys} alone, in this order.`);
    const lock = world.dataset.lock(command(fields), row, session(), fields.get('lockType') === 'edit' ? 'updating' : 'deleting');
    if (lock.heldBy) {
      // Set before the throw, which ends the handler. The name is percent-encoded because header
      // values cannot carry all characters.
      response.setHeader('Held-By', encodeURIComponent(lock.heldBy));
      throw new Refusal('lockEdit');
    }
    // The answer is a list of one row, or an empty one if the lock brings no row.
    return lock.row ? [lock.row] : [];
  },
  removeLock: ({ fields, world, session }) => {
    fields.expect('removeLock', 'mode module command rows');
    world.dataset.unlock(command(fields), fields.json('rows', []), session());
    return '';
  },
  callMethod: ({ fields, world, session }) => {
    fields.expect('callMethod', 'mode module method parameters');
    return callMethod(fields.get('module'), fields.get('method'), fields.json('parameters', {}), world, session());
  },
  exportDataset: (call) => {
    const { fields } = call;
    fields.expect('exportDataset', 'mode module command', `fileType columns title ${conditionFields} totalColumns sort order`);
    // Uses the same filters and sorting as getDataset, but its query carries no page or row count.
    return exportRows(call, command(fields), querySent(call, command(fields)), fields.json('columns', []), fields.get('fileType'));
  },
  exportFile,
  /** Reports of pages that the server delivers. */
  exportReport: (call) => {
    // Takes the same "param" and "id" as a report through exportFile, but no "type".
    call.fields.expect('exportReport', 'mode param id');
    return report(call, call.fields.json<Record<string, unknown>>('param', {}));
  },
  getPrintStatus: (call) => {
    call.fields.expect('getPrintStatus', 'mode id');
    return printStatus(call, call.fields.get('id'));
  },
};

export const mainEndpoint: Handler = (call) => {
  call.session();
  return oneOf('mode', modes, call.fields.get('mode'))(call);
};
