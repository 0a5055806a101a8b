// Long lists enter the page in parts, so that it answers at once.

export interface Sizes {
  count: number;
  /** What is shown at once when there is more than `atOnce`, and how much follows in each later part. */
  first: number;
  atOnce: number;
  slice: number;
}

export interface Slices {
  /** Brings in what an operation needs now. */
  upTo(count: number): void;
  stop(): void;
}

export function inSlices({ count, first, atOnce, slice }: Sizes, add: (from: number, to: number) => void): Slices {
  let at = 0;
  let timer = 0;
  const upTo = (wanted: number): void => {
    const from = at;
    at = Math.max(at, Math.min(wanted, count));
    if (at > from) add(from, at);
  };
  const next = (): void => {
    upTo(at + slice);
    if (at < count) timer = window.setTimeout(next, 4);
  };
  upTo(count <= atOnce ? count : first);
  // Not an animation frame: a hidden frame of another site gets none.
  if (at < count) timer = window.setTimeout(next, 20);
  return { upTo, stop: () => window.clearTimeout(timer) };
}
