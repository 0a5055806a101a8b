// What a save needs besides its change sets: the way to the server, and to the user.
import type { FailedRequest } from '../../platform/requests';
import type { ChangeSet, DatasetResult, DuplicateCheck, LoadParams, SavedSet } from '../records';
import type { Read, Resemblance } from './byKeys';
import { see } from './seen';

/** A page's `$` is one. */
export interface Server {
  updateData(
    remoteName: string,
    changes: ChangeSet[],
    duplicateCheck: DuplicateCheck,
    success: (saved: SavedSet[]) => void,
    failure?: (request: FailedRequest) => void,
    completion?: () => void,
  ): void;
  loadData(
    remoteName: string,
    params: LoadParams,
    // biome-ignore lint/suspicious/noExplicitAny: the answer is a dataset, or a bare list when the caller asked for no total
    success: (answer: any) => void,
    failure?: (request: FailedRequest) => void,
  ): void;
  /** Asks the user whether a record on the server is the one that he has entered. */
  askIfSame(resemblance: Resemblance, answer: (same: boolean) => void): void;
}

/** Each question is sent once; its answer also tells the keys of the table. */
export function readerOf(server: Pick<Server, 'loadData'>): Read {
  const answers = new Map<string, Promise<DatasetResult>>();
  return (remoteName, params) => {
    const question = JSON.stringify([remoteName, params]);
    let answer = answers.get(question);
    if (!answer) {
      answer = new Promise((done, failed) => server.loadData(remoteName, params, done, failed));
      answers.set(question, answer);
      void answer.then(({ keys }) => see(remoteName, [], keys)).catch(() => undefined); // whoever asked hears of a failure
    }
    return answer;
  };
}

/** A record that is not the user's is known from then on. */
export const askerOf =
  (server: Server) =>
  (resemblance: Resemblance): Promise<boolean> =>
    new Promise((done) => {
      server.askIfSame(resemblance, (isSame) => {
        if (!isSame) see(resemblance.remoteName, [resemblance.stored]);
        done(isSame);
      });
    });
