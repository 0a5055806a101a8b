// The work lists of the desktop's main page, read from "flow" by their `flowType`.
import type { Condition } from '../conditions.ts';
import { quoted, type Row } from '../database.ts';
import { oneOf, wrongRequest } from '../refusal.ts';
import type { Handler } from './call.ts';
import { late, readList } from './workflow.ts';

/**
 * Answers one work list, filtered and sorted as the page asks, with each row's delay added. The
 * sent "flowType" becomes a list name, and the filters become conditions for the shared reader,
 * which returns rows and total.
 */
const types: Record<string, string> = { todo: 'ToDoList', notify: 'Notify', history: 'ToDoHis', end: 'FlowRunOver', delay: 'Delay' };

interface Item {
  field: string;
  operator: string;
  value: unknown;
}

function conditionOf({ field, operator, value }: Item): Condition {
  if (operator !== '%%') throw wrongRequest(`A query of the work lists has no operator "${operator}", only "%%".`);
  return { sql: `INSTR(LOWER(${quoted(field)}), LOWER(?))`, values: [String(value ?? '')] };
}

/** For how many milliseconds an open item has been late. */
function delayOf({ FLNAVIGATOR_MODE: mode, UPDATE_WHOLE_TIME: since }: Row): number {
  // Rewrites slashes and the space into the ISO form, which Date.parse reads as local time.
  const time = Date.parse(String(since).replace(/\//g, '-').replace(' ', 'T'));
  // Modes 3 and 6 count no delay. Otherwise a time 400 ms before the limit gives 400, and one
  // after it gives 0.
  return ['3', '6'].includes(String(mode)) ? 0 : Math.max(0, late() - time);
}

export const desktopList: Handler = (call) => {
  const { fields, world } = call;
  fields.expect('getFlowList', 'mode flowType', 'whereItems page rows sort order');
  const type = oneOf('list', types, fields.get('flowType'));
  const items = fields.json<Item[] | null>('whereItems', null) ?? [];
  // Column names go into the SQL text and cannot be bound, so they are checked before conditions
  // are built.
  const strange = items.find(({ field }) => !world.data.columns('WORK_ITEMS').has(field));
  if (strange) throw wrongRequest(`The work lists have no column "${strange.field}".`);
  const { rows, total } = readList(call, type, items.map(conditionOf));
  return { rows: rows.map((row) => ({ ...row, delay: delayOf(row) })), total, keys: 'LISTID,FLOWPATH' };
};
