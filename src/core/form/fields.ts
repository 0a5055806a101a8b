// The fields of a form as its markup has them, each behind one port, whichever control it carries.
import $ from 'jquery';
import type { FieldPort } from '../../data/recordform/filled';
import type { FieldOptions } from '../../data/recordform/record';
import { text } from '../../data/texts';
import { type FieldOps, guard, stateOf } from '../../kit/control/registry';
import { unreadable } from '../../kit/numberInputs';
import { tellChange } from '../../kit/typing';
import { markerOf } from '../family';
import { skin } from './form';
import type { FormPart, ShownField } from './model';

interface FieldType {
  <K extends keyof FieldOps>(this: JQuery, operation: K, argument?: unknown): unknown;
  methods: object;
}

/** The first name of the list under which the element carries a control. */
export const fieldType = (element: Element, types: readonly string[] = $.fn.form.defaults.fieldTypes): string | undefined =>
  types.find((name) => typeof stateOf(element, name) === 'object');

/** What is wrong with an entry that stands for no value. */
export const notTaken = (entry: string): string => entry && text('notTaken') + entry;

/** An element without a field control is a plain input: its text is its value, and locking disables it. "filled" tells what watches over it. */
export function fieldPort(element: Element, types?: readonly string[]): FieldPort {
  const field = $(element as HTMLElement);
  const type = fieldType(element, types);
  if (!type) {
    return {
      read: () => field.val() ?? '',
      write: (value) => void field.val(`${value ?? ''}`).triggerHandler('filled'),
      lock: (locked) => void field.prop('disabled', locked),
      fault: () => notTaken(unreadable(element)),
    };
  }
  const control = (field as unknown as Record<string, FieldType>)[type];
  return {
    read: () => control.call(field, 'getValue'),
    write: (value) => void control.call(field, 'setValue', value),
    lock: (locked) => void control.call(field, 'readonly', locked),
    pending: () => ('pending' in control.methods ? (control.call(field, 'pending') as Promise<void> | undefined) : undefined),
    ...('entered' in control.methods && { entered: () => !!control.call(field, 'entered') }),
    ...('blank' in control.methods && { blank: () => !!control.call(field, 'blank') }),
    ...('fault' in control.methods && { fault: () => `${control.call(field, 'fault') ?? ''}` }),
  };
}

/**
 * What fields inside these elements still wait for, such as the row behind a typed code; nothing when all have their values. It ends with
 * false when something has not come.
 */
export function pendingIn(parts: JQuery): Promise<boolean> | undefined {
  tellChange(parts);
  const answers = parts
    .find('.form-control')
    .get()
    .flatMap((element) => fieldPort(element).pending?.() ?? []);
  return answers.length ? Promise.all<unknown>(answers).then((all) => !all.includes(false)) : undefined;
}

/** `setValue` of every element set. */
function setValue(this: JQuery, value: unknown): JQuery {
  for (const element of this.get()) fieldPort(element).write(value);
  return this;
}

$.fn.setValue = setValue;

/** The element that says what a field is. */
export const labelOf = (control: Element): JQuery => skin().labelOf(control);

const optionsFor = (element: Element | undefined): FieldOptions =>
  element ? guard('form field', element, () => $.parseOptions(element) as FieldOptions, {}) : {};

/** The controls inside the form, in page order; what a grid or another form inside it shows is not the form's. */
export const controlsOf = (form: JQuery, selector = '.form-control'): HTMLElement[] =>
  form
    .find<HTMLElement>(selector)
    .not(form.find(`${markerOf('datagrid')}, ${markerOf('form')}`).find(selector) as JQuery<HTMLElement>)
    .get();

/** Forms write by way of `setValue`, which page scripts may have replaced. */
export const formPort = (control: HTMLElement): FieldPort => ({
  ...fieldPort(control),
  write: (value) => void $(control).setValue(value),
});

/** What cannot be read must not be saved as if it were empty. */
function describe(element: HTMLElement, { port, member }: FormPart['profile']): ShownField {
  const { read, write, lock, entered, blank, fault } = port(element);
  const label = labelOf(element).get(0);
  const name = element.getAttribute('name') ?? '';
  // A nameless box of the field beside it, which answers for the whole value.
  const isPart = !name && skin().editorOf(element).find('.form-control[name]').length > 0;
  return {
    element,
    name,
    caption: label?.textContent?.trim() ?? '',
    repeats: !!element.closest('div.fuzzy'),
    get member() {
      return isPart ? '' : member(name, this.label, element);
    },
    get label() {
      return label && optionsFor(label);
    },
    get own() {
      return optionsFor(element);
    },
    read,
    write,
    entered,
    blank,
    fault,
    lock: (...given) => guard('form field', element, () => lock(...given), undefined),
  };
}

export const fieldsOf = ({ set, profile }: FormPart): ShownField[] =>
  controlsOf(set, profile.fields).map((element) => describe(element, profile));
