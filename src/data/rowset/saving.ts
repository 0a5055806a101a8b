// How a list saves what waits in it, however it looks: one save at a time, and another one follows with what is left.
import type { FailedRequest } from '../../platform/requests';
import { isRefusal, withNote, withoutButton } from '../answers';
import { type ChangeSet, keysOf, type Row, type SavedSet } from '../records';
import { text } from '../texts';
import { requestsOf } from './division';
import { newsFor } from './outdated';
import type { SavedPart } from './renewal';
import type { RowSet } from './rowset';
import { answerTo, rowsOfChanges } from './sending';
import { noteUnstored } from './unstored';
import { unfit } from './waiting';

/** Takes back the rows of a set whose deletion was refused, and gives them. */
export type Restore = (set: Pick<RowSet, 'restore'>) => Row[];

/**
 * A save has failed. What the server doesn't let go comes back, or each later save would be refused for it; without an answer it may be gone, and
 * goes out again. `told` is the failure for its user, who reads that he has again what he had deleted.
 */
export function refusalOf(request: FailedRequest, sent: readonly ChangeSet[]): { restore: Restore; told: FailedRequest } {
  const comesBack = isRefusal(request) && !request.fresh && sent.some(({ deleted }) => deleted?.length);
  return {
    restore: (set) => (comesBack ? set.restore(sent, request) : []),
    told: comesBack ? withNote(request, text('notDeleted')) : request,
  };
}

export interface SavingList {
  /** Changes go out row by row as they are made: what is refused holds nothing else back, and a deletion that fails is taken back. */
  readonly isApart: boolean;
  /** How its user saves again when no answer came, where he sees no button for that. */
  saveAgain?(): string | undefined;
  /** What waits now, the details' changes included. */
  waiting(): ChangeSet[];
  /** Takes what is stored out of the change lists. */
  accepted(sent: ChangeSet[]): void;
  /** Whether it still shows these rows. */
  isCurrent(): boolean;
  /** Shows which rows are not stored, and those that `restore` gives back, here and in the details. */
  saveFailed(restore: Restore): void;
  /** The list itself, then its details. */
  parts(): SavedPart[];
  /** Tells the user. */
  showError(request: FailedRequest): void;
  /** It is over: `saved` is what the server has made of the rows. */
  ended(ok: boolean, saved: SavedSet[]): void;
}

/** A deletion alone asks for no other save: whether it has been done shows by itself. */
function wordsApart(request: FailedRequest, sent: readonly ChangeSet[], saveAgain = request.responseText): FailedRequest {
  const isDeletion = !sent.some(({ inserted, updated }) => inserted?.length || updated?.length);
  return withoutButton(request, isDeletion ? text('maybeSaved') : saveAgain);
}

/** `isAutomatic`: the rows go out since they have been changed, and not since somebody has asked for it. */
export function saveList(set: RowSet, list: SavingList, isAutomatic = false): void {
  const saved: SavedSet[] = [];
  const { isApart } = list;
  const waiting = set.state.updatedRows?.find((row) => unfit.has(row));
  if (waiting) {
    const keys = Object.values(keysOf(waiting, set.state.keys)).join(', ');
    list.showError({ responseText: text('linesBack').replace('{0}', () => keys) });
    return;
  }
  let isPart = false;
  set.saves.add({
    isApart,
    isAutomatic,
    requests: () => requestsOf(list.waiting),
    prepared: (changes) => newsFor(changes, list.parts()),
    words(request, sent) {
      const saveAgain = list.saveAgain?.();
      if (request.fresh) return { ...request, responseText: text(saveAgain ? 'changedInListByKeys' : 'changedInList') };
      return isApart ? wordsApart(request, sent, saveAgain) : request;
    },
    saved(sent) {
      saved.push(...(answerTo(sent) ?? []));
      isPart = !isApart;
      list.accepted(sent);
    },
    failed(request, sent) {
      if (isPart) noteUnstored(rowsOfChanges(list.waiting()), request); // what was to follow
      set.saveFailed(sent);
      const at = request.fresh ? set.indexOf(request.fresh) : -1;
      if (request.fresh && at >= 0) {
        set.refresh(set.rows[at], request.fresh);
        list.parts()[0].refreshed(at);
      }
      const { restore, told } = refusalOf(request, sent);
      if (list.isCurrent()) list.saveFailed(isApart ? (one) => one.restore(sent, request) : restore);
      // No answer came: a row that was taken back may be gone all the same.
      if (request.status === 0 && !set.waits) set.needsReload = true;
      const failure = isApart ? request : told;
      list.showError(isPart ? withNote(failure, text('partlySaved')) : failure);
    },
    ended: (ok) => list.ended(ok, saved),
  });
}
