// Editing in place: one row at a time has editors in its cells.
import $ from 'jquery';
import { hasChanged, noteChanged, noteFilled, valueToSave } from '../../../data/recordform/filled';
import { keyFields, type Row } from '../../../data/records';
import { afterPress } from '../../press';
import { tellChange, watchTyping } from '../../typing';
import { controlNamed } from '../control';
import { REFUSED } from '../fields/frame';
import { cover } from '../mask';
import { enter, holdKeys, placesIn } from '../typedAhead';
import { shownWidth } from './columns';
import { choiceFor, editorNamed } from './editors';
import { keepSpot, tabCell } from './focus';
import { type CellEditor, type Column, cellAt, columnsOf, type Grid, handle, linesOf, tell } from './grid';
import { showNotice } from './notice';
import { redrawRow, removeRow } from './rows';
import type { EditorChoice, GridEditor, RowPlace } from './types';

/** The cells of a row that are edited, each with its editor. A stored row keeps its keys. */
export function editable(grid: Grid, row: Row): { column: Column; choice: EditorChoice }[] {
  const { options, set } = grid;
  const keys = set.isNew(row) ? [] : keyFields(options.keys);
  const editorOf = options.view?.editor ?? ((column) => column.editor);
  return columnsOf(grid).flatMap((column) => {
    const editor = keys.includes(column.field) ? undefined : editorOf(column, row);
    return editor ? [{ column, choice: choiceFor(editor, row[column.field]) }] : [];
  });
}

/** Shows the row's value; only what reads otherwise later is a change. */
function fill(editor: CellEditor, value: unknown): void {
  editor.write(value ?? '');
  noteFilled(editor.element[0], editor, value);
}

export const typeOf = ({ type }: EditorChoice): GridEditor =>
  editorNamed(type, controlNamed('datagrid')?.defaults.editors as Record<string, GridEditor>);

/** Says below a cell what is wrong with it, as a form does below its field, or takes that away. Answers where that can be mended. */
function showFault({ cell, element, type }: CellEditor): HTMLElement | undefined {
  const message = type.check?.(element);
  const [input] = [...$(cell).find('.field-text').get(), ...element.get()];
  $(cell).toggleClass('is-wrong', !!message).children('.field-message').remove();
  $(input).attr({ 'aria-invalid': message ? 'true' : null, 'aria-description': message || null });
  if (!message) return undefined;
  const isBehind = 2 * cell.offsetLeft > (cell.parentElement?.offsetWidth ?? 0); // there it would leave the list
  $('<span class="field-message"></span>')
    .text(message)
    .css(isBehind ? 'right' : 'left', 0)
    .appendTo(cell);
  return input;
}

function openEditor(row: Row, column: Column, choice: EditorChoice, cell: HTMLTableCellElement): CellEditor {
  const type = typeOf(choice);
  $(cell).empty().removeAttr('style').removeClass('is-long').addClass('is-edited');
  const element = type.init($(cell), { ...choice.options });
  element.add($(cell).find('.field-text')).attr('aria-label', (column.title ?? column.field).trim());
  const editor: CellEditor = {
    column,
    cell,
    element,
    type,
    read: () => type.getValue(element),
    write: (value) => type.setValue(element, value),
    pending: () => type.pending?.(element),
    isTyped: watchTyping(cell),
  };
  fill(editor, row[column.field]);
  $(cell)
    .off('.fault')
    .on('change.fault', () => afterPress(() => $(cell).hasClass('is-wrong') && showFault(editor)));
  return editor;
}

/** A text that is still being typed is not asked for: that would end it. */
export const isTouched = (editor: CellEditor): boolean => editor.isTyped() || hasChanged(editor.element[0], editor);

