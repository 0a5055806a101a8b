// The commands on rows. With a form beside it or over it, a grid's rows are entered and changed there, else in the grid itself.
import { giveDefault } from '../../core/counted';
import { context } from '../../core/ruleTables';
import { keyFields, type Row } from '../../data/records';
import { forgetReason, noteUnstored } from '../../data/rowset/unstored';
import { text } from '../../data/texts';
import { call } from '../../kit/desktop/control';
import { asLeft, dropRow, endEdit } from '../../kit/desktop/grid/closing';
import { hasData } from '../../kit/desktop/grid/columns';
import { cellIn, columnsOf } from '../../kit/desktop/grid/grid';
import { awaitRecord } from '../../kit/desktop/grid/locking';
import { drawSigns } from '../../kit/desktop/grid/rows';
import { select } from '../../kit/desktop/grid/selection';
import { mayDelete } from '../../kit/desktop/messages';
import { page } from '../page';
import { besideWork } from '../wire';
import { tellPage } from './following';
import { allows, editedIn, formOf, type Grid, gridsOf, isForm, masterOf, meant, optionsFor, withDetails } from './grid';
import { leaveForm, leaveShown } from './leaving';
import { freeRows, saveAtOnce } from './saving';
import { bindDetails, hasMaster, openForm, showNext } from './showing';

export function getDefaultValues(set: JQuery, values: Row = {}): Row {
  context().datagrid = set;
  for (const grid of gridsOf(set)) {
    for (const { field, frozen, defaultValue } of columnsOf(grid))
      if (!frozen) giveDefault(values, field, defaultValue as string | undefined);
  }
  return values;
}

/** Whether the grid takes changes, and the row that an operation means. */
const changeable = (grid: Grid, index?: number): Row | undefined =>
  optionsFor(grid).readonly ? undefined : grid.set.rows[meant(grid, index)];

export function viewRow(set: JQuery, index?: number): void {
  for (const grid of gridsOf(set)) {
    const row = grid.set.rows[meant(grid, index)];
    if (row && formOf(grid).length) leaveForm(grid, () => openForm(grid, row, 'view'));
  }
}

export function insertRow(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    const { element } = grid;
    const master = masterOf(grid);
    if (optionsFor(grid).readonly || (isForm(master) && !call('form', master, 'validateForm'))) continue;
    if (!hasMaster(grid)) {
      page.alert(text('selectData'), 'warning');
      continue;
    }
    const filled = (): Row => call('datagrid', element, 'getDefaultValues', call('datagrid', element, 'getParentValues'));
    const inForm = (form: JQuery): void => {
      const row = call('form', form, 'getDefaultValues', filled());
      if (allows(grid, 'onInsert', row)) openForm(grid, row, 'inserted');
    };
    const inPlace = (): void => {
      const row = asLeft(grid, filled);
      if (!asLeft(grid, () => allows(grid, 'onInsert', row))) return;
      call('datagrid', element, 'appendRow', row);
      select(grid, [row]);
      bindDetails(grid, row);
      call('datagrid', element, 'beginEdit', { index: grid.set.rows.length - 1, isNew: true });
    };
    const form = formOf(grid);
    leaveShown(grid, () => (form.length ? inForm(form) : endEdit(grid, inPlace)));
  }
}

export function editRow(set: JQuery, index?: number): void {
  for (const grid of gridsOf(set)) {
    const row = changeable(grid, index);
    if (!row || grid.edit?.row === row || editedIn(grid) === row || !allows(grid, 'onUpdate', row)) continue;
    if (formOf(grid).length) leaveForm(grid, () => editInForm(grid, row));
    else editInPlace(grid, row);
  }
}

function editInForm(grid: Grid, row: Row): void {
  const { set } = grid;
  openForm(grid, row, 'updated');
  if (!optionsFor(grid).recordLock || set.isNew(row)) return;
  call('form', formOf(grid), 'awaitRecord', (answer) =>
    besideWork(() =>
      set.lock(row, 'edit', (...given) => {
        answer(...given);
        if (editedIn(grid) !== row) set.unlock([row]); // too late
      }),
    ),
  );
}

