// Requests to the data handler that name their source in the address: those of pages made for phones, and the shell's own reads.
import type { Command } from '../data/commands.ts';
import { commandOf, type Query, readChangeSets } from '../dataset.ts';
import { exportRows } from '../exports.ts';
import { oneOf } from '../refusal.ts';
import { type Call, type Handler, numberOf } from './call.ts';
import { type QueryWord, queryOf, split } from './queries.ts';

type Addressed = (call: Call, command: Command) => unknown;

function querySent(call: Call, command: Command): Query {
  // `whereString` is taken out of the query record, so that the field of that name wins and the
  // record's serves only when the field is empty or missing.
  const { whereString, ...word } = call.fields.json<QueryWord>('queryWord', {});
  return queryOf(call, command, { ...word, whereString: call.fields.get('whereString') || whereString });
}

const changed = ({ fields }: Call) => readChangeSets(fields.json('data', []), 'tableName');

/**
 * By the field `mode`. A request without it gets the empty text from `get`, and so the read.
 */
const modes: Record<string, Addressed> = {
  '': (call, command) => {
    const { fields, query, world } = call;
    fields.expect('read by address', '', 'remoteName page rows whereString queryWord');
    const [page, rows] = ['page', 'rows'].map((name) => numberOf(fields.get(name)));
    const result = world.dataset.read(command, { ...querySent(call, command), page, rows });
    // Only "true" in the address brings the whole result, otherwise the rows go alone.
    return query.get('IncludeRows') === 'true' ? result : result.rows;
  },
  /** The masters come first, and the answer is about the row behind them. */
  update: (call, { module }) => {
    call.fields.expect('update', 'mode data');
    // `pop` takes the last of the saved sets; with none saved the answer is an empty list.
    const saved = call.world.dataset.save(module, changed(call), call.session()).pop();
    return saved ? [...saved.inserted, ...saved.updated] : [];
  },
  duplicate: (call, { module }) => {
    call.fields.expect('duplicate', 'data mode');
    // Only the last set is checked. "true" means that no duplicate was found.
    return call.world.dataset.duplicate(module, changed(call).slice(-1)) === undefined ? 'true' : 'false';
  },
  seq: ({ fields, world }, command) => {
    fields.expect('seq', 'mode numDig startValue step field queryWord');
    // What is missing or no number counts as 0.
    const [digits, start, step] = ['numDig', 'startValue', 'step'].map((name) => Number(fields.get(name)) || 0);
    // With four digits 7 becomes "0007"; a number that is longer than that stays whole.
    return String(world.dataset.next(command, fields.get('field'), start, step)).padStart(digits, '0');
  },
  /** When rows have last changed, by a column of theirs. */
  CacheSmartDatetime: ({ fields, world }, command) => {
    fields.expect('CacheSmartDatetime', 'mode maxColumn');
    return world.dataset.latest(command, fields.get('maxColumn'));
  },
  export: (call, command) => {
    call.fields.expect('export', 'mode title columns queryWord');
    return exportRows(call, command, querySent(call, command), call.fields.json('columns', []), 'excel');
  },
};

export const addressed: Handler = (call) => {
  const { query, fields } = call;
  // Called for what it throws: an expired session ends the request here, before any mode runs.
  call.session();
  query.expect('an address', 'RemoteName TableName IncludeRows', 'p publicKey');
  const work = oneOf('mode by address', modes, fields.get('mode'));
  // Only the first part of `RemoteName` counts, as the module; the command's name is `TableName`.
  return work(call, commandOf(split(query.get('RemoteName'))[0], query.get('TableName')));
};
