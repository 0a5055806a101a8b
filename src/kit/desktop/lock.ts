// Whether a record may be changed: that is asked while its user types already.
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { guard } from '../control/registry';

export interface Lock {
  state: 'asked' | 'granted' | 'refused' | 'failed';
  /** Why it is not granted. */
  words: string;
  /** Ends when the question is answered, or has failed. */
  answer?: Promise<void>;
  ask(): void;
}

/** The record as it stands now, or nothing when it may not be changed. With `isOpen` nobody has refused it: the question has failed. */
export type LockAnswer = (fresh: Row | null, isOpen?: boolean, words?: string) => void;

/** Asks at once, and again whenever it is told to; the newest answer counts. */
export function askBeside(element: Element, ask: (answer: LockAnswer) => void, refused: () => void): Lock {
  let newest = 0;
  const lock: Lock = {
    state: 'asked',
    words: '',
    ask() {
      newest += 1;
      const number = newest;
      lock.state = 'asked';
      lock.answer = new Promise((done) => {
        const answer: LockAnswer = (fresh, isOpen = false, words = '') => {
          const isNew = number === newest && lock.state === 'asked';
          if (isNew) Object.assign(lock, { state: isOpen ? 'failed' : fresh ? 'granted' : 'refused', words: words || text('notRead') });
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
  };
  lock.ask();
  return lock;
}
