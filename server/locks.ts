// Record locks: a row that one session edits can't be opened for editing by another.
import type { SqlValue } from 'sql.js';
import { localTime } from './clock.ts';

export interface Holder {
  id: string;
  user: string;
}

interface LockRow {
  LOCKID: string;
  TABLE_NAME: string;
  KEYS: string;
  USERID: string;
  LOCKTYPE: string;
  LOCKTIME: string;
}

export class Locks {
  private held = new Map<string, Holder & { kind: string; time: string }>();
  /** Rows with the sessions whose locks somebody else has ended: what they have on screen may be out of date. */
  private readonly lost = new Map<string, Set<string>>();

  private name = (table: string, keys: SqlValue[]): string => JSON.stringify([table, ...keys.map(String)]);

  /** Who else holds the row, if anyone. */
  other(table: string, keys: SqlValue[], holder: Holder): (Holder & { kind: string }) | undefined {
    const lock = this.held.get(this.name(table, keys));
    return lock && lock.id !== holder.id ? lock : undefined;
  }

  /** Whether somebody else has ended the holder's lock, and he has neither taken it anew nor given the row up. */
  hasLost(table: string, keys: SqlValue[], holder: Holder): boolean {
    return !!this.lost.get(this.name(table, keys))?.has(holder.id);
  }

  take(table: string, keys: SqlValue[], holder: Holder, kind: string): void {
    this.lost.get(this.name(table, keys))?.delete(holder.id);
    this.held.set(this.name(table, keys), { id: holder.id, user: holder.user, kind, time: localTime() });
  }

  release(table: string, keys: SqlValue[], holder: Holder): void {
    this.lost.get(this.name(table, keys))?.delete(holder.id);
    if (!this.other(table, keys, holder)) this.held.delete(this.name(table, keys));
  }

  /** As administrators see them. */
  all(): LockRow[] {
    return [...this.held].map(([LOCKID, { user, kind, time }]) => {
      const [TABLE_NAME, ...keys] = JSON.parse(LOCKID) as string[];
      return { LOCKID, TABLE_NAME, KEYS: keys.join(', '), USERID: user, LOCKTYPE: kind, LOCKTIME: time };
    });
  }

  /** Ends these very locks: by now somebody else may hold one of the rows. */
  free(rows: LockRow[]): void {
    for (const { LOCKID, USERID, LOCKTIME } of rows) {
      const lock = this.held.get(LOCKID);
      if (lock?.user !== USERID || lock.time !== LOCKTIME) continue;
      this.held.delete(LOCKID);
      this.lost.set(LOCKID, new Set(this.lost.get(LOCKID)).add(lock.id));
    }
  }

  releaseAll(holderId: string): void {
    for (const [name, lock] of this.held) if (lock.id === holderId) this.held.delete(name);
    for (const ids of this.lost.values()) ids.delete(holderId);
  }
}
