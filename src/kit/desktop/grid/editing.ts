// A row in edit: the editors in its cells, what they hold, and how it ends. When it may end stands in `closing.ts`.
import $ from 'jquery';
import { hasChanged, noteChanged, noteFilled, valueToSave } from '../../../data/recordform/filled';
import { keyFields, type Row, valueIn } from '../../../data/records';
import { noteUnstored } from '../../../data/rowset/unstored';
import { isEmpty } from '../../../data/values';
import { afterPress } from '../../press';
import { typingIn, watchTyping } from '../../typing';
import { controlNamed } from '../control';
import { REFUSED } from '../fields/frame';
import { enter, placesIn } from '../places';
import { shownWidth } from './columns';
import { inRow, makeCurrent } from './current';
import { choiceFor, editorNamed } from './editors';
import { keepSpot, tabCell } from './focus';
import { type CellEditor, type Column, columnsOf, type Edit, type Grid, handle, linesOf, tell } from './grid';
import { showNotice } from './notice';
import { drawSigns, redrawRow, removeRow } from './rows';
import type { EditorChoice, GridEditor } from './types';

/** The cells of a row that are edited, each with its editor. A stored row keeps its keys. */
export function editable(grid: Grid, row: Row): { column: Column; choice: EditorChoice }[] {
  const { options, set } = grid;
  const keys = set.isNew(row) ? [] : keyFields(options.keys);
  const editorOf = options.view?.editor ?? ((column) => column.editor);
  const all = columnsOf(grid).flatMap((column) => {
    const editor = keys.includes(column.field) ? undefined : editorOf(column, row);
    return editor ? [{ column, choice: choiceFor(editor, valueIn(row, column.field)) }] : [];
  });
  // Of several columns of one field one is edited: the first in sight.
  return all.filter((one) => {
    const twins = all.filter(({ column }) => column.field === one.column.field);
    return one === (twins.find(({ column }) => !column.hidden) ?? twins[0]);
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
  fill(editor, valueIn(row, column.field));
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
    const value = valueIn(edit.row, editor.column.field);
    if (isTouched(editor)) noteChanged(editor.element[0], value);
    else fill(editor, value);
  }
  redrawRow(grid, set.rows.indexOf(edit.row), notEdited(grid, edit));
  for (const editor of edit.cells) if (!typingIn($(editor.cell))) showBeside(grid, edit, editor); // asking would end what is being typed
}

const notEdited = (grid: Grid, { cells }: Edit): Column[] =>
  columnsOf(grid).filter((column) => !cells.some((editor) => editor.column === column));

/** Another column of an edited field, such as the name beside a customer's number, follows what its editor holds. */
function showBeside(grid: Grid, edit: Edit, { column: { field }, read }: CellEditor): void {
  const twins = notEdited(grid, edit).filter((column) => column.field === field);
  if (twins.length) redrawRow(grid, grid.set.rows.indexOf(edit.row), twins, { ...edit.row, [field]: read() });
}

/** Where the keyboard goes in a row in edit, in the order of its columns. */
export const stopsOf = ({ edit }: Grid): HTMLElement[] => (edit?.cells ?? []).flatMap(({ cell }) => placesIn(cell));

/** Rows that were added to be filled by hand. */
export const entered = new WeakSet<Row>();

export function openRow(grid: Grid, row: Row, isNew: boolean): void {
  const { set, parts } = grid;
  const lines = linesOf(grid, set.rows.indexOf(row));
  const cellOf = (column: Column): HTMLTableCellElement =>
    parts.flatMap(({ columns }, i) => lines[i].cells[columns.indexOf(column)] ?? [])[0];
  const wanted = editable(grid, row);
  const widths = wanted.map(({ column }) => shownWidth(grid, column)); // before anything needs a new layout
  for (const line of lines) line.classList.add('in-edit');
  const edit: Edit = { row, isNew, lines, phase: 'open', cells: [] };
  grid.edits = [...grid.edits, edit];
  makeCurrent(grid, edit);
  edit.cells = wanted.map(({ column, choice }) => openEditor(row, column, choice, cellOf(column)));
  edit.cells.forEach(({ type, element }, i) => void type.resize?.(element, widths[i]));
  for (const editor of edit.cells) $(editor.cell).on('change.fault', () => showBeside(grid, edit, editor));
  if (!isNew) return;
  set.faulty.add(row); // until its checks have passed no save sends it, also when the edit is given up
  entered.add(row);
}

/** Brings the keyboard to a field of the row in edit, or to where it was in the row. */
export function enterRow(grid: Grid, field?: string): void {
  const stops = stopsOf(grid);
  const first = field ? grid.edit?.cells.find(({ column }) => column.field === field)?.cell : tabCell(grid);
  enter(stops.find((stop) => first?.contains(stop)) ?? stops[0]);
}

/** Shows what is wrong with a row in edit, and leads there; false when nothing is. */
export function hasFault({ cells }: Pick<Edit, 'cells'>): boolean {
  const [first] = cells.flatMap((editor) => showFault(editor) ?? []);
  enter(first);
  return !!first;
}

const valuesOf = ({ cells }: Edit): Row => Object.fromEntries(cells.map(({ column, read }) => [column.field, read()]));

/** The values of the row in edit, or false after showing what is wrong with them. */
export const validateRow = ({ edit }: Grid): Row | false => (!edit ? {} : !hasFault(edit) && valuesOf(edit));

/** The same without a check. */
export const rowInEdit = ({ edit }: Grid): Row => (edit ? valuesOf(edit) : {});

/** Takes the editors away, without a change. */
export function leaveEdit(grid: Grid): void {
  const { edit } = grid;
  for (const { type, element } of edit?.cells ?? []) type.destroy?.(element);
  if (edit && !edit.isNew) grid.set.faulty.delete(edit.row);
  grid.edits = grid.edits.filter((one) => one !== edit);
  makeCurrent(grid, undefined);
}

/** The same for all rows, or for those that go. */
export function leaveEdits(grid: Grid, goes: (edit: Edit) => boolean = () => true): void {
  for (const edit of grid.edits.filter(goes)) inRow(grid, edit, () => leaveEdit(grid));
}

/** Without `changes` the edit is given up, and what was never in order stays out of saves. */
function closeRow(grid: Grid, { row, lines }: Edit, changes?: Row): void {
  keepSpot(grid, () => {
    leaveEdit(grid);
    if (changes) grid.set.faulty.delete(row);
    if (changes && Object.keys(changes).length) grid.set.update(row, changes);
    for (const line of lines) line.classList.remove('in-edit', 'is-closing');
    redrawRow(grid, grid.set.rows.indexOf(row));
  });
}

/** A text in the cell that stands for no value. */
export const holdsRefused = ({ cell }: CellEditor): boolean => !!cell.querySelector(`[${REFUSED}]`);

/** Nothing of it is to be stored, whatever it holds. */
export const isLeftAsItIs = ({ lock, isOffered, cells }: Edit): boolean =>
  lock?.state === 'refused' || (!!isOffered && !cells.some(isTouched));

/** The editors whose values are to be stored. */
export const changedIn = ({ set }: Grid, { row, cells }: Edit): CellEditor[] =>
  cells.filter((editor) => set.isNew(row) || holdsRefused(editor) || hasChanged(editor.element[0], editor));

/** What keeps the row from being stored, in words. */
function reasonAgainst({ cells, lock }: Edit): string {
  const [fault] = cells.flatMap((editor) => (showFault(editor) && editor.type.check?.(editor.element)) || []);
  return fault ?? lock?.fault() ?? '';
}

/** What belongs into the row. A new one has no value of its own where its editor shows something from the start, such as an empty box. */
function valueFor(editor: CellEditor, isNew: boolean): unknown {
  const value = valueToSave(editor.element[0], editor);
  return isNew && isEmpty(value) ? editor.read() : value;
}

/** The row in edit has all that it waits for, and ends. One that is wrong stays, with the reason at its line. */
export function finish(grid: Grid): void {
  const { set, edit } = grid;
  if (!edit) return;
  if (isLeftAsItIs(edit)) {
    dropEdit(grid);
    return;
  }
  const { row } = edit;
  const isNew = set.isNew(row);
  const changed = changedIn(grid, edit);
  const reason = changed.length ? reasonAgainst(edit) : '';
  if (reason) {
    edit.phase = 'wrong';
    noteUnstored([row], { responseText: reason });
    drawSigns(grid);
    return;
  }
  const changes = Object.fromEntries(changed.map((editor) => [editor.column.field, valueFor(editor, isNew) ?? '']));
  closeRow(grid, edit, changes);
  tell(grid, 'edited', row, changes, isNew);
  handle(grid, 'onAfterEdit', set.rows.indexOf(row), row, changes);
}

export function cancelEdit(grid: Grid): void {
  if (grid.edit) closeRow(grid, grid.edit);
}

/** Without a change; a row that was added for the edit goes with it. What was entered in a row that may not be changed is told to be lost. */
export function dropEdit(grid: Grid): void {
  const { edit, set } = grid;
  if (!edit) return;
  const index = set.rows.indexOf(edit.row);
  const isLost = edit.lock?.state === 'refused' && edit.cells.some(isTouched);
  if (edit.isNew) takeOut(grid, index);
  else cancelEdit(grid);
  tell(grid, 'givenUp', edit.row);
  if (isLost) tell(grid, 'lost', edit.row);
  handle(grid, 'onCancelEdit', index, edit.row);
}

/** Takes a row out of the grid; a stored one is recorded for deletion as `fresh`, the record that its lock answered. */
export function takeOut(grid: Grid, index: number, fresh?: Row): void {
  const { set } = grid;
  const row = set.rows[index];
  if (!row) return;
  grid.pending?.upTo(Number.POSITIVE_INFINITY);
  keepSpot(grid, () => {
    leaveEdits(grid, (edit) => edit.row === row);
    set.remove(row, fresh);
    grid.selected.delete(row);
    grid.ticked.delete(row);
    removeRow(grid, index);
  });
  showNotice(grid);
  makeCurrent(grid, grid.edit); // the rows below have moved up
}