/** New values have entered the row in edit: the editors that nobody has touched follow it, and what the others hold now differs from those. */
export function refreshEditors(grid: Grid): void {
  const { edit, set } = grid;
  if (!edit) return;
  for (const editor of edit.cells) {
    const value = edit.row[editor.column.field];
    if (isTouched(editor)) noteChanged(editor.element[0], value);
    else fill(editor, value);
  }
  const edited = edit.cells.map(({ column }) => column);
  const others = columnsOf(grid).filter((column) => !edited.includes(column));
  redrawRow(
    grid,
    set.rows.indexOf(edit.row),
    others.map(({ field }) => field),
  );
}

/** Where the keyboard goes in a row in edit, in the order of its columns. */
export const stopsOf = ({ edit }: Grid): HTMLElement[] => (edit?.cells ?? []).flatMap(({ cell }) => placesIn(cell));

/** `isNew` tells that the row was added for this edit. */
export function beginEdit(grid: Grid, { index, field, isNew = false }: RowPlace & { isNew?: boolean }): void {
  const row = grid.set.rows[index];
  if (row && grid.edit?.row !== row) endEdit(grid, () => openRow(grid, row, field, isNew));
}

function openRow(grid: Grid, row: Row, field: string | undefined, isNew: boolean): void {
  const { set, options, parts } = grid;
  const index = set.rows.indexOf(row); // the end of another edit may have changed which rows there are
  if (index < 0) return;
  const lines = linesOf(grid, index);
  const cellOf = (column: Column): HTMLTableCellElement =>
    parts.flatMap(({ columns }, i) => lines[i].cells[columns.indexOf(column)] ?? [])[0];
  const wanted = editable(grid, row);
  const widths = wanted.map(({ column }) => shownWidth(grid, column)); // before anything needs a new layout
  for (const line of lines) line.classList.add('in-edit');
  grid.edit = { row, isNew, cells: [] };
  set.editing = row;
  options.editIndex = index;
  grid.edit.cells = wanted.map(({ column, choice }) => openEditor(row, column, choice, cellOf(column)));
  grid.edit.cells.forEach(({ type, element }, i) => void type.resize?.(element, widths[i]));
  // Until its checks have passed no save sends it, also when the edit is given up.
  if (isNew) set.faulty.add(row);
  const stops = stopsOf(grid);
  const first = field ? cellAt(grid, index, field) : tabCell(grid);
  enter(stops.find((stop) => first?.contains(stop)) ?? stops[0]);
}

/** The values of the row in edit, or false after showing what is wrong with them. */
export function validateRow({ edit }: Grid): Row | false {
  const [first] = (edit?.cells ?? []).flatMap((editor) => showFault(editor) ?? []);
  first?.focus();
  return !first && Object.fromEntries((edit?.cells ?? []).map(({ column, read }) => [column.field, read()]));
}

/** Takes the editors away, without a change. */
export function leaveEdit(grid: Grid): void {
  for (const { type, element } of grid.edit?.cells ?? []) type.destroy?.(element);
  grid.edit = undefined;
  grid.set.editing = undefined;
  grid.options.editIndex = undefined;
}

function closeRow(grid: Grid, row: Row, changes: Row = {}): void {
  const index = grid.set.rows.indexOf(row);
  keepSpot(grid, () => {
    leaveEdit(grid);
    if (Object.keys(changes).length) grid.set.update(row, changes);
    for (const line of linesOf(grid, index)) line.classList.remove('in-edit');
    redrawRow(grid, index);
  });
}

/** Ends the edit; false when the row does not validate. */
function finish(grid: Grid): boolean {
  const { edit, set } = grid;
  if (!edit) return true;
  const { row, cells } = edit;
  if (edit.isRefused || (edit.isOffered && !cells.some(isTouched))) {
    dropEdit(grid);
    return true;
  }
  const isNew = set.isNew(row);
  const changed = cells.filter((editor) => isNew || hasChanged(editor.element[0], editor));
  const hasRefusal = cells.some(({ cell }) => cell.querySelector(`[${REFUSED}]`));
  if ((changed.length || hasRefusal) && !validateRow(grid)) return false;
  const changes = Object.fromEntries(changed.map((editor) => [editor.column.field, valueToSave(editor.element[0], editor) ?? '']));
  set.faulty.delete(row);
  closeRow(grid, row, changes);
  tell(grid, 'edited', row, changes, isNew);
  handle(grid, 'onAfterEdit', set.rows.indexOf(row), row, changes);
  return true;
}

