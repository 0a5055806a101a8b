// What happens when a form is confirmed: an ordered list of named steps. Another family orders them otherwise or puts its own in.
import type { FailedRequest } from '../../platform/requests';
import { withNote } from '../answers';
import { type ChangeSet, keyFields, pick, type Row, type SavedSet } from '../records';
import { requestsWith } from '../rowset/division';
import { relatedValues } from '../rowset/figures';
import { changedIn, originals } from '../rowset/ownChanges';
import { type Restore, refusalOf } from '../rowset/saving';
import { rowsOfChanges, type Sender, sendChanges } from '../rowset/sending';
import { noteUnstored } from '../rowset/unstored';
import { type DetailSet, hasDetails, keepDetails, relate } from '../rowset/waiting';
import { text } from '../texts';
import { passDoubt, reasonNotSent } from '../unanswered';
import { idOf } from '../unanswered/seen';
import { isViewed, type Status } from './record';

/** The form's options as far as saving reads them. */
export interface RecordState {
  /** Where the record is saved, as "module.command": `sOrders.ORDERS`. A query form has none. */
  remoteName?: string;
  /** Asks the server, before a new record is saved, whether there is one like it already. */
  duplicateCheck?: boolean;
  /**
   * The key fields, joined by ",".
   * @readonly
   */
  keys?: string;
  /** @internal What the form does with its record now. */
  status?: Status;
  /**
   * @internal True while the form's own row is new or being saved. A detail grid (one whose `parentObject` is this form) then only collects its
   * changes, whatever its `autoApply` says: the form sends them.
   */
  collects?: boolean;
}

/** A grid whose rows the form shows, or one that shows the details of the form's row. */
export interface GridPort {
  /** Changes go to the server at once. False also while the grid itself only collects for the form of its master. */
  readonly sendsAtOnce: boolean;
  /** The name under which its rows are sent. */
  readonly table: string;
  readonly relationKeys?: string;
  rows(): readonly Row[];
  /** Whether the row was added on the client and is not stored yet. */
  isNew(row: Row): boolean;
  /** A save of the grid's own is under way. */
  readonly busy: boolean;
  /** Runs once no save of the grid is under way; with false when one has failed. */
  whenIdle(then: (ok: boolean) => void): void;
  /** False when the row in edit does not validate. */
  endEdit(): boolean;
  /**
   * Ends when the rows are as they stand on the server, with false when that could not be read; nothing when they are so already, as far as is
   * known. With `isOpen` nobody has locked them.
   */
  renewed(isOpen?: boolean): Promise<boolean> | undefined;
  /** Rows that their user has left wait for answers, and close by themselves. */
  readonly isClosing?: boolean;
  /** What waits to be saved, with the details that wait with those rows. */
  changes(): ChangeSet[];
  /** Whether the grid keeps the row's lock until it saves or reads. */
  keepsLock(row: Row): boolean;
  accept(sent: ChangeSet[]): void;
  /** Marks the rows that could not be stored. */
  showSigns(): void;
  /** Shows the rows that `restore` gives back. */
  showRestored(restore: Restore): void;
  update(index: number, row: Row): void;
  append(row: Row): void;
}

