/*
 * Plays one slanting pen stroke on a canvas with synthetic pointer events, pressed, moved and
 * lifted in that order.
 */
import { expect, vi } from 'vitest';

/** Writes on the pad within the element, once it takes a hand. */
export async function draw(element: Element): Promise<void> {
  const canvas = element.querySelector('canvas') as HTMLCanvasElement;
  await vi.waitFor(() => expect(canvas.style.touchAction).toBe('none'));
  const { left, top } = canvas.getBoundingClientRect();
  // The stroke runs from (10, 25) to (60, 50), measured from the canvas's corner.
  const move = (target: EventTarget, type: string, x: number): boolean =>
    target.dispatchEvent(
      new PointerEvent(type, {
        clientX: left + x,
        clientY: top + 20 + x / 2,
        pointerId: 1,
        buttons: type === 'pointerup' ? 0 : 1,
        isPrimary: true,
        bubbles: true,
      }),
    );
  move(canvas, 'pointerdown', 10);
  // Events sent to the window don't reach listeners on the canvas.
  for (const x of [20, 40, 60]) move(window, 'pointermove', x);
  move(window, 'pointerup', 60);
}
