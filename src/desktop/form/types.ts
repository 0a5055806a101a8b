// What the family adds to the kit's form: options in the markup, and operations.

import type { Status } from '../../data/recordform/record';
import type { RecordState } from '../../data/recordform/submit';
import type { DatasetResult, Row, SavedSet, WhereItem } from '../../data/records';

type Told<Given extends unknown[] = []> = (this: JQuery, ...given: Given) => unknown;

export interface FormOptions extends RecordState {
  /** The element with the form's buttons. */
  toolbar?: string | Element | JQuery;
  showApplyButton?: boolean;
  /** The buttons of a workflow item stand in the toolbar. */
  showFlowItems?: boolean;
  /** "dialog": over the page; "switch": in the place of its grid; "fuzzy": a search whose conditions are joined by or. */
  mode?: 'dialog' | 'switch' | 'fuzzy' | (string & {});
  whereStr?: string | null;
  whereItems?: WhereItem[] | null;
  /** "dialog" tells the first fault in a message; otherwise each stands at its field. */
  validateStyle?: 'dialog' | (string & {});
  recordLock?: boolean;
  /** After a save the item waits, or goes on its way. */
  autoPause?: boolean;
  autoSubmit?: boolean;
  autoPageClose?: boolean;
  /** Only a true answer lets the save go on. */
  onApply?: Told;
  onApplied?: Told<[saved: SavedSet[]]>;
  onCancel?: Told;
  onLoad?: Told<[row: Row]>;
  /** Of a form that stands alone: the record that it shows, counted from 1. */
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
  init(form: JQuery): void;
  loading(form: JQuery): void;
  loaded(form: JQuery): void;
  reload(form: JQuery, page?: number): void;
  openFlow(form: JQuery, answer?: Partial<DatasetResult>): void;
  open(form: JQuery, request: OpenRequest): void;
  loadForm(form: JQuery, request: Pick<OpenRequest, 'row' | 'status'>): void;
  loadRow(form: JQuery, row?: Row): JQuery;
  status(form: JQuery, status?: Status): Status | undefined;
  getRow(form: JQuery): Row;
  insert_row(form: JQuery): void;
  edit_row(form: JQuery): void;
  delete_row(form: JQuery): void;
  getViewGrid(form: JQuery): JQuery;
  getQueryGrid(form: JQuery): JQuery;
  getQueryReport(form: JQuery): JQuery;
  getDetailGrid(form: JQuery): JQuery;
  getDefaultValues(form: JQuery, values?: Row): Row;
  apply(form: JQuery): void;
  validateForm(form: JQuery): boolean;
  /** With the flag the record stays open for editing. */
  submit(form: JQuery, apply?: boolean): void;
  close(form: JQuery): void;
  removeLock(form: JQuery, row?: Row): void;
  query(form: JQuery): void;
  /** Runs `then` when nothing that the user has entered would be lost by showing another row. */
  leave(form: JQuery, then: () => void): void;
  /** The record that it edits, as it was opened; nothing while it is only looked at. */
  edited(form: JQuery): Row | undefined;
}

declare module '../../kit/desktop/fields/form' {
  interface FormOperations extends DataForm {}
}
