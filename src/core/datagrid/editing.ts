// Editing in place: one row at a time has editors in its cells.
import $ from 'jquery';
import { keyFields, type Row, valueIn } from '../../data/records';
import { text } from '../../data/texts';
import { noteChangeIn } from '../../kit/doublePress';
import { family } from '../family';
import { pendingIn } from '../form/fields';
import { fillEditor, follow, isChanged, openEditor } from './cellEditor';
import { headCells } from './columns';
import { takeOut } from './commands';
import { applies, call, collects, gridOf, gridsOf, isCurrent, mask, rowAt } from './grid';
import { fitEdit, fitNeeded } from './longTable';
import type { CellEditor, Column, Deletion, Edit, Grid, Wait } from './model';
import { cellsOf, redrawRow } from './rows';
import { reloadWhenIdle, save, send } from './saving';
import { focusRow, selectAt } from './selection';
import type { Then } from './types';

/** Of several columns of one field one is edited: one in sight before others, and one with an editor of its own before those. */
function editedCells(grid: Grid, index: number): ReturnType<typeof cellsOf> {
  const cells = cellsOf(grid, index).filter(({ column }) => column.field);
  const rank = ({ cell, column }: (typeof cells)[0]): number => (cell.getClientRects().length ? 0 : 2) + (column.editor ? 0 : 1);
  return cells.filter((one) => {
    const twins = cells.filter(({ column }) => column.field === one.column.field);
    return twins.length === 1 || twins.sort((a, b) => rank(a) - rank(b))[0] === one;
  });
}

function beginEdit(set: JQuery, index: number): void {
  for (const grid of gridsOf(set)) {
    const { element, set: rows, options } = grid;
    const row = rows.rows[index];
    const line = rowAt(grid, index);
    if (!row || !line) continue;
    // What was typed into another row must not stay behind in editors that belong to nothing.
    if (grid.edit && grid.edit.row !== row && !call(grid, 'endEdit')) continue;
    const locked = rows.isNew(row) ? [] : keyFields(options.keys);
    noteChangeIn(line);
    element.classList.add('has-edit');
    line.classList.add('in-edit');
    const cells = editedCells(grid, index).filter(({ column }) => !locked.includes(column.field));
    // An editor must not widen its column; blocks and the rows of a long table have their widths from elsewhere.
    const heads = getComputedStyle(line).display === 'table-row' ? headCells(element) : [];
    const widths = cells.map(({ column }) => heads[grid.columns.indexOf(column)]?.offsetWidth ?? 0);
    grid.edit = { row, cells: [], refresh: (given) => refreshEditors(grid, given), stop: () => stopEditing(grid) };
    rows.editing = row;
    options.editIndex = index;
    grid.edit.cells = cells.flatMap(({ cell, column }, i) => openEditor(grid, index, cell, column, widths[i]) ?? []);
    fitEdit(element, line);
    $(line)
      .off('change.datagrid')
      .on('change.datagrid', '.form-control', (event) => {
        const { field } = $(event.target).closest('td').get(0)?.dataset ?? {};
        if (!field) return;
        showBeside(grid, field);
        $.triggerValueChanged(element.id, field);
      });
    const fields = $(line).find('.form-control:visible:enabled').get();
    $(fields.find((field) => grid.pressed?.contains(field)) ?? fields[0] ?? [])
      .trigger('focus')
      .trigger('select');
  }
}

const notEdited = ({ columns, edit }: Grid): Column[] =>
  columns.filter((column) => !edit?.cells.some((editor) => editor.column === column));

/** Another column of an edited field, such as the name beside a customer's number, follows what its editor holds. */
function showBeside(grid: Grid, field: string): void {
  const { edit, set } = grid;
  const twins = notEdited(grid).filter((column) => column.field === field);
  if (edit && twins.length) redrawRow(grid, set.rows.indexOf(edit.row), twins, { ...edit.row, ...call(grid, 'getRow') });
}

/** Other controls write into the cells of the row in edit; gives false when the field has no editor there. */
export function writeEditor(grid: Grid, field: string, value: unknown): boolean {
  const editor = grid.edit?.cells.find(({ column }) => column.field === field);
  editor?.write(value);
  if (editor) showBeside(grid, field);
  return !!editor;
}

/** Formulas follow what a new row begins with. What they make of it is the beginning too, and no entry of the user's. */
function tellNewRow({ element, edit }: Grid): void {
  if (!edit) return;
  for (const field of Object.keys(edit.row)) $.triggerValueChanged(element.id, field);
  for (const editor of edit.cells) if (isChanged(editor)) fillEditor(editor, editor.read());
}

