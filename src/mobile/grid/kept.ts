// A grid's rows without the server: the answers that the device has kept, and the changes that wait on it.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { call } from '../control/registry';
import { mastersOf } from '../control/surroundings';
import { type Asked, findAnswer, type Kept, knownKeys } from '../offline/answers';
import { answerFor, type CacheOptions, keepAnswerFor } from '../offline/cache';
import { isBelow, masterId, withWaiting } from '../offline/entries';
import { isOffline } from '../offline/flag';
import { cacheIdOf, keeps, noteEntry } from '../offline/keeping';
import { goOnline } from '../offline/run';
import { waiting } from '../offline/store';
import { textsOf } from '../server/lookups';
import type { QueryWord, RowsAnswer } from '../server/requests';
import { optionsOfGrid, stateOf } from './model';

const cacheOptions = (grid: HTMLElement): CacheOptions => {
  const { cacheMode, cacheGlobal } = optionsOfGrid(grid);
  return { id: cacheIdOf(grid), cacheMode, cacheGlobal, isgrid: true };
};

function masterOf(grid: HTMLElement): string | undefined {
  const [above] = mastersOf(grid).rows;
  return above && masterId(above);
}

function requestOf(grid: HTMLElement, { whereString: where }: QueryWord): Omit<Asked, 'id'> {
  const { remoteName, tableName, pageNumber: page, cacheGlobal } = optionsOfGrid(grid);
  return { remoteName, tableName, where, page, master: masterOf(grid), cacheGlobal };
}

/** What is shown without asking the server. */
export const keptFor = (grid: HTMLElement, query: QueryWord): Kept | undefined => answerFor(cacheOptions(grid), requestOf(grid, query));

/** The server has no details of a record that waits to be stored. */
function isBelowNew(grid: HTMLElement): boolean {
  const { rows: masters } = mastersOf(grid);
  return waiting().some((entry) => entry.kind === 'inserted' && isBelow({ owner: entry.owner, masters }, entry));
}

/** After a read that got no answer. A grid of which nothing has been kept shows what waits for it, and takes new rows. */
export function keptAfterAll(grid: HTMLElement, query: QueryWord): Kept | undefined {
  const options = optionsOfGrid(grid);
  if (!keeps(options)) return undefined;
  const kept = findAnswer({ ...requestOf(grid, query), id: cacheIdOf(grid) });
  if (kept || !isOffline() || (stateOf(grid).shownPage && !isBelowNew(grid))) return kept;
  return { answer: { rows: [], total: 0, keys: knownKeys(options).join(',') } };
}

export const keepRows = (grid: HTMLElement, query: QueryWord, answer: RowsAnswer): void =>
  keepAnswerFor(cacheOptions(grid), requestOf(grid, query), { answer, texts: textsOf(grid) });

/** The rows with what waits for them. */
export function rowsToShow(grid: HTMLElement, rows: readonly Row[]): readonly Row[] {
  const options = optionsOfGrid(grid);
  const entries = keeps(options) ? waiting() : [];
  if (!entries.length) return rows;
  const { keys = [], pageNumber: page } = options;
  return withWaiting(rows, entries, { source: options, keys, page, master: masterOf(grid) }).map(({ row, entry }) => {
    if (entry) noteEntry(row, entry);
    return row;
  });
}

/** Sends all that waits, of every page; then the grids show what has become of it. */
export async function offlineSend(set: JQuery): Promise<void> {
  const [grid] = set.get();
  if (!grid || !keeps(optionsOfGrid(grid))) return;
  const isStaying = await goOnline((message) => call('datagrid', grid, 'warning', message));
  if (!isStaying) return;
  for (const shown of $('.tarn-datagrid').get()) if (stateOf(shown).shownPage) call('datagrid', shown, 'load');
}
