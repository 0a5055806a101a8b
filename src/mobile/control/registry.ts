// The control model of phone pages: a control is called on elements, with a record that starts it or with the name of an operation.
import $ from 'jquery';
import type { Options } from '../../data/options';
import { readAttribute, report, reportOptions } from '../../kit/control/faults';
import {
  type Given,
  makePlugin,
  type OperationName,
  type OperationOf,
  type Operations,
  operationOf,
  type Result,
} from '../../kit/control/plugin';
import { readMembers } from './options';

export type { Operations };

export interface Definition<Ops extends Operations, Defaults extends object, Fallback extends ControlName | undefined> {
  /** The class of its elements, by which pages, controls and text tables know it. */
  marker?: string;
  methods: Ops & { initialize?(element: JQuery, options?: Options): void };
  /** Texts are read when they are used, so that a text table may still fill them. */
  defaults?: Defaults;
  /** A control whose operations stand in for those that this one lacks. */
  fallback?: Fallback;
}

/**
 * The controls that these pages can have. Each names itself in its own file, so that the reference for page authors misses none:
 * `declare module '../control/registry' { interface Controls { form: typeof form } }`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: the controls fill it
export interface Controls {}

export type ControlName = keyof Controls & string;
/** Its own, and what it lacks of the control that stands in for it. */
type OperationsOf<N extends ControlName> = Controls[N] extends { methods: infer Own; fallback: infer Other extends ControlName }
  ? Own & Omit<Controls[Other]['methods'], keyof Own>
  : Controls[N]['methods'];
type Tables = { [N in ControlName]: OperationsOf<N> };

interface Control {
  (this: JQuery, call?: unknown, ...given: unknown[]): unknown;
  marker: string;
  methods: Operations;
  defaults: Record<string, unknown>;
  /** It stands for one that comes with the first call of a page script. */
  isLate?: boolean;
}

const controls = $.fn as unknown as Record<string, Control | undefined>;

/** The control of that name, unless the page lacks it. Some tables that are called without elements have its members, too. */
export const controlNamed = (name: ControlName | 'warning' | 'defaultValue' | 'devices'): Control | undefined =>
  controls[name]?.isLate ? undefined : controls[name];

/** Controls that keep nothing of their elements have no start. */
function initialize(name: string, { methods, marker }: Control, set: JQuery, options: unknown): void {
  for (const element of methods.initialize ? set.get() : []) {
    try {
      methods.initialize($(element), options);
      if (marker) element.classList.add(marker);
    } catch (error) {
      report(name, element, error);
    }
  }
}

interface Made<Ops, Defaults, Fallback> {
  methods: Ops;
  defaults: Defaults;
  fallback: Fallback;
}

/** Makes a control, under its name on every set of elements. An operation that it lacks does nothing. */
export function createControl<Ops extends Operations, Defaults extends object, Fallback extends ControlName | undefined = undefined>(
  name: ControlName,
  definition: Definition<Ops, Defaults, Fallback>,
): Made<Ops, Defaults, Fallback> {
  const { marker = '', methods, defaults = {}, fallback } = definition;
  const control: Control = makePlugin(
    { marker, methods: methods as Operations, defaults: defaults as Record<string, unknown> },
    (set, given) => (typeof given === 'object' ? initialize(name, control, set, given) : undefined),
    (set, operation, given) => operationOf(fallback && controls[fallback]?.methods, operation)?.(set, ...given),
  );
  controls[name] = control;
  return control as unknown as Made<Ops, Defaults, Fallback>;
}

/** An operations table that is called without elements, by the name of an operation. */
export function createTable<Ops extends Record<string, unknown>>(methods: Ops) {
  const run = (name: string, ...given: unknown[]): unknown => operationOf(methods, name)?.(...(given as [JQuery]));
  return Object.assign(run, { methods });
}

/**
 * Runs an operation by its name, since a page's later scripts may have put their own in its place. Nothing happens where the page lacks the control.
 */
export const call = <N extends ControlName, K extends OperationName<Tables, N>>(
  name: N,
  set: JQuery | Element,
  operation: K,
  ...given: Given<OperationOf<Tables, N, K>>
): Result<OperationOf<Tables, N, K>> | undefined => controlNamed(name)?.call($(set as HTMLElement), operation, ...given) as never;

/** Starts a control on elements; their markup says the rest. */
export const start = (name: ControlName, set: JQuery | Element, options: object = {}): void =>
  void controlNamed(name)?.call($(set as HTMLElement), options);

/** A text of a control, in the page's language. */
export const textOf = <N extends ControlName>(control: N, key: keyof Controls[N]['defaults'] & string): string =>
  `${controls[control]?.defaults[key] ?? ''}`;

const ATTRIBUTE = 'tarnic-options';

/** What an element's markup says of its control. */
export const readMarkup = (element: Element): Options =>
  readAttribute(element, ATTRIBUTE, (text) =>
    readMembers(text, (rest) => reportOptions(`${ATTRIBUTE} of`, element, `this never ends, and is left out: ${rest}`)),
  );

/** The options that an element gets: each source goes over those before it, member by member. */
export function keepOptions<O extends object>(element: JQuery, ...sources: (Partial<O> | null | undefined)[]): O {
  const options = Object.assign({}, ...sources) as O;
  element.data('options', options);
  return options;
}

/** The record itself, which controls and page scripts may change; an element that has none gives a new one. */
export const optionsOf = <O extends object>(set: JQuery): O => (set.first().data('options') as O | undefined) ?? ({} as O);
