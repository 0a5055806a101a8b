// What a page's function reckons with before a save. Rows that could not be read must not count as none.
let missed: Set<object> | undefined;

/** Runs such a function, and tells which lists it has asked for rows that they still lack. */
export function watchMissed<T>(work: () => T): [result: T, lists: object[]] {
  const [around, own] = [missed, new Set<object>()];
  missed = own;
  try {
    return [work(), [...own]];
  } finally {
    missed = around;
  }
}

/** Lists that a page has asked for such rows at any other time. */
export const askedEarly = new WeakSet<object>();

export const noteMissed = (list: object): void => void (missed ?? askedEarly).add(list);
