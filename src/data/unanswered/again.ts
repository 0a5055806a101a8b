// A save some of whose rows went out before without an answer: what is left to be sent of it. Pages fetch this when it happens.
import { type ChangeSet, keysOf } from '../records';
import { doubtOf, setDoubt } from './doubts';
import { type Plan, planFor } from './plan';
import { knownOf } from './seen';
import { askerOf, readerOf, type Server } from './server';
import { settle } from './settle';

export async function planAgain(server: Server, module: string, changes: readonly ChangeSet[]): Promise<Plan> {
  const keysFor = ({ table }: ChangeSet): string => knownOf(`${module}.${table}`).keys;
  const outcome = await settle(module, changes, readerOf(server), askerOf(server));
  for (const set of changes) {
    for (const row of set.inserted ?? []) {
      const [doubt, record] = [doubtOf(row), outcome.records.get(row) ?? outcome.replaced.get(row)];
      if (doubt && record) setDoubt(row, { ...doubt, record: keysOf(record, keysFor(set)) });
    }
  }
  return planFor(changes, keysFor, outcome);
}
