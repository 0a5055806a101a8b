// One data form on the page, and how its parts reach each other.
import $ from 'jquery';
import type { FieldOptions, FormField } from '../../data/recordform/record';
import type { RecordForm } from '../../data/recordform/recordForm';
import type { Row, WhereItem } from '../../data/records';
import type { Reads } from '../../data/rowset/reads';
import { contextOf, guard, parseOptions } from '../../kit/control/registry';
import { boxOf as boxAround } from '../../kit/desktop/box';
import { call, optionsOf } from '../../kit/desktop/control';
import { type Field, fieldsOf as kitFields } from '../../kit/desktop/fields/form';
import type { Lock } from '../../kit/desktop/lock';
import { marked, markerOf } from '../../kit/desktop/names';
import type { FormOptions } from './types';

export interface Form {
  readonly element: HTMLElement;
  readonly set: JQuery;
  readonly options: FormOptions;
  readonly record: RecordForm;
  readonly reads: Reads;
  /** The save under way leaves the record open for editing. */
  applies?: boolean;
  /** Brings the keyboard back to where it was before the form took the place of its grid. */
  goBack?: () => void;
  /** The pager of a form that stands alone. */
  pager?: JQuery;
  /** There, while a new record is entered: the one that was shown before it, which comes back when that is given up. */
  before?: WhereItem[];
  /** What the record shown was looked for by, among those of a form that stands alone. */
  condition?: string;
  /** The new record that was opened last. */
  begun?: Row;
  flowOpened?: boolean;
  /** The keyboard has been brought to it before. */
  hasBegun?: boolean;
  /** It has stored a new request, which still has to go on its way. */
  waitsToGo?: boolean;
  /** Whether the record may be changed. */
  lock?: Lock;
  /** Ends what keeps the user's hands off. */
  uncover?: () => void;
}

const forms = new WeakMap<Element, Form>();
export const keepForm = (form: Form): void => void forms.set(form.element, form);
export const formsOf = (set: JQuery): Form[] => set.get().flatMap((element) => forms.get(element) ?? []);

export const isDialog = ({ element }: Form): boolean => element.classList.contains(markerOf('dialog'));
/** What shows the form: a dialog, else a panel where the page has made it one. */
export const boxOf = (form: Form): 'dialog' | 'panel' => (isDialog(form) ? 'dialog' : 'panel');

/** A source without any record has none to change or to delete. */
export const isEmpty = ({ pager, record }: Form): boolean => !!pager && !Object.keys(record.opened).length;

/** The controls of a kind that name this form in an option. */
export const linkedTo = (set: JQuery, type: string, option: string): JQuery => {
  const id = set.attr('id');
  return $(marked(type)).filter((_, element) => !!id && optionsOf<Record<string, unknown>>(element, type)?.[option] === id);
};

/** Tells the page; one that throws is reported. */
export function tell(form: Form, name: 'onApply' | 'onApplied' | 'onCancel' | 'onLoad', ...given: unknown[]): unknown {
  const handler = form.options[name] as ((this: unknown, ...given: unknown[]) => unknown) | undefined;
  return guard(`form ${name}`, form.element, () => handler?.apply(contextOf(form.element), given), undefined);
}

export const readMarkup = (element: Element | undefined): FieldOptions =>
  element ? guard('form field', element, () => parseOptions(element) as FieldOptions, {}) : {};

/** What a form finds in itself, without what stands in its grids or in a form within it. */
export const ownParts = <E extends HTMLElement>(set: JQuery, what: string): E[] =>
  set
    .first()
    .find(what)
    .get()
    .filter((part) => !part.closest('.datagrid') && part.closest(marked('form')) === set[0]) as E[];

/** The buttons of a form stand in it, or below it where its panel or dialog has taken them. */
export const buttonsOf = ({ set, element }: Pick<Form, 'set' | 'element'>, name: string): JQuery =>
  $([
    ...ownParts(set, name),
    ...$(boxAround(element)?.foot ?? [])
      .find<HTMLElement>(name)
      .get(),
  ]);

/** A search text counts for the fields in such cells too: they have no say of their own. */
export const REPEATS = 'td.fuzzy';

export type ShownField = FormField & Field & { readonly element: HTMLElement };

/** The fields with what stands in the cell before each. */
export const fieldsOf = ({ set }: Pick<Form, 'set'>): ShownField[] =>
  kitFields(set).map((field) => {
    const label = $(field.element).closest('td').prev().find('.form-field').get(0);
    return {
      ...field,
      caption: label?.textContent?.trim() ?? '',
      label: label && readMarkup(label),
      own: readMarkup(field.element),
      repeats: !!field.element.closest(REPEATS),
      member: field.name,
    };
  });

export const related = (form: Form, name: 'getViewGrid' | 'getDetailGrid' | 'getQueryGrid' | 'getQueryReport'): JQuery =>
  call('form', form.set, name);
