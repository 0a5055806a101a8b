// What a form knows of the row that it shows.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { getParameter } from '../../platform/address';
import { type Opening, openingOf } from '../control/owners';
import { optionsOf } from '../control/registry';
import type { Source } from '../server/requests';

type Handler<Given extends unknown[] = []> = ((this: HTMLElement, ...given: Given) => unknown) | null;

export interface FormOptions extends Source {
  /** A new record whose key is taken is refused before it is saved. */
  duplicateCheck?: boolean;
  /**
   * Before the record is saved, once it has passed its checks. May change the `row`; `false` as its answer saves nothing. It runs once more when
   * somebody else has saved the same record at that moment, so that an amount, for example, is reckoned with his price.
   */
  onApply?: Handler<[row: Row]>;
  /** The record is saved. Here `this` is not the form. */
  onApplied?: Handler;
  /** The user has pressed Cancel. `false` as its answer keeps the form open. */
  onCancel?: Handler;
  /** The form shows its record: `$(this).form('status')` says "insert", "edit" or "view". */
  onLoadSuccess?: Handler;
  /**
   * "#" and the id of the page with the grid that opened the form.
   * @internal
   */
  viewPage?: string;
  /** @internal */
  rowIndex?: number;
  /** @internal */
  keys?: string[];
}

export type Status = 'view' | 'edit' | 'insert';

/** One for each opening: an answer that comes late finds out whether its row is still the one shown. */
export interface Shown {
  status: Status;
  /** What the form was opened with; nothing for a new row. */
  opened?: Row;
  /** The row as it is stored; empty for a new one. */
  row: Row;
  /** While the form is being built its fields are half-written, and lookups ask for the row that is coming. */
  isOpening?: boolean;
  /** The row as it last went out. */
  tried?: Row;
  /** A save got no answer: what the grid shows may be out of date. */
  isUnsure?: boolean;
  /** The fields of a new row whose default values the server has not given yet. */
  missed?: string[];
  /** What others have changed stands in the form already. */
  isFresh?: boolean;
}

const forms = new WeakMap<Element, Shown>();
export const shownIn = (form?: Element): Shown | undefined => (form ? forms.get(form) : undefined);
export const setShown = (form: Element, shown: Shown): void => void forms.set(form, shown);

export const formOptions = (form: Element): FormOptions => optionsOf<FormOptions>($(form as HTMLElement));

/** How a grid has opened the form; nothing when a page script has done so since, with a row of its own. */
export function openingFor(form: Element): Partial<Opening> {
  const [opening, shown] = [openingOf(form), shownIn(form)];
  return (!shown || opening?.record === shown.opened ? opening : undefined) ?? {};
}

/** The grid that has opened the form, else all of the page that the form names. */
export function gridsOf(form: Element): HTMLElement[] {
  const { grid } = openingFor(form);
  const { viewPage } = formOptions(form);
  const page = viewPage ? $(viewPage) : $();
  return grid ? [grid] : page.find('.tarn-datagrid').get();
}

/** The form names them when its grid lets it change rows. */
export const keysOf = (form: Element): string[] =>
  formOptions(form).keys ?? optionsOf<{ keys?: string[] }>($(gridsOf(form).slice(0, 1))).keys ?? [];

/** On pages for workflow items a form stays open after a save: the item is sent on next. */
export const isForWorkflow = (): boolean =>
  !!(getParameter('FLOWFILENAME') || getParameter('LISTID')) || getParameter('NAVMODE') === 'Insert';

/** What the form of a workflow item has besides; its page brings it. */
export interface FlowButtons {
  isVisible(name: string): boolean;
  build(form: HTMLElement): void;
}
let buttons: FlowButtons | undefined;
export const flowButtons = (): FlowButtons | undefined => buttons;
export const setFlowButtons = (own: FlowButtons): void => {
  buttons = own;
};
