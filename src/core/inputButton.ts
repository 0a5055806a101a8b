// A text input with a button behind it: the shape of all fields that open, pick or take something.
import $ from 'jquery';
import { family } from './family';

export interface InputButton {
  /** The page kit's icon, such as "calendar". */
  icon: string;
  /** What the button does, for those who don't see the icon. */
  title: string;
}

/** The button behind an input; an empty set before it has one. */
export const buttonOf = (input: JQuery | Element): JQuery => family().skin.field.buttonOf($(input as HTMLElement));

/** Puts the input and a new button into one group; an input that has its button keeps it, without its old handlers. */
export function addButton(input: JQuery | Element, { icon, title }: InputButton): JQuery {
  const field = $(input as HTMLElement);
  const present = buttonOf(field);
  if (present.length) return present.off('click');
  family().skin.field.addButton(field, icon);
  return buttonOf(field).attr({ title, 'aria-label': title });
}

/** Locks the input together with its button. */
export function lockInput(input: JQuery, locked = false): void {
  for (const field of input.get()) {
    $(field).prop('disabled', locked);
    buttonOf(field).prop('disabled', locked);
  }
}

const written = new WeakMap<Element, string>();

/** Shows a text that nobody has typed. */
export function writeInput(input: HTMLInputElement, text: string): void {
  input.value = text;
  written.set(input, input.value);
}

/** How the input read when its control last wrote there: line breaks are missing, and any other text is an entry. */
export const writtenIn = (input: HTMLInputElement): string => written.get(input) ?? input.defaultValue;

/** Runs when the user has typed something, before forms and grids read it: also at the Enter key, which fires no change by then. */
export function onEntered(input: JQuery, name: string, work: () => void): void {
  input.on(`change.${name}`, work).on(`keydown.${name}`, ({ key }) => {
    if (key === 'Enter') work();
  });
}
