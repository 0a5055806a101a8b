// What waits in an editor's grid, and its way to the server.
import type { DesignFields } from '../../designer/support/request';
import { saveFor } from '../../designer/support/saving';
import { call } from '../../kit/desktop/control';
import type { FailedRequest } from '../../platform/requests';
import type { Changes } from '../sentRows';

export const gridOf = (set: JQuery): JQuery => set.find('.table-grid');

export function changesOf(set: JQuery): Changes {
  const [deleted, updated, inserted] = (['deleted', 'updated', 'inserted'] as const).map((kind) =>
    call('datagrid', gridOf(set), 'getChanges', kind),
  );
  return { deleted, updated, inserted };
}

export const waits = (changes: Changes): boolean => Object.values(changes).some((rows: unknown[]) => rows.length > 0);

/** Saves the changes in one request. While one is under way, or its question is open, no other begins. */
export async function save(
  set: JQuery,
  { inserted }: Changes,
  request: () => DesignFields | undefined | Promise<DesignFields | undefined>,
  saved: (request: DesignFields) => void,
  failed?: (failure: FailedRequest) => void,
): Promise<void> {
  const [element] = set.get();
  if (!element) return;
  const done = (_answer: string, sent: DesignFields): void => {
    call('datagrid', gridOf(set), 'acceptChanges');
    saved(sent);
  };
  await saveFor(element, { inserted, request, done, failed });
}
