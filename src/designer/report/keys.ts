// The canvas by keyboard: each control takes the tab key. As in lists, Ctrl with an arrow only goes on, here from cell to cell, and Ctrl with
// the space bar marks one more.
import $ from 'jquery';
import { STEP } from '../../data/report/controls';
import { ownWords } from '../support/words';
import type { ReportCanvas } from './canvas';
import { CELL, cellAround, controlOf, ITEM } from './draw';
import { moveTo } from './holding';

type Way = readonly [right: number, down: number];

const WAYS: Record<string, Way | undefined> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

function cellBeside(cell: JQuery, [right, down]: Way): JQuery {
  const rows = cell.closest('table').find('tr:visible');
  const [row, column] = [rows.index(cell.parent()) + down, cell.index() + right];
  return (row >= 0 && column >= 0 ? rows.eq(row).children().eq(column) : rows.slice(0, 0)) as JQuery;
}

/** A free control moves by a step, one in a table to the cell beside its own. */
function move(canvas: ReportCanvas, item: JQuery, way: Way): void {
  const cell = cellAround(item);
  if (cell.length) {
    canvas.swap(item, cellBeside(cell, way));
    return;
  }
  const { left = 0, top = 0 } = controlOf(item) as { left?: number; top?: number };
  moveTo(canvas, item, { left: left + way[0] * STEP, top: top + way[1] * STEP });
}

/** The keyboard goes to what stands in a cell, else to the cell itself, until the next press: that is meant for the table. */
function goTo(cell: JQuery): void {
  const item = cell.children(ITEM);
  const row = cell.closest('table').find('tr:visible').index(cell.parent());
  const label = `${ownWords('Row')} ${row + 1}, ${ownWords('Column')} ${cell.index() + 1}`;
  if (!item.length) cell.attr({ tabindex: -1, role: 'button', 'aria-label': label });
  (item.length ? item : cell).trigger('focus');
}

const leaveCells = (place: JQuery): void => void place.find(CELL).removeAttr('tabindex role aria-label');

/** An empty cell has nothing but its menu. */
function openMenuOf(cell: JQuery): void {
  const { left, bottom } = cell[0].getBoundingClientRect();
  cell[0].dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX: left, clientY: bottom }));
}

function work(canvas: ReportCanvas, item: JQuery, key: string): void {
  const way = WAYS[key];
  if (key === 'Enter') canvas.selection.edit(item, item.data('type') === 'table' ? 'id' : 'value');
  else if (!canvas.selection.choose(item)) return;
  else if (way) move(canvas, item, way);
  else if (key === 'Delete') void canvas.askToRemove();
}

export function takeKeys(canvas: ReportCanvas, place: JQuery): void {
  place.on('pointerdown', () => leaveCells(place));
  place.on('keydown', (event) => {
    const { key, altKey, shiftKey } = event;
    const target = $(event.target as Element) as JQuery;
    const isCell = target.is(CELL);
    const isHeld = event.ctrlKey || event.metaKey;
    const way = WAYS[key];
    const others = isCell ? ['Enter', ' '] : isHeld ? [' '] : ['Delete', 'Enter', ' '];
    if (altKey || shiftKey || !(isCell || target.is(ITEM)) || !(way || others.includes(key))) return;
    event.preventDefault();
    if (way && (isCell || isHeld)) {
      const cell = isCell ? target : cellAround(target);
      const next = cell.length ? cellBeside(cell, way) : (target.find('tr:visible').first().children().first() as JQuery);
      if (!next.length) return;
      leaveCells(place);
      goTo(next);
    } else if (isCell) openMenuOf(target);
    else if (isHeld) canvas.selection.markToo(target);
    else work(canvas, target, key);
  });
}
