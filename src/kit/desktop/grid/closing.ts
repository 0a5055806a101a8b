// How an edit in place ends. For its user it ends at once: look-ups, uploads and the lock that are still on their way belong to the row, which
// closes by itself when it has them.
import $ from 'jquery';
import type { Row } from '../../../data/records';
import { forgetReason } from '../../../data/rowset/unstored';
import { text } from '../../../data/texts';
import { asText } from '../../../data/values';
import { noteTyped, tellChange, typedAt, watchTyping } from '../../typing';
import { pause } from '../progress';
import { inRow, makeCurrent } from './current';
import { changedIn, dropEdit, enterRow, finish, hasFault, holdsRefused, isLeftAsItIs, isTouched, openRow, takeOut } from './editing';
import { focusCell, spotOf } from './focus';
import type { CellEditor, Edit, Grid } from './grid';
import { drawSigns } from './rows';
import type { RowPlace } from './types';

const inPhase = ({ edits }: Grid, phase: Edit['phase']): Edit[] => edits.filter((edit) => edit.phase === phase);

/** What an edit waits for: its look-ups and uploads and, when there is something to store, its lock. What has failed is tried once more. */
function answersFor({ cells, lock }: Edit): Promise<unknown>[] {
  const answers: Promise<unknown>[] = cells.flatMap(({ pending }) => pending?.() ?? []);
  const locked = answers.length || cells.some(isTouched) ? lock?.pending() : undefined;
  return locked ? [...answers, locked] : answers;
}

/** What the rows of a grid wait for, that in which the user is included. */
export const pendingIn = ({ edits }: Grid): Promise<unknown>[] =>
  edits.flatMap((edit) => (edit.phase === 'open' ? answersFor(edit) : (edit.answer ?? [])));

/** Each row closes when it has what it waits for. New ones keep their order, as they are stored by it. */
function closeReady(grid: Grid): void {
  let isFirst = true;
  for (const edit of inPhase(grid, 'closing')) {
    if (edit.phase !== 'closing' || !grid.edits.includes(edit)) continue; // a handler of the page has seen to it
    const answers = edit.answer || isLeftAsItIs(edit) ? [] : answersFor(edit);
    if (answers.length)
      edit.answer = Promise.race(answers.map((answer) => answer.catch(() => undefined))).then(() => {
        edit.answer = undefined;
        closeReady(grid);
      });
    const isNew = grid.set.isNew(edit.row) && !isLeftAsItIs(edit);
    if (!edit.answer && (isFirst || !isNew)) inRow(grid, edit, () => finish(grid));
    else if (isNew) isFirst = false;
  }
}

/** Takes a row out of the grid, as `takeOut` does. New ones that were behind it close without it. */
export function dropRow(grid: Grid, index: number, fresh?: Row): void {
  takeOut(grid, index, fresh);
  closeReady(grid);
}

/** Keys and presses pass by the editors of a row that its user has left: its cells take them as those of any other row do. */
function rest({ lines, cells }: Edit, isResting: boolean): void {
  for (const line of lines) line.classList.toggle('is-closing', isResting);
  for (const { cell } of cells) for (const part of cell.children) (part as HTMLElement).inert = isResting;
}

/** Whether something is wrong that can be known now: an empty field may still be filled by what is on its way. */
function isKnownWrong(grid: Grid, edit: Edit): boolean {
  if (isLeftAsItIs(edit) || !changedIn(grid, edit).length) return false;
  const waiting = edit.cells.filter(({ pending }) => pending?.());
  const isKnown = (editor: CellEditor): boolean => !waiting.includes(editor) && (holdsRefused(editor) || asText(editor.read()) !== '');
  return hasFault({ cells: waiting.length ? edit.cells.filter(isKnown) : edit.cells });
}

/**
 * The user leaves the row in edit, and `then` runs at once. Whatever ends an edit, the field that he is in first tells its change. False when he
 * has to stay, since something is wrong there.
 */
export function endEdit(grid: Grid, then?: () => void): boolean {
  const { edit } = grid;
  if (edit?.phase === 'open') {
    tellChange($(edit.cells.map(({ cell }) => cell)));
    if (isKnownWrong(grid, edit)) return false;
    leaveBehind(grid, edit);
  }
  then?.();
  return true;
}

function leaveBehind(grid: Grid, edit: Edit): void {
  edit.phase = 'closing';
  edit.undo = undefined;
  grid.edits = [...grid.edits.filter((one) => one !== edit), edit];
  makeCurrent(grid, undefined);
  closeReady(grid);
  if (!grid.edits.includes(edit)) return;
  const spot = spotOf(grid);
  if (spot && edit.lines.some((line) => line.contains(document.activeElement))) focusCell(grid, spot); // some engines type on in what is inert
  grid.set.faulty.add(edit.row);
  rest(edit, true);
}

/** Runs `work` while the rows that their user has left hold what he has typed there: the next row may follow from it. */
export function asLeft<T>(grid: Grid, work: () => T): T {
  const left = grid.edits.filter(({ phase }) => phase !== 'open');
  const former = left.map(({ row, cells }) => {
    const typed = cells.filter(isTouched).map(({ column, read }) => [column.field, read()]);
    return { row, typed: Object.fromEntries(typed) as Row, values: { ...row } };
  });
  for (const { row, typed } of former) Object.assign(row, typed);
  try {
    return work();
  } finally {
    for (const { row, typed, values } of former)
      for (const [field, value] of Object.entries(typed)) if (row[field] === value) row[field] = values[field];
  }
}

