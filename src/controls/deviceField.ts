// Text fields that the phone fills: the value is the element's text.
import $ from 'jquery';
import { lockInput } from '../kit/bootstrap/inputButton';

/** How often a field was given a row's value: a late answer of the phone belongs to the row that stood there before. */
const rows = new WeakMap<Element, number>();

export const giveRow = (element: Element): void => void rows.set(element, (rows.get(element) ?? 0) + 1);

/** Answers, whenever it is asked, whether the field still shows the row that it shows now. */
export function watchRow(element: Element): () => boolean {
  const row = rows.get(element);
  return () => rows.get(element) === row;
}

/** Writes what the phone found. For formulas and page scripts that is an entry of the user's. */
export function enter(element: HTMLElement, write: () => void): void {
  const row = rows.get(element);
  write();
  if (row === undefined) rows.delete(element);
  else rows.set(element, row);
  $(element).trigger('change');
}

export const getText = (set: JQuery): string => `${set.first().val() ?? ''}`;

export function setText(set: JQuery, value?: unknown): void {
  for (const element of set.get()) {
    giveRow(element);
    $(element).val(`${value ?? ''}`);
  }
}

export const lock = (set: JQuery, locked?: boolean): void => lockInput(set, locked);
