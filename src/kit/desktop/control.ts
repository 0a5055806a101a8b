// The control model of the desktop kit. A control is called on elements: with a record of options it starts, or changes when it stands already;
// with the name of an operation that one runs. Operations are looked up at each call, since families and page scripts add and replace them.
import $ from 'jquery';
import type { Options } from '../../data/options';
import { type Given, makePlugin, type Operations, type Result } from '../control/plugin';
import { parseOptions, report, stateOf, warnOf } from '../control/registry';

/**
 * The operations of each control. Its own file adds them here, and a family adds to them:
 * `declare module '../control' { interface Controls { slider: typeof methods } }`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: the controls fill it
export interface Controls {}

/** A control that the interface lacks can't be made. */
export type ControlName = keyof Controls & string;

interface AnyControl {
  (this: JQuery, call?: unknown, given?: unknown): unknown;
  methods: Operations;
  defaults: Options;
}

export interface Definition<O extends object> {
  /** Shows the control as its options say; `standing` tells that it did so before with other ones, and `given` what is new among them. */
  show(element: HTMLElement, options: O, standing: boolean, given: Partial<O>): void;
  methods: object;
  defaults?: Partial<O>;
  /** It is a field: forms fill, read, check and lock it by `setValue`, `getValue`, `fault`, `validate` and `readonly`. */
  isField?: boolean;
}

/** The controls of the kit that the page has, in the order in which their scripts have come. */
export const kitControls: ControlName[] = [];
/** Those that are fields, and the fields of families: the default `fieldTypes` of forms, to which page scripts may add their own. */
export const fieldTypes: string[] = [];

const installed = $.fn as unknown as Record<string, AnyControl | undefined>;

/** The control in force under a name; a page may lack it. */
export const controlNamed = (name: string): AnyControl | undefined => installed[name];

/** The options of an element: the defaults, its markup and what it is given, each over those before. A control that stands keeps its record. */
function takeOptions(element: HTMLElement, name: string, defaults: Options, given: object): { options: object; standing: boolean } {
  const former = stateOf<{ options: object }>(element, name);
  const options = Object.assign(former?.options ?? { ...defaults, ...parseOptions(element) }, given);
  if (!former) $(element).data(name, { options });
  return { options, standing: !!former };
}

/** Makes a control of the kit and installs it on every set of elements. */
export function defineControl<O extends object>(name: ControlName, { show, methods, defaults = {}, isField }: Definition<O>): void {
  const control = makePlugin(
    { methods: methods as Operations, defaults: defaults as Options },
    (set, given = {}) => {
      for (const element of set.get()) {
        try {
          const { options, standing } = takeOptions(element, name, control.defaults, given as object);
          show(element, options as O, standing, given as Partial<O>);
        } catch (error) {
          report(name, element, error);
        }
      }
      return set;
    },
    warnOf(name),
  );
  installed[name] = control;
  kitControls.push(name);
  if (isField) fieldTypes.push(name);
}

/** Adds operations to a control that stands, or puts others in their place. */
export const extendControl = (name: ControlName, methods: object): void => void Object.assign(installed[name]?.methods ?? {}, methods);

/** Runs an operation by its name. */
export const call = <N extends ControlName, K extends keyof Controls[N] & string>(
  name: N,
  set: JQuery | Element,
  operation: K,
  ...given: Given<Controls[N][K]>
): Result<Controls[N][K]> => installed[name]?.call($(set as HTMLElement), operation, ...given) as Result<Controls[N][K]>;

/** Starts a control on elements, or changes it there. */
export const start = (name: ControlName, set: JQuery | Element, options: object = {}): void =>
  void installed[name]?.call($(set as HTMLElement), options);

/** The record of options that a control keeps on its element; page scripts may change it. Nothing before it has started. */
export const optionsOf = <O extends object = Options>(set: JQuery | Element | undefined, name: string): O | undefined =>
  stateOf<{ options: O }>(set, name)?.options;
