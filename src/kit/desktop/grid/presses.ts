// What presses do in a grid. Everything hangs on what scrolls, so rows that come later need nothing of their own.
import $ from 'jquery';
import { tellWhole } from '../cutOff';
import { comeBack, endEdit } from './closing';
import { setSpot, spotOf } from './focus';
import { columnAt, type Grid, handle, indexAt, linesOf, tell } from './grid';
import { load } from './reading';
import { resizeByPointer } from './resizing';
import { choose, tick, tickAll } from './selection';
import { edit, leave } from './steps';
import type { RowPlace } from './types';

/** The next press on the same title turns the order round. */
export function sort(grid: Grid, field: string): void {
  const { options } = grid;
  leave(grid, () => {
    options.order = options.sort === field && options.order !== 'desc' ? 'desc' : 'asc';
    options.sort = field;
    load(grid);
  });
}

const timers = new WeakMap<Grid, number>();

/** Tells the page which row the user has chosen, at once or when the keys have rested there for a while. */
export function tellChoice(grid: Grid, index: number, rest = 0): void {
  const row = grid.set.rows[index];
  window.clearTimeout(timers.get(grid));
  const chosen = (): void => {
    if (!grid.selected.has(row)) return;
    tell(grid, 'chosen', grid.set.rows.indexOf(row), !rest);
    handle(grid, 'onSelect', grid.set.rows.indexOf(row), row);
  };
  if (rest) timers.set(grid, window.setTimeout(chosen, rest));
  else chosen();
}

/** The second half of a double press. */
const isSecond = ({ originalEvent }: JQuery.ClickEvent): boolean => ((originalEvent as MouseEvent | undefined)?.detail ?? 0) > 1;

function pressRow(grid: Grid, event: JQuery.ClickEvent, index: number): void {
  const target = event.target as Element;
  const row = grid.set.rows[index];
  const column = columnAt(grid, target);
  if (column?.checkbox) {
    tick(grid, index, !grid.ticked.has(row));
    return;
  }
  const isOther = !grid.selected.has(row);
  if (!choose(grid, index, { adds: event.ctrlKey || event.metaKey, reaches: event.shiftKey })) return;
  const button = target.closest('button, a');
  if (!button || isOther) tellChoice(grid, index);
  if (button) {
    // A double press means it once; the second half may meet another row.
    if (!isSecond(event)) column?.press?.call($(grid.element), index, row, button);
    return;
  }
  if (column) handle(grid, 'onClickCell', index, column.field, row[column.field]);
  handle(grid, 'onClickRow', index, row);
}

function pressTitle(grid: Grid, target: Element): void {
  const column = columnAt(grid, target);
  if (column?.checkbox) tickAll(grid, grid.ticked.size < grid.set.rows.length);
  else if (column?.sortable && !target.closest('.datagrid-edge')) sort(grid, column.field);
}

export function bindPresses(grid: Grid): void {
  const { view } = grid;
  const ifFree = (work: (event: JQuery.TriggeredEvent, index: number) => void) => (event: JQuery.TriggeredEvent) => {
    const index = indexAt(grid, event.target as Element);
    const row = grid.set.rows[index];
    if (row && row !== grid.edit?.row && !grid.set.reading) work(event, index);
  };
  $(view)
    .on('pointerdown', (event) => {
      const target = event.target as unknown as Element;
      if (target.closest('.datagrid-edge')) resizeByPointer(grid, event.originalEvent as PointerEvent);
      const spot = target.closest('.in-edit:not(.is-closing) .is-edited') ? undefined : spotOf(grid, target);
      const cell = spot && setSpot(grid, spot);
      if (!cell || !event.shiftKey || !grid.options.multiple) return;
      event.preventDefault(); // which would select the texts on the way
      cell.focus({ preventScroll: true });
    })
    .on('click', (event) => {
      const target = event.target as unknown as Element;
      if (target.closest('th')) pressTitle(grid, target);
    })
    .on(
      'click',
      ifFree((event, index) => {
        const row = grid.set.rows[index];
        endEdit(grid, () => {
          pressRow(grid, event as JQuery.ClickEvent, grid.set.rows.indexOf(row));
          if ((event.target as Element).closest('.is-edited')) comeBack(grid, row);
        });
      }),
    )
    .on(
      'dblclick',
      ifFree((event, index) => {
        const target = event.target as Element;
        if (!columnAt(grid, target)?.checkbox && !target.closest('button, a')) open(grid, spotOf(grid, target) ?? { index });
      }),
    );
  bindPointer(grid);
}

/** What Enter and a double press do: the page's own, else the cell is edited. */
export function open(grid: Grid, place: RowPlace): void {
  const { index } = place;
  if (edit(grid, place) || !grid.options.onDblClickRow) return;
  window.getSelection()?.removeAllRanges(); // the word that a double press selects
  handle(grid, 'onDblClickRow', index, grid.set.rows[index]);
}

/** The line under the pointer shows in all parts, and a text that is cut off can be read whole. */
function bindPointer(grid: Grid): void {
  let lines: HTMLTableRowElement[] = [];
  $(grid.view).on('pointerover', (event) => {
    tellWhole(event, 'td, th');
    if (grid.parts.length === 1) return;
    const index = indexAt(grid, event.target as Element);
    for (const line of lines) line.classList.remove('is-pointed');
    lines = linesOf(grid, index);
    for (const line of lines) line.classList.add('is-pointed');
  });
}
