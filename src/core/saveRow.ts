// One row saved on its own, by whichever control shows it: a deletion from a form or list, a changed appointment.
import $ from 'jquery';
import { withoutButton } from '../data/answers';
import { type Row, splitRemoteName } from '../data/records';
import { changedIn, originals } from '../data/rowset/ownChanges';
import { sendChanges } from '../data/rowset/sending';
import { text } from '../data/texts';
import { knownOf, seeAnswer } from '../data/unanswered';
import type { FailedRequest } from '../platform/requests';

interface Steps {
  saved(): void;
  /** Its user has been told; `isUnsure` when it may have been done all the same. */
  failed?(isUnsure: boolean): void;
  /** Runs after either. */
  end?(): void;
}

/** Saves the row as it stands. A failure goes to the error display. */
export function saveRow(
  remoteName: string | undefined,
  kind: 'updated' | 'deleted',
  row: Row,
  { saved: success, failed, end: completion }: Steps,
): void {
  if (!remoteName) return;
  const changes = { table: splitRemoteName(remoteName).command, inserted: [], updated: [], deleted: [], [kind]: [row] };
  const failure = (request: FailedRequest): void => {
    $.showError(kind === 'deleted' ? withoutButton(request, text('maybeSaved')) : request);
    failed?.(request.status === 0);
  };
  sendChanges($, remoteName, [changes], { success, failure, completion });
}

/** A save names the row's keys, which a list without a total hasn't told. */
function whenNamed(remoteName: string | undefined, then: () => void): void {
  const params = { rows: 1, page: 1 };
  if (!remoteName || knownOf(remoteName).keys) then();
  else $.loadData(remoteName, params, (answer) => seeAnswer(remoteName, params, answer), undefined, then);
}

/** Changes a row and saves it; a refused change leaves nothing behind that the next one would take along. */
export function changeRow(remoteName: string | undefined, row: Row, change: () => void, saved: () => void, refused?: () => void): void {
  const before = { ...row };
  const known = originals.get(row) ?? before; // a former try may have had no answer
  change();
  if (!changedIn(row, known).length) {
    saved();
    return;
  }
  originals.set(row, known);
  let isStored = false;
  const success = (): void => {
    isStored = true;
    originals.delete(row);
    saved();
  };
  const end = (): void => {
    if (isStored) return;
    Object.assign(row, before);
    refused?.();
  };
  whenNamed(remoteName, () => saveRow(remoteName, 'updated', row, { saved: success, end }));
}

/** Asks the user, then deletes the row on the server. `wait` runs when it goes out; what that answers runs after the answer, whatever it is. */
export function deleteRow(remoteName: string | undefined, row: Row, steps: Steps, wait?: () => () => void): void {
  $.confirm(text('confirm') + text('remove'), () => saveRow(remoteName, 'deleted', row, { ...steps, end: wait?.() }));
}
