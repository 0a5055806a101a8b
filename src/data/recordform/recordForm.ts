// A form with the record that it shows, and its saves: each goes through an ordered list of named steps.
import { keyFields, type Row, type SavedSet } from '../records';
import { relatedValues } from '../rowset/figures';
import type { FormPage, GridPort } from './ports';
import { isViewed } from './record';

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
  /** What its user has asked for while a save was under way: it follows once that is stored, and comes to nothing otherwise. */
  wanted?: () => void;
  private busy?: Submission;

  constructor(
    readonly page: FormPage,
    private readonly steps: Steps,
    /** Their names in the order that counts: a page script may leave some out, or change their order. */
    private readonly order: readonly string[] = Object.keys(steps),
  ) {}

  get saving(): boolean {
    return !!this.busy;
  }

  /** The row is new, and waits in a grid. */
  get waits(): boolean {
    return this.page.viewGrids().some((grid) => grid.isNew(this.opened));
  }

  /** A row is new until the server has it, also while it waits in a grid and is opened again. */
  get isNew(): boolean {
    const { status } = this.page.options;
    if (isViewed(status) || status === undefined) return false;
    return status !== 'updated' || this.waits;
  }

  /**
   * The row to save. A stored one keeps its keys, which it may have got since it was opened; a new one, without fields for that, what relates it to
   * the master of the grid that it was opened from.
   */
  read(): Row {
    const { page, opened, isNew } = this;
    const row = page.read(isNew ? undefined : opened);
    const related = page.viewGrids().flatMap(({ relationKeys }) => Object.keys(relatedValues(relationKeys, {})));
    for (const name of isNew ? related : keyFields(page.options.keys))
      if (!(isNew && name in row) && name in opened) row[name] = opened[name];
    return row;
  }

  /** A grid on whose behalf the row waits keeps its lock too. */
  get keepsLock(): boolean {
    return this.page.viewGrids().some((grid) => grid.keepsLock(this.opened));
  }

  /** Does nothing while a save of this form is under way, whoever asks. `then` hears of this save only, and only when the row is stored. */
  submit(then?: (saved: SavedSet[]) => void): void {
    const submission: Submission = { opened: this.opened, row: {}, saved: [], then };
    if (!this.busy) this.wanted = undefined;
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
    this.wanted = undefined;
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

  /** The record in a list that a given one stands for: a page script may open a copy of it, with changes that are to be saved. */
  sourceOf(row: Row, keys?: string): Row {
    const names = keyFields(keys);
    if (!names.length || names.some((name) => (row[name] ?? '') === '')) return row;
    const rows = this.page.viewGrids().flatMap((grid) => grid.rows());
    return rows.includes(row) ? row : (rows.find((one) => names.every((name) => `${one[name]}` === `${row[name]}`)) ?? row);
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
