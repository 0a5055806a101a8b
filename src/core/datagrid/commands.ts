// The commands on rows: view, add, copy, edit, delete. With an edit form the row opens there, otherwise it is edited in place.
import $ from 'jquery';
import { keyFields, type Row } from '../../data/records';
import { text } from '../../data/texts';
import { nameOf } from '../registry';
import { refreshEditors, stopEditing, tellNewRow } from './editing';
import { applies, byId, call, type Grid, gridsOf, handle, mask } from './grid';
import type { Deletion, Step, Wait } from './profile';
import { drawRow, redrawRow, removeRowAt } from './rows';
import { save } from './saving';
import { selectAt } from './selection';
import type { Then } from './types';
import { takesRows } from './unread';

const openForm = ({ options }: Grid, row: Row, status: string, source?: Row): void =>
  byId(options.editForm).form('open', { row, status, keys: options.keys, source });

/** The position that a command means: the one given, else the selected row. */
const meant = (grid: Grid, index?: number): number => index ?? call(grid, 'getSelectedIndex');

const rowOf = (grid: Grid, index?: number): Row | undefined => call(grid, 'getRows')[meant(grid, index)];

export function viewRow(set: JQuery, index?: number): void {
  for (const grid of gridsOf(set)) {
    const row = rowOf(grid, index);
    if (row && grid.options.editForm) openForm(grid, row, 'view', row);
  }
}

export function appendRow(set: JQuery, row: Row): void {
  for (const grid of gridsOf(set)) {
    if (!takesRows(grid)) {
      console.warn(`${nameOf('datagrid', grid.element)} takes no rows before its own have been read`);
      continue;
    }
    grid.pending?.upTo(Number.POSITIVE_INFINITY);
    grid.set.append(row);
    drawRow(grid, grid.set.rows.length - 1);
    call(grid, 'createPageTotal');
  }
}

export function updateRow(set: JQuery, { index, row }: { index: number; row?: Row }): void {
  for (const grid of gridsOf(set)) {
    const shown = grid.set.rows[index];
    if (!shown) continue;
    if (row) grid.set.update(shown, row);
    if (grid.edit?.row === shown) refreshEditors(grid, row);
    else redrawRow(grid, index);
    call(grid, 'createPageTotal');
  }
}

// New rows

/** Rules such as "the next number" and "the master's field" look at the grid for which a row is made. */
export const setContext: Step<Row> = (grid) => {
  $.fn.defaultValue.defaults.datagrid = $(grid.element);
  return true;
};

export const fillFromParent: Step<Row> = (grid, row) => {
  for (const [name, value] of Object.entries(call(grid, 'getParentValues'))) if (value !== undefined) row[name] = value;
  return true;
};

export const fillDefaults: Step<Row> = (grid, row) => {
  const form = byId(grid.options.editForm);
  Object.assign(row, form.length ? form.form('getDefaultValues', row) : call(grid, 'getDefaultValues', row));
  return true;
};

/** Without a handler the row may be added; with one only a true answer lets it. */
const allowed = (grid: Grid, name: string, row: Row): boolean => !grid.options[name] || !!handle(grid, name, row);

export const askInsert: Step<Row> = (grid, row) => allowed(grid, 'onInsert', row);

function add(grid: Grid, row: Row, steps: readonly Step<Row>[]): void {
  if (!steps.every((step) => step(grid, row))) return;
  if (grid.options.editForm) {
    openForm(grid, row, 'inserted');
    return;
  }
  call(grid, 'endEdit', () => {
    call(grid, 'appendRow', row);
    const last = grid.set.rows.length - 1;
    selectAt(grid, last);
    call(grid, 'beginEdit', last);
    tellNewRow(grid);
    // Until its checks have passed no save sends it, also when the edit is given up.
    grid.set.faulty.add(row);
    if (grid.edit) grid.edit.isNew = true;
  });
}

export function insertNew(set: JQuery): void {
  for (const grid of gridsOf(set)) if (!grid.options.readonly && takesRows(grid)) add(grid, {}, grid.profile.insert);
}

export function copyRow(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    const row = grid.options.readonly ? undefined : rowOf(grid);
    if (!row) continue;
    // What the user has just typed into the row belongs to the copy.
    call(grid, 'endEdit', () => {
      const keys = keyFields(grid.options.keys);
      add(grid, Object.fromEntries(Object.entries(row).filter(([name]) => !keys.includes(name))), grid.profile.copy);
    });
  }
}

// Stored rows

export function editRow(set: JQuery, index?: number): void {
  for (const grid of gridsOf(set)) {
    const { options } = grid;
    const row = options.readonly ? undefined : rowOf(grid, index);
    if (!row || !allowed(grid, 'onUpdate', row)) continue;
    if (options.editForm) {
      const unmask = mask(grid);
      grid.set.lock(row, options.recordLock ? 'edit' : '', (fresh) => {
        unmask();
        if (fresh) openForm(grid, fresh, 'updated', row);
      });
    } else if (grid.edit?.row !== row) {
      // Ending the edit may change the rows; the row keeps its identity.
      call(grid, 'endEdit', () => {
        const now = grid.set.rows.indexOf(row);
        if (now >= 0) call(grid, 'beginEdit', now);
      });
    }
  }
}

export const askDelete: Wait<Deletion> = (grid, { row }, next) => {
  if (allowed(grid, 'onDelete', row)) next();
};

/** The row's own edit is dropped; another one ends first, and is saved where changes go to the server at once. */
export const leaveEdit: Wait<Deletion> = (grid, { row }, next) => {
  const then: Then = () => next();
  if (grid.edit?.row === row) call(grid, 'cancelEdit', then);
  else call(grid, 'endEdit', then);
};

export const confirmDelete: Wait<Deletion> = (_grid, _deletion, next) => $.confirm(`${text('confirm')}${text('remove')}`, () => next());

export const lockForDelete: Wait<Deletion> = (grid, deletion, next) => {
  const unmask = mask(grid);
  grid.set.lock(deletion.row, grid.options.recordLock ? 'delete' : '', (fresh) => {
    unmask();
    deletion.fresh = fresh ?? deletion.fresh;
    if (fresh) next();
  });
};

function takeOut(grid: Grid, row: Row, fresh?: Row): boolean {
  const index = grid.set.rows.indexOf(row);
  if (index < 0) return false;
  if (grid.edit?.row === row) stopEditing(grid);
  removeRowAt(grid, index);
  grid.set.remove(row, fresh);
  if (grid.edit) grid.options.editIndex = grid.set.rows.indexOf(grid.edit.row);
  call(grid, 'createPageTotal');
  return true;
}

export const removeRow: Wait<Deletion> = (grid, { row, fresh }, next) => {
  if (takeOut(grid, row, fresh)) next();
};

/** The user gives up the edit; a row that was added for it goes with it. */
export function giveUpEdit(grid: Grid): void {
  const { edit } = grid;
  call(grid, 'cancelEdit');
  if (edit?.isNew) takeOut(grid, edit.row);
}

export function deleteRow(set: JQuery, index?: number): void {
  for (const grid of gridsOf(set)) {
    const row = grid.options.readonly ? undefined : rowOf(grid, index);
    if (!row) continue;
    const deletion = { row, fresh: row };
    const steps = [...grid.profile.remove];
    const go = (): void => {
      const step = steps.shift();
      if (step) step(grid, deletion, go);
      else if (applies(grid)) save(grid);
    };
    go();
  }
}
