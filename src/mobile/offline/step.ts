// What is to be done for a waiting change, by what stands on the server now. Nothing goes out twice, and nothing old goes over something newer.
import type { Row } from '../../data/records';
import { isSameValue } from '../../data/unanswered';
import { type Entry, type Kind, pick } from './entries';

export type Step =
  | { send: Kind; row: Row }
  /** It stands there as wanted. */
  | { end: 'done' }
  /** What the user has to hear: the record has gone, is there already, or somebody else has changed it. */
  | { end: 'gone' | 'exists' | 'changed' };

const isEqual = (one: unknown, other: unknown): boolean => `${one ?? ''}` === `${other ?? ''}`;

/** `stored` is the record on the server: for a new row the one that it has become, or one with its keys. */
export function stepFor({ kind, row, fields, mark }: Entry, stored?: Row): Step {
  if (kind === 'deleted') return stored ? { send: 'deleted', row: stored } : { end: 'done' };
  if (kind === 'inserted' && !stored) return { send: 'inserted', row };
  if (!stored) return { end: 'gone' };
  if (kind === 'inserted') {
    const sent = mark?.doubt?.sent;
    if (!sent) return { end: 'exists' };
    const later = fields.filter((field) => !isEqual(row[field], sent[field]));
    return later.length ? { send: 'updated', row: { ...stored, ...pick(row, later) } } : { end: 'done' };
  }
  const { before = {}, sent = {} } = mark ?? {};
  const open = fields.filter((field) => !isEqual(row[field], stored[field]));
  const isMoved = (field: string): boolean => field in before && !isEqual(before[field], stored[field]);
  const hasArrived = (field: string): boolean => isMoved(field) && isSameValue(sent[field], stored[field]);
  // After a request without an answer, a value that is neither the old one nor the one that was sent is somebody's newer one.
  if (open.some((field) => isMoved(field) && !hasArrived(field))) return { end: 'changed' };
  const wanted = open.filter((field) => !(hasArrived(field) && isEqual(row[field], sent[field])));
  return wanted.length ? { send: 'updated', row: { ...stored, ...pick(row, wanted) } } : { end: 'done' };
}
