// What shows a row beside its list: the form that it opens in, and the details below it.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { type DetailSet, takeFor } from '../../data/rowset/waiting';
import { call, optionsOf, start } from '../../kit/desktop/control';
import { isTouched } from '../../kit/desktop/grid/editing';
import { select } from '../../kit/desktop/grid/selection';
import type { PanelOptions } from '../../kit/desktop/panel';
import { page } from '../page';
import { detailsOf, editedIn, formOf, type Grid, gridsOf, isMain, masterOf, meant, optionsFor, tableOf, withDetails } from './grid';
import { leaveDetails, leaveForm } from './leaving';
import { takeUp } from './saving';
import type { Binding } from './types';

/** The row that each grid shows beside itself. */
const shown = new WeakMap<Grid, Row>();
/** The list in which that stood, if it is stored: below another master it is another one. */
const listOf = new WeakMap<Grid, Grid['set'] | false>();

export function noteShown(grid: Grid, row: Row): void {
  shown.set(grid, row);
  listOf.set(grid, !grid.set.isNew(row) && grid.set);
}

/** Whether a detail of a list has a row there to belong to: none may be chosen yet. */
export const hasMaster = (detail: Grid): boolean => {
  const masters = gridsOf(masterOf(detail));
  const { parentTable, parentRow } = detail.options;
  return !masters.length || (!!parentTable && (masters.some((grid) => shown.has(grid)) || Object.keys(parentRow ?? {}).length > 0));
};

/**
 * A grid starts anew below a row, and so does what hangs below its own rows: nothing stays that was entered there and given up. `waiting` are
 * the changes that were kept with the record.
 */
export function startAnew(grid: Grid, binding: Pick<Binding, 'parentTable' | 'parentRow'>, waiting: DetailSet[]): void {
  call('datagrid', grid.element, 'init', { ...binding, changes: takeFor(tableOf(grid), waiting) });
  for (const detail of gridsOf(detailsOf(grid.element.id))) {
    const parentRow = waiting.find(({ table }) => table === tableOf(detail))?.parentRow;
    if (parentRow) shown.set(grid, parentRow);
    if (parentRow || withDetails(detail).some((one) => one.edits.length || one.set.waits))
      startAnew(detail, { parentTable: tableOf(grid), parentRow: parentRow ?? detail.options.parentRow }, waiting);
  }
}

/** Each detail reads the rows that belong to this one. One in which the user is at work already shows them. */
export function bindDetails(grid: Grid, row: Row): void {
  noteShown(grid, row);
  for (const detail of gridsOf(detailsOf(grid.element.id))) {
    const { set, options } = detail;
    const { parentRow } = options;
    // The master's rows may have been read anew since.
    const isSame = !!parentRow && (parentRow === row || grid.set.rows[grid.set.indexOf(parentRow)] === row);
    if (isSame) options.parentRow = row;
    if (isSame && (detail.edits.length || set.waits || set.saves.busy)) continue;
    const changes = grid.set.isNew(row) ? takeUp(row, tableOf(detail)) : undefined;
    call('datagrid', detail.element, 'init', { parentTable: tableOf(grid), parentRow: row, changes });
  }
}

export const openForm = (grid: Grid, row: Row, status: string, source = row): void =>
  call('form', formOf(grid), 'open', { row, status, source, keys: grid.options.keys, index: grid.set.rows.indexOf(source) });

const below = ({ element }: Grid): Grid[] => gridsOf(detailsOf(element.id)).flatMap(withDetails);

/** Whether something is being edited below the row that is shown, or waits there. New rows without an entry are nothing to keep. */
const isAtWorkBelow = (grid: Grid): boolean =>
  below(grid).some(({ element, edits }) => {
    const empty = edits.filter(({ isNew, cells }) => isNew && !cells.some(isTouched)).length;
    return edits.length > empty || call('datagrid', element, 'getChanges').length > empty;
  });

