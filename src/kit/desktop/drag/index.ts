// Dragging: what can be moved, what takes it, and what is made wider by its edge.
import $ from 'jquery';
import { contextOf, guard } from '../../control/registry';
import { defineControl, optionsOf } from '../control';
import { followPointer } from '../pointer';

interface Position {
  left: number;
  top: number;
}

type Handler<Given extends unknown[], Result = void> = (this: JQuery, ...given: Given) => Result;

export interface DragOptions {
  /** The part by which it can be held, as a selector; without it anywhere. */
  handle?: string;
  /** So many pixels from its border it can't be held. */
  edge?: number;
  /** "clone" moves a copy of the element, a function the element that it answers; without it the element itself moves. */
  proxy?: 'clone' | Handler<[source: HTMLElement], JQuery>;
  /** The element returns to where it was. */
  revert?: boolean;
  /** Nobody can move it. */
  disabled?: boolean;
  /** The user begins to move it; `false` as its answer keeps it where it is. */
  onStart?: Handler<[], unknown>;
  /** It is being moved. May change the `position`, its `left` and `top`. */
  onDrag?: Handler<[position: Position]>;
  /** The user has let it go. */
  onStop?: Handler<[position: Position]>;
}

export interface DropOptions {
  /** The elements that can be dropped here, as a selector; without it all that can be moved. */
  accept?: string;
  /** Nothing can be dropped here. */
  disabled?: boolean;
  /** An element has been moved over this one. */
  onEnter?: Handler<[source: HTMLElement]>;
  /** It is being moved over this one. */
  onOver?: Handler<[source: HTMLElement, position: Position]>;
  /** It has been moved away again. */
  onLeave?: Handler<[source: HTMLElement]>;
  /** An element has been dropped here. `position` is that of the pointer in the window, `image` that of what has followed it. */
  onDrop?: Handler<[source: HTMLElement, position: Position, image: Position]>;
}

/** Parts of a page may be drawn smaller than they are. */
export const scaleOf = (element: HTMLElement): number => element.getBoundingClientRect().width / element.offsetWidth || 1;

/** So far the pointer goes before a press becomes a drag. */
const LEAST = 4;

const tell = (type: string, element: HTMLElement, name: string, ...given: unknown[]): unknown => {
  const handler = optionsOf(element, type)?.[name] as Handler<unknown[], unknown> | undefined;
  return guard(`${type} ${name}`, element, () => handler?.apply(contextOf(element), given), undefined);
};

const targets = new WeakSet<Element>();

/** The innermost element under the pointer that takes the source. */
function targetAt(source: HTMLElement, { clientX, clientY }: PointerEvent): HTMLElement | undefined {
  const under = document.elementsFromPoint(clientX, clientY);
  return under
    .flatMap((element) => (targets.has(element) && !source.contains(element) ? [element as HTMLElement] : []))
    .find((element) => {
      const { accept, disabled } = optionsOf<DropOptions>(element, 'droppable') ?? {};
      return !disabled && (!accept || source.matches(accept));
    });
}

const isAtBorder = (element: HTMLElement, { clientX, clientY }: PointerEvent, edge: number): boolean => {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  return Math.min(clientX - left, right - clientX, clientY - top, bottom - clientY) < edge;
};

interface Drag {
  source: HTMLElement;
  moved: JQuery;
  from: Position;
  at: Position;
  scale: number;
  over?: HTMLElement;
}

function begin(source: HTMLElement, { proxy }: DragOptions): Drag {
  const { left, top } = source.getBoundingClientRect();
  const moved =
    typeof proxy === 'function' ? proxy.call(contextOf(source), source) : proxy ? $(source).clone().removeAttr('id') : $(source);
  if (proxy) moved.css({ position: 'fixed', margin: 0, width: source.offsetWidth }).appendTo(source.closest('dialog') ?? document.body);
  const from = proxy ? { left, top } : { left: Number.parseFloat(moved.css('left')) || 0, top: Number.parseFloat(moved.css('top')) || 0 };
  if (!proxy && moved.css('position') === 'static') moved.css('position', 'relative');
  moved.addClass('is-dragged');
  return { source, moved, from, at: from, scale: proxy ? 1 : scaleOf(source) };
}

