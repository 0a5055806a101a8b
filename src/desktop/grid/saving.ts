// What waits in a grid and its details, and how it reaches the server.
import type { ChangeSet, Row, SavedSet } from '../../data/records';
import type { RowSet } from '../../data/rowset';
import { keptWith } from '../../data/rowset/division';
import type { SavedPart } from '../../data/rowset/renewal';
import { type Restore, type SavingList, saveList } from '../../data/rowset/saving';
import { rowsOfChanges } from '../../data/rowset/sending';
import { forgetReason } from '../../data/rowset/unstored';
import { type DetailSet, keepDetails, detailsOf as keptWithRow, relate, takeFor } from '../../data/rowset/waiting';
import { text } from '../../data/texts';
import { contextOf, guard } from '../../kit/control/registry';
import { call } from '../../kit/desktop/control';
import { endEdit, whenClosed, whenSettled } from '../../kit/desktop/grid/closing';
import { showReturned } from '../../kit/desktop/grid/reading';
import { drawSigns } from '../../kit/desktop/grid/rows';
import { endFailures, tellFailure } from '../failures';
import { page } from '../page';
import { offersSaving } from '../toolbar';
import { keepFigures } from './figures';
import { tellMerged, tellPage, tellWaiting } from './following';
import {
  appliesAtOnce,
  detailsOf,
  editedIn,
  type Grid,
  gridsOf,
  handle,
  isCollected,
  masterOf,
  optionsFor,
  tableOf,
  withDetails,
} from './grid';

type Then = (this: JQuery) => void;

/** The changes below a row, each table's with that row and the fields that relate it. */
const changesBelow = (details: readonly Grid[]): DetailSet[] =>
  details.flatMap((detail) => {
    const { relationKeys, parentRow } = detail.options;
    const own = tableOf(detail);
    return call('datagrid', detail.element, 'getChangedDatas').map((changes) =>
      changes.table === own ? { ...changes, relationKeys, parentRow } : changes,
    );
  });

/** New rows that stand, or stood, in a grid below the row that they belong to: that one knows which are left. */
const shownBelow = new WeakSet<Row>();

/** What has waited with a new row, for the grid that shows it from now on. */
export function takeUp(master: Row, table: string): DetailSet | undefined {
  const changes = takeFor(table, [...keptWithRow(master)]);
  for (const row of changes?.inserted ?? []) shownBelow.add(row);
  return changes;
}

/** What stands below a new row waits with it, beside what may wait there already. */
function attach(master: Row, below: DetailSet[]): void {
  for (const row of rowsOfChanges(below)) shownBelow.add(row);
  const others = keptWithRow(master).map((kept) => ({ ...kept, inserted: kept.inserted?.filter((row) => !shownBelow.has(row)) }));
  keepDetails(master, [...others, ...below]);
}

/** New rows belong to the row of their master grid, whose keys may have come from the server since. */
function relateToMaster(grid: Grid): void {
  const { parentRow, relationKeys, insertedRows = [] } = grid.options;
  if (parentRow && gridsOf(masterOf(grid)).length) relate(insertedRows, relationKeys, parentRow);
}

/** The grid's own changes, then those of its details. Below a new row these go with it: the server has yet to give the row its keys. */
function changesOf(grid: Grid): ChangeSet[] {
  relateToMaster(grid);
  const details = gridsOf(detailsOf(grid.element.id));
  const below = changesBelow(details);
  const master = details[0]?.options.parentRow;
  const isNew = !!master && grid.set.isNew(master);
  if (isNew) attach(master, below);
  const own = grid.set.changes();
  return [...(own ? [own, ...keptWith(own)] : []), ...(isNew ? [] : below)];
}

export const getChangedDatas = (grids: JQuery): ChangeSet[] => gridsOf(grids).flatMap(changesOf);

export const endEditAll = (grids: JQuery): boolean =>
  gridsOf(grids)
    .flatMap(withDetails)
    .filter((grid) => !whenClosed(grid)).length === 0;

export function addLock(grids: JQuery, row: Row): void {
  for (const grid of gridsOf(grids)) if (optionsFor(grid).recordLock) grid.set.keepLock(row);
}

export function removeLock(grids: JQuery, then?: Then): void {
  for (const grid of gridsOf(grids)) grid.set.unlock(grid.set.lockedRows, () => then?.call(contextOf(grid.element)));
}

/** Gives back the locks that nobody needs any more: those of rows in edit, here or in the form, and of rows whose changes wait, stay. */
export function freeRows(grid: Grid): void {
  const { set } = grid;
  const opened = editedIn(grid);
  const edited = grid.edits.map(({ row }) => row);
  // The rows may have been read anew since, or have left the list.
  const isOpened = (row: Row): boolean => (set.rows[set.indexOf(row)] ?? row) === opened;
  set.unlock(set.lockedRows.filter((row) => !edited.includes(row) && !isOpened(row) && !set.keepsLock(row)));
}

/**
 * What was sent has left the change lists before the locks go back: a failed release brings nothing back. The server frees what it has stored, so
 * a row in which the user is again needs its lock anew.
 */
export function accepted(grid: Grid, sent: ChangeSet[]): void {
  const locked = grid.set.lockedRows;
  const stored = rowsOfChanges(sent);
  keepFigures(grid, () => call('datagrid', grid.element, 'acceptChanges', sent));
  for (const row of locked) grid.set.keepLock(row);
  freeRows(grid);
  for (const { row, lock } of grid.edits) if (stored.includes(row)) lock?.ask();
  drawSigns(grid);
  for (const detail of gridsOf(detailsOf(grid.element.id))) accepted(detail, sent);
}

