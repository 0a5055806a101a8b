// A grid's rows without the server: the answers that the device has kept, and the changes that wait on it.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { call } from '../control/registry';
import { type Asked, findAnswer, type Kept, keptRows, knownKeys } from '../offline/answers';
import { answerFor, type CacheOptions, keepAnswerFor } from '../offline/cache';
import { masterId, withWaiting } from '../offline/entries';
import { isOutOfReach, whenAnswered } from '../offline/flag';
import { cacheIdOf, isBelowNew, keeps, mastersFor, noteEntry } from '../offline/keeping';
import { goOnline, sendEager } from '../offline/run';
import { waiting } from '../offline/store';
import { textsOf } from '../server/lookups';
import type { QueryWord, RowsAnswer } from '../server/requests';
import { optionsOfGrid, stateOf } from './model';

const cacheOptions = (grid: HTMLElement): CacheOptions => {
  const { cacheMode, cacheGlobal } = optionsOfGrid(grid);
  return { id: cacheIdOf(grid), cacheMode, cacheGlobal, isgrid: true };
};

function masterOf(grid: HTMLElement): string | undefined {
  const [above] = mastersFor(grid);
  return above && masterId(above);
}

function requestOf(grid: HTMLElement, { whereString: where }: QueryWord): Omit<Asked, 'id'> {
  const { remoteName, tableName, pageNumber: page, cacheGlobal } = optionsOfGrid(grid);
  return { remoteName, tableName, where, page, master: masterOf(grid), cacheGlobal };
}

/** What is shown without asking the server. Of a master that waits itself it would only know the details of one with the same number. */
export function keptFor(grid: HTMLElement, query: QueryWord): Kept | undefined {
  const state = stateOf(grid);
  const { mayGuess } = state;
  state.mayGuess = false;
  if (isBelowNew(grid)) return nothing(grid, false);
  return (
    (state.mustAsk ? undefined : answerFor(cacheOptions(grid), requestOf(grid, query))) ??
    (mayGuess ? (keptAfterAll(grid, query) ?? nothing(grid)) : undefined)
  );
}

const nothing = (grid: HTMLElement, isGuess = true): Kept => ({
  answer: { rows: [], total: 0, keys: knownKeys(optionsOfGrid(grid)).join(',') },
  isGuess,
});

/** Without an answer. A grid of which nothing has been kept shows what waits for it, and takes new rows. */
export function keptAfterAll(grid: HTMLElement, query: QueryWord): Kept | undefined {
  if (!keeps(optionsOfGrid(grid))) return undefined;
  const kept = findAnswer({ ...requestOf(grid, query), id: cacheIdOf(grid) });
  return kept ?? (isOutOfReach() && !stateOf(grid).shown ? nothing(grid) : undefined);
}

export const keepRows = (grid: HTMLElement, query: QueryWord, answer: RowsAnswer): void =>
  keepAnswerFor(cacheOptions(grid), requestOf(grid, query), { answer, texts: textsOf(grid) });

/** The rows with what waits for them. */
export function rowsToShow(grid: HTMLElement, rows: readonly Row[], page = optionsOfGrid(grid).pageNumber): readonly Row[] {
  const options = optionsOfGrid(grid);
  const entries = keeps(options) ? waiting() : [];
  if (!entries.length) return rows;
  const { keys = [] } = options;
  return withWaiting(rows, entries, { source: options, keys, page, master: masterOf(grid) }).map(({ row, entry }) => {
    if (entry) noteEntry(row, entry);
    return row;
  });
}

/** A record of the server with what waits for it. */
export const withWaitingChange = (grid: HTMLElement, row: Row): Row => rowsToShow(grid, [row], Number.POSITIVE_INFINITY)[0] ?? row;

/** All that the device knows of the rows of a grid's master. */
export const keptUnder = (grid: HTMLElement): readonly Row[] => rowsToShow(grid, keptRows(optionsOfGrid(grid), masterOf(grid)), 1);

/** Sends all that waits, of every page; then the grids show what has become of it. */
export async function offlineSend(set: JQuery): Promise<void> {
  const [grid] = set.get();
  if (!grid || !keeps(optionsOfGrid(grid))) return;
  const isStaying = await goOnline((message) => call('datagrid', grid, 'warning', message));
  if (isStaying) readShown(grid);
}

function readShown(own?: HTMLElement): void {
  for (const grid of $('.tarn-datagrid').get()) if (grid === own || stateOf(grid).isUnread === false) call('datagrid', grid, 'load');
}

whenAnswered(async () => {
  if (await sendEager()) readShown();
});
