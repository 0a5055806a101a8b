// What waits in a grid and its details, and how it reaches the server.
import $ from 'jquery';
import type { ChangeSet, Row } from '../../data/records';
import { keptWith, requestsOf } from '../../data/rowset/requests';
import { answerTo } from '../../data/rowset/sending';
import { relate } from '../../data/rowset/waiting';
import { text } from '../../data/texts';
import { call } from '../../kit/desktop/control';
import { endEdit } from '../../kit/desktop/grid/editing';
import { redraw } from '../../kit/desktop/grid/reading';
import { cover } from '../../kit/desktop/mask';
import { progress } from '../../kit/desktop/progress';
import { page } from '../page';
import { appliesAtOnce, detailsOf, type Grid, gridsOf, handle, isCollected, isForm, masterOf, optionsFor } from './grid';

type Then = (this: JQuery) => void;

/** New rows belong to the row of their master grid, whose keys may have come from the server since. */
function relateToMaster(grid: Grid): void {
  const { parentRow, relationKeys, insertedRows = [] } = grid.options;
  const master = masterOf(grid);
  if (parentRow && master.length && !isForm(master)) relate(insertedRows, relationKeys, parentRow);
}

export const getChangedDatas = (set: JQuery): ChangeSet[] =>
  gridsOf(set).flatMap((grid) => {
    relateToMaster(grid);
    const own = grid.set.changes();
    const details = detailsOf(grid.element.id);
    return [...(own ? [own, ...keptWith(own)] : []), ...(details.length ? call('datagrid', details, 'getChangedDatas') : [])];
  });

/** A grid and all that hang below it. */
const withDetails = (grid: Grid): Grid[] => [grid, ...gridsOf(detailsOf(grid.element.id)).flatMap(withDetails)];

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
  for (const grid of gridsOf(set)) grid.set.unlock(grid.set.lockedRows, () => then?.call($(grid.element)));
}

/** What was sent has left the change lists before the locks go back: a failed release brings nothing back. */
function accepted(grid: Grid, sent: ChangeSet[]): void {
  const locked = grid.set.lockedRows;
  call('datagrid', grid.element, 'acceptChanges', sent);
  for (const row of locked) grid.set.keepLock(row);
  grid.set.unlock(locked.filter((row) => !grid.set.keepsLock(row) && grid.edit?.row !== row));
  for (const detail of gridsOf(detailsOf(grid.element.id))) accepted(detail, sent);
}

/** Where changes go to the server at once, a refused deletion is taken back: the row is there, on the server and on screen. */
function refused(grid: Grid, sent: ChangeSet[]): void {
  grid.set.refused(sent);
  if (appliesAtOnce(grid) && grid.set.restore(sent).length) redraw(grid);
}

/** Sends what waits. One save at a time: another one follows with what is left. `wait` shows that it is under way, and answers what ends that. */
export function save(grid: Grid, then?: Then, wait: () => () => void = () => cover(grid.box)): void {
  const { set, element } = grid;
  let end: (() => void) | undefined;
  let last: ChangeSet[] | undefined;
  set.saves.onBusy = (busy) => {
    if (busy) end ??= wait();
    else {
      end?.();
      end = undefined;
      if (set.stale && !set.waits && !grid.edit) call('datagrid', element, 'reload'); // the server has given keys and didn't tell them
    }
  };
  set.saves.add({
    requests: () => requestsOf(set, () => call('datagrid', element, 'getChangedDatas')),
    saved(sent) {
      last = sent;
      accepted(grid, sent);
    },
    failed(request, sent) {
      refused(grid, sent);
      call('datagrid', element, 'createPageTotal');
      page.showError(request);
    },
    done() {
      if (last) handle(grid, 'onApplied', answerTo(last));
      else call('datagrid', element, 'removeLock');
      then?.call($(element));
    },
  });
}

export function submit(set: JQuery, then?: Then): void {
  for (const grid of gridsOf(set)) {
    whenEnded(withDetails(grid), () => {
      // Alone the rows would belong to nothing: the form of their master sends them with it.
      if (isCollected(grid) && grid.set.waits) page.alert(text('saveData'), 'warning');
      else save(grid, then, () => progress(text('saving').trim()).close);
    });
  }
}

/** An edit in the grid has ended. A row that nobody has changed is free again. */
export function saveEdited(grid: Grid, row: Row, changes: Row, isNew: boolean): void {
  if (isNew && grid.options.onInserted) handle(grid, 'onInserted', row);
  else handle(grid, 'onUpdated', row);
  if (!isNew && !Object.keys(changes).length && !grid.set.keepsLock(row)) grid.set.unlock([row]);
  call('datagrid', grid.element, 'createPageTotal');
  if (appliesAtOnce(grid) && grid.set.waits) save(grid);
}

export function endEditThen(set: JQuery, then?: Then): void {
  for (const grid of gridsOf(set)) endEdit(grid, () => grid.set.saves.whenIdle((ok) => ok && then?.call($(grid.element))));
}
