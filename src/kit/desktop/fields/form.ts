// A form of the kit: the fields on a part of the page, filled and checked together.
import $ from 'jquery';
import type { FieldPort } from '../../../data/recordform/filled';
import type { Row } from '../../../data/records';
import { report, stateOf } from '../../control/registry';
import { type Post, postFile } from '../../filePost';
import { controlNamed, defineControl, fieldTypes, optionsOf } from '../control';
import { marked } from '../names';
import { enter } from '../places';

/** One field, whichever control it carries. */
export interface Field extends FieldPort {
  readonly element: HTMLElement;
  readonly type: string;
  readonly name: string;
  /** What is wrong with it, an entry that it could not take included; nothing when it is in order. */
  fault(): string;
  /** Shows what is wrong beside the field; true when nothing is. */
  validate(): boolean;
}

/** The attribute in which a field's element keeps its name: the input with its value has taken that over. */
const NAME = 'textboxname';

const typesOf = (): string[] => (controlNamed('form')?.defaults.fieldTypes as string[] | undefined) ?? [];

/** An element that stands under two types is a field of the later one, which a family has built on the other. */
const typeOf = (element: Element): string | undefined => [...typesOf()].reverse().find((type) => stateOf(element, type));

function describe(element: HTMLElement, type: string): Field {
  const run = (operation: string, given?: unknown): unknown => {
    const control = controlNamed(type);
    return control && operation in control.methods ? control.call($(element), operation, given) : undefined;
  };
  return {
    element,
    type,
    name: element.getAttribute(NAME) ?? '',
    read: () => run('getValue') ?? '',
    write: (value) => void run('setValue', value),
    lock: (locked) => void run('readonly', locked),
    pending: () => run('pending') as Promise<void> | undefined,
    fault: () => `${run('fault') ?? ''}`,
    validate: () => run('validate') !== false,
  };
}

const reported = new WeakSet<Element>();

/**
 * A field whose control is no field as far as anybody has said. What is stored there stays, until something else is entered into the input that
 * carries the value.
 */
function describeUnknown(element: HTMLElement): Field {
  const name = element.getAttribute(NAME) ?? '';
  const value = $(element)
    .parent()
    .find<HTMLInputElement>(`.textbox-value[name="${CSS.escape(name)}"]`);
  if (!reported.has(element))
    report('form', element.closest('form, .form') ?? element, `the control of the field "${name}" is none of its fieldTypes`);
  reported.add(element);
  return {
    ...{ element, name, type: '' },
    read: () => value.val() ?? '',
    write: (given) => void value.val(`${given ?? ''}`),
    lock: () => undefined,
    fault: () => '',
    validate: () => true,
  };
}

/** The fields of a form in page order; what a grid or another form inside it shows is not the form's. */
export function fieldsOf(form: JQuery): Field[] {
  const inner = form.find(`.datagrid, ${marked('form')}`).find(`[${NAME}]`);
  return form
    .find(`[${NAME}]`)
    .not(inner as JQuery<HTMLElement>)
    .get()
    .map((element) => {
      const type = typeOf(element);
      return type ? describe(element, type) : describeUnknown(element);
    });
}

const each = (set: JQuery, operation: string): void => {
  for (const { element, type } of fieldsOf(set)) {
    const control = controlNamed(type);
    if (control && operation in control.methods) control.call($(element), operation);
  }
};

const methods = {
  options: (set: JQuery): object => optionsOf(set, 'form') ?? {},
  /** Writes a record into the fields that it names: `$('#order').form('load',{CITY:'York'})`. The others keep their values. */
  load(set: JQuery, row: Row = {}): void {
    for (const { name, write } of fieldsOf(set)) if (name in row) write(row[name] ?? '');
  },
  /** Empties the fields. */
  clear(set: JQuery): void {
    for (const { write } of fieldsOf(set)) write('');
  },
  /** Shows beside each field what is wrong with it, and leads to the first such one; answers whether all is in order. */
  validate(set: JQuery): boolean {
    const wrong = fieldsOf(set).filter((field) => !field.validate());
    const [first] = wrong.flatMap(({ element }) => $(element).nextAll().find('input, textarea').filter(':visible').get());
    enter(first);
    return !wrong.length;
  },
  /** @internal */
  enableValidation: (set: JQuery): void => each(set, 'enableValidation'),
  /** @internal */
  disableValidation: (set: JQuery): void => each(set, 'disableValidation'),
  /** Posts the form with its files; `onSubmit` may add to what goes along, or stop the post. */
  submit: (set: JQuery, post: Post): void => postFile((answer) => answer !== false)(set, post),
};

defineControl('form', {
  show: (form) => form.classList.add('form'),
  methods,
  defaults: { fieldTypes },
});

type Methods = typeof methods;

/** A family adds its own operations here. */
export interface FormOperations extends Omit<Methods, 'submit'> {}

declare module '../control' {
  interface Controls {
    form: FormOperations;
  }
}
