// The control model: a control type is a plug-in on element sets, with a table of operations that later files may extend or replace.
import $ from 'jquery';
import { type Options, readOptions } from '../../data/options';
import { nameOf, readAttribute } from './faults';
import { makePlugin, operationOf } from './plugin';

export { guard, nameOf, report } from './faults';

type Rest<F> = F extends (set: JQuery, ...argument: infer A) => unknown ? A : never;
type Result<F> = F extends (...all: never[]) => infer R ? R : never;

/** A control type as pages and other controls call it: a wrong name, option or argument does not compile. */
export interface Control<Ops, Opts = Options, Defaults = Record<string, unknown>> {
  (options: Partial<Opts>): void;
  <K extends keyof Ops>(operation: K, ...argument: Rest<Ops[K]>): Result<Ops[K]>; // last: its errors are the ones shown
  methods: Ops;
  defaults: Defaults;
}

/** What forms and grids call on the control of one field. */
export interface FieldOps {
  options(field: JQuery): Options;
  init(field: JQuery, given?: object): void;
  getValue(field: JQuery): unknown;
  setValue(field: JQuery, value?: unknown): void;
  readonly(field: JQuery, locked?: boolean): void;
  /**
   * Ends when the field has what it still waits for, with false when that has not come and the user has read why; nothing when its value is there.
   * Only fields that may have to wait have it.
   */
  pending?(field: JQuery): Promise<unknown> | undefined;
  /** Whether what the field shows was entered or set; only fields that show something for an empty value have it. */
  entered?(field: JQuery): boolean;
  /** Whether there is nothing in it; only fields whose value says something even then have it. */
  blank?(field: JQuery): boolean;
  /** What is wrong with the user's own entry, in words; "" when nothing is. */
  fault?(field: JQuery): string;
}

/** Names the control that lacks an operation; a set without elements may belong to a page that has none. */
export const warnOf =
  (type: string) =>
  (set: JQuery, operation: string): void => {
    if (set.length) console.warn(`${nameOf(type, set[0])} has no operation "${operation}"`);
  };

/**
 * Makes a control type; the caller installs it as `$.fn[name]`. Called with an operation's name it runs that operation with at most
 * one argument; called with a record it initialises each element of the set. Operations are looked up at every call.
 */
export function createObj<K extends string>(
  name: K,
  definition: { methods: object; defaults?: object },
): K extends keyof JQuery ? JQuery[K] : unknown {
  const start = (set: JQuery, given: unknown): void => {
    if (given && typeof given === 'object')
      for (const element of set.get()) operationOf(control.methods, 'init')?.($(element as HTMLElement), given);
  };
  const control = makePlugin({ methods: {}, defaults: {} }, start, warnOf(name));
  for (const [member, value] of Object.entries(definition))
    Object.defineProperty(control, member, { value, writable: true, enumerable: true, configurable: true }); // functions guard their `name` and `length`
  return control as never;
}

/** Puts a new member in the place of the one in force, which it may go on calling. */
export function replace<T, K extends keyof T>(table: T, name: K, make: (previous: T[K]) => T[K]): void {
  table[name] = make(table[name]);
}

const SIZES = ['width', 'height', 'left', 'top', 'minWidth', 'maxWidth', 'minHeight', 'maxHeight'] as const;

/** The options of an element: its attribute, with the sizes of its inline style laid over. */
export function readElement(element: JQuery | Element, attribute = 'data-options'): Options {
  const target = $(element as HTMLElement).get(0);
  if (!target) return {};
  const options = readAttribute(target, attribute, readOptions);
  for (const size of SIZES) {
    const value = target.style?.[size].trim();
    if (value) options[size] = value.includes('%') ? value : Number.parseInt(value, 10) || undefined;
  }
  return options;
}

/** The helper in force; a page without the helper table has this one. */
export const parseOptions = (element: JQuery | Element): Options =>
  (($ as { parseOptions?: typeof readElement }).parseOptions ?? readElement)(element);

/**
 * What handlers of a grid, form or list get as `this`: the control as a set of elements that also has the members of the element itself,
 * since page scripts use it either way.
 */
export function contextOf<E extends HTMLElement>(element: E): JQuery & E {
  const own = (set: JQuery, name: PropertyKey): boolean => name in set || name === 'nodeType'; // by which `$` tells an element from a set
  return new Proxy($(element as HTMLElement) as JQuery & E, {
    get(set, name) {
      if (own(set, name)) return Reflect.get(set, name);
      const member = Reflect.get(element, name);
      return typeof member === 'function' ? member.bind(element) : member;
    },
    set: (set, name, value) => Reflect.set(own(set, name) ? set : element, name, value),
  });
}

interface AnyType {
  methods: Record<string, unknown>;
  defaults: Record<string, unknown>;
  call(set: JQuery, operation: string, ...given: unknown[]): unknown;
}

/** A control type by its name. */
export const typeNamed = (name: string): AnyType => ($.fn as unknown as Record<string, AnyType>)[name];

/** Runs an operation by its name, so that the one that a later script has put in place is the one that runs. A family may lack it. */
export function run(type: string, set: JQuery, name: string, given: unknown[]): unknown {
  const control = typeNamed(type);
  return name in control.methods ? control.call(set, name, ...given) : undefined;
}

interface State<O> {
  options: O;
}

/** The record that a control type keeps on an element; undefined before its `init`. */
export const stateOf = <S extends State<object>>(element: Element | JQuery | undefined, type: string): S | undefined =>
  element ? ($(element as HTMLElement).data(type) as S | undefined) : undefined;

/** `init` of most types: a given record stands in place of the markup. */
export function begin<O extends object>(element: Element, type: string, given?: object): O {
  const options = (given ?? parseOptions(element)) as O;
  $(element).data(type, { options });
  return options;
}

/** The `options` operation of most types. */
export const optionsOf = <O extends object>(set: JQuery, type: string): O => stateOf<State<O>>(set.get(0), type)?.options ?? ({} as O);
