// The requests that store a form's record with its details, and what comes of them: also when the form shows another record by then.
import type { FailedRequest } from '../../platform/requests';
import { withNote } from '../answers';
import type { ChangeSet, Row, SavedSet } from '../records';
import { requestsWith } from '../rowset/division';
import { refusalOf } from '../rowset/saving';
import { rowsOfChanges, sendChanges } from '../rowset/sending';
import { noteUnstored } from '../rowset/unstored';
import { type DetailSet, relate } from '../rowset/waiting';
import { text } from '../texts';
import { passDoubt } from '../unanswered';
import { idOf } from '../unanswered/seen';
import type { GridPort } from './ports';
import type { RecordForm, Submission } from './recordForm';

export const savedRow = ([master]: SavedSet[]): Row | undefined => master?.updated[0] ?? master?.inserted[0];

/** New detail rows belong to the master as it is now: they take those of its relation values that are not empty. */
export function relateDetails({ page, opened }: RecordForm, master: Row): void {
  for (const grid of page.details()) {
    const added = grid.rows().filter((row) => grid.isNew(row));
    relate(added, grid.relationKeys, { ...opened, ...master });
  }
}

/** What waits in the details, each with the fields that relate it to the form's row, and below their rows. */
export const changesOf = ({ page }: RecordForm): DetailSet[] =>
  page
    .details()
    .flatMap(({ table, relationKeys, changes }) => changes().map((set) => (set.table === table ? { ...set, relationKeys } : set)));

/** The requests that store the form's row with its details, each to be asked for its change sets when its turn has come. */
export function requestsFor(form: RecordForm, row: Row): (() => ChangeSet[])[] {
  relateDetails(form, row);
  const master = { table: form.page.table, inserted: [], updated: [], deleted: [], [form.isNew ? 'inserted' : 'updated']: [row] };
  return requestsWith(master, row, changesOf(form));
}

/** Shows the saved row in a grid, where it was opened or as a new one, without a change left to save. */
export function showIn(grid: GridPort, form: RecordForm, { opened, saved }: Submission): void {
  const row = savedRow(saved);
  if (!row) return;
  const added = !saved[0].updated.length;
  let index = form.positionIn(grid, opened, added ? row : undefined); // one that was stored without an answer may be shown already
  if (index >= 0) grid.update(index, row);
  else if (added) {
    index = grid.rows().length;
    grid.append(row);
  } else return;
  const shown = [grid.rows()[index]];
  grid.accept([{ table: '', inserted: shown, updated: shown, deleted: [] }]);
}

function tellFailure({ page }: RecordForm, { state }: Submission, request: FailedRequest, told = request): void {
  const [, duplicate] = /^duplicate:([\s\S]*)$/.exec(request.responseText ?? '') ?? [];
  const words = text('validateDuplicate').replace('{0}', () => duplicate ?? '');
  if (duplicate === undefined) page.sender.showError(told);
  else if (state === 'left') page.sender.showError({ responseText: words });
  else page.refuse(words);
}

/** The record is stored, and only some of its details are not: the user goes on with it, and a second try must not add it again. */
function goOn(form: RecordForm, submission: Submission, left: ChangeSet[], request: FailedRequest, then: () => void): void {
  const { page } = form;
  const { row, saved } = submission;
  for (const grid of page.viewGrids()) showIn(grid, form, submission);
  form.opened = savedRow(saved) ?? row;
  page.show(form.opened, false);
  page.setStatus('updated');
  noteUnstored(rowsOfChanges(left), request);
  for (const grid of page.details()) grid.showSigns();
  page.lock(form.opened, then);
}

/** The save of a record that its form has left is over: the record is free again, or, opened anew, takes what is stored now. */
function endBehind(form: RecordForm, { opened: former, isNew, saved }: Submission): void {
  const { page, opened } = form;
  const { keys = '' } = page.options;
  const stored = savedRow(saved);
  // New records may be begun with one row, and have the same keys: none.
  const isSame = !form.isNew && (opened === former || (keys && idOf(opened, keys) === idOf(former, keys)));
  if (!isSame) {
    if (!isNew) page.free(former);
  } else if (stored) page.takeNews(stored);
}

/** Nobody can correct there what was refused: the lists show what is stored. */
function failBehind(form: RecordForm, submission: Submission, request: FailedRequest): void {
  const grids = form.page.viewGrids();
  if (submission.saved.length) for (const grid of grids) showIn(grid, form, submission);
  if (request.status === 0 && grids.length) form.page.readAgain();
  tellFailure(form, submission, request);
}

export function send(form: RecordForm, submission: Submission, requests: (() => ChangeSet[])[], next: () => void): void {
  const { page } = form;
  const { remoteName = '', duplicateCheck } = page.options;
  const { row, saved, opened } = submission;
  const sets = requests.shift()?.() ?? [];
  const more = requests.length > 0;
  const isLeft = (): boolean => submission.state === 'left';
  let ended = true;
  const success = (answer: SavedSet[]): void => {
    if (!isLeft()) {
      form.unsure = false;
      for (const grid of page.details()) grid.accept(sets);
    }
    if (!saved.length) Object.assign(row, savedRow(answer));
    saved.push(...answer);
    if (!more) {
      next();
      return;
    }
    if (!isLeft()) relateDetails(form, row);
    ended = false;
    send(form, submission, requests, next);
  };
  const completion = (): void => {
    passDoubt(row, opened);
    if (!ended) return;
    form.end(submission);
    if (isLeft()) endBehind(form, submission);
  };
  const failure = (request: FailedRequest): void => {
    if (isLeft()) {
      failBehind(form, submission, request);
      return;
    }
    form.unsure = request.status === 0;
    if (request.fresh) page.takeNews(request.fresh);
    const { restore, told } = refusalOf(request, sets);
    for (const grid of page.details()) grid.showRestored(restore);
    if (!saved.length) {
      tellFailure(form, submission, request, told);
      return;
    }
    ended = false;
    const left = [sets, ...requests.map((sendsLater) => sendsLater())].flat();
    goOn(form, submission, left, request, () => {
      form.end(submission);
      tellFailure(form, submission, withNote(told, text('partlySaved')));
    });
  };
  const told = { success, failure, completion, shownAs: page.shownAs() };
  sendChanges(page.sender, remoteName, sets, told, saved.length ? false : (duplicateCheck ?? null));
}