/** Shows which rows could not be stored, here and in the details. */
export const showSigns = (grid: Grid): void => withDetails(grid).forEach(drawSigns);

/** What was entered below a new row while that was on its way follows it. */
function saveDetails(grid: Grid): void {
  for (const detail of gridsOf(detailsOf(grid.element.id)))
    if (appliesAtOnce(detail) && detail.set.waits) save(detail, { isAutomatic: true });
}

/** Shows rows again whose deletion was refused, here and in the details. */
export function showRestored(grid: Grid, restore: Restore): void {
  for (const one of withDetails(grid)) {
    const restored = restore(one.set as RowSet);
    if (restored.length) {
      showReturned(one, restored);
      call('datagrid', one.element, 'createPageTotal');
      tellWaiting(one, restored, 'onDeleted'); // a total that the page has made without them follows
    }
    drawSigns(one);
  }
}

/** Reads the rows anew that the server knows better, as soon as nothing is lost by it. */
export function reloadWhenIdle(grid: Grid): void {
  const { set, edits } = grid;
  if (set.needsReload && !set.waits && !set.saves.busy && !edits.length) call('datagrid', grid.element, 'reload');
}

/** Grids whose pages are hearing of a save: what they read then must not take what has been entered since. */
const telling = new Set<Grid>();

/** Whether rows that a page asks for have to wait, as its user is entering some. */
export function defersRead(grid: Grid): boolean {
  const isDeferred = telling.has(grid) && (grid.edits.length > 0 || grid.set.waits);
  if (isDeferred) grid.set.needsReload = true;
  return isDeferred;
}

interface Saving {
  then?: Then;
  /** The rows are sent since they have been changed, and not since somebody has asked for it. */
  isAutomatic?: boolean;
}

const partOf = (grid: Grid): SavedPart => ({
  set: grid.set as RowSet,
  refreshed(index) {
    tellMerged(grid);
    call('datagrid', grid.element, 'updateRow', { index });
  },
});

/** Sends what waits, while the user goes on. One save at a time: another one follows with what is left. */
export function save(grid: Grid, { then, isAutomatic }: Saving = {}): void {
  const { set, element } = grid;
  const isCurrent = (): boolean => grid.set === set;
  set.saves.onBusy = (busy) => {
    grid.box.ariaBusy = busy ? 'true' : null;
    if (!busy && isCurrent()) reloadWhenIdle(grid);
  };
  const ended = (ok: boolean, saved: SavedSet[]): void => {
    if (ok && !set.waits) endFailures(grid);
    telling.add(grid);
    if (saved.length) handle(grid, 'onApplied', saved);
    else if (ok) freeRows(grid);
    if (ok) guard('datagrid submit', element, () => then?.call(contextOf(element)), undefined);
    telling.delete(grid);
    if (ok || saved.length) saveDetails(grid);
  };
  const list: SavingList = {
    isApart: appliesAtOnce(grid),
    saveAgain: () => (offersSaving(grid.options.toolbar) ? undefined : text('maybeStoredByKeys')),
    waiting: () => call('datagrid', element, 'getChangedDatas'),
    accepted: (sent) => accepted(grid, sent),
    isCurrent,
    saveFailed: (restore) => showRestored(grid, restore),
    parts: () => withDetails(grid).map(partOf),
    showError: (request) => tellFailure(grid, request),
    ended,
  };
  saveList(set as RowSet, list, isAutomatic);
}

/** Rows that are closing come along. Of those that prove wrong the user is told; the others are saved, and `then` waits for another try. */
export function submit(grids: JQuery, then?: Then): void {
  for (const grid of gridsOf(grids)) {
    const all = withDetails(grid);
    if (all.filter((one) => !endEdit(one)).length) continue;
    whenSettled(all, (isWhole) => {
      // Alone the rows would belong to nothing: their master takes them along.
      if (isCollected(grid) && grid.set.waits) page.alert(text('saveData'), 'warning');
      else save(grid, isWhole ? { then } : {});
    });
  }
}

/**
 * A change goes to the server where changes do so by themselves. Below a new row that the server has refused it may have mended what was
 * wrong there.
 */
export function saveAtOnce(grid: Grid): void {
  const { parentRow } = grid.options;
  if (appliesAtOnce(grid)) save(grid, { isAutomatic: true });
  else if (parentRow)
    for (const master of gridsOf(masterOf(grid))) {
      if (!forgetReason(parentRow)) continue;
      drawSigns(master);
      saveAtOnce(master);
    }
}

/** An edit in the grid has ended. A row that nobody has changed is free again. */
export function saveEdited(grid: Grid, row: Row, changes: Row, isNew: boolean): void {
  tellPage(grid, isNew && grid.options.onInserted ? 'onInserted' : 'onUpdated', row); // which may change the row
  if (!isNew && !Object.keys(changes).length) freeRows(grid);
  call('datagrid', grid.element, 'createPageTotal');
  if (grid.set.waits) saveAtOnce(grid);
  else reloadWhenIdle(grid);
}

export function endEditThen(grids: JQuery, then?: Then): void {
  for (const grid of gridsOf(grids)) {
    const told = (ok: boolean): void =>
      guard('datagrid end_edit', grid.element, () => void (ok && then?.call(contextOf(grid.element))), undefined);
    whenClosed(grid, () => grid.set.saves.whenIdle(told));
  }
}
