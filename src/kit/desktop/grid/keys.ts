// What keys do in a grid: arrows go from cell to cell, Enter or F2 edits one, Tab goes to the next, Escape gives the edit up.
import $ from 'jquery';
import { enter } from '../places';
import { endEdit, giveUp } from './closing';
import { shownWidth } from './columns';
import { editable, isTouched, stopsOf, typeOf } from './editing';
import { columnFor, focusCell, placeFrom, type Spot, spotOf, tabCell } from './focus';
import { type Grid, handle, linesOf, tell } from './grid';
import { open, sort, tellChoice } from './presses';
import { whenRead } from './reading';
import { resizeColumn } from './resizing';
import { choose, tick, tickAll } from './selection';
import { edit } from './steps';

/** How long arrow keys rest on a row before the page hears of it: whoever runs through a list means none of its rows. */
const REST = 200;
const STEP = 10;

function screenful({ view, parts: [{ head, table }] }: Grid): number {
  const line = table.tBodies[0]?.rows[0]?.offsetHeight || 1;
  return Math.max(1, Math.floor((Math.min(view.clientHeight, window.innerHeight) - head.offsetHeight) / line) - 1);
}

/** Where a key leads to from a cell. */
function target(grid: Grid, from: Spot, { key, ctrlKey, metaKey }: JQuery.KeyDownEvent): Spot | undefined {
  const { index } = from;
  const last = grid.set.rows.length - 1;
  const far = ctrlKey || metaKey;
  const down = (step: number): Spot => ({ ...from, index: Math.min(Math.max(0, index + step), last) }); // -1 where there are no rows
  const across = (step: number): Spot => ({ index, ...placeFrom(grid, from, step) });
  const ways: Record<string, () => Spot> = {
    ArrowDown: () => down(1),
    ArrowUp: () => (index > 0 ? down(-1) : { ...from, index: -1 }),
    ArrowRight: () => across(1),
    ArrowLeft: () => across(-1),
    PageDown: () => down(screenful(grid)),
    PageUp: () => down(-screenful(grid)),
    Home: () => ({ index: far && index > 0 ? 0 : index, ...placeFrom(grid) }),
    End: () => ({ index: far && index >= 0 ? last : index, ...placeFrom(grid, from, Number.POSITIVE_INFINITY) }),
  };
  return ways[key]?.();
}

function move(grid: Grid, from: Spot, event: JQuery.KeyDownEvent): boolean {
  const to = target(grid, from, event);
  if (!to) return false;
  const isOther = to.index !== from.index && to.index >= 0;
  // With the keys for several rows, a row is chosen by the blank.
  const chooses = isOther && !(grid.options.multiple && (event.ctrlKey || event.metaKey));
  if (chooses && !choose(grid, to.index, { reaches: event.shiftKey })) return true;
  focusCell(grid, to);
  if (chooses) tellChoice(grid, to.index, REST);
  return true;
}

function pressTitle(grid: Grid, spot: Spot, { key, shiftKey }: JQuery.KeyDownEvent): boolean {
  const column = columnFor(grid, spot);
  const steps: Record<string, number> = { ArrowRight: STEP, ArrowLeft: -STEP };
  if (shiftKey && key in steps && column) resizeColumn(grid, column, shownWidth(grid, column) + steps[key]);
  else if ((key === 'Enter' || key === ' ') && column?.sortable) sort(grid, column.field);
  else if (key === ' ' && column?.checkbox) tickAll(grid, grid.ticked.size < grid.set.rows.length);
  else return false;
  return true;
}

function pressCell(grid: Grid, spot: Spot, event: JQuery.KeyDownEvent): boolean {
  const { key } = event;
  const { index, field } = spot;
  if (key === 'F2') edit(grid, spot);
  else if (key === 'Enter') open(grid, spot);
  else if (key !== ' ') return false;
  else if (grid.parts[0].columns.some(({ checkbox }) => checkbox)) tick(grid, index, !grid.ticked.has(grid.set.rows[index]));
  else if (choose(grid, index, { adds: true })) {
    tellChoice(grid, index);
    handle(grid, 'onClickCell', index, field, grid.set.rows[index][field]);
  }
  return true;
}

/** Cells that the tab key has passed over: from there it goes on. */
const passed = new WeakMap<Grid, Spot>();

/** The next row with something to edit, and which cell that is. */
function nextEditor(grid: Grid, from: number, step: number): (Spot & { opens: boolean }) | undefined {
  for (let index = from + step; grid.set.rows[index]; index += step) {
    const isHidden = linesOf(grid, index)[0]?.closest('.is-folded');
    const cells = isHidden ? [] : editable(grid, grid.set.rows[index]);
    const cell = cells[step > 0 ? 0 : cells.length - 1];
    if (cell) return { index, field: cell.column.field, opens: !!typeOf(cell.choice).opens };
  }
  return undefined;
}

