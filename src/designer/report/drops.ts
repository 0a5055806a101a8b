// What is dropped on a band: tools, and controls that change their cells.
import $ from 'jquery';
import { placeOf } from '../../data/report/tables';
import { start } from '../../kit/desktop/control';
import type { DropOptions } from '../../kit/desktop/drag';
import { toolAt } from '../shell/toolbox';
import { placeOn } from './bands';
import type { ReportCanvas } from './canvas';
import { CELL, cellOf, controlOf, tableAt } from './draw';
import { useTool } from './tools';

interface Point {
  left: number;
  top: number;
}

/** The cells under a place in the window. */
export const cellsAt = (within: JQuery, { left, top }: Point): JQuery =>
  within.find(CELL).filter((_, cell) => {
    const box = cell.getBoundingClientRect();
    return box.width > 0 && left >= box.left && left <= box.right && top >= box.top && top <= box.bottom;
  }) as JQuery;

/** Whether a cell takes it: tables stand by themselves, and all fields together need rows. */
function takes(cell: JQuery, type: unknown): boolean {
  const { table } = controlOf(tableAt(cell));
  return type !== 'table' && (type !== 'fieldAll' || (!!table && placeOf(table, cellOf(cell))?.part === 'body'));
}

const MARK = 'drag-over';
const unmark = (): void => void $(`.${MARK}`).removeClass(MARK);

export function takeDrops(canvas: ReportCanvas, surface: JQuery): void {
  /** Of tables that lie over each other it is the one in front. */
  const cellAt = ({ left, top }: Point): JQuery => {
    const isCell = (part: Element): boolean => part.matches(CELL) && surface[0].contains(part);
    return $(document.elementsFromPoint(left, top).filter(isCell).slice(0, 1) as HTMLElement[]) as JQuery;
  };
  start('droppable', surface, {
    accept: '.tree-node, .table-item',
    onOver(source, point) {
      unmark();
      const cell = cellAt(point);
      if (cell.length && takes(cell, toolAt(source)?.attributes?.type)) cell.addClass(MARK);
    },
    onLeave: unmark,
    onDrop(source, point, image) {
      unmark();
      const cell = cellAt(point);
      const tool = toolAt(source);
      if (!tool) canvas.swap($(source), cell);
      else if (!cell.length) useTool(canvas, tool, { control: surface, ...placeOn(surface, image) });
      else if (takes(cell, tool.attributes?.type)) useTool(canvas, tool, { control: cell, isDropped: true });
    },
  } satisfies DropOptions);
}
