// One save at a time: a save asked for while another is under way follows with what is left.
import type { FailedRequest } from '../../platform/requests';
import { isRefusal } from '../answers';
import type { ChangeSet, Row } from '../records';
import { reasonNotSent } from '../unanswered';
import { partsOf, withHeads } from './division';
import { isTouched, rowsOfChanges, type Sender, sendChanges } from './sending';
import { runAll } from './turns';
import { noteUnstored, reasonFor } from './unstored';

export interface Save {
  /** What to send, one request after the other: each is asked for right before it goes. */
  requests(): Iterable<ChangeSet[]>;
  /** The rows are saved one by one as they are changed: what is refused holds nothing else back. */
  isApart?: boolean;
  /** Nobody has pressed for it: what was refused before stays out. */
  isAutomatic?: boolean;
  /** What comes before these go out; nothing when they can go at once. */
  prepared?(changes: ChangeSet[]): Promise<void> | undefined;
  saved?(sent: ChangeSet[]): void;
  /** A failure as its user is to read it. */
  words?(request: FailedRequest, sent: ChangeSet[]): FailedRequest;
  failed?(request: FailedRequest, sent: ChangeSet[]): void;
  /** It is over; `ok` when all went well, or there was nothing to send. */
  ended?(ok: boolean): void;
}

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
  private start(saves: Save[], justRefused: ReadonlySet<Row>): void {
    const last = saves[saves.length - 1];
    const isAutomatic = saves.every((save) => save.isAutomatic);
    const isApart = saves.every((save) => save.isApart);
    const isReady = (row: Row): boolean => !justRefused.has(row) && !(isAutomatic && reasonFor(row)?.isRefused);
    let requests: Iterator<ChangeSet[]> | undefined;
    /** What was refused together, to be tried one by one. */
    const parts: ChangeSet[][] = [];
    const refused = new Set<Row>();
    let sent = false;

    const take = (): ChangeSet[] => {
      requests ??= last.requests()[Symbol.iterator]();
      const { done, value } = requests.next();
      if (done) return [];
      const changes = withHeads(value, isReady);
      return changes.length ? changes : take();
    };
    /** Answers whether the other requests go out all the same. */
    const fail = (failure: FailedRequest, changes: ChangeSet[]): boolean => {
      const request = last.words?.(failure, changes) ?? failure;
      const goesOn = isApart && isRefusal(request);
      const several = goesOn ? partsOf(changes) : [];
      if (several.length > 1) parts.push(...several);
      else {
        this.failed = true;
        const rows = rowsOfChanges(changes).filter((row) => !isTouched(row));
        for (const row of rows) refused.add(row);
        noteUnstored(rows, request);
        last.failed?.(request, changes);
      }
      return goesOn;
    };
    /** A page's own code has a say in what waits: when it throws, the save ends. */
    const following = (): ChangeSet[] => {
      try {
        return parts.shift() ?? take();
      } catch (error) {
        this.end(saves, false, refused);
        throw error;
      }
    };
    const step = (): void => {
      const changes = following();
      if (!changes.length || !this.remoteName()) {
        this.end(saves, !changes.length && !refused.size && (sent || isAutomatic || !justRefused.size), refused);
        return;
      }
      if (!this.running) this.onBusy?.(true);
      this.running = true;
      sent = true;
      let goesOn = false;
      const steps = {
        success: () => {
          goesOn = true;
          last.saved?.(changes);
        },
        failure: (request: FailedRequest) => {
          goesOn = fail(request, changes);
        },
        completion: () => (goesOn ? step() : this.end(saves, false, refused)),
      };
      const send = (): void => sendChanges(this.sender, this.remoteName(), changes, steps);
      const notSent = (fault: FailedRequest | Error): void => runAll([() => steps.failure(reasonNotSent(fault)), steps.completion]);
      const answer = last.prepared?.(changes);
      if (answer) void answer.then(send, notSent);
      else send();
    };
    step();
  }

  private end(saves: Save[], ok: boolean, refused: ReadonlySet<Row>): void {
    const wasRunning = this.running;
    const told = saves.map((save) => () => save.ended?.(ok));
    runAll(wasRunning ? [...told, () => this.goOn(refused)] : told); // else nothing was sent, and `ended` may have begun a save of its own
  }

  private goOn(refused: ReadonlySet<Row>): void {
    const { next, waiting, failed } = this;
    this.next = [];
    if (next.length) {
      this.start(next, refused);
      return;
    }
    this.running = false;
    this.failed = false;
    this.waiting = [];
    runAll([() => this.onBusy?.(false), ...waiting.map((then) => () => then(!failed))]);
  }
}
