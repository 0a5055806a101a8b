// Whether a record may be changed: that is asked while its user types already.
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { guard } from '../control/registry';

export interface Lock {
  state: 'asked' | 'granted' | 'refused' | 'failed';
  /** Asks anew, as for a record that the server has freed. */
  ask(): void;
  /** Ends when the question is answered. One that has failed is asked once more, until its user has been told. */
  pending(): Promise<void> | undefined;
  /** What speaks against a save, in words; empty when nothing does. */
  fault(): string;
}

/** The record as it stands now, or nothing when it may not be changed. With `isOpen` nobody has refused it: the question has failed. */
export type LockAnswer = (fresh: Row | null, isOpen?: boolean, words?: string) => void;

/** Asks at once, and again whenever it is told to; the newest answer counts. */
export function askBeside(element: Element, ask: (answer: LockAnswer) => void, refused: () => void): Lock {
  let [newest, isRetried, reason] = [0, false, ''];
  let answered: Promise<void> | undefined;
  const lock: Lock = {
    state: 'asked',
    ask() {
      newest += 1;
      const number = newest;
      lock.state = 'asked';
      answered = new Promise((done) => {
        const answer: LockAnswer = (fresh, isOpen = false, words = '') => {
          const isNew = number === newest && lock.state === 'asked';
          if (isNew) [lock.state, reason] = [isOpen ? 'failed' : fresh ? 'granted' : 'refused', words || text('notRead')];
          if (isNew && !fresh && !isOpen) refused();
          done();
        };
        const go = (): true => {
          ask(answer);
          return true;
        };
        if (!guard('lock', element, go, false)) answer(null, true);
      });
    },
    pending() {
      if (lock.state === 'failed' && !isRetried) {
        isRetried = true;
        lock.ask();
      }
      return lock.state === 'asked' ? answered : undefined;
    },
    fault() {
      isRetried = false;
      return lock.state === 'failed' ? reason : '';
    },
  };
  lock.ask();
  return lock;
}
