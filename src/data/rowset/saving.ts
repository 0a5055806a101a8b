// How a list saves what waits in it, however it looks: one save at a time, and another one follows with what is left.
import type { FailedRequest } from '../../platform/requests';
import { withNote } from '../answers';
import type { ChangeSet, Row, SavedSet } from '../records';
import { text } from '../texts';
import { requestsOf } from './division';
import type { RowSet } from './rowset';
import { answerTo, rowsOfChanges } from './sending';
import { noteUnstored } from './unstored';

export interface SavingList {
  /** Changes go out row by row as they are made: what is refused holds nothing else back, and a refused deletion is taken back. */
  readonly isApart: boolean;
  /** What waits now, the details' changes included. */
  waiting(): ChangeSet[];
  /** Takes what is stored out of the change lists. */
  accepted(sent: ChangeSet[]): void;
  /** Whether it still shows these rows. */
  isCurrent(): boolean;
  /** Shows which rows are not stored, and those that are back. */
  refused(restored: Row[]): void;
  /** Tells the user. */
  showError(request: FailedRequest): void;
  /** It is over: `saved` is what the server has made of the rows. */
  ended(ok: boolean, saved: SavedSet[]): void;
}

/** `isAutomatic`: the rows go out since they have been changed, and not since somebody has asked for it. */
export function saveList(set: RowSet, list: SavingList, isAutomatic = false): void {
  const saved: SavedSet[] = [];
  const { isApart } = list;
  let isPart = false;
  set.saves.add({
    isApart,
    isAutomatic,
    requests: () => requestsOf(list.waiting),
    saved(sent) {
      saved.push(...(answerTo(sent) ?? []));
      isPart = !isApart;
      list.accepted(sent);
    },
    failed(request, sent) {
      if (isPart) noteUnstored(rowsOfChanges(list.waiting()), request); // what was to follow
      set.refused(sent);
      if (list.isCurrent()) list.refused(isApart ? set.restore(sent) : []);
      // No answer came: a row that was taken back may be gone all the same.
      if (request.status === 0 && !set.waits) set.stale = true;
      list.showError(isPart ? withNote(request, text('partlySaved')) : request);
    },
    ended: (ok) => list.ended(ok, saved),
  });
}
