// What happens when a form is confirmed: an ordered list of named steps. Another family orders them otherwise or puts its own in.
import type { FailedRequest } from '../../platform/requests';
import { pick, type Row } from '../records';
import { numbers } from '../rowset/numbers';
import { changedIn, originals, readAs } from '../rowset/ownChanges';
import { rowsOfChanges } from '../rowset/sending';
import { type DetailSet, keepDetails, unfit } from '../rowset/waiting';
import { text } from '../texts';
import { passDoubt, reasonNotSent } from '../unanswered';
import type { GridPort } from './ports';
import { isViewed } from './record';
import type { RecordForm, Step, Steps, Submission } from './recordForm';
import { changesOf, relateDetails, requestsFor, savedRow, send, showIn } from './storing';

/** What is known of the stored record: changes of it may wait in a grid. */
const knownOf = ({ opened }: RecordForm): Row => originals.get(opened) ?? readAs(opened) ?? opened;

/** Whether there is nothing to save of a stored record, nor of its details. */
const isAsOpened = (form: RecordForm, row: Row): boolean =>
  !form.isNew && !changedIn(row, knownOf(form)).length && !rowsOfChanges(changesOf(form)).length;

/** Lets a grid keep the row and its details until its own save; false when the opened row is gone. */
function keep(form: RecordForm, grid: GridPort, row: Row, details: DetailSet[]): boolean {
  const added = form.page.options.status !== 'updated';
  const index = added ? grid.rows().length : form.positionIn(grid);
  if (index < 0) return false;
  if (added) grid.append(row);
  else grid.update(index, row);
  const kept = grid.rows()[index];
  if (!kept) return false;
  numbers.set(kept, numbers.get(form.opened));
  form.opened = kept;
  keepDetails(form.opened, details);
  unfit.delete(form.opened);
  return true;
}

/** Whether the record goes to the server now; else a grid keeps it until its own save. */
const isSent = ({ page }: RecordForm): boolean => page.viewGrids()[0]?.sendsAtOnce ?? true;

/** Whether a stored record is about to go out that nobody has locked. */
const isForAnybody = (form: RecordForm): boolean =>
  form.page.options.status === 'updated' && !form.isNew && !form.page.isLocking() && isSent(form);

/** Whether new rows are about to go out under numbers that somebody else may have used since they were given. */
const isCounted = (form: RecordForm): boolean =>
  isSent(form) && [form.opened, ...rowsOfChanges(changesOf(form))].some((row) => numbers.get(row));

/**
 * What others have changed in a record that nobody has locked comes in beside the user's own changes, and the page makes anew what follows from
 * both. What went out without an answer stays as he has it now.
 */
async function takeOthers(form: RecordForm): Promise<boolean> {
  const { page, opened } = form;
  const { remoteName = '', keys = '' } = page.options;
  try {
    const { readNow } = await import('../rowset/renewal');
    const fresh = await readNow(page.sender, remoteName, keys, opened);
    const now = { ...fresh, ...pick(opened, changedIn(opened, knownOf(form))) };
    if (form.opened !== opened || !changedIn(now, opened).length) return true;
    page.takeNews(now);
    return (await page.pending()) !== false; // fields may look up what belongs to it
  } catch (fault) {
    page.sender.showError(reasonNotSent(fault as FailedRequest));
    return false;
  }
}

/** Details that others may have changed since they were read take that over first: else old values would be stored again. */
function whenRenewed(form: RecordForm, submission: Submission, next: () => void, isFirst = true): void {
  const isOpen = isFirst && isForAnybody(form);
  const details = form.page.details();
  const isChanged = (isOpen || details.length > 0) && changedIn(form.read(), knownOf(form)).length > 0;
  const answers = details.flatMap((grid) => grid.renewed(isOpen, isChanged) ?? []);
  if (isOpen && isChanged) answers.push(takeOthers(form));
  if (isFirst && isCounted(form)) answers.push(import('./recount').then(({ recount }) => recount(form)).catch(() => true));
  if (!answers.length) {
    next();
    return;
  }
  form.begin(submission);
  void Promise.all(answers).then((all) => {
    form.end(submission);
    if (all.every(Boolean)) whenRenewed(form, submission, next, false);
  });
}

/** Makes a step that shows in the form what has come of a save: one that has turned to another record is passed over. */
export const inForm =
  (step: Step): Step =>
  (form, submission, next) => {
    if (submission.state === 'left') next();
    else step(form, submission, next);
  };