/** What the steps ask of the page that the form stands on. */
export interface FormPage {
  readonly options: RecordState;
  /** The name under which the row is sent. */
  readonly table: string;
  readonly sender: Sender & { showError(request: FailedRequest): void };
  /**
   * Ends when the fields, those of the details' rows in edit included, have what they still wait for, or with false when something has not come;
   * nothing when they have it.
   */
  pending(): Promise<unknown> | undefined;
  /** The row as the fields read; given the stored row that was opened, with the former values of what has not changed. */
  read(stored?: Row): Row;
  /** Checks the fields and shows what is wrong. */
  validate(): boolean;
  viewGrids(): GridPort[];
  details(): GridPort[];
  reloadLists(): void;
  /** The remote names of the grids and lists that the form was opened from. */
  shownAs(): string[];
  /** Shows what is stored now, wherever the form's row came from. */
  readAgain(): void;
  setStatus(status: Status): void;
  /** Whether a stored record is locked while it is edited. */
  isLocking(): boolean;
  /** Gives the row's lock back. */
  unlock(): void;
  /** The same for a stored row that the form no longer shows. */
  free(row: Row): void;
  /** Locks a record that stays open for editing once more, since the server frees what it has stored. `then` runs in any case. */
  lock(row: Row, then: () => void): void;
  /** Somebody has changed the record since it was opened: what that has brought comes into what the user has left alone, in details too. */
  takeNews(fresh: Row): void;
  /** Shows a row in the fields, and with `details` its details anew; else these go on with what waits there. */
  show(row: Row, details: boolean): void;
  /** Writes a row into the fields alone. */
  write(row: Row): void;
  hide(): void;
  /** Whether the form is still on screen after a save. */
  staysOpen(): boolean;
  /** Keeps the user's hands off while a save is under way. */
  cover(): void;
  uncover(): void;
  /** Says why the row is not saved; the field of that name, if there is one, takes the focus. */
  refuse(message: string, field?: string): void;
  /** The page's say before a save. */
  agrees(): boolean;
  notify(saved: SavedSet[]): void;
}

/** One confirmed form on its way through the steps. */
export interface Submission {
  /** The row on screen that its form was opened from. */
  opened: Row;
  row: Row;
  saved: SavedSet[];
  /** Nothing of it has been stored before. */
  isNew?: boolean;
  /** What its caller does once the row is stored. */
  then?: (saved: SavedSet[]) => void;
  /** It is on its way to the server, also when the form has turned to another record since ("left"), or has been given up before. */
  state?: 'sent' | 'left' | 'over';
}

/** A step goes on by calling `next`, at once or later; one that does not ends the submission. */
export type Step = (form: RecordForm, submission: Submission, next: () => void) => void;
export type Steps = Readonly<Record<string, Step>>;

export class RecordForm {
  /** The row on screen that the form was opened from. */
  opened: Row = {};
  /** The last save got no answer: what is on screen behind the form may be out of date. */
  unsure = false;
  private busy?: Submission;

  constructor(
    readonly page: FormPage,
    private readonly steps: Steps = coreSteps,
    /** Their names in the order that counts: a page script may leave some out, or change their order. */
    private readonly order: readonly string[] = Object.keys(steps),
  ) {}

  get saving(): boolean {
    return !!this.busy;
  }

  /** A row is new until the server has it, also while it waits in a grid and is opened again. */
  get isNew(): boolean {
    const { status } = this.page.options;
    if (isViewed(status) || status === undefined) return false;
    return status !== 'updated' || this.page.viewGrids().some((grid) => grid.isNew(this.opened));
  }

  /**
   * The row to save. Without fields for them, a stored row keeps its keys, and a new one what relates it to the master of the grid that it
   * was opened from.
   */
  read(): Row {
    const { page, opened, isNew } = this;
    const row = page.read(isNew ? undefined : opened);
    const related = page.viewGrids().flatMap(({ relationKeys }) => Object.keys(relatedValues(relationKeys, {})));
    for (const name of isNew ? related : keyFields(page.options.keys)) if (!(name in row) && name in opened) row[name] = opened[name];
    return row;
  }

  /** A grid on whose behalf the row waits keeps its lock too. */
  get keepsLock(): boolean {
    return this.page.viewGrids().some((grid) => grid.keepsLock(this.opened));
  }

  /** Does nothing while a save of this form is under way, whoever asks. `then` hears of this save only, and only when the row is stored. */
  submit(then?: (saved: SavedSet[]) => void): void {
    const submission: Submission = { opened: this.opened, row: {}, saved: [], then };
    const go = (at: number): void => {
      const name = this.order[at];
      const isItsTurn = submission.state === 'left' || !this.busy || this.busy === submission;
      if (name && submission.state !== 'over' && isItsTurn) this.steps[name](this, submission, () => go(at + 1));
    };
    go(0);
  }

  begin(submission: Submission): void {
    this.busy = submission;
    this.page.cover();
  }

  end(submission: Submission): void {
    if (this.busy !== submission) return;
    this.busy = undefined;
    this.settle();
    this.page.uncover();
  }

