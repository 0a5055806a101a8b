// Other windows may be missing, or belong to another site: then there is nothing there, and asking never throws.

type Members = Record<string, unknown>;

/** A member of the parent or top window, or undefined. */
export function memberOf<T = unknown>(which: 'parent' | 'top', name: string): T | undefined {
  try {
    return (window[which] as unknown as Members | null)?.[name] as T | undefined;
  } catch {
    return undefined;
  }
}

/** Calls a function of the parent or top window when it has one. */
export function callWindow(which: 'parent' | 'top', name: string, ...given: unknown[]): unknown {
  const member = memberOf(which, name);
  return typeof member === 'function' ? member(...given) : undefined;
}

/** What a page in a frame answers, when it has a function of that name. */
export function callFrame(frame: Window | null, name: string, ...given: unknown[]): unknown {
  try {
    return (frame as unknown as Record<string, (...given: unknown[]) => unknown>)[name](...given);
  } catch {
    return undefined;
  }
}

export const framesHere = (): Window[] => Array.from({ length: window.length }, (_, index) => window[index]);

/** The same of all frames in this window. */
export const callFrames = (name: string, ...given: unknown[]): unknown[] => framesHere().map((frame) => callFrame(frame, name, ...given));

/** Sends the parent or top window to another page; a foreign one can still be sent, though not read. */
export function openIn(which: 'parent' | 'top', address: string): void {
  (window[which] ?? window).location.href = address;
}
