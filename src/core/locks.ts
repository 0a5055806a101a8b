// The records that this page has locked. A lock ends with its session, and somebody else may have changed the record before the user was
// logged on again: so a save takes it anew, and where something has happened meanwhile the user is told first.

import { logonTime } from '../data/reader';
import { type ChangeSet, keysOf, type Row } from '../data/records';
import { text } from '../data/texts';
import type { LockResult } from '../data/wire/dialect';
import type { FailedRequest } from '../platform/requests';

interface Held {
  keys: string;
  lockType: string;
  /** As the server gave it with the lock. */
  row: Row;
  since: number;
}

/** Asks the server for a lock; `result` gets nothing when there is no answer that tells. */
export type AskLock = (name: string, keys: string, row: Row, lockType: string, result: (lock?: LockResult) => void) => void;

const sameText = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

export class HeldLocks {
  private readonly held = new Map<string, Held>();

  constructor(private readonly ask: AskLock) {}

  private id = (name: string, keys: string, row: Row): string => JSON.stringify([name, keysOf(row, keys)]);

  took(name: string, keys: string, lockType: string, row: Row): void {
    this.held.set(this.id(name, keys, row), { keys, lockType, row: { ...row }, since: Date.now() });
  }

  gave(name: string, keys: string, rows: readonly Row[]): void {
    for (const row of rows) this.held.delete(this.id(name, keys, row));
  }

  /** The locks of the rows that are to be saved, or were: a saved row is free. */
  private of(name: string, [master]: readonly ChangeSet[]): [id: string, lock: Held][] {
    const rows = [...(master?.updated ?? []), ...(master?.deleted ?? [])];
    return [...this.held].filter(([id, { keys }]) => rows.some((row) => this.id(name, keys, row) === id));
  }

  saved(name: string, changes: readonly ChangeSet[]): void {
    for (const [id] of this.of(name, changes)) this.held.delete(id);
  }

  /** Takes the locks of an earlier session anew. `go` gets what speaks against the save; it is told once. */
  renew(name: string, changes: readonly ChangeSet[], go: (objection?: FailedRequest) => void): void {
    const lost = this.of(name, changes).find(([, { since }]) => since < logonTime())?.[1];
    if (!lost) {
      go();
      return;
    }
    this.ask(name, lost.keys, lost.row, lost.lockType, (lock) => {
      const { row } = lost;
      lost.since = Date.now();
      if (lock && 'row' in lock) lost.row = { ...lock.row };
      if (lock && 'refused' in lock) go({ responseText: text(lock.refused) });
      else if (sameText(lost.row, row)) this.renew(name, changes, go);
      else go({ responseText: text('changedMeanwhile') });
    });
  }
}
