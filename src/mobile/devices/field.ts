// Text fields that the phone fills: the value is the field's text.
import $ from 'jquery';
import { type Shown, shownIn } from '../form/state';

const written = new WeakMap<Element, string>();

export const inputs = (set: JQuery): HTMLInputElement[] => set.get() as HTMLElement[] as HTMLInputElement[];

/** What the form around shows; nothing in a query panel. */
export const shownAround = (element: Element): Shown | undefined => shownIn(element.closest('.tarn-form') ?? undefined);

export const isViewed = (element: Element): boolean => shownAround(element)?.status === 'view';

/** Answers, whenever it is asked, whether the form still shows the row that it shows now, and lets it be changed. */
export function watchRow(element: Element): () => boolean {
  const shown = shownAround(element);
  return () => element.isConnected && shownAround(element) === shown && !isViewed(element);
}

/** The same for an answer that is meant for the field: what the user has typed meanwhile stays. */
export function watchField(input: HTMLInputElement): () => boolean {
  const isSameRow = watchRow(input);
  const { value } = input;
  return () => isSameRow() && [value, written.get(input)].includes(input.value);
}

/** Writes what the phone found. For page scripts that is an entry of the user's. */
export function enter(input: HTMLInputElement, value: string): void {
  input.value = value;
  written.set(input, value);
  $(input).trigger('change');
}
