// Rows that somebody else may have changed since they were read.
import type { FailedRequest } from '../../platform/requests';
import { type ChangeSet, keyFields, type Row } from '../records';
import { numbers } from './numbers';
import { changedIn, originals } from './ownChanges';
import type { Outdated, SavedPart } from './renewal';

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

/** Whether the page may have made one of the changed columns of the others. */
const isMade = (row: Row, keys: string | undefined): boolean =>
  changedIn(row, originals.get(row) ?? row).filter((name) => !keyFields(keys).includes(name)).length > 1;

/**
 * What a list's page makes of several columns, such as price times quantity, must fit to what others have changed in one of them. Rows that
 * nobody has locked take that over before they are saved, and new ones the next number where somebody has used their own; answers nothing when
 * there are none.
 */
export function newsFor(changes: ChangeSet[], parts: readonly SavedPart[]): Promise<void> | undefined {
  const changed = changes
    .flatMap(({ updated = [] }) => updated)
    .flatMap((row) => {
      const part = parts.find(({ set }) => set.rows.includes(row));
      return part && !part.set.lockedRows.includes(row) && isMade(row, part.set.state.keys) ? { row, part } : [];
    });
  const isCounted = changes.some(({ inserted = [] }) => inserted.some((row) => numbers.get(row)));
  return changed.length || isCounted ? import('./renewal').then(({ takeNews }) => takeNews(changed, changes, parts)) : undefined;
}
