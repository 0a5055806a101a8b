// The canvas by keyboard: each control takes the tab key.
import { STEP } from '../../data/report/controls';
import { run } from '../shell/state';
import type { ReportCanvas } from './canvas';
import { cellAround, controlOf, itemAt } from './draw';
import { moveTo } from './holding';

const WAYS: Record<string, [right: number, down: number] | undefined> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** A free control moves by a step, one in a table to the cell beside its own. */
function move(canvas: ReportCanvas, item: JQuery, [right, down]: [number, number]): void {
  const cell = cellAround(item);
  if (!cell.length) {
    const { left = 0, top = 0 } = controlOf(item) as { left?: number; top?: number };
    moveTo(canvas, item, { left: left + right * STEP, top: top + down * STEP });
    return;
  }
  const rows = cell.closest('table').find('tr:visible');
  const [row, column] = [rows.index(cell.parent()) + down, cell.index() + right];
  if (row >= 0 && column >= 0) canvas.swap(item, rows.eq(row).children().eq(column) as JQuery);
}

export function takeKeys(canvas: ReportCanvas, place: JQuery): void {
  place.on('keydown', (event) => {
    const { key, target, altKey, ctrlKey, metaKey, shiftKey } = event;
    const item = itemAt(target);
    const way = WAYS[key];
    if (!item.is(target) || altKey || ctrlKey || metaKey || shiftKey || !(way || ['Delete', 'Enter', ' '].includes(key))) return;
    event.preventDefault();
    if (!canvas.selection.choose(item)) return;
    if (way) move(canvas, item, way);
    else if (key === 'Delete') void canvas.askToRemove();
    else if (key === 'Enter') run(canvas.set, 'editProperty', item.data('type') === 'table' ? 'id' : 'value');
  });
}