/** Edits a row, or goes on in one that is closing. `isNew` tells that it was added for this edit. */
export function beginEdit(grid: Grid, { index, field, isNew = false }: RowPlace & { isNew?: boolean }): void {
  const row = grid.set.rows[index];
  if (!row || grid.edit?.row === row) return;
  // While something happens in a row that is closing, the one that its user is in is another.
  for (const edit of inPhase(grid, 'open')) if (!inRow(grid, edit, () => endEdit(grid))) return;
  if (!grid.set.rows.includes(row) || comeBack(grid, row, field)) return; // the end of an edit may change which rows there are
  openRow(grid, row, isNew);
  enterRow(grid, field);
}

/** The user goes on in a row that he has left: it closes when he leaves it again. False when it is not in edit any more. */
export function comeBack(grid: Grid, row: Row, field?: string): boolean {
  const edit = grid.edits.find((one) => one.row === row && one.phase !== 'open');
  if (!edit) return false;
  const wasWrong = edit.phase === 'wrong';
  edit.phase = 'open';
  makeCurrent(grid, edit);
  rest(edit, false);
  if (!edit.isNew) grid.set.faulty.delete(row);
  if (wasWrong) {
    forgetReason(row);
    drawSigns(grid);
  } else edit.undo = keep(edit);
  enterRow(grid, field);
  closeReady(grid); // new ones that were behind it
  return true;
}

const typedTextOf = ({ cell }: CellEditor): JQuery<HTMLInputElement> => $(cell).find<HTMLInputElement>('.field-text').first();

/** Writes a code as its user would: what it stands for is looked up once more. */
function retype(editor: CellEditor, typed: string): void {
  editor.write('');
  const [input] = typedTextOf(editor).val(typed);
  input.dispatchEvent(new Event('input', { bubbles: true }));
  tellChange($(editor.cell));
}

/**
 * Answers what brings the present values back: all but those that an answer to an earlier entry has filled in since. A code whose row is still
 * being looked up now is then looked up again, and fills what it would have filled: what was typed after it stays.
 */
function keep({ cells }: Edit): () => void {
  const kept = cells.map((editor) => {
    const value = editor.read();
    const typed = editor.pending?.() && `${typedTextOf(editor).val()}`;
    const isTyped = watchTyping(editor.cell);
    return { editor, value, typed, at: typedAt(editor.cell), isTyped, isOther: () => isTyped() || asText(editor.read()) !== asText(value) };
  });
  return () => {
    const mayBeFilled = kept.some(({ typed, isOther }) => typed && !isOther());
    const others = kept.filter(({ isOther, isTyped }) => isTyped() || (isOther() && !mayBeFilled));
    for (const { editor, value, typed } of others) if (!typed) editor.write(value);
    if (!others.length) return;
    for (const { editor, typed } of kept.filter(({ at }) => at).sort((one, other) => one.at - other.at)) {
      if (typed) retype(editor, typed);
      else noteTyped(editor.cell);
    }
  };
}

/** Escape. In a row to which its user has come back only what he has changed since goes: the rest he had finished. */
export function giveUp(grid: Grid): void {
  const { undo } = grid.edit ?? {};
  undo?.();
  if (!undo || !endEdit(grid)) dropEdit(grid);
}

/** Leads to a row that has proved wrong, unless its user is in another one. */
function showWrong(grids: readonly Grid[]): void {
  const [wrong] = grids.flatMap((grid) => inPhase(grid, 'wrong').map((edit) => ({ grid, ...edit })));
  if (!wrong || grids.some((grid) => inPhase(grid, 'open').length)) return;
  comeBack(wrong.grid, wrong.row);
  hasFault(wrong);
}

/**
 * Runs `then` when the rows that the user has left by now have closed, with false when one of them hasn't: it has proved wrong, which then shows, or
 * he is in it again. With `isHeld` he goes on only then, since other rows will take the place of these; Escape gives up what was to follow.
 */
export function whenSettled(grids: readonly Grid[], then: (isWhole: boolean) => void, isHeld = false): void {
  const left = grids.flatMap(({ edits }) => edits.filter(({ phase }) => phase !== 'open'));
  const goOn = (): void => {
    const answers = left.flatMap(({ phase, answer }) => (phase === 'closing' && answer) || []);
    if (answers.length) {
      const release = isHeld ? pause(text('loading').trim()) : (step: () => void) => step();
      void Promise.all(answers).then(() => release(goOn));
      return;
    }
    const isWhole = !grids.some(({ edits }) => edits.some((edit) => left.includes(edit)));
    if (!isWhole) showWrong(grids);
    then(isWhole);
  };
  goOn();
}

/**
 * Ends the edit, and runs `then` once the values of all rows stand in them. False when that is yet to come, or when one of them is wrong, which
 * then shows.
 */
export function whenClosed(grid: Grid, then?: () => void, isHeld = false): boolean {
  let isClosed = false;
  const settled = (isWhole: boolean): void => {
    isClosed = isWhole;
    if (isWhole) then?.();
  };
  if (endEdit(grid)) whenSettled([grid], settled, isHeld);
  return isClosed;
}
