// A change that got no answer may have been made. What went out so is remembered, and a new row is looked for before it goes out again.
import type { FailedRequest } from '../../platform/requests';
import { isUnanswered } from '../answers';
import { type ChangeSet, type SavedSet, splitRemoteName } from '../records';
import { text } from '../texts';
import { deletionOf, doubtOf, setDoubt, unsureDeletions } from './doubts';
import type { Plan } from './plan';
import { knownOf, see, seeDeleted } from './seen';
import type { Server } from './server';

export { findByKeys, type Read, type Resemblance, tellingFields } from './byKeys';
export { type Doubt, doubtOf, noteMaster, passDoubt, setDoubt } from './doubts';
export { knownOf, seeAnswer } from './seen';
export type { Server } from './server';

/** Why nothing went out: what had to be read before has not come. */
export const reasonNotSent = (fault: FailedRequest | Error): FailedRequest => {
  if (fault instanceof Error) return { responseText: fault.message };
  return isUnanswered(fault) ? { responseText: text('notSent'), status: 0 } : fault;
};

const asTheyAre = (changes: ChangeSet[]): Plan => ({
  sets: changes,
  added: new Map(changes.flatMap(({ inserted = [] }) => inserted.map((row) => [row, row]))),
  answer: (saved) => saved,
});

/**
 * Saves change sets like `updateData`, and stores each new row once: one that went out before without an answer is looked for first, and
 * taken over when it is there. A failure without an answer has the status 0 and says that the changes may have been stored.
 */
export function saveOnce(server: Server, ...request: Parameters<Server['updateData']>): void {
  const [remoteName, changes, duplicateCheck, success, failure, completion] = request;
  const { module } = splitRemoteName(remoteName);
  const nameOf = ({ table }: ChangeSet): string => `${module}.${table}`;
  const newRows = changes.flatMap(({ inserted = [] }) => inserted);
  const rowsIn = (sets: readonly ChangeSet[], ...kinds: ('updated' | 'deleted')[]): string[] =>
    sets.flatMap((set) => kinds.flatMap((kind) => set[kind] ?? []).map((row) => deletionOf(nameOf(set), row))).filter(Boolean);
  const hasKeys = (set: ChangeSet): boolean => !!knownOf(nameOf(set)).keys;
  const deletions = rowsIn(changes, 'deleted');
  /** Ends the save without a request. */
  const end = (step: () => void): void => {
    try {
      step();
    } finally {
      completion?.();
    }
  };

  const send = ({ sets, added, answer }: Plan): void => {
    const doubts = changes.flatMap((set) => {
      const known = knownOf(nameOf(set));
      return (set.inserted ?? []).flatMap((row) => (added.has(row) ? { row, doubt: { ...known, sent: { ...added.get(row) } } } : []));
    });
    const stored = (saved: SavedSet[]): void => {
      for (const row of newRows) setDoubt(row, undefined);
      for (const one of deletions) unsureDeletions.delete(one);
      for (const set of sets) seeDeleted(nameOf(set), set.deleted ?? []);
      const now = answer(saved);
      for (const [i, set] of changes.entries()) see(nameOf(set), now[i]?.inserted ?? []);
      success(now);
    };
    const failed = (fault: FailedRequest): void => {
      const isLost = isUnanswered(fault);
      // A refused row is not stored, unless it was found to be before.
      for (const { row, doubt } of doubts) if (isLost || !doubtOf(row)?.record) setDoubt(row, isLost ? doubt : undefined);
      // After a refusal, too: somebody else may have deleted one of the rows.
      if (isLost) for (const one of deletions) unsureDeletions.add(one);
      else for (const one of rowsIn(sets.filter(hasKeys), 'updated', 'deleted')) unsureDeletions.add(one);
      failure?.(isLost ? { responseText: text('maybeStored'), status: 0 } : fault);
    };
    const isFound = !!newRows.length && !added.size;
    if (sets.length) server.updateData(remoteName, sets, duplicateCheck && !isFound, stored, failed, completion);
    else end(() => stored([]));
  };

  const isSure = ({ inserted = [], deleted = [] }: ChangeSet): boolean => ![...inserted, ...deleted].some(doubtOf);
  if (changes.every(isSure) && !deletions.some((one) => unsureDeletions.has(one))) {
    send(asTheyAre(changes));
    return;
  }
  const load = import('./again').catch(() => {
    throw { responseText: '', status: 0 } satisfies FailedRequest;
  });
  const plan = load.then(({ planAgain }) => planAgain(server, module, changes));
  void plan.then(send, (fault) => end(() => failure?.(reasonNotSent(fault))));
}
