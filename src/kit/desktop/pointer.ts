// What is dragged follows the pointer, also over frames and out of the window.

/** Begins with a press; `moved` runs with the way since then. */
export function followPointer(press: PointerEvent, moved: (x: number, y: number) => void, ended?: () => void): void {
  const handle = press.currentTarget as HTMLElement;
  const move = ({ clientX, clientY }: PointerEvent): void => moved(clientX - press.clientX, clientY - press.clientY);
  handle.setPointerCapture(press.pointerId);
  handle.addEventListener('pointermove', move);
  const end = (): void => {
    handle.removeEventListener('pointermove', move);
    ended?.();
  };
  handle.addEventListener('lostpointercapture', end, { once: true });
}
