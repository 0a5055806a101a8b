// What a press on the mouse goes on to: it takes the focus from a field first, and its button is looked for when it ends.

let pressed = false;
for (const type of ['mousedown', 'mouseup']) document.addEventListener(type, () => (pressed = type === 'mousedown'), true);

/** For what moves others when a field is left: nothing may do so until the press has ended, or it would miss its button. */
export function afterPress(work: () => void): void {
  if (pressed) document.addEventListener('mouseup', () => window.setTimeout(work), { once: true, capture: true });
  else work();
}

/** Until the answer is called, these parts of the page take neither presses nor keys. The keyboard stays where it is, and may leave. */
export function stopPresses(parts: readonly HTMLElement[]): () => void {
  const ended = new AbortController();
  const stop = (event: Event): void => {
    if ((event as KeyboardEvent).key === 'Tab') return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  for (const part of parts)
    for (const type of ['click', 'keydown']) part.addEventListener(type, stop, { capture: true, signal: ended.signal });
  return () => ended.abort();
}
