// One save at a time: a save asked for while another is under way follows with what is left.
import type { FailedRequest } from '../../platform/requests';
import type { ChangeSet, Row } from '../records';
import { isTouched, rowsOfChanges, type Sender, sendChanges } from './sending';

export interface Save {
  /** What to send, one entry for each request; an entry is asked for its change sets right before it goes. */
  requests(): (() => ChangeSet[])[];
  saved?(sent: ChangeSet[]): void;
  failed?(request: FailedRequest, sent: ChangeSet[]): void;
  /** All went well, or there was nothing to send. */
  done?(): void;
}

const leaveOut = (changes: ChangeSet[], refused: Set<Row>): ChangeSet[] => {
  if (!refused.size) return changes;
  const left = (rows: Row[] = []): Row[] => rows.filter((row) => !refused.has(row));
  return changes
    .map(({ table, inserted, updated, deleted }) => ({ table, inserted: left(inserted), updated: left(updated), deleted: left(deleted) }))
    .filter((set) => rowsOfChanges([set]).length);
};

export class SaveQueue {
  private running = false;
  private failed = false;
  private next: Save[] = [];
  private waiting: ((ok: boolean) => void)[] = [];
  /** Told when a save begins and when the last one that followed it has ended. */
  onBusy?: (busy: boolean) => void;

  constructor(
    private readonly sender: Sender,
    private readonly remoteName: () => string,
  ) {}

  get busy(): boolean {
    return this.running;
  }

  add(save: Save): void {
    if (this.running) this.next.push(save);
    else this.start([save], new Set());
  }

  /** Runs at once when no save is under way, else when the last one has ended; with false when one of them failed. */
  whenIdle(then: (ok: boolean) => void): void {
    if (this.running) this.waiting.push(then);
    else then(true);
  }

  /** Several saves that waited go as one. Rows that were just refused are not sent again unless they were changed meanwhile. */
  private start(saves: Save[], refused: Set<Row>): void {
    const last = saves[saves.length - 1];
    const requests = last.requests();
    let sent = false;
    const step = (): void => {
      const changes = this.take(requests, refused);
      if (!changes) this.end(saves, sent || !refused.size);
      else if (!this.remoteName()) this.end(saves, false);
      else {
        sent = true;
        this.send(last, changes, (now) => (now ? this.end(saves, false, now) : step()));
      }
    };
    step();
  }

  /** The change sets of the next request that has any. */
  private take(requests: (() => ChangeSet[])[], refused: Set<Row>): ChangeSet[] | undefined {
    for (let request = requests.shift(); request; request = requests.shift()) {
      const changes = leaveOut(request(), refused);
      if (changes.length) return changes;
    }
    return undefined;
  }

  /** `then` gets the refused rows, or nothing after a success. */
  private send(save: Save, changes: ChangeSet[], then: (refused?: Set<Row>) => void): void {
    if (!this.running) this.onBusy?.(true);
    this.running = true;
    let refused: Set<Row> | undefined = new Set(rowsOfChanges(changes));
    sendChanges(this.sender, this.remoteName(), changes, {
      success: () => {
        refused = undefined;
        save.saved?.(changes);
      },
      failure: (request) => {
        this.failed = true;
        refused = new Set(rowsOfChanges(changes).filter((row) => !isTouched(row)));
        save.failed?.(request, changes);
      },
      completion: () => then(refused),
    });
  }

  private end(saves: Save[], ok: boolean, refused = new Set<Row>()): void {
    const wasRunning = this.running;
    if (ok) for (const save of saves) save.done?.();
    if (!wasRunning) return; // nothing was sent; `done` may have begun a save of its own
    const { next, waiting, failed } = this;
    this.next = [];
    if (next.length) {
      this.start(next, refused);
      return;
    }
    this.running = false;
    this.failed = false;
    this.waiting = [];
    this.onBusy?.(false);
    for (const then of waiting) then(!failed);
  }
}