function getRow(set: JQuery): Row {
  const cells = gridOf(set)?.edit?.cells ?? [];
  return Object.fromEntries(cells.map((editor) => [editor.column.field, editor.read()]));
}

/** In a grid, 0 and false count as empty too. */
const isBlank = (value: unknown): boolean => ['', 0, false, null, undefined].includes(value as string);

const objectionTo = ({ column: { required, validType }, blank }: CellEditor, value: unknown): string =>
  required && (isBlank(value) || blank?.()) ? text('validateNull') : $.validate(validType, value);

/** The editors' values, or false after showing what is wrong with them. */
function validateRow(set: JQuery, index: number): Row | false {
  const grid = gridOf(set);
  const line = grid && rowAt(grid, index);
  if (!grid?.edit || !line) return {};
  const { fault } = family().skin.grid;
  $(line).removeClass(fault).find(`.${fault}`).removeClass(fault);
  const result: Row = {};
  const messages: string[] = [];
  for (const editor of grid.edit.cells) {
    const { column, cell, element } = editor;
    const value = editor.read();
    const halfEntered = editor.fault?.();
    const message = halfEntered || objectionTo(editor, value);
    cell.classList.toggle(fault, !!message);
    element.attr('aria-invalid', message ? 'true' : null);
    // It may lie beside the screen. What was just entered doesn't, and would be looked up again when the message takes the keyboard.
    if (message && !halfEntered && !messages.length) element.trigger('focus');
    if (message) messages.push(`${column.title ?? ''} - ${message}`);
    else result[column.field] = value;
  }
  if (!messages.length) return result;
  // Several may have waited for the end of this edit, such as Enter and the OK of the form around.
  if (!family().skin.isTold(messages.join(''))) $.alert(messages.join('<br>'), 'danger');
  return false;
}

/** What an edit changes: every value of a new row, otherwise those of the changed fields. */
function changesOf(grid: Grid, { row, cells }: Edit, values: Row): Row | undefined {
  if (grid.set.isNew(row)) return values;
  const keys = keyFields(grid.options.keys);
  const changed = cells.filter((editor) => !keys.includes(editor.column.field) && isChanged(editor, values[editor.column.field]));
  return changed.length ? Object.fromEntries(changed.map(({ column: { field } }) => [field, values[field]])) : undefined;
}

function stopEditing(grid: Grid): void {
  const index = grid.edit ? grid.set.rows.indexOf(grid.edit.row) : -1;
  const line = index >= 0 ? rowAt(grid, index) : undefined;
  if (line) $(line).removeClass('in-edit').off('change.datagrid');
  grid.element.classList.remove('has-edit');
  fitNeeded(grid.element);
  grid.edit = undefined;
  grid.set.editing = undefined;
  grid.options.editIndex = undefined;
}

/** Ends the edit without saving; false when the row does not validate. */
function finishEdit(grid: Grid): boolean {
  const { edit, set } = grid;
  if (!edit) return true;
  const index = set.rows.indexOf(edit.row);
  const values = call(grid, 'validateRow', index);
  if (!values) return false;
  const row = changesOf(grid, edit, values);
  stopEditing(grid);
  set.faulty.delete(edit.row);
  call(grid, 'updateRow', { index, row });
  return true;
}

/** Rows that failed their checks earlier are opened again, so that the user sees what is wrong; false when one still fails. */
function recheck(grid: Grid): boolean {
  for (const row of [...grid.set.faulty]) {
    call(grid, 'beginEdit', grid.set.rows.indexOf(row));
    if (!finishEdit(grid)) return false;
  }
  return true;
}

/**
 * Whatever ends an edit, the field that the user is in first tells its change, and formulas and lookups follow. Runs `then` at once, or when
 * the row in edit has what it still waits for, such as the row behind a typed code.
 */
export function whenComplete(grid: Grid, then: () => void): void {
  const { edit } = grid;
  const answers = edit && pendingIn($(rowAt(grid, grid.set.rows.indexOf(edit.row)) ?? []));
  if (!answers) {
    then();
    return;
  }
  const unmask = mask(grid);
  void answers.then((haveCome) => {
    unmask();
    if (!haveCome) return;
    // An edit that was given up meanwhile has taken nothing with it; one that was begun meanwhile goes on.
    if (isCurrent(grid) && (!grid.edit || grid.edit === edit)) whenComplete(grid, then);
  });
}

function endRow(grid: Grid, then?: Then): boolean {
  const wasEditing = !!grid.edit;
  if (!finishEdit(grid) || (collects(grid) && !recheck(grid))) return false;
  if (wasEditing && applies(grid)) save(grid, then, true);
  else {
    then?.call($(grid.element));
    reloadWhenIdle(grid);
  }
  return true;
}

