// What waits in a grid, and how it reaches the server.
import $ from 'jquery';
import { type ChangeSet, changeSetOf, type Row } from '../../data/records';
import type { RowSet } from '../../data/rowset';
import { keptWith } from '../../data/rowset/division';
import type { SavedPart } from '../../data/rowset/renewal';
import { type Restore, type SavingList, saveList } from '../../data/rowset/saving';
import { text } from '../../data/texts';
import { guard, parseOptions } from '../../kit/control/registry';
import { giveDefault } from '../counted';
import { family } from '../family';
import { applies, call, collects, gridsOf, isCurrent, mask, withDetails } from './grid';
import { CHANGING } from './markup';
import type { Grid } from './model';
import { drawRow, drawSigns, followNews, redrawRow, renumber } from './rows';
import { selectAt } from './selection';
import type { Then } from './types';

export const getChangedDatas = (set: JQuery): ChangeSet[] =>
  gridsOf(set).flatMap((grid) => {
    const own = grid.set.changes();
    const details = call(grid, 'getDetailGrid') ?? $();
    return [...(own ? [own, ...keptWith(own)] : []), ...(details.length ? ($(details).datagrid('getChangedDatas') ?? []) : [])];
  });

/** Tells a grid and the details whose changes went along what has been saved. */
export function accepted(grid: Grid, sent: ChangeSet[]): void {
  call(grid, 'acceptChanges', sent);
  drawSigns(grid);
  for (const detail of gridsOf(call(grid, 'getDetailGrid') ?? $())) accepted(detail, sent);
}

/** Shows which rows could not be stored, here and in the details. */
export function showSigns(grid: Grid): void {
  drawSigns(grid);
  for (const detail of gridsOf(call(grid, 'getDetailGrid') ?? $())) showSigns(detail);
}

/** Shows rows again whose deletion was refused, here and in the details: they are there, on the server and on screen. */
export function showRestored(grid: Grid, restore: Restore): void {
  const { set, edit, options } = grid;
  const back = restore(set).map((row) => set.rows.indexOf(row));
  for (const index of back.sort((a, b) => a - b)) drawRow(grid, index);
  if (back.length) {
    renumber(grid, back[0]);
    if (edit) options.editIndex = set.rows.indexOf(edit.row);
    else if (call(grid, 'getSelectedIndex') < 0) selectAt(grid, back[0]); // whoever presses Delete again means it
    call(grid, 'createPageTotal');
  }
  drawSigns(grid);
  for (const detail of gridsOf(call(grid, 'getDetailGrid') ?? $())) showRestored(detail, restore);
}

const partOf = (grid: Grid): SavedPart => ({
  set: grid.set as RowSet,
  refreshed(index) {
    followNews(grid);
    call(grid, 'updateRow', { index });
  },
});

/** Saves what waits. An automatic save is sent since rows have been changed, and not since somebody has asked for it. */
export function save(grid: Grid, then?: Then, isAutomatic = false): void {
  const { set, element } = grid;
  set.saves.onBusy = (busy) => {
    if (busy) grid.saveEnds = mask(grid);
    else {
      grid.saveEnds?.();
      reloadWhenIdle(grid);
    }
  };
  const list: SavingList = {
    isApart: applies(grid),
    waiting: () => call(grid, 'getChangedDatas').map(changeSetOf),
    accepted: (sent) => accepted(grid, sent),
    isCurrent: () => isCurrent(grid),
    saveFailed: (restore) => showRestored(grid, restore),
    parts: () => withDetails(grid).map(partOf),
    showError: (request) => $.showError(request),
    ended: (ok) => ok && guard(`${grid.profile.type} submit`, element, () => then?.call($(element)), undefined),
  };
  saveList(set as RowSet, list, isAutomatic);
}

/** Keys that the server gave and did not tell: the rows are read again once nothing is lost by it. */
export function reloadWhenIdle(grid: Grid): void {
  const { set, options } = grid;
  const rests = !set.waits && !grid.edit && !set.saves.busy && !set.reading;
  if (set.needsReload && rests && isCurrent(grid)) call(grid, 'load', { page: options.page });
}

/** The form of a master that is not stored yet sends these rows with it; alone they would belong to nothing. */
export function send(grid: Grid, then?: Then): void {
  if (collects(grid) && grid.set.waits) $.alert(text('saveData'), 'warning');
  else save(grid, then);
}

export function submit(set: JQuery, then?: Then): void {
  for (const grid of gridsOf(set)) send(grid, then);
}

export function acceptChanges(set: JQuery, sent?: ChangeSet[]): void {
  for (const grid of gridsOf(set)) {
    if (!sent) grid.set.dropChanges();
    const merged = sent ? grid.set.accept(sent) : [];
    for (const row of merged) {
      if (grid.edit?.row === row) grid.edit.refresh();
      else redrawRow(grid, grid.set.rows.indexOf(row));
    }
    if (merged.length) call(grid, 'createPageTotal');
  }
}

export function getDefaultValues(set: JQuery, values: Row = {}): Row {
  for (const { columns } of gridsOf(set)) {
    for (const { field, defaultValue } of columns) giveDefault(values, field, defaultValue);
  }
  return values;
}

export function readonly(set: JQuery, locked = false): void {
  const { toolbar, tool } = family().skin.grid;
  for (const { element, options } of gridsOf(set)) {
    options.readonly = locked;
    element.classList.toggle('table-readonly', locked);
    for (const button of toolbar(element).find(tool).get()) {
      const { onclick } = guard('datagrid button', button, () => parseOptions(button), {});
      if (CHANGING.includes(onclick as string)) button.classList.toggle('hide', locked);
    }
  }
}
