// What the family adds to the kit's form: options in the markup, and operations.

import type { RecordState } from '../../data/recordform/ports';
import type { Status } from '../../data/recordform/record';
import type { DatasetResult, Row, SavedSet, WhereItem } from '../../data/records';
import type { LockAnswer } from '../../kit/desktop/lock';

type Told<Given extends unknown[] = []> = (this: JQuery, ...given: Given) => unknown;

export interface FormOptions extends RecordState {
  /** The element with the form's buttons: `toolbar:'#orderTools'`. */
  toolbar?: string | Element | JQuery;
  /** Adds a button to the `toolbar` that saves the record and goes on editing it. */
  showApplyButton?: boolean;
  /** Adds the buttons of a work item to the `toolbar`, where the page was opened for one. The page is then of the kind "desktop-flow". */
  showFlowItems?: boolean;
  /**
   * How the form opens: "dialog" over the page, with the class `desktop-dialog`, or "switch" in the place of its grid; without it the form stands beside
   * its grid and shows each row that is selected. "fuzzy" makes a query of alternatives: rows are found that meet any of its filled fields.
   */
  mode?: 'dialog' | 'switch' | 'fuzzy' | (string & {});
  /** A condition on the records as SQL text, for a form that no grid opens: it reads them itself, one at a time. */
  whereStr?: string | null;
  /** Conditions on those records. */
  whereItems?: WhereItem[] | null;
  /** "dialog" tells the first fault in a message when the record is saved; else each fault stands at its field. */
  validateStyle?: 'dialog' | (string & {});
  /** Locks the record on the server while it is edited, in a form that no grid opens; else the grid's `recordLock` counts. */
  recordLock?: boolean;
  /** Keeps the work item as a draft as soon as its record is saved. */
  autoPause?: boolean;
  /** Hands the work item on as soon as its record is saved. */
  autoSubmit?: boolean;
  /** Closes the page when its work item has been dealt with. */
  autoPageClose?: boolean;
  /** Before the record is checked and saved. Only `true` as its answer lets it be saved. */
  onApply?: Told;
  /** The record is stored: `saved[0].inserted[0]`, or `saved[0].updated[0]`, is what the server has now. */
  onApplied?: Told<[saved: SavedSet[]]>;
  /** The user has given up what he has entered. */
  onCancel?: Told;
  /** A grid has opened the form, which shows the record. */
  onLoad?: Told<[row: Row]>;
  /** @internal Of a form that stands alone: the record that it shows, counted from 1. */
  page?: number;
}

export interface OpenRequest {
  row: Row;
  status: Status;
  index?: number;
  keys?: string;
  /** The record in the grid that it is opened from, where that is another object. */
  source?: Row;
}

export interface DataForm {
  /** @internal */
  init(form: JQuery): void;
  /** @internal */
  loading(form: JQuery): void;
  /** @internal */
  loaded(form: JQuery): void;
  /** Reads and shows a record, in a form that no grid opens: the present one, or that on the given page. */
  reload(form: JQuery, page?: number): void;
  /** @internal */
  openFlow(form: JQuery, answer?: Partial<DatasetResult>): void;
  /** Opens the form with a row: `{row:row,status:'view'}`, or with the status "inserted" or "updated" to edit it. */
  open(form: JQuery, request: OpenRequest): void;
  /** @internal */
  loadForm(form: JQuery, request: Pick<OpenRequest, 'row' | 'status'>): void;
  /** Writes a record into the fields, and reads its details. Fields that it has no value for become empty. */
  loadRow(form: JQuery, row?: Row): JQuery;
  /** What the form does with its record, "view", "inserted" or "updated"; with one of these as `status` it does that from now on. */
  status(form: JQuery, status?: Status): Status | undefined;
  /** The record as the fields stand. */
  getRow(form: JQuery): Row;
  /** Begins a new record, in a form that no grid opens. */
  insert_row(form: JQuery): void;
  /** Lets the user change the record, in such a form. */
  edit_row(form: JQuery): void;
  /** Deletes the record, in such a form. The button that names it asks first; a script has to ask itself. */
  delete_row(form: JQuery): void;
  /** The grids whose `editForm` this is. */
  getViewGrid(form: JQuery): JQuery;
  /** The grids whose `queryObj` this is. */
  getQueryGrid(form: JQuery): JQuery;
  /** The report viewers whose `queryObj` this is. */
  getQueryReport(form: JQuery): JQuery;
  /** The grids whose `parentObject` this is. */
  getDetailGrid(form: JQuery): JQuery;
  /** What the fields' `defaultValue` give a new record. */
  getDefaultValues(form: JQuery, values?: Row): Row;
  /** Saves the record and goes on editing it. */
  apply(form: JQuery): void;
  /** Checks the fields and shows what is wrong, as a save does; `true` when all is in order. */
  validateForm(form: JQuery): boolean;
  /** Checks and saves the record, as OK does. */
  submit(form: JQuery, apply?: boolean): void;
  /** Gives up what was entered, as Cancel does. */
  close(form: JQuery): void;
  /** @internal */
  removeLock(form: JQuery, row?: Row): void;
  /** @internal Somebody else has changed these records: what that has brought shows where the user has entered nothing. */
  takeNews(form: JQuery, changed: readonly Row[]): void;
  /** Has the grids and reports whose `queryObj` this is look for what the fields say. */
  query(form: JQuery): void;
  /** Runs `then` when nothing that the user has entered would be lost by showing another row; else he is told to save first. */
  leave(form: JQuery, then: () => void): void;
  /** @internal The record that it edits, as it was opened; nothing while it is only looked at. */
  edited(form: JQuery): Row | undefined;
  /** @internal */
  awaitRecord(form: JQuery, ask: (answer: LockAnswer) => void): void;
}

declare module '../../kit/desktop/fields/form' {
  interface FormOperations extends DataForm {}
}
