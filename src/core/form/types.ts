// What pages, grids, lists, rules and field controls may ask of a data form.

import type { FieldOptions, Status } from '../../data/recordform/record';
import type { RecordState } from '../../data/recordform/submit';
import type { Row, SavedSet, UploadOptions, WhereItem } from '../../data/records';
import type { Control } from '../../kit/control/registry';

export type { FieldOptions, Status };

type Handler<On, A extends unknown[] = [], R = void> = (this: On, ...given: A) => R;

/** What the page hears of a save: all its change sets, or the rows of the master alone, as its family tells it. */
export type Applied = readonly SavedSet[] | readonly Row[];

/** The form's options, which also carry its state while it runs. */
export interface FormOptions extends RecordState {
  mode?: 'dialog' | 'panel' | 'fuzzy' | (string & {});
  isShowFlowIcon?: boolean;
  /** Read by the workflow client alone. */
  isAutoPageClose?: boolean;
  autoSubmit?: boolean;
  validateStyle?: 'dialog' | (string & {});
  recordLock?: boolean;
  whereStr?: string;
  whereItems?: WhereItem[];
  onLoad?: Handler<HTMLElement, [row: Row]>;
  /** Only a true value lets a save go on. */
  onApply?: Handler<JQuery, [], unknown>;
  onApplied?: Handler<JQuery, [saved: Applied]>;
  onFlowApplied?: Handler<JQuery, [saved: Applied]>;
  onCancel?: Handler<HTMLElement>;
  page?: number;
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
  init(form: JQuery, given?: Partial<FormOptions>): void;
  bindEvent(form: JQuery): void;
  refreshPagination(form: JQuery, total?: number): void;
  reload(form: JQuery, page?: number): void;
  open(form: JQuery, request: OpenRequest): void;
  clear(form: JQuery): JQuery;
  loadRow(form: JQuery, row?: Row): JQuery;
  loadDetail(form: JQuery, request?: DetailRequest): JQuery;
  status(form: JQuery, status?: Status): JQuery | Status | undefined;
  getRow(form: JQuery): Row;
  insert_row(form: JQuery): void;
  edit_row(form: JQuery): void;
  delete_row(form: JQuery): void;
  cancel(form: JQuery): void;
  resetValidate(form: JQuery): void;
  validate(form: JQuery): boolean;
  getViewGrid(form: JQuery): JQuery;
  getViewList(form: JQuery): JQuery;
  getQueryGrid(form: JQuery): JQuery;
  getQueryReport(form: JQuery): JQuery;
  getDetailGrid(form: JQuery): JQuery;
  getDefaultValues(form: JQuery, values?: Row): Row;
  /** Checks and saves the row; `then` hears of it when it is stored. */
  submit(form: JQuery, then?: (saved: SavedSet[]) => void): void;
  ajaxSubmit(form: JQuery, upload: UploadOptions): void;
  close(form: JQuery): void;
  removeLock(form: JQuery, row?: Row): void;
  query(form: JQuery): void;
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
