import $ from 'jquery';

const THRESHOLD = 50;

/** Runs after a sideways swipe over more than 50 pixels on one of the elements. */
export function onSwipe(selector: string, direction: 'left' | 'right', run: () => void): void {
  for (const element of $(selector).get()) {
    let start: Touch | undefined;
    element.addEventListener('touchstart', ({ changedTouches }) => (start = changedTouches[0]), { passive: true });
    element.addEventListener('touchend', ({ changedTouches: [end] }) => {
      if (!start) return;
      const across = (end.clientX - start.clientX) * (direction === 'left' ? -1 : 1);
      if (across > THRESHOLD && across > Math.abs(end.clientY - start.clientY)) run();
    });
  }
}