  /** The form is closed or shows another row: a save that still waits for answers is given up. */
  giveUp(): void {
    if (this.unsure) this.page.readAgain();
    this.unsure = false;
    const { busy } = this;
    if (!busy || busy.state) return;
    busy.state = 'over';
    this.end(busy);
  }

  /** The form shows another record from now on, or the same one anew. A save under way goes on without it; else `free` lets the former one go. */
  turnTo(opened: Row, free: () => void): void {
    this.giveUp();
    const { busy } = this;
    if (busy) {
      busy.state = 'left';
      this.end(busy);
    } else free();
    this.opened = opened;
  }

  /** Details only collect while the row is new or on its way to the server. */
  settle(): void {
    if (!this.busy) this.page.options.collects = this.isNew;
  }

  /** The position of an opened row in a grid: the record itself, else the one with the keys of `row`; -1 when it is gone. */
  positionIn(grid: GridPort, opened = this.opened, row = opened): number {
    const rows = grid.rows();
    const at = rows.indexOf(opened);
    const keys = keyFields(this.page.options.keys);
    if (at >= 0 || !keys.length || keys.some((key) => (row[key] ?? '') === '')) return at;
    return rows.findIndex((one) => keys.every((key) => `${one[key]}` === `${row[key]}`));
  }
}

const savedRow = ([master]: SavedSet[]): Row | undefined => master?.updated[0] ?? master?.inserted[0];

/** New detail rows belong to the master as it is now: they take those of its relation values that are not empty. */
function relateDetails({ page, opened }: RecordForm, master: Row): void {
  for (const grid of page.details()) {
    const added = grid.rows().filter((row) => grid.isNew(row));
    relate(added, grid.relationKeys, { ...opened, ...master });
  }
}

/** What waits in the details, each with the fields that relate it to the form's row, and below their rows. */
const changesOf = ({ page }: RecordForm): DetailSet[] =>
  page
    .details()
    .flatMap(({ table, relationKeys, changes }) => changes().map((set) => (set.table === table ? { ...set, relationKeys } : set)));

/** The requests that store the form's row with its details, each to be asked for its change sets when its turn has come. */
export function requestsFor(form: RecordForm, row: Row): (() => ChangeSet[])[] {
  relateDetails(form, row);
  const master = { table: form.page.table, inserted: [], updated: [], deleted: [], [form.isNew ? 'inserted' : 'updated']: [row] };
  return requestsWith(master, row, changesOf(form));
}

/** What is known of the stored record: changes of it may wait in a grid. */
const knownOf = ({ opened }: RecordForm): Row => originals.get(opened) ?? opened;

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
  form.opened = kept;
  keepDetails(form.opened, details);
  return true;
}

/** Shows the saved row in a grid, where it was opened or as a new one, without a change left to save. */
function showIn(grid: GridPort, form: RecordForm, { opened, saved }: Submission): void {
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
function endBehind({ page, opened }: RecordForm, { opened: former, isNew, saved }: Submission): void {
  const { keys = '' } = page.options;
  const stored = savedRow(saved);
  if (opened !== former && (!keys || idOf(opened, keys) !== idOf(former, keys))) {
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

function send(form: RecordForm, submission: Submission, requests: (() => ChangeSet[])[], next: () => void): void {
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

/** Whether a stored record is about to go out that nobody has locked. */
const isForAnybody = ({ isNew, page }: RecordForm): boolean =>
  page.options.status === 'updated' && !isNew && !page.isLocking() && (page.viewGrids()[0]?.sendsAtOnce ?? true);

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
  const answers = form.page.details().flatMap((grid) => grid.renewed(isOpen) ?? []);
  if (isOpen && changedIn(form.read(), knownOf(form)).length) answers.push(takeOthers(form));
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
    form.page.options.collects = true;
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
    if (grids[0]?.sendsAtOnce ?? true) {
      next();
      return;
    }
    const row = form.read();
    if (isAsOpened(form, row) && !hasDetails(form.opened)) {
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

  showInLists({ page }, _, next) {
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
    form.end(submission);
    form.page.notify(submission.saved);
    submission.then?.(submission.saved);
    next();
  },
} satisfies Steps;
