// Before a form saves its record, new numbers in it and in its details that somebody else has used by now become the next ones.
import { numbers } from '../rowset/numbers';
import { changedIn } from '../rowset/ownChanges';
import { renumber, renumberChanges } from '../rowset/renumbering';
import { doubtOf } from '../unanswered/doubts';
import { readerOf } from '../unanswered/server';
import type { RecordForm } from './recordForm';

/** Fails when the numbers in use can't be read: that keeps nobody from saving. */
export async function recount(form: RecordForm): Promise<boolean> {
  const { page, opened, isNew } = form;
  const read = readerOf(page.sender);
  const remoteName = `${page.options.remoteName}`;
  if (!isNew) {
    const details = page.details();
    const changes = details.flatMap((grid) => grid.changes());
    for (const row of await renumberChanges(read, remoteName, changes))
      for (const grid of details) if (grid.rows().includes(row)) grid.update(grid.rows().indexOf(row), row);
  } else if (!doubtOf(opened)) {
    const row = form.read();
    const before = { ...row };
    numbers.set(row, numbers.get(opened));
    const changed = await renumber(read, remoteName, [row]);
    if (!changed.length || form.opened !== opened) return true;
    numbers.set(opened, numbers.get(row));
    page.takeNews(Object.fromEntries(changedIn(row, before).map((field) => [field, row[field]])));
  }
  return true;
}