function follow(drag: Drag, event: PointerEvent, x: number, y: number): void {
  const { source, moved, from, scale } = drag;
  drag.at = { left: from.left + x / scale, top: from.top + y / scale };
  tell('draggable', source, 'onDrag', drag.at);
  moved.css({ ...drag.at });
  const over = targetAt(source, event);
  if (over !== drag.over) {
    if (drag.over) tell('droppable', drag.over, 'onLeave', source);
    if (over) tell('droppable', over, 'onEnter', source);
    drag.over = over;
  }
  if (over) tell('droppable', over, 'onOver', source, { left: event.clientX, top: event.clientY });
}

function end({ source, moved, from, at, over }: Drag, { proxy, revert }: DragOptions, point: Position): void {
  const { left, top } = moved[0].getBoundingClientRect();
  moved.removeClass('is-dragged');
  if (proxy) moved.remove();
  else if (revert) moved.css({ ...from });
  if (over) tell('droppable', over, 'onDrop', source, point, { left, top });
  tell('draggable', source, 'onStop', at);
}

function press(source: HTMLElement, down: PointerEvent): void {
  const options = optionsOf<DragOptions>(source, 'draggable') ?? {};
  const { handle, edge = 0, disabled } = options;
  const target = down.target as Element;
  if (down.button || disabled || (handle && !target.closest(handle)) || target.closest('input, select, textarea')) return;
  if (edge && isAtBorder(source, down, edge)) return; // a handle may stand beside it
  let drag: Drag | undefined;
  let last = down;
  const note = (event: PointerEvent): void => {
    last = event;
  };
  source.addEventListener('pointermove', note);
  followPointer(
    down,
    (x, y) => {
      if (!drag) {
        if (Math.hypot(x, y) < LEAST || tell('draggable', source, 'onStart') === false) return;
        drag = begin(source, options);
      }
      follow(drag, last, x, y);
    },
    () => {
      source.removeEventListener('pointermove', note);
      if (drag) end(drag, options, { left: last.clientX, top: last.clientY });
    },
  );
}

const change =
  (type: string, disabled: boolean) =>
  (set: JQuery): void => {
    for (const element of set.get()) Object.assign(optionsOf(element, type) ?? {}, { disabled });
  };
const switches = (type: string) => ({
  options: (set: JQuery): object => optionsOf(set, type) ?? {},
  enable: change(type, false),
  disable: change(type, true),
});

const draggable = switches('draggable');
defineControl<DragOptions>('draggable', {
  show(element, _options, standing) {
    if (standing) return;
    $(element).addClass('draggable');
    element.addEventListener('pointerdown', (event) => press(element, event));
  },
  methods: draggable,
});

const droppable = switches('droppable');
defineControl<DropOptions>('droppable', { show: (element) => void targets.add(element), methods: droppable });

export interface ResizeOptions {
  /** The least width, in pixels; 60 without it. */
  minWidth?: number;
  /** The greatest width, in pixels. */
  maxWidth?: number;
  /** By how many pixels at its right it can be held; 5 without it. */
  edge?: number;
  /** Nobody can change its width. */
  disabled?: boolean;
  /** The width is being changed. */
  onResize?: Handler<[width: number]>;
  /** The user has let the edge go. */
  onStop?: Handler<[width: number]>;
}

const resizable = switches('resizable');
defineControl<ResizeOptions>('resizable', {
  show(element, options, standing) {
    if (standing) return;
    const isHeld = ({ clientX }: PointerEvent): boolean =>
      !options.disabled && element.getBoundingClientRect().right - clientX <= (options.edge ?? 5);
    element.addEventListener('pointermove', (event) => element.classList.toggle('at-edge', isHeld(event)));
    element.addEventListener(
      'pointerdown',
      (event) => {
        if (event.button || !isHeld(event)) return;
        event.stopImmediatePropagation(); // the edge widens it, and does not move it
        const { minWidth = 60, maxWidth = Number.POSITIVE_INFINITY } = options;
        const from = element.offsetWidth;
        const scale = scaleOf(element);
        let width = from;
        followPointer(
          event,
          (x) => {
            width = Math.max(minWidth, Math.min(from + x / scale, maxWidth));
            $(element).css('width', width);
            tell('resizable', element, 'onResize', width);
          },
          () => void tell('resizable', element, 'onStop', width),
        );
      },
      true,
    );
  },
  methods: resizable,
});

declare module '../control' {
  interface Controls {
    draggable: typeof draggable;
    droppable: typeof droppable;
    resizable: typeof resizable;
  }
}
