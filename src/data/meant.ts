// What somebody meant who misspelt a name.

/** How many signs must be added, taken, changed or swapped to make one word of another. */
function distance(from: string, to: string): number {
  const rows = [Array.from({ length: to.length + 1 }, (_, j) => j)];
  for (let i = 1; i <= from.length; i++) {
    rows[i] = [i];
    for (let j = 1; j <= to.length; j++) {
      const same = from[i - 1] === to[j - 1] ? 0 : 1;
      rows[i][j] = Math.min(rows[i - 1][j] + 1, rows[i][j - 1] + 1, rows[i - 1][j - 1] + same);
      if (i > 1 && j > 1 && from[i - 1] === to[j - 2] && from[i - 2] === to[j - 1])
        rows[i][j] = Math.min(rows[i][j], rows[i - 2][j - 2] + 1);
    }
  }
  return rows[from.length][to.length];
}

/** The known name that was meant, if any is near. */
export function meant(name: string, known: readonly string[]): string | undefined {
  if (known.includes(name)) return undefined;
  const plain = name.toLowerCase();
  const far = (one: string): number => distance(plain, one.toLowerCase());
  const [nearest] = [...known].sort((a, b) => far(a) - far(b));
  return nearest && far(nearest) <= Math.min(2, Math.floor(name.length / 4)) ? nearest : undefined;
}