/** Tab goes through the editors in the order of the columns, and on to the next row. What has a window of its own is passed over. */
function goOn(grid: Grid, event: JQuery.KeyDownEvent, from = grid.set.rows.indexOf(grid.edit?.row ?? {})): void {
  const step = event.shiftKey ? -1 : 1;
  const stops = stopsOf(grid);
  const next = stops[stops.indexOf(event.target as unknown as HTMLElement) + step];
  enter(next);
  if (next) return;
  const nextSpot = nextEditor(grid, from, step);
  const row = nextSpot && grid.set.rows[nextSpot.index];
  const isEntering = step > 0 && !nextSpot && !!grid.edit?.cells.some(isTouched) && grid.set.isNew(grid.edit.row);
  endEdit(grid, () => {
    if (isEntering) tell(grid, 'follow');
    const index = row ? grid.set.rows.indexOf(row) : -1; // the edit may have changed which rows there are
    if (!nextSpot || index < 0 || !choose(grid, index)) return;
    const to = { ...nextSpot, index };
    tellChoice(grid, index, REST);
    if (to.opens) {
      passed.set(grid, to);
      focusCell(grid, to);
    } else edit(grid, to);
  });
}

/** Whether the tab key goes on from a cell that it has passed over; behind the last one it leaves the grid. */
function goesOn(grid: Grid, { index, field }: Spot, event: JQuery.KeyDownEvent): boolean {
  const at = passed.get(grid);
  passed.delete(grid);
  if (event.key !== 'Tab' || at?.index !== index || at.field !== field || !nextEditor(grid, index, event.shiftKey ? -1 : 1)) return false;
  goOn(grid, event, index);
  return true;
}

/** In a row that may not be changed keys go the ways of its editors, and change nothing. */
function passBarred(grid: Grid, { index, field }: Spot, event: JQuery.KeyDownEvent): boolean {
  const { barred, set } = grid;
  const { key, shiftKey, ctrlKey, metaKey } = event;
  const isText = /^(.|Backspace|Delete)$/u.test(key) && !ctrlKey && !metaKey;
  if (!barred || /^(Shift|Control|Alt|AltGraph|Meta)$/.test(key)) return false;
  if (set.rows[index] === barred && isText) {
    tell(grid, 'lost', barred);
    return true;
  }
  grid.barred = undefined;
  if (set.rows[index] !== barred || (key !== 'Tab' && key !== 'Enter')) return false;
  const fields = editable(grid, barred).flatMap(({ column }) => (column.hidden ? [] : column.field));
  const next = key === 'Tab' ? fields[fields.indexOf(field) + (shiftKey ? -1 : 1)] : undefined;
  if (next) {
    grid.barred = barred;
    focusCell(grid, { index, field: next });
  } else if (key === 'Tab') goOn(grid, event, index);
  return true;
}

function editKey(grid: Grid, event: JQuery.KeyDownEvent): boolean {
  const isField = (event.target as unknown as Element).matches('input, select');
  if (event.key === 'Escape') giveUp(grid);
  else if (event.key === 'Enter' && isField) endEdit(grid);
  else if (event.key === 'Tab') goOn(grid, event);
  else return false;
  return true;
}

/** From what a family has added under the titles, and into the rows that have been asked for there. */
function enterRows(grid: Grid, at: Element, event: JQuery.KeyDownEvent): boolean {
  const { field } = at.closest<HTMLElement>('thead td')?.dataset ?? {};
  if (field) whenRead(grid, () => void (grid.set.rows.length && move(grid, { index: -1, field }, event)));
  return !!field;
}

export function bindKeys(grid: Grid): void {
  // A dialog that closes may find the row gone from which it was opened: then the list gets the keyboard back.
  grid.view.addEventListener('focus', () => tabCell(grid)?.focus({ preventScroll: true }));
  $(grid.view).on('keydown', (event) => {
    const at = event.target as unknown as Element;
    if (event.isDefaultPrevented() || event.originalEvent?.isComposing) return;
    const spot = spotOf(grid, at);
    let isDone = false;
    if (at.closest('.is-edited') && !at.matches('td')) isDone = editKey(grid, event);
    else if (spot && (passBarred(grid, spot, event) || goesOn(grid, spot, event))) isDone = true;
    else if (spot && at.matches('td, th')) isDone = (spot.index < 0 ? pressTitle : pressCell)(grid, spot, event) || move(grid, spot, event);
    else if (spot && at.matches('button, a')) isDone = move(grid, spot, event);
    else if (event.key === 'ArrowDown') isDone = enterRows(grid, at, event);
    if (isDone) event.preventDefault();
  });
}
