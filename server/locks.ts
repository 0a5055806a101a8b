// Record locks: a row that one session edits can't be opened for editing by another.
import type { SqlValue } from 'sql.js';

export interface Holder {
  id: string;
  user: string;
}

export class Locks {
  private held = new Map<string, Holder & { kind: string }>();

  private name = (table: string, keys: SqlValue[]): string => JSON.stringify([table, ...keys.map(String)]);

  /** Who else holds the row, if anyone. */
  other(table: string, keys: SqlValue[], holder: Holder): (Holder & { kind: string }) | undefined {
    const lock = this.held.get(this.name(table, keys));
    return lock && lock.id !== holder.id ? lock : undefined;
  }

  take(table: string, keys: SqlValue[], holder: Holder, kind: string): void {
    this.held.set(this.name(table, keys), { ...holder, kind });
  }

  release(table: string, keys: SqlValue[], holder: Holder): void {
    if (!this.other(table, keys, holder)) this.held.delete(this.name(table, keys));
  }

  releaseAll(holderId: string): void {
    for (const [name, lock] of this.held) if (lock.id === holderId) this.held.delete(name);
  }
}
