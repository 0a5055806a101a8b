// Rows that somebody else may have changed since they were read. They are read again beside what is going on, and before changes of them are
// saved: else their old values would be stored anew.
import type { FailedRequest } from '../../platform/requests';
import type { ChangeSet, DatasetResult, Row } from '../records';
import { withoutLost } from '../unanswered/alike';
import { findByKeys } from '../unanswered/byKeys';
import { masterOf } from '../unanswered/doubts';
import { idOf } from '../unanswered/seen';
import { readerOf, type Server } from '../unanswered/server';
import { numbers } from './numbers';
import { changedIn } from './ownChanges';
import { Reads } from './reads';
import { renumberChanges } from './renumbering';
import type { RowSet } from './rowset';
import { keepRows } from './sending';

/** Rows to be read again, and how they are shown. */
export interface Outdated {
  set: RowSet;
  /** Whether rows may come and go now; else they are read again before a save. */
  mayDraw?(): boolean;
  /** Some have come or gone, and these have other values. */
  draw(changed: readonly Row[]): void;
}

/** Takes the rows as they stand now; what waits here stays. Answers which have changed, or nothing when all is as it was. */
function merge(set: RowSet, fresh: readonly Row[]): Row[] | undefined {
  const { keys = '', insertedRows = [], updatedRows = [], deletedRows = [] } = set.state;
  const idOfRow = (row: Row): string => idOf(row, keys);
  const shown = new Map(set.rows.filter((row) => !set.isNew(row)).map((row) => [idOfRow(row), row]));
  const deleted = new Set(deletedRows.map(idOfRow));
  const changed: Row[] = [];
  const stored = withoutLost(fresh, [...insertedRows, ...deletedRows], keys).flatMap((now) => {
    const row = shown.get(idOfRow(now)) ?? now;
    if (deleted.has(idOfRow(now))) return [];
    const before = { ...row };
    if (row !== now) set.refresh(row, now);
    if (Object.keys(row).some((name) => row[name] !== before[name])) changed.push(row);
    return [row];
  });
  const waits = (row: Row): boolean => set.isNew(row) || updatedRows.includes(row);
  const rows = [...stored, ...set.rows.filter((row) => !stored.includes(row) && waits(row))];
  const isSame = rows.length === set.rows.length && rows.every((row, index) => row === set.rows[index]);
  set.rows = rows;
  return isSame && !changed.length ? undefined : changed;
}

const renewals = new WeakMap<RowSet, Promise<boolean>>();

function renew({ set, mayDraw = () => true, draw }: Outdated, failed: (request: FailedRequest) => void): Promise<boolean> {
  const { remoteName = '' } = set.state;
  return new Promise((end) =>
    set.whenRead(() => {
      const { found, news, asked } = set;
      if (!asked || !set.isOutdated) {
        end(true);
        return;
      }
      const success = ({ rows }: DatasetResult): void => {
        if (found !== set.found || set.reading || !mayDraw()) return; // others stand there by now, or somebody is at work
        set.seen = news;
        const changed = merge(set, rows);
        if (changed) draw(changed);
      };
      let ok = true;
      const failure = (request: FailedRequest): void => {
        ok = false;
        failed(request);
      };
      new Reads(set.state).ask<DatasetResult>({ success, failure, completion: () => end(ok) }, (...steps) =>
        set.transport.loadData(remoteName, asked, ...steps),
      );
    }),
  );
}

/** Ends when the rows are as they stand on the server, with false when they could not be read. */
export function renewRows(rows: Outdated, failed: (request: FailedRequest) => void): Promise<boolean> {
  const { set } = rows;
  const renewal = renewals.get(set) ?? renew(rows, failed).finally(() => renewals.delete(set));
  renewals.set(set, renewal);
  return renewal;
}

/** A list whose changes are saved, or one of its details. */
export interface SavedPart {
  set: RowSet;
  /** What somebody else has changed has come into the row at a position. */
  refreshed(index: number): void;
}

/** A changed row that nobody has locked, with the list that it stands in. */
export interface Changed {
  row: Row;
  part: SavedPart;
}

/** A row as it stands on the server now; nothing when it has gone, or can't be told from others. */
export const readNow = async (server: Pick<Server, 'loadData'>, remoteName: string, keys: string, row: Row): Promise<Row | undefined> =>
  keys ? findByKeys(readerOf(server), remoteName, keys, row) : undefined;

/** New rows get free numbers, and what their page makes of these follows. What can't be found out keeps nobody from saving. */
async function renumberLists(changes: readonly ChangeSet[], parts: readonly SavedPart[]): Promise<void> {
  const [{ set: first }] = parts;
  const changed = await renumberChanges(readerOf(first.transport), `${first.state.remoteName}`, changes).catch(() => []);
  for (const row of changed)
    for (const { set, refreshed } of parts.filter((part) => part.set.rows.includes(row))) {
      set.merged.set(row, { row, own: Object.keys(row), news: (numbers.get(row) ?? []).map(({ field }) => field) });
      refreshed(set.rows.indexOf(row));
    }
}

/** Of more rows one read of the list is quicker. */
const FEW = 5;

/** What others have changed in these rows comes in beside the user's own changes, and the page makes anew what follows from both. */
export async function takeNews(changed: readonly Changed[], changes: ChangeSet[], parts: readonly SavedPart[]): Promise<void> {
  const isNew = (row: Row): boolean => parts.some(({ set }) => set.isNew(row));
  const added = changes.flatMap(({ inserted = [] }) => inserted.filter(isNew));
  const lists = new Map<RowSet, Promise<DatasetResult>>();
  for (const { set } of changed.length > FEW ? changed.map(({ part }) => part) : [])
    if (set.asked && !lists.has(set)) lists.set(set, readerOf(set.transport)(`${set.state.remoteName}`, set.asked));
  const take = async ({ row, part: { set, refreshed } }: Changed): Promise<void> => {
    const { remoteName = '', keys = '' } = set.state;
    const listed = (await lists.get(set))?.rows.find((one) => keys && idOf(one, keys) === idOf(row, keys));
    const fresh = listed ?? (await readNow(set.transport, remoteName, keys, row));
    if (!fresh || !set.state.updatedRows?.includes(row)) return; // one that has gone is refused
    const before = { ...row };
    set.refresh(row, fresh);
    if (changedIn(row, before).length) refreshed(set.rows.indexOf(row));
  };
  await Promise.all([...changed.map(take), renumberLists(changes, parts)]);
  /** Deleted meanwhile, or its master was. */
  const isGone = (row?: Row): boolean => !!row && ((added.includes(row) && !isNew(row)) || isGone(masterOf(row)));
  if (!added.every(isNew)) changes.splice(0, changes.length, ...keepRows(changes, (row) => !isGone(row)));
}
