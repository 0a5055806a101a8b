// What waits in a grid and its details, and how it reaches the server.
import { withNote } from '../../data/answers';
import type { ChangeSet, Row, SavedSet } from '../../data/records';
import { keptWith, requestsOf } from '../../data/rowset/division';
import { answerTo, rowsOfChanges } from '../../data/rowset/sending';
import { forgetReason, noteUnstored } from '../../data/rowset/unstored';
import { type DetailSet, keepDetails, detailsOf as keptWithRow, relate, takeFor } from '../../data/rowset/waiting';
import { text } from '../../data/texts';
import { contextOf } from '../../kit/control/registry';
import { call } from '../../kit/desktop/control';
import { endEdit } from '../../kit/desktop/grid/editing';
import { redraw } from '../../kit/desktop/grid/reading';
import { drawSigns } from '../../kit/desktop/grid/rows';
import { cover } from '../../kit/desktop/mask';
import { pause } from '../../kit/desktop/progress';
import { page } from '../page';
import { keepFigures } from './figures';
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
    return call('datagrid', detail.element, 'getChangedDatas').map((set) =>
      set.table === own ? { ...set, relationKeys, parentRow } : set,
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
  const others = keptWithRow(master).map((set) => ({ ...set, inserted: set.inserted?.filter((row) => !shownBelow.has(row)) }));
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

export const getChangedDatas = (set: JQuery): ChangeSet[] => gridsOf(set).flatMap(changesOf);

export const endEditAll = (set: JQuery): boolean =>
  gridsOf(set)
    .flatMap(withDetails)
    .filter((grid) => !endEdit(grid)).length === 0;

/** The same, where look-ups and uploads may still be on their way: `then` runs when all edits have ended. */
function whenEnded([first, ...others]: readonly Grid[], then: () => void): void {
  if (first) endEdit(first, () => whenEnded(others, then));
  else then();
}

export function addLock(set: JQuery, row: Row): void {
  for (const grid of gridsOf(set)) if (optionsFor(grid).recordLock) grid.set.keepLock(row);
}

export function removeLock(set: JQuery, then?: Then): void {
  for (const grid of gridsOf(set)) grid.set.unlock(grid.set.lockedRows, () => then?.call(contextOf(grid.element)));
}

/** Gives back the locks that nobody needs any more: those of rows in edit, here or in the form, and of rows whose changes wait, stay. */
export function freeRows(grid: Grid): void {
  const { set, edit } = grid;
  const opened = editedIn(grid);
  set.unlock(set.lockedRows.filter((row) => row !== edit?.row && set.rows[set.indexOf(row)] !== opened && !set.keepsLock(row)));
}

/** What was sent has left the change lists before the locks go back: a failed release brings nothing back. */
export function accepted(grid: Grid, sent: ChangeSet[]): void {
  const locked = grid.set.lockedRows;
  keepFigures(grid, () => call('datagrid', grid.element, 'acceptChanges', sent));
  for (const row of locked) grid.set.keepLock(row);
  freeRows(grid);
  drawSigns(grid);
  for (const detail of gridsOf(detailsOf(grid.element.id))) accepted(detail, sent);
}

/** Shows which rows could not be stored, here and in the details. */
export const showSigns = (grid: Grid): void => withDetails(grid).forEach(drawSigns);

/** Where changes go to the server at once, a refused deletion is taken back: the row is there, on the server and on screen. */
function refused(grid: Grid, sent: ChangeSet[]): void {
  if (appliesAtOnce(grid) && grid.set.restore(sent).length) redraw(grid);
  call('datagrid', grid.element, 'createPageTotal');
  showSigns(grid);
}

/** What was entered below a new row while that was on its way follows it. */
function saveDetails(grid: Grid): void {
  for (const detail of gridsOf(detailsOf(grid.element.id)))
    if (appliesAtOnce(detail) && detail.set.waits) save(detail, { isAutomatic: true });
}

/** What ends the sign that a grid's rows are being saved, also when another save has followed meanwhile. */
const signs = new WeakMap<object, () => void>();

interface Saving {
  then?: Then;
  /** The rows are sent since they have been changed, and not since somebody has asked for it. */
  isAutomatic?: boolean;
  /** Shows that it is under way, and answers what ends that. */
  wait?: () => () => void;
}

/** Sends what waits. One save at a time: another one follows with what is left. */
export function save(grid: Grid, { then, isAutomatic, wait = () => cover(grid.box) }: Saving = {}): void {
  const { set, element } = grid;
  const saved: SavedSet[] = [];
  const isApart = appliesAtOnce(grid);
  const waiting = (): ChangeSet[] => call('datagrid', element, 'getChangedDatas');
  set.saves.onBusy = (busy) => {
    if (busy) signs.set(set, wait());
    else {
      signs.get(set)?.();
      // The server has given keys and didn't tell them, or nobody knows what it has done.
      if (set.stale && !set.waits && !grid.edit && grid.set === set) call('datagrid', element, 'reload');
    }
  };
  set.saves.add({
    isApart,
    isAutomatic,
    requests() {
      waiting(); // now each new row has what stands below it
      return requestsOf(waiting);
    },
    saved(sent) {
      saved.push(...(answerTo(sent) ?? []));
      accepted(grid, sent);
    },
    failed(request, sent) {
      const isPart = !isApart && saved.length > 0;
      if (isPart) noteUnstored(rowsOfChanges(waiting()), request); // what was to follow
      set.refused(sent);
      if (grid.set === set) refused(grid, sent);
      if (request.status === 0 && !set.waits) set.stale = true;
      page.showError(isPart ? withNote(request, text('partlySaved')) : request);
    },
    ended(ok) {
      if (saved.length) handle(grid, 'onApplied', saved);
      else if (ok) freeRows(grid);
      if (ok || saved.length) saveDetails(grid);
      if (ok) then?.call(contextOf(element));
    },
  });
}

export function submit(set: JQuery, then?: Then): void {
  for (const grid of gridsOf(set)) {
    whenEnded(withDetails(grid), () => {
      // Alone the rows would belong to nothing: their master takes them along.
      if (isCollected(grid) && grid.set.waits) page.alert(text('saveData'), 'warning');
      else save(grid, { then, wait: () => pause(text('saving').trim()) });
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
  if (isNew && grid.options.onInserted) handle(grid, 'onInserted', row);
  else handle(grid, 'onUpdated', row);
  if (!isNew && !Object.keys(changes).length) freeRows(grid);
  call('datagrid', grid.element, 'createPageTotal');
  if (grid.set.waits) saveAtOnce(grid);
}

export function endEditThen(set: JQuery, then?: Then): void {
  for (const grid of gridsOf(set)) endEdit(grid, () => grid.set.saves.whenIdle((ok) => ok && then?.call(contextOf(grid.element))));
}
