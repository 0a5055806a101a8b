// Columns get wider and narrower by their right edge, or by keys on their titles.

import { setWidth, shownWidth } from './columns';
import { type Column, columnAt, type Grid, handle } from './grid';
import { fitTexts } from './rows';

/** A column has its new width: texts, editors and the page follow. */
function settle(grid: Grid, column: Column): void {
  fitTexts(grid, column);
  for (const {
    column: { field },
    type,
    element,
  } of grid.edits.flatMap(({ cells }) => cells))
    if (field === column.field) type.resize?.(element, shownWidth(grid, column));
  handle(grid, 'onResizeColumn', column.field, column.width);
}

/**
 * Sets and settles in one go, whereas a drag sets the width at every move and settles once, at its
 * end.
 */
export function resizeColumn(grid: Grid, column: Column, width: number): void {
  setWidth(grid, column, width);
  settle(grid, column);
}

export function resizeByPointer(grid: Grid, event: PointerEvent): void {
  const edge = event.target as HTMLElement;
  const column = columnAt(grid, edge);
  if (!column || event.button) return;
  // Each move counts from these two, not from the move before: pressed at 300 on a width of 120, a
  // pointer at 340 asks for 160.
  const [from, width] = [event.clientX, shownWidth(grid, column)];
  const drag = new AbortController();
  const { signal } = drag;
  // Without the capture, moves would be lost once the pointer outruns the narrow edge.
  edge.setPointerCapture(event.pointerId);
  edge.classList.add('is-dragged');
  edge.addEventListener('pointermove', ({ clientX }) => setWidth(grid, column, width + clientX - from), { signal });
  const end = (): void => {
    // Takes off all three listeners, so a drag settles only once.
    drag.abort();
    edge.classList.remove('is-dragged');
    settle(grid, column);
  };
  // A cancelled drag keeps the width it had reached.
  for (const type of ['pointerup', 'pointercancel']) edge.addEventListener(type, end, { signal });
}
