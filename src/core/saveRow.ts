// One row saved on its own, by whichever control shows it: a deletion from a form or list, a changed appointment.
import $ from 'jquery';
import { type Row, splitRemoteName } from '../data/records';
import { sendChanges } from '../data/rowset/sending';
import { text } from '../data/texts';

/** Saves the row as it stands; `saved` runs after a success, `end` after either. A failure goes to the error display. */
export function saveRow(remoteName: string | undefined, kind: 'updated' | 'deleted', row: Row, saved: () => void, end?: () => void): void {
  if (!remoteName) return;
  const changes = { table: splitRemoteName(remoteName).command, inserted: [], updated: [], deleted: [], [kind]: [row] };
  sendChanges($, remoteName, [changes], { success: saved, failure: (request) => $.showError(request), completion: end });
}

/** Changes a row and saves it; a refused change leaves nothing behind that the next one would take along. */
export function changeRow(remoteName: string | undefined, row: Row, change: () => void, saved: () => void, refused?: () => void): void {
  const before = { ...row };
  change();
  let isStored = false;
  const success = (): void => {
    isStored = true;
    saved();
  };
  saveRow(remoteName, 'updated', row, success, () => {
    if (isStored) return;
    Object.assign(row, before);
    refused?.();
  });
}

/** Asks the user, then deletes the row on the server. `wait` runs when it goes out; what that answers runs after the answer, whatever it is. */
export function deleteRow(remoteName: string | undefined, row: Row, deleted: () => void, wait?: () => () => void): void {
  $.confirm(text('confirm') + text('remove'), () => saveRow(remoteName, 'deleted', row, deleted, wait?.()));
}
