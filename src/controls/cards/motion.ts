// How cards move. A card stands at its new place at once, and only its picture travels there, so that nothing is laid out on the way.
import $ from 'jquery';
import type { CardPlace } from './placement';
import { isHidden } from './state';

const running = new WeakMap<Element, Animation>();

export const duration = (): number => (window.matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : $.fn.card.defaults.animateSpeed);

/** Runs a step when the animations that start now have ended. */
export const afterwards = (step: () => void): void => void window.setTimeout(step, duration());

function play(element: HTMLElement, frames: Keyframe[]): void {
  running.get(element)?.cancel();
  if (duration()) running.set(element, element.animate(frames, { duration: duration(), easing: 'cubic-bezier(0.2, 0.7, 0.3, 1)' }));
}

export const put = (element: HTMLElement, { left, top }: CardPlace): void =>
  void Object.assign(element.style, { left: `${left}px`, top: `${top}px` });

/** Answers whether the card had to move. */
export function travel(element: HTMLElement, to: CardPlace): boolean {
  if (element.style.left === `${to.left}px` && element.style.top === `${to.top}px`) return false;
  const from = element.getBoundingClientRect();
  running.get(element)?.cancel();
  put(element, to);
  const now = element.getBoundingClientRect();
  play(element, [{ transform: `translate(${from.left - now.left}px, ${from.top - now.top}px)` }, { transform: 'none' }]);
  return true;
}

const SMALL: Keyframe = { transform: 'scale(0)', opacity: 0 };
const FULL: Keyframe = { transform: 'none', opacity: 1 };

/** From nothing at the centre of its place to full size. */
export function grow(element: HTMLElement, at: CardPlace): void {
  put(element, at);
  element.classList.remove('card-hidden');
  play(element, [SMALL, FULL]);
}

export function shrink(element: HTMLElement): void {
  play(element, [FULL, SMALL]);
  afterwards(() => {
    if (isHidden(element)) element.classList.add('card-hidden'); // and not shown again meanwhile
  });
}
