// What saving a form needs of its page, and of the grids there.
import type { FailedRequest } from '../../platform/requests';
import type { ChangeSet, Row, SavedSet } from '../records';
import type { Restore } from '../rowset/saving';
import type { Sender } from '../rowset/sending';
import type { Status } from './record';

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
   * known. With `isOpen` nobody has locked them, with `isCounted` the record has changed, which may be made of them.
   */
  renewed(isOpen?: boolean, isCounted?: boolean): Promise<boolean> | undefined;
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