/** Why rows could not be edited that were locked for it. */
const refusals = new WeakMap<Row, string>();

/** What was entered in such a row is not stored: that shows until the row is free. */
export function noteLost(grid: Grid, row: Row): void {
  noteUnstored([row], { responseText: refusals.get(row) ?? '' });
  drawSigns(grid);
}

/** The row is in edit at once, and what the lock answers comes into what the user has not touched by then. */
function editInPlace(grid: Grid, row: Row): void {
  const { element, set } = grid;
  call('datagrid', element, 'beginEdit', set.rows.indexOf(row));
  const { edit } = grid;
  if (edit?.row !== row || edit.lock) return; // another one has to be mended first, or its user is back in this one
  awaitRecord(grid, edit, (answer) =>
    besideWork(() =>
      set.lock(row, optionsFor(grid).recordLock ? 'edit' : '', (fresh, isOpen, words = '') => {
        const index = grid.edits.includes(edit) ? set.rows.indexOf(row) : -1; // else other rows may stand there
        if (!fresh && !isOpen) refusals.set(row, words);
        else if (fresh && refusals.delete(row)) forgetReason(row);
        if (fresh && fresh !== row && index >= 0) call('datagrid', element, 'updateRow', { index, row: fresh });
        answer(fresh, isOpen, words);
        // The edit may be over by now, or the grid may show what belongs to another master.
        if (grid.set === set) freeRows(grid);
        else set.unlock([row]);
      }),
    ),
  );
}

/** Locks a row where the grid's options want that. One that has left the grid meanwhile is free again. */
function lock(grid: Grid, row: Row, type: 'edit' | 'delete', then: (fresh: Row) => void): void {
  const { set } = grid;
  set.lock(row, optionsFor(grid).recordLock ? type : '', (fresh) => {
    if (fresh && set.rows.includes(row)) then(fresh);
    else set.unlock([row]);
  });
}

/** Its user knows a row by what stands first in it, be it in a field. */
function nameOf(grid: Grid, row: Row): string {
  const column = columnsOf(grid).find((one) => hasData(one) && !one.hidden);
  const cell = cellIn(grid, grid.set.rows.indexOf(row), column);
  const input = cell?.querySelector<HTMLInputElement>('.field-text') ?? cell?.querySelector<HTMLInputElement>('.datagrid-input');
  return (input?.value ?? cell?.textContent ?? '').trim() || `${row[column?.field ?? ''] ?? ''}`;
}

/** The row in edit ends before the lock is asked for: a deletion that can't happen takes none. */
export function deleteRow(set: JQuery, index?: number): void {
  for (const grid of gridsOf(set)) {
    const row = changeable(grid, index);
    if (!row || !allows(grid, 'onDelete', row)) continue;
    const go = (): void => lock(grid, row, 'delete', (fresh) => remove(grid, row, fresh));
    void mayDelete(nameOf(grid, row)).then((ok) => {
      if (!ok) return;
      if (grid.edit?.row === row) go();
      else endEdit(grid, go);
    });
  }
}

function remove(grid: Grid, row: Row, fresh: Row): void {
  const at = grid.set.rows.indexOf(row);
  const wasSelected = grid.selected.has(row);
  dropRow(grid, at, fresh);
  tellPage(grid, 'onDeleted', fresh);
  if (wasSelected) {
    for (const { set } of withDetails(grid).slice(1)) set.unlock(set.lockedRows); // what was begun below it is over
    showNext(grid, at);
  }
  saveAtOnce(grid);
}

/** A number equals only a number; texts are compared without the white space around them. */
const plain = (value: unknown): unknown => (typeof value === 'string' ? value.trim() : value);

export function findRow(set: JQuery, row: Row): string {
  const own = gridsOf(set).find(({ set: { rows }, options }) => {
    const keys = keyFields(options.keys);
    return keys.length && rows.some((shown) => keys.every((key) => plain(shown[key]) === plain(row[key])));
  });
  return keyFields(own?.options.keys)
    .map((key) => row[key])
    .join(',');
}
