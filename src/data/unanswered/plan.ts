// What goes out of a save whose rows may have been stored before, and what its caller is told: that all of it has been stored now.
import { type ChangeSet, keyFields, type Row, type SavedSet } from '../records';
import { toSend } from '../rowset/ownChanges';
import { doubtOf } from './doubts';
import { idOf } from './seen';
import type { Outcome } from './settle';

export interface Plan {
  sets: ChangeSet[];
  /** The new rows among it, each with the one that goes in its place. */
  added: Map<Row, Row>;
  /** The caller's own change sets, with the rows as the server has them. */
  answer(saved: SavedSet[]): SavedSet[];
}

/** What the user has changed since the row was sent, over the record as it is now. */
function changeOf(row: Row, record: Row, keys: string): Row | undefined {
  const sent = doubtOf(row)?.sent ?? {};
  const locked = keyFields(keys);
  const news = Object.entries(row).filter(([field, value]) => !locked.includes(field) && `${value ?? ''}` !== `${sent[field] ?? ''}`);
  return news.length ? { ...record, ...Object.fromEntries(news) } : undefined;
}

const all = (rows: readonly Row[], by: ReadonlyMap<Row, Row>): Row[] => rows.map((row) => by.get(row)).filter((row): row is Row => !!row);

export function planFor(changes: readonly ChangeSet[], keysOf: (set: ChangeSet) => string, outcome: Outcome): Plan {
  const { records, gone, replaced, relations } = outcome;
  const added = new Map<Row, Row>();
  const parts = changes.map((set) => {
    const { table, inserted = [], updated = [], deleted = [] } = set;
    const keys = keysOf(set);
    const related = (row: Row): Row => {
      const relation = Object.entries(relations.get(row) ?? {}).filter(([, value]) => (value ?? '') !== '');
      return relation.length ? { ...row, ...Object.fromEntries(relation) } : row;
    };
    const changed = new Map<Row, Row>();
    for (const row of inserted) {
      const record = records.get(row);
      const change = record && changeOf(row, record, keys);
      if (change) changed.set(row, change);
      if (!record) added.set(row, related(row));
    }
    const going: Required<ChangeSet> = {
      table,
      inserted: all(inserted, added),
      updated: [...updated, ...[...changed].map(([row, change]) => toSend(change, keys, records.get(row)))],
      deleted: [...deleted.filter((row) => !gone.has(row)).map((row) => records.get(row) ?? row), ...all(inserted, replaced)],
    };
    const updates = new Set(going.updated.map((row) => idOf(row, keys)));
    /** A server may name changed rows among the new ones. */
    const isNew = (row: Row): boolean => !updates.has(idOf(row, keys));
    return { set, changed, isNew, going, isSent: going.inserted.length + going.updated.length + going.deleted.length > 0 };
  });

  const answer = (saved: SavedSet[]): SavedSet[] => {
    const answers = [...saved];
    return parts.map(({ set, changed, isNew, isSent }) => {
      const { table, inserted = [], updated = [], deleted = [] } = set;
      const told = isSent ? answers.shift() : undefined;
      const stored = (told?.inserted ?? []).filter(isNew);
      const altered = (told?.updated ?? []).slice(updated.length);
      const now = (row: Row): Row => {
        const change = changed.get(row);
        if (change) return { ...change, ...altered.shift() };
        const news = records.get(row) ?? stored.shift();
        return news && news !== added.get(row) ? news : row;
      };
      return { table, inserted: inserted.map(now), updated: told?.updated?.slice(0, updated.length) ?? updated, deleted };
    });
  };
  return { sets: parts.filter(({ isSent }) => isSent).map(({ going }) => going), added, answer };
}
