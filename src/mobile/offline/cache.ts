// What the device keeps for a time without a network. Grids, lists and lookups ask here before they read, and hand over what they have read;
// forms and deletions hand over their changes. Page scripts may put their own operations in the place of these.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { local } from '../../platform/storage';
import { call, createTable } from '../control/registry';
import { askLatest, type Counted, type RowsAnswer } from '../server/requests';
import { type Asked, findAnswer, type Kept, keepAnswer, keepText, url } from './answers';
import { refreshButtons } from './buttons';
import { type Entry, isBelow, type Made, type Mark } from './entries';
import { isOffline, isOutOfReach } from './flag';
import { isOfToday, isStillTrue, timeText } from './fresh';
import { type Edit, keepChange, keeps } from './keeping';
import type { CacheOptions } from './options';
import { askAgain, goOnline } from './run';

export type { CacheOptions };

const storedTime = ({ id, cacheGlobal }: CacheOptions): string => local.get(`${cacheGlobal ? '' : url}${id}selectedTime`);

function isFresh(options: CacheOptions, time: string): boolean {
  const { cacheMode, cacheDateTimeField, remoteName = '', tableName = '' } = options;
  if (isOffline()) return keeps(options);
  if (cacheMode === 'daily') return isOfToday(time, new Date());
  if (cacheMode !== 'smart' || local.get('onLineState') !== 'true' || !cacheDateTimeField || !time) return false;
  return isStillTrue(time, askLatest({ remoteName, tableName }, cacheDateTimeField));
}

interface CacheAnswer extends CacheOptions {
  cacheData: RowsAnswer;
}

interface ChangeOptions {
  /** As an online save would send it. */
  changedData?: unknown;
  cacheGlobal?: boolean;
  changeRow: Row;
  viewPage?: string | HTMLElement;
  rowIndex?: number;
  status: 'insert' | 'edit' | 'delete';
  /** Where they are known: the grid, and its record that was opened. */
  grid?: HTMLElement;
  record?: Row;
  /** Of one that went out before and got no answer. */
  mark?: Mark;
  counted?: Counted[];
  made?: Made;
  unasked?: Edit['unasked'];
  unsure?: Edit['unsure'];
}

const KINDS = { insert: 'inserted', edit: 'updated', delete: 'deleted' } as const;

export const cacheData = Object.assign(
  createTable({
    /** Whether the caller is to show what it has kept, if there is something. */
    loadCache(options: CacheOptions): boolean {
      if (options.isgrid) refreshButtons();
      return isFresh(options, storedTime(options));
    },
    /** The newest answer, for page scripts. */
    cache(options: CacheAnswer): void {
      const { id, cacheMode, cacheGlobal, cacheData: answer } = options;
      if (cacheMode !== 'all' && cacheMode !== 'daily' && cacheMode !== 'smart') return;
      const key = `${cacheGlobal ? '' : url}${id}selected`;
      keepText(key, JSON.stringify(answer));
      if (cacheMode !== 'all') local.set(`${key}Time`, timeText(cacheMode, new Date()));
    },
    /** Done when the change is stored for good. */
    async cacheUpdateData({
      changeRow,
      viewPage,
      rowIndex,
      status,
      grid,
      record,
      mark,
      counted,
      made,
      unasked,
      unsure,
    }: ChangeOptions): Promise<Entry | undefined> {
      const [own] = grid
        ? [grid]
        : $((viewPage ?? []) as string)
            .find('.tarn-datagrid')
            .get();
      const opened = record ?? (status === 'insert' ? undefined : call('datagrid', own, 'getRow', Number(rowIndex)));
      const edit: Edit = { kind: KINDS[status], record: opened, row: changeRow, mark, counted, made, unasked, unsure };
      const entry = await keepChange(own, edit);
      refreshButtons();
      return entry;
    },
  }),
  { url },
);
Object.assign(window, { cacheData });

const inForce = (): typeof cacheData => (window as unknown as { cacheData: typeof cacheData }).cacheData;

/**
 * Keeps a change on the device; `show` follows when it is stored for good. With a network it goes out at once, as one with what has waited of
 * its record, and new masters go before it. Answers false, and tells the user, when the device can't keep it.
 */
export async function keepAndSend(grid: HTMLElement, change: Omit<ChangeOptions, 'grid'>, show: () => void): Promise<boolean> {
  const warn = (message: unknown): void => void call('datagrid', grid, 'warning', message);
  let entry: Entry | undefined;
  try {
    entry = (await inForce()('cacheUpdateData', { ...change, grid })) as Entry | undefined;
  } catch {
    return false;
  }
  show();
  if (isOutOfReach()) void askAgain();
  if (isOutOfReach() || !entry) return true;
  const own = entry;
  const isStaying = await goOnline(warn, (other) => other.id === own.id || (other.kind === 'inserted' && isBelow(own, other)));
  if (isStaying) call('datagrid', grid, 'load');
  return true;
}

type Request = Omit<Asked, 'id' | 'cacheGlobal'>;

/** The kept answer to this very request, when the page is to use it. Other answers of the same control may be newer. */
export function answerFor(options: CacheOptions, asked: Request): Kept | undefined {
  const kept = findAnswer({ ...asked, id: options.id, cacheGlobal: options.cacheGlobal });
  const isMeant = (kept || options.isgrid) && inForce()('loadCache', options);
  if (!kept || !isMeant) return undefined;
  if (isOffline()) return kept;
  const isTrue = options.cacheMode === 'daily' ? isOfToday(kept.stamp ?? '', new Date()) : kept.stamp === storedTime(options);
  return isTrue && !kept.isOld ? kept : undefined;
}

/** Keeps an answer for the same request of the same user. */
export function keepAnswerFor(options: CacheOptions, asked: Request, kept: Kept): void {
  if (!keeps(options)) return;
  inForce()('cache', { ...options, cacheData: kept.answer });
  keepAnswer({ ...asked, id: options.id, cacheGlobal: options.cacheGlobal }, { ...kept, stamp: storedTime(options) });
}
