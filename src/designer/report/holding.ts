// Controls are moved and made wider by hand.
import { snap } from '../../data/report/controls';
import type { FreeControl } from '../../data/report/types';
import { start } from '../../kit/desktop/control';
import '../../kit/desktop/drag';
import type { DragOptions, ResizeOptions } from '../../kit/desktop/drag';
import type { ReportCanvas } from './canvas';
import { controlOf } from './draw';

type Position = Pick<FreeControl, 'left' | 'top'>;

/** Bands show only a part of themselves: what is moved out of it is brought back into sight. A big one is seen by its beginning. */
function follow(item: JQuery): void {
  const { left, top } = item[0].getBoundingClientRect();
  const isSeen = [4, 16].every((down) => document.elementsFromPoint(left + 4, top + down).includes(item[0]));
  if (!isSeen) item[0].scrollIntoView({ block: 'nearest', inline: 'nearest' });
}

export function moveTo(canvas: ReportCanvas, item: JQuery, { left, top }: Position): void {
  const control = controlOf(item) as FreeControl;
  const place = { left: snap(left), top: snap(top) };
  item.css(place);
  follow(item);
  if (control.left === place.left && control.top === place.top) return;
  Object.assign(control, place);
  canvas.changed();
}

function resize(canvas: ReportCanvas, item: JQuery, width: number): void {
  const row = controlOf(item).properties.rows.find(({ name }) => name === 'width');
  if (!row || row.value === Math.trunc(width)) return;
  row.value = Math.trunc(width);
  canvas.changed();
  canvas.selection.select(item);
}

/** Runs for each new control. One in a cell stays there until it is dropped on another; a free one goes along, from place to place. */
export function letHold(canvas: ReportCanvas, item: JQuery, isInCell: boolean): void {
  const isTable = item.data('type') === 'table';
  const free: DragOptions = {
    onDrag: (place) => void Object.assign(place, { left: snap(place.left), top: snap(place.top) }),
    onStop: (place) => moveTo(canvas, item, place),
  };
  const held = isTable ? { handle: '.item-drag' } : { edge: 5 };
  if (!isTable) {
    start('resizable', item, { onStop: (width) => resize(canvas, item, width) } satisfies ResizeOptions); // before it can be dragged
    item.on('dblclick', (event) => {
      event.stopPropagation();
      canvas.selection.edit(item);
    });
  }
  start('draggable', item, { ...held, ...(isInCell ? { proxy: 'clone' } : free) } satisfies DragOptions);
}
