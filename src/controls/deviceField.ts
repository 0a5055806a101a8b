// Text fields that the phone fills: the value is the element's text.
import $ from 'jquery';
import { lockInput } from '../core/inputButton';
import { waitingIn } from '../kit/waiting';

interface Known {
  /** How often the field was given a row's value: a late answer of the phone belongs to the row that stood there before. */
  row: number;
  /** The text that the field had when the phone was asked, or was given since. Any other is the user's, and stays. */
  text: string;
}

const fields = new WeakMap<Element, Known>();
const textOf = (element: Element): string => `${$(element as HTMLElement).val() ?? ''}`;
const knownOf = (element: Element): Known => fields.get(element) ?? { row: 0, text: '' };

export const giveRow = (element: Element): void => void fields.set(element, { row: knownOf(element).row + 1, text: textOf(element) });

/** Answers, whenever it is asked, whether the field still shows the row that it shows now. */
export function watchRow(element: Element): () => boolean {
  const { row } = knownOf(element);
  return () => knownOf(element).row === row;
}

/** Answers, whenever it is asked, whether an answer of the phone may still fill the field. */
export function watchField(element: Element): () => boolean {
  const isSameRow = watchRow(element);
  fields.set(element, { ...knownOf(element), text: textOf(element) });
  return () => isSameRow() && textOf(element) === knownOf(element).text;
}

/** Writes what the phone found. For formulas and page scripts that is an entry of the user's. */
export function enter(element: HTMLElement, write: () => void): void {
  const { row } = knownOf(element);
  write();
  fields.set(element, { row, text: textOf(element) });
  $(element).trigger('change');
}

export const getText = (set: JQuery): string => `${set.first().val() ?? ''}`;

export function setText(set: JQuery, value?: unknown): void {
  for (const element of set.get()) {
    $(element).val(`${value ?? ''}`);
    giveRow(element);
  }
}

export const pendingIn = (set: JQuery): Promise<boolean> | undefined => (set.length ? waitingIn(set[0]) : undefined);

export const lock = (set: JQuery, locked?: boolean): void => lockInput(set, locked);
