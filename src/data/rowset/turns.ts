// Reads and saves of the same table take turns: what the server answers beside a save may be older than it, and the next edit would send the
// old values back.

/** The saves under way, each with the tables whose rows it changes. */
const saves = new Set<readonly string[]>();
/** How many saves each table has had. */
const counts = new Map<string, number>();
let waiting: (() => void)[] = [];

export const countSaves = (table: string): number => counts.get(table) ?? 0;

/** Runs every step, also when one of them throws. */
export function runAll(steps: (() => void)[]): void {
  const step = steps.shift();
  if (!step) return;
  try {
    step();
  } finally {
    runAll(steps);
  }
}

/** Gives the step that ends the save; then the reads go that have waited for it. */
export function beginSave(tables: readonly string[]): () => void {
  saves.add(tables);
  for (const table of tables) counts.set(table, countSaves(table) + 1);
  return () => {
    if (!saves.delete(tables)) return;
    const steps = waiting;
    waiting = [];
    runAll(steps);
  };
}

/** Whether a read of the table has to wait; `again` runs when a save has ended, and asks anew. */
export function hasToWait(table: string, again: () => void): boolean {
  const waits = [...saves].some((tables) => tables.includes(table));
  if (waits) waiting.push(again);
  return waits;
}