/** What the row in edit waits for: its look-ups and uploads and, when there is something to store, its lock. */
export function pendingIn({ edit }: Grid): Promise<void>[] {
  if (!edit) return [];
  const answers = edit.cells.flatMap(({ pending }) => pending?.() ?? []);
  if (!answers.length && !edit.cells.some(isTouched)) return [];
  edit.askAgain?.();
  return edit.lock ? [...answers, edit.lock] : answers;
}

/**
 * Whatever ends an edit, the field that the user is in first tells its change, and what then is on its way is waited for. False when the row
 * does not validate, or when it has to wait: then it ends later. `then` runs once it has ended.
 */
export function endEdit(grid: Grid, then?: () => void): boolean {
  const { edit } = grid;
  if (grid.ending) {
    grid.ending.steps.push(then);
    return false;
  }
  if (edit) tellChange($(edit.cells.map(({ cell }) => cell)));
  const answers = pendingIn(grid);
  if (answers.length) {
    endLater(grid, answers, then);
    return false;
  }
  const ended = finish(grid);
  if (ended) then?.();
  return ended;
}

/** What the user does meanwhile follows the end of the edit. */
function endLater(grid: Grid, answers: Promise<void>[], then?: () => void): void {
  const { edit } = grid;
  const uncover = cover(grid.box);
  const release = holdKeys(grid.box, () => giveUp(grid));
  const end = (work: () => unknown): void => {
    if (grid.ending !== ending) return;
    release(() => {
      uncover();
      grid.ending = undefined;
      return work();
    });
  };
  const steps = [then];
  const ending = { steps, giveUp: () => end(() => dropEdit(grid)) };
  grid.ending = ending;
  const goOn = (): boolean => {
    if (grid.edit && grid.edit !== edit) return true; // it was given up meanwhile, and another one begun
    return !grid.edit?.askAgain && steps.every((step) => endEdit(grid, step) || !!grid.ending);
  };
  void Promise.allSettled(answers).then(() => end(goOn));
}

export function cancelEdit(grid: Grid): void {
  if (grid.edit) closeRow(grid, grid.edit.row);
}

/** The user gives up the edit, with all that should follow it; a row that was added for it goes with it. */
export function giveUp(grid: Grid): void {
  if (grid.ending) grid.ending.giveUp();
  else dropEdit(grid);
}

/** Without a change. What was entered in a row that may not be changed is told to be lost. */
export function dropEdit(grid: Grid): void {
  const { edit, set } = grid;
  if (!edit) return;
  const index = set.rows.indexOf(edit.row);
  const isLost = edit.isRefused && edit.cells.some(isTouched);
  if (edit.isNew) takeOut(grid, index);
  else cancelEdit(grid);
  tell(grid, 'givenUp', edit.row);
  if (isLost) tell(grid, 'lost', edit.row);
  handle(grid, 'onCancelEdit', index, edit.row);
}

/** Takes a row out of the grid; a stored one is recorded for deletion as `fresh`, the record that its lock answered. */
export function takeOut(grid: Grid, index: number, fresh?: Row): void {
  const { set, edit, options } = grid;
  const row = set.rows[index];
  if (!row) return;
  grid.pending?.upTo(Number.POSITIVE_INFINITY);
  keepSpot(grid, () => {
    if (edit?.row === row) leaveEdit(grid);
    set.remove(row, fresh);
    grid.selected.delete(row);
    grid.ticked.delete(row);
    removeRow(grid, index);
  });
  showNotice(grid);
  if (grid.edit) options.editIndex = set.rows.indexOf(grid.edit.row);
}