/** A family that saves otherwise puts its own steps between these, or orders them anew. */
export const coreSteps = {
  /** Lookups under way come first: what they find belongs to the row. One that has failed is tried once more. Without a file that has not arrived, nothing is saved. */
  awaitFields(form, submission, next) {
    const wait = (): void => {
      const answers = submission.state ? undefined : form.page.pending();
      if (answers) {
        if (!form.saving) form.begin(submission);
        void answers.then((all) => (all === false ? form.end(submission) : wait()));
        return;
      }
      form.end(submission);
      next();
    };
    wait();
  },

  /** Saves that detail grids have under way come first; when one fails, the form waits for the user. */
  awaitDetails(form, submission, next) {
    const grids = form.page.details();
    const wait = (at: number): void => {
      if (at < grids.length) grids[at].whenIdle((ok) => (ok ? wait(at + 1) : form.end(submission)));
      else {
        form.end(submission);
        next();
      }
    };
    if (grids.some(({ busy }) => busy)) form.begin(submission);
    wait(0);
  },

  /** The end of an edit may ask the server for more: then these answers come first, too. What is wrong in a row waits for the user. */
  endDetails(form, submission, next) {
    form.page.options.collects = !isViewed(form.page.options.status); // else what hangs below its details saves itself
    if (form.page.details().every((grid) => grid.endEdit())) whenRenewed(form, submission, next);
    else if (form.page.details().some(({ isClosing }) => isClosing))
      coreSteps.awaitFields(form, submission, () => coreSteps.endDetails(form, submission, next));
    form.settle();
  },

  /** The page's say and the checks follow what stands in the details by now. */
  ask({ page }, _, next) {
    if (page.agrees()) next();
  },

  leaveView({ page }, _, next) {
    const { status } = page.options;
    if (isViewed(status)) page.hide();
    else if (status !== undefined) next(); // a form that nobody has opened has no row to save
  },

  validate({ page }, _, next) {
    if (page.validate()) next();
  },

  /** A grid that does not save at once keeps the row, and the details' changes with it. */
  keepInGrid(form, _, next) {
    const { page } = form;
    const grids = page.viewGrids();
    if (isSent(form)) {
      next();
      return;
    }
    const row = form.read();
    // A record that waits there already may be as it is stored by now: then the grid must not keep what it was meanwhile.
    if (!originals.has(form.opened) && isAsOpened(form, row)) {
      page.hide();
      return;
    }
    relateDetails(form, row);
    const details = changesOf(form);
    const kept = grids.filter((grid) => keep(form, grid, row, details));
    if (kept.length) page.hide();
    else page.refuse(text('lockDelete'));
  },

  save(form, submission, next) {
    if (!form.page.options.remoteName) return;
    const row = form.read();
    submission.row = row;
    // Whoever only acts on a record must not bring back what it was when he opened it: somebody else may have changed it since.
    if (submission.then && isAsOpened(form, row)) {
      form.page.unlock();
      submission.saved.push({ table: form.page.table, inserted: [], updated: [form.opened], deleted: [] });
      next();
      return;
    }
    const requests = requestsFor(form, row);
    passDoubt(form.opened, row); // each try makes a row of its own
    if (!form.isNew) originals.set(row, knownOf(form));
    submission.isNew = form.isNew;
    submission.state = 'sent';
    form.begin(submission);
    try {
      send(form, submission, requests, next);
    } catch (error) {
      form.end(submission);
      throw error;
    }
  },

  showInGrids(form, submission, next) {
    for (const grid of form.page.viewGrids()) showIn(grid, form, submission);
    next();
  },

  showInLists({ page }, { opened, saved }, next) {
    Object.assign(opened, saved[0]?.updated[0]); // it may be opened again before they have been read
    page.reloadLists();
    next();
  },

  show: inForm((form, { row, saved }, next) => {
    const { page } = form;
    const stays = page.staysOpen();
    if (stays) {
      form.opened = savedRow(saved) ?? {};
      page.show(form.opened, true);
    }
    if (!stays) page.write(row); // for the page, which hears of the save next
    page.setStatus('view');
    if (!stays) page.hide();
    next();
  }),

  /** The save is over before the page hears of it: its handler may save again. */
  notify(form, submission, next) {
    const wanted = submission.state === 'left' ? undefined : form.wanted;
    form.end(submission);
    form.page.notify(submission.saved);
    submission.then?.(submission.saved);
    wanted?.();
    next();
  },
} satisfies Steps;
