/** A text that is cut off can be read whole when the pointer rests on it. `parts` are those that may hold one. */
export function tellWhole({ target }: { target: unknown }, parts: string): void {
  const part = (target as Element).closest<HTMLElement>(parts);
  if (part && !part.title && part.scrollWidth > part.clientWidth) part.title = part.textContent ?? '';
}
