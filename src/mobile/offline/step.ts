// What is to be done for a waiting change, by what stands on the server now. Nothing goes out twice, and nothing old goes over something newer.
import { pick, type Row } from '../../data/records';
import { isSameValue } from '../../data/unanswered/alike';
import { type Entry, isEqual, type Kind } from './entries';

export type Step =
  | { send: Kind; row: Row }
  /** It stands there as wanted. */
  | { end: 'done' }
  /** What the user has to hear: the record has gone, is there already, or somebody else has changed it. */
  | { end: 'gone' | 'exists' | 'changed' };

/**
 * What is still to be done for a new row that went out without an answer, once it is known whether it is on the server: nothing, or what anybody
 * does with a record, or with a row that was never sent.
 */
export function settled({ mark, ...entry }: Entry, stored?: Row): Entry | undefined {
  if (entry.kind === 'deleted') return stored && { ...entry, row: stored };
  if (!stored) return entry;
  const sent = mark?.doubt?.sent ?? {};
  const fields = entry.fields.filter((field) => !isEqual(entry.row[field], sent[field]));
  return fields.length ? { ...entry, kind: 'updated', row: { ...stored, ...pick(entry.row, fields) }, fields } : undefined;
}

/** The fields that others have changed since: of a record that is deleted any of them, else those that the user has changed himself. */
export function newsIn({ kind, row, fields, from = {}, mark }: Entry, stored: Row): string[] {
  const known = [row, from, mark?.sent ?? {}];
  const isKnown = (name: string): boolean => known.some((one) => name in one && isSameValue(one[name], stored[name]));
  return (kind === 'deleted' ? Object.keys(from) : fields).filter((name) => name in stored && !isKnown(name));
}

/** `stored` is the record on the server: for a new row one with its keys. */
export function stepFor(entry: Entry, stored?: Row): Step {
  const { kind, row, keys, fields, from, mark } = entry;
  if (kind === 'deleted' && stored) return newsIn(entry, stored).length ? { end: 'changed' } : { send: 'deleted', row: stored };
  if (kind === 'deleted') return { end: 'done' };
  if (kind === 'inserted') return stored ? { end: 'exists' } : { send: 'inserted', row };
  if (!stored) return { end: 'gone' };
  const { before = {}, sent = {} } = mark ?? {};
  const open = fields.filter((field) => !isEqual(row[field], stored[field]));
  const known: Row = { ...from, ...before };
  const isMoved = (field: string): boolean => field in known && !isSameValue(known[field], stored[field]);
  const hasArrived = (field: string): boolean => field in sent && isMoved(field) && isSameValue(sent[field], stored[field]);
  // A value that is neither the old one nor one that was sent without an answer is somebody's newer one.
  if (open.some((field) => isMoved(field) && !hasArrived(field))) return { end: 'changed' };
  const wanted = open.filter((field) => !(hasArrived(field) && isEqual(row[field], sent[field])));
  const named = keys.length ? pick(stored, keys) : stored; // all else may be changed by others at this moment
  return wanted.length ? { send: 'updated', row: { ...named, ...pick(row, wanted) } } : { end: 'done' };
}
