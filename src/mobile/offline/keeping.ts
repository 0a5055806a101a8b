// Puts a change of a grid's rows among those that wait, as an online save would have sent it.
import $ from 'jquery';
import type { Row } from '../../data/records';
import type { Doubt } from '../../data/unanswered';
import { baseAddress } from '../../platform/settings';
import { optionsOf } from '../control/registry';
import { mastersOf } from '../control/surroundings';
import { getUrl } from '../server/address';
import type { Source } from '../server/requests';
import { hasNetwork } from '../texts/messages';
import { url } from './answers';
import { type Change, concerns, type Entry, join, type Kind, recordId } from './entries';
import { isOffline, setOnline } from './flag';
import { owner } from './owner';
import { changeWaiting, waiting } from './store';

interface GridOptions extends Source {
  cacheMode?: string;
  cacheGlobal?: boolean;
  keys?: string[];
}

/** The element two levels above: in a page's markup, the page. */
export const cacheIdOf = (grid: Element): string => grid.parentElement?.parentElement?.id ?? '';

export const keeps = ({ cacheMode }: { cacheMode?: string }): boolean => !!cacheMode && cacheMode !== 'none';

/** Whether a change waits on the device: there is no network, or its record has changes that wait already and go out with it. */
export function mustWait(grid: HTMLElement | undefined, edit: Edit): boolean {
  if (!grid || !keeps(optionsOf<GridOptions>($(grid)))) return false;
  if (!hasNetwork()) setOnline(false);
  return isOffline() || !!waitingFor(grid, edit).length;
}

/** Rows on screen that are not, or not so, on the server yet. */
const entries = new WeakMap<Row, string>();
export const noteEntry = (row: Row, { id }: Entry): void => void entries.set(row, id);

/** A new row whose key the server will give. Until then it can have no details. */
export const isUnnamed = (grid: HTMLElement, row: Row): boolean =>
  entries.has(row) && !recordId(row, optionsOf<GridOptions>($(grid)).keys ?? []);

export interface Edit {
  kind: Kind;
  /** The record that was opened or is deleted; none for a new one. */
  record?: Row;
  /** As it is to be. */
  row: Row;
  doubt?: Doubt;
}

export function changeFor(grid: HTMLElement, { kind, record = {}, row, doubt }: Edit): Change {
  const { remoteName, tableName, keys = [] } = optionsOf<GridOptions>($(grid));
  const source = { remoteName, tableName };
  const { rows: masters, source: target = source } = mastersOf(grid);
  const changed = Object.keys(row).filter((field) => `${row[field] ?? ''}` !== `${record[field] ?? ''}`);
  return {
    owner: owner(),
    place: url + cacheIdOf(grid),
    source,
    address: getUrl(target.remoteName, target.tableName).slice(baseAddress().length),
    kind,
    keys,
    row: { ...record, ...row },
    fields: kind === 'inserted' ? Object.keys(row) : changed,
    masters: masters.map((master) => ({ ...master, row: { ...master.row } })),
    entry: entries.get(record),
    mark: doubt && { doubt },
  };
}

/** The entry of a record, and those of its masters. */
function waitingFor(grid: HTMLElement, edit: Edit): Entry[] {
  const change = changeFor(grid, edit);
  const isAbove = (entry: Entry): boolean =>
    change.masters.some(({ row, keys, ...source }) => concerns(entry, { owner: change.owner, source, row, keys, entry: entries.get(row) }));
  return waiting().filter((entry) => concerns(entry, change) || isAbove(entry));
}

const newId = (): string => Array.from(crypto.getRandomValues(new Uint32Array(4)), (part) => part.toString(36)).join('');

/** Done when the change is stored for good; answers its entry, unless the record needs none any more. */
export async function keepChange(grid: HTMLElement, edit: Edit): Promise<Entry | undefined> {
  const [change, id] = [changeFor(grid, edit), newId()];
  if (change.kind === 'updated' && !change.fields.length) return undefined; // nobody has changed anything
  await changeWaiting((all) => join(all, change, id));
  return waiting().find((entry) => entry.id === id || concerns(entry, change));
}
