// One form on the page, and how its parts reach each other.
import $ from 'jquery';
import { contextOf, guard, run } from '../../kit/control/registry';
import type { FormSkin } from '../../kit/skin';
import { family } from '../family';
import type { Form, FormPart } from './model';
import type { CoreForm, FormOptions } from './types';

const forms = new WeakMap<Element, Form>();

export const keepForm = (form: Form): void => void forms.set(form.element, form);

/** Nothing for an element that was never initialised. */
export const formOf = (element: Element | null | undefined): Form | undefined => (element ? forms.get(element) : undefined);

export type Work<Part, Given extends unknown[]> = (form: Part, ...given: Given) => void;

/** Makes an operation that runs on every form of a set; those that have not started are left out. */
export const each =
  <Given extends unknown[]>(work: Work<Form, Given>) =>
  (set: JQuery, ...given: Given): void => {
    for (const element of set.get()) {
      const form = formOf(element);
      if (form) work(form, ...given);
    }
  };

/** How the page kit draws forms. */
export const skin = (): FormSkin => family().skin.form;

type Given<F> = F extends (form: JQuery, ...given: infer G) => unknown ? G : never;

/** Runs an operation by its name. A family may lack it. */
export const call = <K extends keyof CoreForm>(
  { set, profile }: FormPart,
  name: K,
  ...given: Given<CoreForm[K]>
): ReturnType<CoreForm[K]> => run(profile.type, set, name, given) as ReturnType<CoreForm[K]>;

type Related = 'getViewGrid' | 'getViewList' | 'getQueryGrid' | 'getQueryReport' | 'getDetailGrid';

/** The controls that name the form; none of a kind that the family lacks. */
export const related = (form: FormPart, name: Related): JQuery => call(form, name) ?? $();

type Handler = 'onLoad' | 'onApplied' | 'onFlowApplied' | 'onCancel';

/** Tells the page; a handler that throws is reported. */
export function tell<K extends Handler>(
  { element, options, profile }: FormPart,
  name: K,
  ...given: Parameters<NonNullable<FormOptions[K]>>
): void {
  const handler = options[name] as ((this: unknown, ...given: unknown[]) => void) | undefined;
  guard(`${profile.type} ${name}`, element, () => handler?.call(contextOf(element), ...given), undefined);
}
