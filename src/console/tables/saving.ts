// What waits in an editor's grid, and its way to the server.
import { isUnanswered } from '../../data/answers';
import type { Row } from '../../data/records';
import type { DesignFields } from '../../designer/support/request';
import { saveFor } from '../../designer/support/saving';
import { call } from '../../kit/desktop/control';
import type { FailedRequest } from '../../platform/requests';
import type { Changes } from '../sentRows';

export const gridOf = (set: JQuery): JQuery => set.find('.table-grid');

/** New rows that went out without an answer. One that has been deleted here since may be stored: it has to go there, too. */
const unsure = new WeakMap<Element, Row[]>();

export function changesOf(set: JQuery): Changes {
  const [deleted, updated, inserted] = (['deleted', 'updated', 'inserted'] as const).map((kind) =>
    call('datagrid', gridOf(set), 'getChanges', kind),
  );
  const taken = (unsure.get(set[0]) ?? []).filter((row) => !inserted.includes(row));
  return { deleted: [...deleted, ...taken], updated, inserted };
}

/** A read shows what is stored. */
export const noteRead = (set: JQuery): void => void unsure.delete(set[0]);

export const waits = (changes: Changes): boolean => Object.values(changes).some((rows: unknown[]) => rows.length > 0);

/** Saves the changes in one request. While one is under way, or its question is open, no other begins. */
export async function save(
  set: JQuery,
  { inserted }: Pick<Changes, 'inserted'>,
  request: () => DesignFields | undefined | Promise<DesignFields | undefined>,
  saved: (request: DesignFields) => void,
  failed?: (failure: FailedRequest) => void,
): Promise<void> {
  const [element] = set.get();
  if (!element) return;
  const sent = changesOf(set).inserted;
  const done = (_answer: string, fields: DesignFields): void => {
    unsure.delete(element);
    call('datagrid', gridOf(set), 'acceptChanges');
    saved(fields);
  };
  await saveFor(element, {
    inserted,
    request,
    done,
    failed(failure) {
      if (isUnanswered(failure)) unsure.set(element, [...new Set([...(unsure.get(element) ?? []), ...sent])]);
      failed?.(failure);
    },
  });
}
