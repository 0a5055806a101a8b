// Cards are dragged by their headers: with the mouse at once, with a finger after holding still (else the page scrolls),
// and with the arrow keys.
import $ from 'jquery';
import { type DragAction, drop } from './placement';
import { allCards, isHidden, neighbours, reorder, sortByIndex } from './state';

const HOLD = 250;
const STILL = 8;
const EDGE = 50;

interface Drag {
  container: HTMLElement;
  card: HTMLElement;
  ghost: JQuery;
  /** Where the pointer holds the header. */
  grip: { x: number; y: number };
  over?: HTMLElement;
}

let drag: Drag | undefined;
let hold = 0;
let pressed: PointerEvent | undefined;

function dropOn(card: HTMLElement, target: HTMLElement): void {
  const cards = neighbours(card);
  reorder(cards, (order, of) => drop(order, of(card), of(target), $.fn.card.defaults.dragAction as DragAction));
  $.fn.card.save();
  cards.card('relocation');
}

function end(): void {
  window.clearTimeout(hold);
  if (!drag) return;
  drag.ghost.remove();
  $(drag.container).removeClass('dragging').find('.dropover').removeClass('dropover');
  drag = undefined;
}

function follow({ clientX, clientY, pageX, pageY }: PointerEvent): void {
  if (!drag) return;
  const { container, card, ghost, grip } = drag;
  const box = container.getBoundingClientRect();
  if (clientX < box.left || clientX > box.right || clientY < box.top || clientY > box.bottom) {
    end();
    return;
  }
  ghost.css({ left: clientX - box.left - grip.x, top: clientY - box.top - grip.y });
  const under = $.fn.card.getCardByPosition(container, { left: pageX, top: pageY })[0];
  drag.over = under === card ? undefined : under;
  allCards().removeClass('dropover');
  $(drag.over ?? []).addClass('dropover');
  if (clientY < EDGE) window.scrollBy(0, -EDGE / 4);
  else if (clientY > window.innerHeight - EDGE) window.scrollBy(0, EDGE / 4);
}

function begin(header: HTMLElement, event: PointerEvent): void {
  const card = header.parentElement as HTMLElement;
  const container = card.parentElement as HTMLElement;
  const box = header.getBoundingClientRect();
  const ghost = $('<div></div>').addClass(card.className).addClass('card-drag').append($(header).clone());
  ghost.width($.fn.card.defaults.width).appendTo($(container).addClass('dragging'));
  drag = { container, card, ghost, grip: { x: event.clientX - box.left, y: event.clientY - box.top } };
  header.setPointerCapture?.(event.pointerId);
  follow(event);
}

function press(event: PointerEvent): void {
  const header = event.target as HTMLElement;
  if (!header.matches('.card-header') || event.button !== 0 || !event.isPrimary) return;
  end();
  if (event.pointerType !== 'touch') begin(header, event);
  else hold = window.setTimeout(() => begin(header, event), HOLD);
  pressed = event;
}

function travel(event: PointerEvent): void {
  if (drag) follow(event);
  else if (pressed && Math.hypot(event.clientX - pressed.clientX, event.clientY - pressed.clientY) > STILL) window.clearTimeout(hold);
}

function release(): void {
  const { card, over } = drag ?? {};
  end();
  if (card && over) dropOn(card, over);
}

const STEPS: Record<string, number> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 };

function moveByKey(event: JQuery.KeyDownEvent): void {
  const step = STEPS[event.key];
  if (!step || !(event.target as Element).matches('.card-header')) return;
  event.preventDefault();
  const card = event.target.parentElement as HTMLElement;
  const shown = sortByIndex(neighbours(card)).filter((other) => !isHidden(other));
  const target = shown[shown.indexOf(card) + step];
  if (!target) return;
  dropOn(card, target);
  card.scrollIntoView({ block: 'nearest' });
}

export function bindDragging(containers: JQuery): void {
  containers.off('.cards').on('keydown.cards', moveByKey);
  for (const container of containers.get()) {
    container.addEventListener('pointerdown', press);
    container.addEventListener('pointermove', travel);
    container.addEventListener('pointerup', release);
    container.addEventListener('pointercancel', end);
    // a finger that drags a card doesn't scroll the page, and holding it opens no menu
    container.addEventListener('touchmove', (event) => drag && event.cancelable && event.preventDefault(), { passive: false });
    container.addEventListener('contextmenu', (event) => drag && event.preventDefault());
  }
}
