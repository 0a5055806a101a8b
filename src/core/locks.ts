// The records that this page has locked. A lock ends with its session, and all pages of a browser share one: a second tab frees what this one
// has locked. Somebody may change the record then, so a save takes such a lock anew, and where something has happened the user is told first.

import { logonTime } from '../data/reader';
import { type ChangeSet, keysOf, type Row } from '../data/records';
import { noteSent, sentOf } from '../data/rowset/ownChanges';
import { text } from '../data/texts';
import type { Server } from '../data/unanswered';
import { idOf, knownOf, see } from '../data/unanswered/seen';
import type { LockResult } from '../data/wire/dialect';
import type { FailedRequest } from '../platform/requests';
import { inTurn } from '../platform/turns';

interface Held {
  keys: string;
  lockType: string;
  /** As the server gave it with the lock. */
  row: Row;
  since: number;
}

/** Older than any session. */
const LOST = -1;

/** Asks the server for a lock; `result` gets what speaks against the save when it doesn't answer. */
export type AskLock = (
  name: string,
  keys: string,
  row: Row,
  lockType: string,
  result: (lock: LockResult | { failed: FailedRequest }) => void,
) => void;

/** Gets what speaks against the save; it is told once. */
type Go = (objection?: FailedRequest) => void;

const sameText = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

const storedRows = ({ updated = [], deleted = [] }: ChangeSet): Row[] => [...updated, ...deleted];
const changedRows = ([master]: readonly ChangeSet[]): Row[] => (master ? storedRows(master) : []);

export class HeldLocks {
  private readonly held = new Map<string, Held>();
  /** Those that the server is being asked for. */
  private readonly asked = new Set<Held>();
  /** Tells what is freed or stored, each record by its keys. Those of two tables may be the same: a lock too many is only asked for again. */
  private readonly others = 'BroadcastChannel' in window ? new BroadcastChannel('freed') : undefined;

  constructor(
    private readonly ask: AskLock,
    private readonly server: Pick<Server, 'loadData'>,
  ) {
    this.others?.addEventListener('message', ({ data }: MessageEvent<string[]>) => this.lose(data));
  }

  private id = (name: string, keys: string, row: Row): string => JSON.stringify([name, keysOf(row, keys)]);

  private lose(records: string[]): void {
    for (const lock of [...this.held.values(), ...this.asked]) if (records.includes(idOf(lock.row, lock.keys))) lock.since = LOST;
  }

  /** The server has freed these records, or may have done so: no page has them locked any more. */
  private free(rows: readonly Row[], keys: string): void {
    const records = rows.map((row) => idOf(row, keys));
    if (!keys || !records.length) return;
    this.lose(records);
    this.others?.postMessage(records);
  }

  /** A lock is being asked for. Answers what takes the record that comes with it: what happens to that until then counts, too. */
  take(name: string, keys: string, lockType: string, row: Row): (fresh?: Row) => void {
    const lock: Held = { keys, lockType, row, since: Date.now() };
    this.asked.add(lock);
    return (fresh) => {
      this.asked.delete(lock);
      if (!fresh) return;
      see(name, [fresh], keys);
      this.held.set(this.id(name, keys, fresh), Object.assign(lock, { row: { ...fresh } }));
    };
  }

  /** Locks are being given back. Answers what is to be done when they are: until then one of the records may have been locked anew. */
  give(name: string, keys: string, rows: readonly Row[]): () => void {
    for (const row of rows) this.held.delete(this.id(name, keys, row));
    this.free(rows, keys);
    return () => this.free(rows, keys);
  }

  /** The locks of the rows that are to be saved, or were: a saved row is free. */
  private of(name: string, changes: readonly ChangeSet[]): [id: string, lock: Held][] {
    const rows = changedRows(changes);
    return [...this.held].filter(([id, { keys }]) => rows.some((row) => this.id(name, keys, row) === id));
  }

  saved(name: string, changes: readonly ChangeSet[]): void {
    for (const [id] of this.of(name, changes)) this.held.delete(id);
    this.free(changedRows(changes), knownOf(name).keys);
  }

  /** No answer has come to a save, which may have been done. */
  unsure(name: string, changes: readonly ChangeSet[]): void {
    for (const [id, lock] of this.of(name, changes))
      noteSent(lock.row, changedRows(changes).find((row) => this.id(name, lock.keys, row) === id) ?? {});
    this.free(changedRows(changes), knownOf(name).keys);
  }

  /** Whether the record is as it came with the lock, and its details as they were read, but for what the user's own saves have made of them. */
  private async isAsLeft(name: string, { row }: Held, fresh: Row, [, ...details]: readonly ChangeSet[]): Promise<boolean> {
    const isSame = sameText(row, fresh);
    if (!isSame && !sentOf(row)) return false;
    const hasDetails = details.some((set) => storedRows(set).length);
    if (isSame && !hasDetails) return true;
    const { areAsRead, isOwnWork } = await import('../data/unanswered/asRead');
    return (isSame || isOwnWork(row, fresh)) && areAsRead(this.server, name, details);
  }

  /**
   * What a save begins with each time that it goes out, and what follows when it is over. Of the windows that have its record open only one saves
   * it at a time, or neither would know of the other's changes.
   */
  turnFor(name: string, changes: readonly ChangeSet[]): { begin(go: Go): void; end(): void } {
    let endTurn: (() => void) | undefined;
    return {
      begin: (go) => {
        const renew = (): void => this.renew(name, changes, go);
        const records = this.of(name, changes).map(([, { row, keys }]) => idOf(row, keys));
        if (endTurn) renew();
        else
          inTurn(
            records.map((record) => `save ${record}`),
            ({ end, isNext }) => {
              endTurn = end;
              if (isNext) this.lose(records);
              renew();
            },
          );
      },
      end: () => endTurn?.(),
    };
  }

  /** Takes lost locks anew. */
  private renew(name: string, changes: readonly ChangeSet[], go: Go): void {
    const lost = this.of(name, changes).find(([, { since }]) => since < logonTime())?.[1];
    if (!lost) {
      go();
      return;
    }
    lost.since = Date.now(); // another page may free it while the server is asked
    this.ask(name, lost.keys, lost.row, lost.lockType, async (lock) => {
      if (!('row' in lock)) {
        lost.since = LOST;
        go('failed' in lock ? lock.failed : { responseText: text(lock.refused) });
        return;
      }
      const isSame = await this.isAsLeft(name, lost, lock.row, changes).catch(() => false);
      lost.row = { ...lock.row };
      if (isSame) this.renew(name, changes, go);
      else go({ responseText: text('changedMeanwhile'), fresh: lock.row });
    });
  }
}
