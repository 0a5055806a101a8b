// What the parts of a form know of each other: the form itself, and what families set differently.
import type { FieldPort } from '../../data/recordform/filled';
import type { Complaint, FieldOptions, FormField } from '../../data/recordform/record';
import type { RecordForm, Steps } from '../../data/recordform/recordForm';
import type { Row, SavedSet, WhereItem } from '../../data/records';
import type { Reads, Transport } from '../../data/rowset';
import type { FailedRequest } from '../../platform/requests';
import type { Applied, DetailRequest, FormOptions, Status } from './types';

/** An element with fields, whether its control has started or not. */
export interface FormPart {
  readonly element: HTMLElement;
  readonly set: JQuery;
  readonly options: FormOptions;
  readonly profile: FormProfile;
}

export interface Form extends FormPart {
  record: RecordForm;
  /** Those of a form that pages through its source itself. */
  readonly reads: Reads;
  /** While the record that is in edit has yet to be locked. What it gives ends with false when there is no lock. */
  lock?: () => Promise<boolean> | undefined;
  /** A new row that no page shows yet: what was on screen before it, and what follows once it is stored. */
  added?: { before: Row; stored(): void };
  /** What had the focus before the dialog opened. */
  opener?: Element | null;
}

export interface ShownField extends FormField {
  readonly element: HTMLElement;
}

export type Step<Subject = void> = (form: Form, subject: Subject) => void;

/** What differs between the families that build their forms on this engine: names, lists and steps, never a switch. */
export interface FormProfile {
  /** The control's name: its operations stand under it on `$.fn`, its state on the element, its marker class in the page. */
  type: string;
  /** The field controls that forms drive, asked in this order. */
  fieldTypes: readonly string[];
  /** Where the rows go to, and the locks come from. */
  source(): Transport & { showError(request: FailedRequest): void };
  /** The name under which a row is sent. */
  table(options: FormOptions): string;
  /** What finds the fields' controls. */
  fields: string;
  port(control: HTMLElement): FieldPort;
  /** The row's member that a field stands for. */
  member(name: string, label: FieldOptions | undefined, control: Element): string;
  /** What `init` does with a form whose fields are tied to their labels. */
  start: readonly Step[];
  /** What a new status locks and shows. */
  status: readonly Step<Status>[];
  /** What the details' grids are told of the row that the form shows. */
  details(shown: { row: Row; status: Status }): DetailRequest;
  /** What is wrong with the fields: which ones count, by which value, and all complaints or the first. */
  check(form: FormPart): Complaint<ShownField>[];
  /** The conditions that the fields of a query form stand for. */
  conditions(form: FormPart): WhereItem[];
  /** What a confirmed form goes through, in this order. */
  steps: Steps;
  applied(saved: SavedSet[]): Applied;
  /** What follows when its dialog has gone. */
  left: readonly Step[];
}
