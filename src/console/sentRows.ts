// Rows that go out to be stored. Until they are read again nobody knows which of the values that have gone out is there: what is changed back by
// then is a change, too.

import { pick, type Row } from '../data/records';
import { AS_READ, SENT } from '../data/rowMarks';
import { changedIn, noteSent as note, originals, sentOf } from '../data/rowset/ownChanges';

export { forgetSent } from '../data/rowset/ownChanges';

export interface Changes {
  deleted: Row[];
  updated: Row[];
  inserted: Row[];
}

type AsRead = (row: Row) => Row;

/** What a row had when it was read; nothing for a new one. */
const asKnown: AsRead = (row) => originals.get(row) ?? {};

/** What has been changed here, or has gone out before: all else may be another one's by now. */
export const ownChanges = (row: Row, former = asKnown(row)): Row => pick(row, changedIn(row, former, sentOf(row)));

export function noteSent({ inserted, updated }: Pick<Changes, 'inserted' | 'updated'>, asRead = asKnown): void {
  for (const row of inserted) note(row, ownChanges(row, {}));
  for (const row of updated) note(row, ownChanges(row, asRead(row)));
}

/** The changes as they go to a server that marks the rows which it gives, as these `shown`: it is told what has gone out since. */
export function withSent(changes: Changes, shown: readonly Row[]): Changes {
  const { deleted, updated, inserted } = changes;
  if (![...shown, ...updated, ...deleted].some((row) => AS_READ in row)) return changes;
  const marked = (row: Row): Row => (sentOf(row) ? { ...row, [SENT]: Object.fromEntries(sentOf(row) ?? []) } : row);
  const wentBefore = (row: Row): boolean => [...(sentOf(row)?.values() ?? [])].some(({ length }) => length > 1);
  return {
    deleted: deleted.map(marked),
    updated: updated.map(marked),
    inserted: inserted.map((row) => (wentBefore(row) ? marked(row) : row)),
  };
}
