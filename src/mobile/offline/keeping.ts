// Puts a change of a grid's rows among those that wait, as an online save would have sent it.
import $ from 'jquery';
import { pick, type Row } from '../../data/records';
import { changedIn, type Sent } from '../../data/rowset/ownChanges';
import { baseAddress } from '../../platform/settings';
import { optionsOf } from '../control/registry';
import { mastersOf } from '../control/surroundings';
import { getUrl } from '../server/address';
import { hasNetwork } from '../server/network';
import type { Counted, Source } from '../server/requests';
import { findRow, knownKeys, url } from './answers';
import {
  type Above,
  type Change,
  type Entry,
  entryFor,
  isNew,
  isSameSource,
  join,
  type Kind,
  type Made,
  type Mark,
  recordId,
} from './entries';
import { isOffline, isOutOfReach, noteAnswer, setOnline } from './flag';
import { owner } from './owner';
import { changeWaiting, waiting } from './store';
import type { Unasked } from './unasked';

interface GridOptions extends Source {
  cacheMode?: string;
  cacheGlobal?: boolean;
  keys?: string[];
}

/** The element two levels above: in a page's markup, the page. */
export const cacheIdOf = (grid: Element): string => grid.parentElement?.parentElement?.id ?? '';

export const keeps = ({ cacheMode }: { cacheMode?: string }): boolean => !!cacheMode && cacheMode !== 'none' && !!owner();

const isKeeper = (grid?: HTMLElement): grid is HTMLElement => !!grid && keeps(optionsOf<GridOptions>($(grid)));

/** Whether a grid's changes wait on the device since the server can't be reached. */
export function isCutOff(grid?: HTMLElement): boolean {
  if (!hasNetwork() && isKeeper(grid)) setOnline(false);
  return isKeeper(grid) && isOutOfReach();
}

/** Whether a change that the device can't keep is to be sent after all: the phone reports a network. */
export function mustTry(grid?: HTMLElement): boolean {
  const mayReach = isCutOff(grid) && hasNetwork();
  if (mayReach) noteAnswer();
  return mayReach;
}

/** Whether a change waits, also since its record has others that wait already: they go out together. */
export function mustWait(grid: HTMLElement | undefined, edit: Edit): boolean {
  if (!isKeeper(grid)) return false;
  const change = changeFor(grid, edit);
  if (isCutOff(grid) || change.entry) return true;
  const above = change.masters.map((master) => ({ ...master, owner: change.owner, source: master, kind: 'updated' as const }));
  return [change, ...above].some((one) => entryFor(waiting(), one));
}

/** The new rows on screen that are not on the server yet. */
const entries = new WeakMap<Row, string>();
export const noteEntry = (row: Row, entry: Entry): void => void (isNew(entry) && entries.set(row, entry.id));
/** They hold what was entered, and nothing that only the server knows. */
export const isOnlyHere = (row: Row): boolean => entries.has(row);
const entryOf = (row: Row): Entry | undefined => waiting().find(({ id }) => id === entries.get(row));

/** A new row whose key the server will give. Until then it can have no details. */
export const isUnnamed = (grid: HTMLElement, row: Row): boolean =>
  entries.has(row) && !recordId(row, optionsOf<GridOptions>($(grid)).keys ?? []);

/** Whether the keys of a row can still be corrected: it has never gone out. */
export const isUnsent = (row: Row): boolean => !!entryOf(row) && !entryOf(row)?.mark;

export const mastersFor = (grid: HTMLElement): Above[] =>
  mastersOf(grid).rows.map((master) => ({ ...master, entry: entryOf(master.row)?.id }));

/** Whether a grid's master waits to be stored. */
export const isBelowNew = (grid: HTMLElement): boolean => mastersFor(grid).some(({ entry }) => entry);

export interface Edit {
  kind: Kind;
  /** The record that was opened or is deleted; none for a new one. */
  record?: Row;
  /** As it is to be. */
  row: Row;
  /** Of one that went out before and got no answer. */
  mark?: Mark;
  /** The fields that the phone has numbered. */
  counted?: Counted[];
  made?: Made;
  unasked?: Unasked;
  /** Fields that went out without an answer: they may have to go back to what they were. */
  unsure?: Pick<Sent, 'has'>;
}

export function changeFor(grid: HTMLElement, { kind, record = {}, row, mark, counted, made, unasked, unsure }: Edit): Change {
  const { remoteName, tableName, keys = [] } = optionsOf<GridOptions>($(grid));
  const source = { remoteName, tableName };
  const target = mastersOf(grid).source ?? source;
  const changed = changedIn(row, record, unsure);
  const entry = entries.get(record);
  return {
    owner: owner(),
    place: url + cacheIdOf(grid),
    source,
    address: getUrl(target.remoteName, target.tableName).slice(baseAddress().length),
    kind,
    keys,
    row: { ...record, ...row },
    fields: kind === 'inserted' ? Object.keys(row) : changed,
    from: kind === 'deleted' ? { ...record } : pick(record, changed),
    made,
    counted,
    unasked,
    masters: mastersFor(grid).map((master) => ({ ...master, row: { ...master.row } })),
    entry,
    mark: entry ? { doubt: { keys: keys.join(), ids: [], sent: { ...record } } } : mark,
  };
}

/** Whether the keys of a new row are those of another one: of a kept answer, or of one that waits. The row itself may be there, sent without an answer. */
export function isTaken(grid: HTMLElement, edit: Edit): boolean {
  const { source, row, keys: known, entry: own } = changeFor(grid, edit);
  const keys = known.length ? known : knownKeys(source);
  const id = recordId(row, keys);
  const waits = own ? entryOf(edit.record ?? {}) : undefined;
  if (!id || (own ? !waits : edit.kind !== 'inserted')) return false;
  const isIt = (other: Row): boolean => recordId(other, keys) === id;
  const others = waiting().filter((entry) => entry.id !== own && isSameSource(entry.source, source) && isIt(entry.row));
  if (others.length) return others.some(({ kind }) => kind !== 'deleted');
  const { sent, ids = [] } = (waits ?? edit).mark?.doubt ?? {};
  return !!findRow(source, isIt) && !(sent && isIt(sent) && !ids.includes(id));
}

const newId = (): string => Array.from(crypto.getRandomValues(new Uint32Array(4)), (part) => part.toString(36)).join('');

/** Done when the change is stored for good; answers its entry, unless the record needs none any more. */
export async function keepChange(grid: HTMLElement, edit: Edit): Promise<Entry | undefined> {
  const [change, id] = [{ ...changeFor(grid, edit), isEager: !isOffline() }, newId()];
  if (change.kind === 'updated' && !change.fields.length) return undefined; // nobody has changed anything
  await changeWaiting((all) => join(all, change, id));
  return waiting().find((entry) => entry.id === id) ?? entryFor(waiting(), change);
}
