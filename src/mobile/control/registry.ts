// The control model of phone pages: a control is called on elements, with a record that starts it or with the name of an operation.
import $ from 'jquery';
import type { Options } from '../../data/options';
import { nameOf, report } from '../../kit/control/faults';
import { makePlugin, type Operations, operationOf } from '../../kit/control/plugin';
import { parseOption } from './options';

export type { Operations };

export interface Definition<Ops extends Operations, Defaults extends object> {
  /** The class of its elements, by which pages, controls and text tables know it. */
  marker?: string;
  methods: Ops & { initialize?(element: JQuery, options?: Options): void };
  /** Texts are read when they are used, so that a text table may still fill them. */
  defaults?: Defaults;
  /** A control whose operations stand in for those that this one lacks. */
  fallback?: string;
}

/**
 * The controls that these pages can have. Each names itself in its own file, so that the reference for page authors misses none:
 * `declare module '../control/registry' { interface Controls { form: typeof form } }`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: the controls fill it
export interface Controls {}

interface Control {
  (this: JQuery, call?: unknown, ...given: unknown[]): unknown;
  marker: string;
  methods: Operations;
  defaults: Record<string, unknown>;
}

const controls = $.fn as unknown as Record<string, Control | undefined>;

/** The control of that name, unless the page lacks it. */
export const controlNamed = (name: string): Control | undefined => controls[name];

/** Controls that keep nothing of their elements have no start. */
function start(name: string, { methods, marker }: Control, set: JQuery, options: unknown): void {
  for (const element of methods.initialize ? set.get() : []) {
    try {
      methods.initialize($(element), options);
      if (marker) element.classList.add(marker);
    } catch (error) {
      report(name, element, error);
    }
  }
}

/** Makes a control, under its name on every set of elements. An operation that it lacks does nothing. */
export function createControl<Ops extends Operations, Defaults extends object>(
  name: keyof Controls,
  definition: Definition<Ops, Defaults>,
): { methods: Ops } {
  const { marker = '', methods, defaults = {}, fallback = '' } = definition;
  const control: Control = makePlugin(
    { marker, methods: methods as Operations, defaults: defaults as Record<string, unknown> },
    (set, given) => (typeof given === 'object' ? start(name, control, set, given) : undefined),
    (set, operation, given) => operationOf(controls[fallback]?.methods, operation)?.(set, ...given),
  );
  controls[name] = control;
  return control as unknown as { methods: Ops };
}

/** An operations table that is called without elements, by the name of an operation. */
export function createTable<Ops extends Record<string, unknown>>(methods: Ops) {
  const run = (name: string, ...given: unknown[]): unknown => operationOf(methods, name)?.(...(given as [JQuery]));
  return Object.assign(run, { methods });
}

/** Calls a control by its name, since a page's later scripts may have put their own in its place; one that the page lacks does nothing. */
export const call = (name: string, set: JQuery | Element, ...given: unknown[]): unknown =>
  controls[name]?.call($(set as HTMLElement), ...given);

/** What an element's markup says of its control. */
export function readMarkup(element: Element): Options {
  try {
    return parseOption(element.getAttribute('tarnic-options'));
  } catch (error) {
    throw new SyntaxError(`${nameOf('tarnic-options of', element)}: ${error instanceof Error ? error.message : error}`);
  }
}

/** The options that an element gets: each source goes over those before it, member by member. */
export function keepOptions<O extends object>(element: JQuery, ...sources: (Partial<O> | null | undefined)[]): O {
  const options = Object.assign({}, ...sources) as O;
  element.data('options', options);
  return options;
}

/** The record itself, which controls and page scripts may change; an element that has none gives a new one. */
export const optionsOf = <O extends object>(set: JQuery): O => (set.first().data('options') as O | undefined) ?? ({} as O);
