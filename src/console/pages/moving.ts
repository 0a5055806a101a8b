// Where keys and the pointer lead in the outline, and where they take a control.
import $ from 'jquery';
import { start } from '../../kit/desktop/control';
import type { DropOptions } from '../../kit/desktop/drag';
import { BOX, boxAt, parentBox, within } from './boxes';

/** Beside a box, or as the last one in it or in the outline itself. */
export interface Target {
  box: JQuery;
  where: 'before' | 'after' | 'into';
}

export function put(outline: JQuery, moved: JQuery, { box, where }: Target): void {
  if (where === 'into') (box.length ? within(box) : outline).append(moved);
  else box[where](moved);
}

/** What keys with Alt do with a box: it goes up and down among its neighbours, out of the box around it, and into the one above it. */
export function targetFor(key: string, box: JQuery, mayHold: (box: JQuery) => boolean): Target | undefined {
  const [above, below, around] = [box.prev(BOX), box.next(BOX), parentBox(box)] as JQuery[];
  const targets: Record<string, Target | undefined> = {
    ArrowUp: { box: above, where: 'before' },
    ArrowDown: { box: below, where: 'after' },
    ArrowLeft: { box: around, where: 'after' },
    ArrowRight: above.length && mayHold(above) ? { box: above, where: 'into' } : undefined,
  };
  const target = targets[key];
  return target?.box.length ? target : undefined;
}

/** The box that a key leads to from another one; Enter and the space bar choose this one. */
export function neighbour(boxes: JQuery, box: JQuery, key: string): JQuery {
  const at = boxes.index(box);
  const ways: Record<string, JQuery | undefined> = {
    ArrowDown: boxes.eq(at + 1),
    ArrowUp: at ? boxes.eq(at - 1) : undefined,
    ArrowLeft: parentBox(box),
    ArrowRight: within(box).children(BOX).first() as JQuery,
    Home: boxes.first(),
    End: boxes.last(),
    Enter: box,
    ' ': box,
  };
  return ways[key] ?? ($() as JQuery);
}

/** So much of a box's height means beside it and not into it. */
const EDGE = 8;
/** So close to the outline's edge it scrolls. */
const MARGIN = 32;

interface Point {
  left: number;
  top: number;
}

function targetAt(outline: JQuery, source: Element, { left, top }: Point, mayHold: (box: JQuery) => boolean): Target | undefined {
  const under = document.elementsFromPoint(left, top).find((element) => outline[0].contains(element));
  const box = under ? boxAt(under) : ($() as JQuery);
  if (boxAt(source)[0]?.contains(box[0] ?? null)) return undefined; // into itself, or into what it holds
  if (!box.length) return { box, where: 'into' };
  const { top: from, bottom } = box[0].getBoundingClientRect();
  if (mayHold(box) && top - from > EDGE && bottom - top > EDGE) return { box, where: 'into' };
  return { box, where: top - from < (bottom - from) / 2 ? 'before' : 'after' };
}

const MARKS = 'drop-before drop-after drop-into';

/** `drop` gets the element that was dragged there: a tool, or the head of a box. */
export function takeDrops(outline: JQuery, mayHold: (box: JQuery) => boolean, drop: (source: Element, target: Target) => void): void {
  const clear = (): void => void outline.removeClass(MARKS).find(BOX).removeClass(MARKS);
  const scroller = outline.parent();
  start('droppable', scroller, {
    accept: '.tree-node, .control-head',
    onOver(source, point) {
      clear();
      const { top, bottom } = scroller[0].getBoundingClientRect();
      const beyond = Math.min(point.top - top - MARGIN, 0) + Math.max(point.top - bottom + MARGIN, 0);
      scroller[0].scrollTop += beyond / 2;
      const target = targetAt(outline, source, point, mayHold);
      if (target) (target.box.length ? target.box : outline).addClass(`drop-${target.where}`);
    },
    onLeave: clear,
    onDrop(source, point) {
      clear();
      const target = targetAt(outline, source, point, mayHold);
      if (target) drop(source, target);
    },
  } satisfies DropOptions);
}

export const makeMovable = (boxes: JQuery): void =>
  start('draggable', $(boxes).find('.control-head').addBack('.control-head'), { proxy: 'clone' });
