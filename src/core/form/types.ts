// What pages, grids, lists, rules and field controls may ask of a data form.

import type { RecordState } from '../../data/recordform/ports';
import type { FieldOptions, Status } from '../../data/recordform/record';
import type { Row, SavedSet, UploadOptions, WhereItem } from '../../data/records';
import type { Control } from '../../kit/control/registry';

export type { FieldOptions, Status };

type Handler<On, A extends unknown[] = [], R = void> = (this: On, ...given: A) => R;

/** What the page hears of a save: all its change sets, or the rows of the master alone, as its family tells it. */
export type Applied = readonly SavedSet[] | readonly Row[];

/** The form's options, which also carry its state while it runs. */
export interface FormOptions extends RecordState {
  /** "fuzzy" makes a query of alternatives: rows are found that meet any of its filled fields. Whether a form is a dialog says its class `modal`. */
  mode?: 'dialog' | 'panel' | 'fuzzy' | (string & {});
  /** Shows the buttons of a work item where the page was opened for one. */
  isShowFlowIcon?: boolean;
  /** Closes the page when its work item has been dealt with. */
  isAutoPageClose?: boolean;
  /** Hands a work item on as soon as it was saved as a draft. */
  autoSubmit?: boolean;
  /** "dialog" tells all that is wrong with the fields at once; else only the first fault is told. */
  validateStyle?: 'dialog' | (string & {});
  /** Locks the record on the server while it is edited, in a form that no grid opens; else the grid's `recordLock` counts. */
  recordLock?: boolean;
  /** A condition on the records as SQL text, for a form that no grid opens: it reads them itself, one at a time. */
  whereStr?: string;
  /** Conditions on those records. */
  whereItems?: WhereItem[];
  /** A grid or list has opened the form, which shows the record. */
  onLoad?: Handler<HTMLElement, [row: Row]>;
  /** Before the record is checked and saved. Only `true` as its answer lets it be saved. */
  onApply?: Handler<JQuery, [], unknown>;
  /** The record is stored: `saved[0].inserted[0]`, or `saved[0].updated[0]`, is what the server has now. */
  onApplied?: Handler<JQuery, [saved: Applied]>;
  /** The same, after `onApplied`, for the buttons of a work item. */
  onFlowApplied?: Handler<JQuery, [saved: Applied]>;
  /** The user has closed the form without saving. */
  onCancel?: Handler<HTMLElement>;
  /** @internal The record that is shown, counted from 1. */
  page?: number;
  /** @internal */
  pageCount?: number;
}

export interface OpenRequest {
  row: Row;
  status: Status;
  keys?: string;
  /**
   * The row on screen that the form was opened from, when `row` is a copy of it (the server's fresh one under a lock). The saved values
   * go back into this very record; without it `row` itself counts.
   */
  source?: Row;
}

export interface DetailRequest {
  row?: Row;
  /** Families whose grids are told so at their start: "view" makes them read-only. */
  status?: Status;
}

/** The operations of a data form, in the order of its table. */
export interface CoreForm {
  options(form: JQuery): FormOptions;
  /** @internal */
  init(form: JQuery, given?: Partial<FormOptions>): void;
  /** @internal */
  bindEvent(form: JQuery): void;
  /** @internal */
  refreshPagination(form: JQuery, total?: number): void;
  /** Reads and shows a record, in a form that no grid opens: the present one, or that on the given page. */
  reload(form: JQuery, page?: number): void;
  /** Shows a row in the form: `{row:row,status:'view'}`, or with the status "inserted" or "updated" to edit it. */
  open(form: JQuery, request: OpenRequest): void;
  /** Empties the fields. */
  clear(form: JQuery): JQuery;
  /** Writes a record into the fields. Those that it has no value for become empty. */
  loadRow(form: JQuery, row?: Row): JQuery;
  /** Reads the details of a record into their grids: `{row:row}`. */
  loadDetail(form: JQuery, request?: DetailRequest): JQuery;
  /** What the form does with its record, "view", "inserted" or "updated"; with one of these as `status` it does that from now on. */
  status(form: JQuery, status?: Status): JQuery | Status | undefined;
  /** The record as the fields stand. */
  getRow(form: JQuery): Row;
  /** Begins a new record, in a form that no grid opens. */
  insert_row(form: JQuery): void;
  /** Lets the user change the record, in such a form. */
  edit_row(form: JQuery): void;
  /** Deletes the record, in such a form, once the user has agreed. */
  delete_row(form: JQuery): void;
  /** Drops what was typed, in such a form. */
  cancel(form: JQuery): void;
  /** Takes the messages about faults away. */
  resetValidate(form: JQuery): void;
  /** Checks the fields and shows what is wrong; `true` when all is in order. */
  validate(form: JQuery): boolean;
  /** The grids whose `editForm` this is. */
  getViewGrid(form: JQuery): JQuery;
  /** The lists whose `editForm` this is. */
  getViewList(form: JQuery): JQuery;
  /** The grids whose `queryObj` this is. */
  getQueryGrid(form: JQuery): JQuery;
  /** The report viewers whose `queryObj` this is. */
  getQueryReport(form: JQuery): JQuery;
  /** The grids whose `parentObject` this is. */
  getDetailGrid(form: JQuery): JQuery;
  /** What the fields' `defaultValue` give a new record. */
  getDefaultValues(form: JQuery, values?: Row): Row;
  /** Checks and saves the record, as OK does; `then` runs once it is stored. */
  submit(form: JQuery, then?: (saved: SavedSet[]) => void): void;
  /** @internal */
  ajaxSubmit(form: JQuery, upload: UploadOptions): void;
  /** Closes the form, as Cancel does. */
  close(form: JQuery): void;
  /** @internal */
  removeLock(form: JQuery, row?: Row): void;
  /** @internal Somebody else has changed these records: what that has brought shows where the user has entered nothing. */
  takeNews(form: JQuery, changed: readonly Row[]): void;
  /** Has the grids and reports that name this form as their `queryObj` read what its fields ask for. */
  query(form: JQuery): void;
  /** Downloads the record as the document that the server has a template for, by the page's name. */
  exportWord(form: JQuery, fileType?: string): void;
}

export interface FormDefaults {
  /** The field controls that forms drive, asked in this order. */
  fieldTypes: readonly string[];
  /** The names of what a confirmed form does, in this order. */
  steps: readonly string[];
}

export interface FormControl extends Control<FormOps, FormOptions, FormDefaults> {
  /** The present status. */
  (operation: 'status'): Status | undefined;
  /** Sets the status and answers the form. */
  (operation: 'status', status: Status): JQuery;
}

declare global {
  interface FormOps extends CoreForm {}
  interface JQuery {
    form: FormControl;
    /** Gives a value to each element's field control or, for a plain input, to the element itself. */
    setValue(value: unknown): JQuery;
  }
}
