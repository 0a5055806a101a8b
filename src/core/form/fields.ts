// One way to read, write and lock a field, whichever control it carries.
import $ from 'jquery';
import { type FieldOps, stateOf } from '../registry';

export interface FieldPort {
  read(): unknown;
  write(value: unknown): void;
  lock(locked: boolean): void;
}

type FieldType = <K extends keyof FieldOps>(this: JQuery, operation: K, argument?: unknown) => unknown;

/** The first name of the list under which the element carries a control. */
export const fieldType = (element: Element, types: readonly string[] = $.fn.form.defaults.fieldTypes): string | undefined =>
  types.find((name) => typeof stateOf(element, name) === 'object');

/** An element without a field control is a plain input: its text is its value, and locking disables it. */
export function fieldPort(element: Element, types?: readonly string[]): FieldPort {
  const field = $(element as HTMLElement);
  const type = fieldType(element, types);
  if (!type) {
    return {
      read: () => field.val() ?? '',
      write: (value) => void field.val(`${value ?? ''}`),
      lock: (locked) => void field.prop('disabled', locked),
    };
  }
  const control = (field as unknown as Record<string, FieldType>)[type];
  return {
    read: () => control.call(field, 'getValue'),
    write: (value) => void control.call(field, 'setValue', value),
    lock: (locked) => void control.call(field, 'readonly', locked),
  };
}

/** `setValue` of every element set. */
export function setValue(this: JQuery, value: unknown): JQuery {
  for (const element of this.get()) fieldPort(element).write(value);
  return this;
}
