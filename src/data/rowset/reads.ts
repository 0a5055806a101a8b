// Numbered reads, for whoever shows what a source holds: of several under way only the newest one's answer is shown.
import type { FailedRequest } from '../../platform/requests';
import { splitRemoteName } from '../records';
import { countSaves, hasToWait, runAll } from './turns';

export interface ReadSteps<Answer> {
  success(answer: Answer): void;
  failure?(request: FailedRequest): void;
  /** Runs once for the newest read, also when it is given up; a read that a newer one has replaced ends nothing. */
  completion?(): void;
}

export class Reads<State extends { remoteName?: string } = { remoteName?: string }> {
  private newest = 0;
  private giveUp?: () => void;
  private waiting: (() => void)[] = [];

  constructor(readonly state: State) {}

  protected get table(): string {
    return splitRemoteName(this.state.remoteName ?? '').command;
  }

  /**
   * Numbers a read that `send` starts: of several under way only the newest one's steps run. It waits for the saves of its rows, whether they
   * succeed or not, and is sent once more when one has begun before the answer was there.
   */
  ask<Answer>(
    { success, failure, completion }: ReadSteps<Answer>,
    send: (success: (answer: Answer) => void, failure: (request: FailedRequest) => void, completion: () => void) => void,
  ): void {
    this.newest += 1;
    const number = this.newest;
    const ifNewest =
      <Given extends unknown[]>(step?: (...given: Given) => void) =>
      (...given: Given): void => {
        if (number === this.newest) step?.(...given);
      };
    const end = (): void => {
      this.giveUp = undefined;
      runAll([() => completion?.(), ...this.waiting.splice(0)]);
    };
    this.giveUp = end;
    const go = ifNewest((): void => {
      const saves = countSaves(this.table);
      let again = false;
      const answered = (answer: Answer): void => {
        again = saves !== countSaves(this.table);
        if (again) this.whenSaved(go);
        else success(answer);
      };
      send(
        ifNewest(answered),
        ifNewest(failure),
        ifNewest(() => again || end()),
      );
    });
    this.whenSaved(go);
  }

  /** Runs the read once no save of its rows is under way. */
  protected whenSaved(read: () => void): void {
    if (!hasToWait(this.table, () => this.whenSaved(read))) read();
  }

  /** Whether a read is under way or waits for a save. */
  get reading(): boolean {
    return !!this.giveUp;
  }

  /** Runs once nothing is being read. */
  whenRead(then: () => void): void {
    if (this.reading) this.waiting.push(() => this.whenRead(then));
    else then();
  }

  /** Ends when the rows that are on their way stand there, or can't come; nothing when none are. */
  get coming(): Promise<void> | undefined {
    return this.reading ? new Promise((done) => this.whenRead(done)) : undefined;
  }

  /** No answer of an earlier read will be shown. */
  forget(): void {
    this.newest += 1;
    this.giveUp?.();
  }
}