/** Until what is entered below the former row has ended, that stays the selected one. */
function selectLater(grid: Grid, row: Row, former: Row | undefined): void {
  const isSelected = grid.selected.has(row);
  if (isSelected) select(grid, former ? [former] : []);
  leaveDetails(grid.element.id, () => {
    const at = grid.set.indexOf(row); // the rows may have been read anew
    if (isSelected) call('datagrid', grid.element, 'selectRow', at);
    call('datagrid', grid.element, 'select_row', at);
  });
}

export function selectRow(set: JQuery, index?: number): void {
  for (const grid of gridsOf(set)) {
    const at = meant(grid, index);
    const row = grid.set.rows[at];
    if (!row) continue;
    const before = shown.get(grid);
    const former = before && grid.set.rows[grid.set.indexOf(before)];
    if (former !== row && isAtWorkBelow(grid)) {
      selectLater(grid, row, former); // a page script asks: its user would have left the details
      continue;
    }
    if (formOf(grid).length) {
      if (editedIn(grid) !== row) leaveForm(grid, () => openForm(grid, row, 'select'));
    } else if (optionsFor(grid).editOnEnter) call('datagrid', grid.element, 'edit_row', at);
    bindDetails(grid, row);
  }
}

/** Whatever was shown before has gone. */
function turnTo(grid: Grid, row: Row | undefined): void {
  select(grid, row ? [row] : []);
  if (formOf(grid).length) openForm(grid, row ?? {}, 'select');
  bindDetails(grid, row ?? {});
  if (!row) shown.delete(grid);
}

/** After a row has left the list, the one that took its place is shown. */
export const showNext = (grid: Grid, index: number): void => turnTo(grid, grid.set.rows[Math.min(index, grid.set.rows.length - 1)]);

/** A row that could not be deleted takes its place again, unless its user has begun something in the next one. */
export function showAgain(grid: Grid, row: Row): void {
  if (!editedIn(grid) && !below(grid).some(({ edits, set }) => edits.length || set.waits)) turnTo(grid, row);
}

/** Changes that wait below a row that could not be read go with the record all the same. */
const mayBeThere = ({ element, set }: Grid): boolean => !!set.unread && gridsOf(detailsOf(element.id)).some((detail) => detail.set.waits);

/** The row shown has only left its list, and its user goes on below it. */
const isLeftAtWork = (grid: Grid): boolean => listOf.get(grid) === grid.set && isAtWorkBelow(grid);

const differs = (now: Row, row: Row): boolean => Object.keys(now).some((field) => now[field] !== row[field]);

/** Other rows have come: what is beside them must not show one that the user no longer sees, nor one as it no longer is. */
export function clearShown(grid: Grid): void {
  const row = shown.get(grid);
  const now = row && grid.set.rows[grid.set.indexOf(row)];
  if (now && differs(now, row) && formOf(grid).length && !editedIn(grid)) {
    noteShown(grid, now);
    openForm(grid, now, 'select');
  }
  if (now && !grid.selected.size) select(grid, [now]);
  else if (row && !now && !editedIn(grid) && !mayBeThere(grid) && !isLeftAtWork(grid)) turnTo(grid, undefined);
}

/** One row needs no list beside it. */
function foldList({ box }: Grid): void {
  const region = $(box).closest('.region > .panel-body');
  if (optionsOf<PanelOptions>(region, 'panel')?.collapsible) start('panel', region, { collapsed: true });
}

/** A page that was opened for a workflow item opens the item's row after its first read, or a new one. */
export function openFlow(set: JQuery, { rows = [] }: { rows?: Row[] } = {}): void {
  for (const grid of gridsOf(set)) {
    const options = optionsFor(grid);
    if (!isMain(grid) || options.flowOpened) continue;
    options.flowOpened = true;
    const { FORM_PRESENTATION: keys, NAVIGATOR_MODE: mode, FLNAVIGATOR_MODE: past } = page.getEncryptParameters() ?? {};
    const own = set.filter(grid.element);
    if (keys && rows.length) {
      turnTo(grid, grid.set.rows[0]); // in sight also when somebody else is at it
      if (formOf(grid).length) foldList(grid);
      call('datagrid', own, `${mode}` === '0' || `${past}` === '6' ? 'viewRow' : 'edit_row', 0);
    } else if (!keys && `${mode}` === '1') call('datagrid', own, 'insert_row');
  }
}