/** False also while the row has to wait: it ends later, and `then` runs later. */
function endEdit(set: JQuery, then?: Then): boolean {
  const ended = new Set<Grid>();
  const grids = gridsOf(set);
  for (const grid of grids) {
    whenComplete(grid, () => {
      if (endRow(grid, then)) ended.add(grid);
    });
  }
  return ended.size === grids.length;
}

function cancelEdit(set: JQuery, then?: Then): void {
  for (const grid of gridsOf(set)) {
    if (grid.edit) {
      const index = grid.set.rows.indexOf(grid.edit.row);
      stopEditing(grid);
      call(grid, 'updateRow', { index });
    }
    then?.call($(grid.element));
    reloadWhenIdle(grid);
  }
}

/** New values have entered the row in edit: they go into its editors, and so do `given` ones. Stored rows show their keys as text. */
function refreshEditors(grid: Grid, given: Row = {}): void {
  const { edit, options, set } = grid;
  if (!edit) return;
  const keys = set.isNew(edit.row) ? [] : keyFields(options.keys);
  edit.cells = edit.cells.filter(({ column }) => !keys.includes(column.field));
  for (const editor of edit.cells) {
    const { field } = editor.column;
    if (valueIn(given, field) === undefined) follow(editor, edit.row);
    else fillEditor(editor, given[field]);
  }
  redrawRow(grid, set.rows.indexOf(edit.row), notEdited(grid), { ...edit.row, ...call(grid, 'getRow') });
}

// What a family takes into its profile when rows are edited in place.

/** The row in edit ends, and is saved where changes go to the server at once. */
export const endFirst: Wait<unknown> = (grid, _, next) => void call(grid, 'endEdit', () => next());

export const enterInPlace: Wait<Row> = (grid, row, next) => {
  const enter = (): void => {
    call(grid, 'appendRow', row);
    const last = grid.set.rows.length - 1;
    selectAt(grid, last);
    call(grid, 'beginEdit', last);
    tellNewRow(grid);
    // Until its checks have passed no save sends it, also when the edit is given up.
    grid.set.faulty.add(row);
    if (grid.edit) grid.edit.isNew = true;
    next();
  };
  grid.set.whenRead(() => void call(grid, 'endEdit', enter)); // the rows that come would take it away
};

/** Ending another edit may change the rows; the row keeps its identity. */
export const editInPlace: Wait<Row> = (grid, row, next) => {
  if (grid.edit?.row === row || grid.set.reading) return; // other rows are on their way
  call(grid, 'endEdit', () => {
    const now = grid.set.rows.indexOf(row);
    if (now >= 0) call(grid, 'beginEdit', now);
    next();
  });
};

/** Another row's edit ends first. That of a row that is deleted goes with it: until then its user may think better of it. */
export const leaveOthers: Wait<Deletion> = (grid, { row }, next) => {
  if (grid.edit?.row === row) next();
  else call(grid, 'endEdit', () => next());
};

/** The user gives up the edit; a row that was added for it goes with it. */
export function giveUpEdit(grid: Grid): void {
  const { edit } = grid;
  call(grid, 'cancelEdit');
  if (edit?.isNew) takeOut(grid, edit.row);
}

/** In a row in edit, Enter ends the edit and Escape drops it. */
export function editKeys(grid: Grid, event: JQuery.KeyDownEvent): void {
  const isPlain = (event.target as Element).matches('input:not([type=checkbox])');
  if (grid.options.editIndex === undefined || event.isDefaultPrevented() || event.originalEvent?.isComposing) return;
  const index = grid.options.editIndex;
  // The field has gone: the arrow keys lead on from its row.
  const leaveField = (): void => {
    if (!grid.edit && document.activeElement === document.body) focusRow(grid, Math.min(index, grid.set.rows.length - 1));
  };
  if (event.key === 'Enter' && isPlain) {
    whenComplete(grid, () => {
      call(grid, 'endEdit');
      leaveField();
    });
  } else if (event.key === 'Escape') {
    giveUpEdit(grid);
    event.stopPropagation(); // the dialog around the grid stays open
    leaveField();
  } else return;
  event.preventDefault();
}

function submit(set: JQuery, then?: Then): void {
  for (const grid of gridsOf(set)) {
    whenComplete(grid, () => {
      if (finishEdit(grid) && recheck(grid)) send(grid, then);
    });
  }
}

export const inPlaceOperations = { beginEdit, endEdit, cancelEdit, getRow, validateRow, submit };
