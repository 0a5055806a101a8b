// The commands on rows: view, add, copy, edit, delete. How a row is entered or changed is the family's: in a form of its own, or in place.
import $ from 'jquery';
import { keyFields, type Row } from '../../data/records';
import { text } from '../../data/texts';
import { nameOf } from '../../kit/control/registry';
import { openLocked } from '../form/openings';
import { whenFree } from '../form/unsaved';
import { applies, byId, call, gridsOf, handle, hold } from './grid';
import type { Deletion, Grid, Step, Wait } from './model';
import { drawRow, followNews, redrawRow, removeRowAt } from './rows';
import { save } from './saving';
import { takesRows, tellRows } from './unread';

const openForm = ({ options }: Grid, row: Row, status: string, source?: Row): void =>
  byId(options.editForm).form('open', { row, status, keys: options.keys, source });

/** The position that a command means: the one given, else the selected row. */
const meant = (grid: Grid, index?: number): number => index ?? call(grid, 'getSelectedIndex');

const rowOf = (grid: Grid, index?: number): Row | undefined => call(grid, 'getRows')[meant(grid, index)];

const whenFormFree = ({ options }: Grid, open: () => void): void => whenFree(byId(options.editForm)[0], open);

export function viewRow(set: JQuery, index?: number): void {
  for (const grid of gridsOf(set)) {
    const row = rowOf(grid, index);
    if (row && grid.options.editForm) whenFormFree(grid, () => openForm(grid, row, 'view', row));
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
    if (grid.edit?.row === shown) grid.edit.refresh(row);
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

/** Takes a subject through steps that may have to wait, then goes on. */
export function walk<Subject>(grid: Grid, steps: readonly Wait<Subject>[], subject: Subject, then: () => void = () => undefined): void {
  const [step, ...others] = steps;
  if (step) step(grid, subject, () => walk(grid, others, subject, then));
  else then();
}

/** With an edit form a new row is entered there. */
export const enterInForm: Wait<Row> = (grid, row, next) => {
  if (grid.options.editForm) openForm(grid, row, 'inserted');
  else next();
};

function add(grid: Grid, row: Row, steps: readonly Step<Row>[]): void {
  if (steps.every((step) => step(grid, row))) walk(grid, grid.profile.enter, row);
}

export function insertNew(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    if (grid.options.readonly || !takesRows(grid)) continue;
    // The new row's defaults reckon with what the user has just typed.
    whenFormFree(grid, () => walk(grid, grid.profile.leave, undefined, () => add(grid, {}, grid.profile.insert)));
  }
}

export function copyRow(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    const row = grid.options.readonly ? undefined : rowOf(grid);
    if (!row) continue;
    const copy = (): void => {
      const keys = keyFields(grid.options.keys);
      add(grid, Object.fromEntries(Object.entries(row).filter(([name]) => !keys.includes(name))), grid.profile.copy);
    };
    // What the user has just typed into the row belongs to the copy.
    whenFormFree(grid, () => walk(grid, grid.profile.leave, undefined, copy));
  }
}

// Stored rows

/** Locks a row where the options want that. Until the answer has come, nothing else can be asked of the grid. */
function lock(grid: Grid, row: Row, type: 'edit' | 'delete', then: (fresh: Row | null) => void): void {
  const { recordLock } = grid.options;
  const release = recordLock ? hold(grid) : undefined;
  grid.set.lock(row, recordLock ? type : '', (fresh) => {
    release?.();
    const isMerged = followNews(grid);
    then(fresh && isMerged && type === 'edit' ? { ...row } : fresh);
  });
}

/** With an edit form a row is changed there, as the server has it now. */
export const editInForm: Wait<Row> = (grid, row, next) => {
  const { editForm } = grid.options;
  const [form] = byId(editForm);
  if (!editForm) next();
  else if (form)
    openLocked(form, row, {
      lock: (answer) => lock(grid, row, 'edit', answer),
      free: () => grid.set.keepsLock(row) || grid.set.unlock([row]),
      open(fresh) {
        if (grid.options.recordLock) call(grid, 'updateRow', { index: grid.set.rows.indexOf(row) });
        openForm(grid, fresh, 'updated', row);
      },
    });
};

export function editRow(set: JQuery, index?: number): void {
  for (const grid of gridsOf(set)) {
    const row = grid.options.readonly ? undefined : rowOf(grid, index);
    if (row) whenFormFree(grid, () => void (allowed(grid, 'onUpdate', row) && walk(grid, grid.profile.edit, row)));
  }
}

export const askDelete: Wait<Deletion> = (grid, { row }, next) => {
  if (allowed(grid, 'onDelete', row)) next();
};

export const confirmDelete: Wait<Deletion> = (_grid, _deletion, next) => $.confirm(`${text('confirm')}${text('remove')}`, () => next());

export const lockForDelete: Wait<Deletion> = (grid, deletion, next) => {
  lock(grid, deletion.row, 'delete', (fresh) => {
    deletion.fresh = fresh ?? deletion.fresh;
    if (fresh) next();
  });
};

export function takeOut(grid: Grid, row: Row, fresh?: Row): boolean {
  const index = grid.set.rows.indexOf(row);
  if (index < 0) return false;
  if (grid.edit?.row === row) grid.edit.stop();
  removeRowAt(grid, index);
  grid.set.remove(row, fresh);
  tellRows(grid);
  if (grid.edit) grid.options.editIndex = grid.set.rows.indexOf(grid.edit.row);
  call(grid, 'createPageTotal');
  return true;
}

export const removeRow: Wait<Deletion> = (grid, { row, fresh }, next) => {
  if (takeOut(grid, row, fresh)) next();
};

export function deleteRow(set: JQuery, index?: number): void {
  for (const grid of gridsOf(set)) {
    const row = grid.options.readonly ? undefined : rowOf(grid, index);
    if (!row) continue;
    walk(grid, grid.profile.remove, { row, fresh: row }, () => {
      if (applies(grid)) save(grid, undefined, true);
    });
  }
}
