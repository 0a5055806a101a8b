// Rows that go out to be stored. Until they are read again nobody knows which of the values that have gone out is there: what is changed back by
// then is a change, too.

import type { Row } from '../data/records';
import { AS_READ, SENT } from '../data/rowMarks';
import { originals } from '../data/rowset/ownChanges';

export interface Changes {
  deleted: Row[];
  updated: Row[];
  inserted: Row[];
}

type AsRead = (row: Row) => Row;

const sent = new WeakMap<Row, Record<string, unknown[]>>();

/** A column may have the name of something that every object has. */
const sentIn = (row: Row, name: string): unknown[] | undefined => {
  const values = sent.get(row) ?? {};
  return Object.keys(values).includes(name) ? values[name] : undefined;
};

/** What a row had when it was read; nothing for a new one. */
const asKnown: AsRead = (row) => originals.get(row) ?? {};
const isOther = (one: unknown, other: unknown): boolean => `${one ?? ''}` !== `${other ?? ''}`;

/** What has been changed here, or has gone out before: all else may be another one's by now. */
export const ownChanges = (row: Row, former = asKnown(row)): Row =>
  Object.fromEntries(Object.entries(row).filter(([name, value]) => !!sentIn(row, name) || isOther(value, former[name])));

export function noteSent({ inserted, updated }: Pick<Changes, 'inserted' | 'updated'>, asRead = asKnown): void {
  const note = (row: Row, former: Row): void => {
    const more = Object.entries(ownChanges(row, former)).map(([name, value]) => [name, [...(sentIn(row, name) ?? []), value]]);
    sent.set(row, { ...sent.get(row), ...Object.fromEntries(more) });
  };
  for (const row of inserted) note(row, {});
  for (const row of updated) note(row, asRead(row));
}

/** What is stored of the row is known again. */
export const forgetSent = (row: Row): void => void sent.delete(row);

/** The changes as they go to a server that marks the rows which it gives, as these `shown`: it is told what has gone out since. */
export function withSent(changes: Changes, shown: readonly Row[]): Changes {
  const { deleted, updated, inserted } = changes;
  if (![...shown, ...updated, ...deleted].some((row) => AS_READ in row)) return changes;
  const marked = (row: Row): Row => (sent.has(row) ? { ...row, [SENT]: sent.get(row) } : row);
  const wentBefore = (row: Row): boolean => Object.values(sent.get(row) ?? {}).some(({ length }) => length > 1);
  return {
    deleted: deleted.map(marked),
    updated: updated.map(marked),
    inserted: inserted.map((row) => (wentBefore(row) ? marked(row) : row)),
  };
}
