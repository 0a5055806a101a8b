// Rows that a save could not store. They belong to whoever shows them, so each carries its reason itself.
import type { FailedRequest } from '../../platform/requests';
import { isRefusal, reasonOf } from '../answers';
import type { Row } from '../records';

interface Reason {
  text: string;
  /** The server has refused the row; else no answer has come, and nobody knows. */
  isRefused: boolean;
}

const reasons = new WeakMap<Row, Reason>();

export const reasonFor = (row: Row): Reason | undefined => reasons.get(row);

export function noteUnstored(rows: Iterable<Row>, request: FailedRequest): void {
  const reason = { text: reasonOf(request), isRefused: isRefusal(request) };
  for (const row of rows) reasons.set(row, reason);
}

/** A row that has been stored, or changed again, is like any other. */
export const forgetReason = (row: Row): boolean => reasons.delete(row);
