// Rows that somebody else may have changed since they were read.
import type { FailedRequest } from '../../platform/requests';
import type { Row } from '../records';
import type { RowSet } from './rowset';

/** Rows to be read again, and how they are shown. */
export interface Outdated {
  set: RowSet;
  /** Whether rows may come and go now; else they are read again before a save. */
  mayDraw?(): boolean;
  /** Some have come or gone, and these have other values. */
  draw(changed: readonly Row[]): void;
}

/** Ends when all are as they stand on the server, with false when they could not be read. */
export async function renewAll(all: readonly Outdated[], failed: (request: FailedRequest) => void): Promise<boolean> {
  try {
    const { renewRows } = await import('./renewal');
    return (await Promise.all(all.map((one) => renewRows(one, failed)))).every(Boolean);
  } catch (error) {
    console.error(error);
    failed({ responseText: '', status: 0 });
    return false;
  }
}
