// What waits in an editor's grid, and its way to the server.
import { isUnanswered } from '../../data/answers';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { page } from '../../designer/support/page';
import { type DesignFields, design } from '../../designer/support/request';
import { call } from '../../kit/desktop/control';
import { alert, confirm } from '../../kit/desktop/messages';

export const gridOf = (set: JQuery): JQuery => set.find('.table-grid');

export interface Changes {
  deleted: Row[];
  updated: Row[];
  inserted: Row[];
}

export function changesOf(set: JQuery): Changes {
  const [deleted, updated, inserted] = (['deleted', 'updated', 'inserted'] as const).map((kind) =>
    call('datagrid', gridOf(set), 'getChanges', kind),
  );
  return { deleted, updated, inserted };
}

export const waits = (changes: Changes): boolean => Object.values(changes).some((rows: Row[]) => rows.length > 0);

/** New rows that went out without an answer: they may be stored. */
const unsure = new WeakSet<Row>();

const underWay = new WeakSet<Element>();

/** Saves the changes in one request. While one is under way, or its question is open, no other begins. */
export async function save(
  set: JQuery,
  changes: Changes,
  request: () => DesignFields | undefined | Promise<DesignFields | undefined>,
  saved: (request: DesignFields) => void,
): Promise<void> {
  const [element] = set.get();
  if (!element || underWay.has(element)) return;
  underWay.add(element);
  const mayGo = !changes.inserted.some((row) => unsure.has(row)) || (await confirm(text('saveNewAgain'), { icon: 'warning' }));
  const fields = mayGo ? await request() : undefined;
  if (!fields) {
    underWay.delete(element);
    return;
  }
  design(fields, {
    progress: 'saving',
    done() {
      call('datagrid', gridOf(set), 'acceptChanges');
      saved(fields);
    },
    failed(refusal) {
      if (!isUnanswered(refusal)) {
        page.showError(refusal);
        return;
      }
      for (const row of changes.inserted) unsure.add(row);
      void alert(text('maybeSaved'), { icon: 'warning' });
    },
    ended: () => void underWay.delete(element),
  });
}
