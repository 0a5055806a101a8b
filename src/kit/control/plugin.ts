// What all kinds of controls stand on: a function on sets of elements that runs the operations of a table by their names.

// biome-ignore lint/suspicious/noExplicitAny: operations take arguments of any type
export type Operation = (set: JQuery, ...given: any[]) => any;
export type Operations = Record<string, Operation>;

/** What can be run by name on one of these controls. Where it may be any of several, each may lack what another one has. */
export type OperationName<Tables, Name extends keyof Tables> = Name extends unknown ? keyof Tables[Name] & string : never;
export type OperationOf<Tables, Name extends keyof Tables, Called> = Name extends unknown
  ? Called extends keyof Tables[Name]
    ? Tables[Name][Called]
    : never
  : never;

/** What an operation is called with beside its elements, and what it answers. */
export type Given<F> = F extends (set: JQuery, ...given: infer A) => unknown ? A : never;
export type Result<F> = F extends (...all: never[]) => infer R ? R : never;

/** The operation that a table has under a name; nothing for what it has merely inherited. */
export const operationOf = (methods: object | undefined, name: string): Operation | undefined =>
  methods && Object.prototype.hasOwnProperty.call(methods, name) ? (methods as Operations)[name] : undefined;

/**
 * Called with a text it runs the operation of that name, with anything else it starts the control. Operations are looked up at every call, since
 * later scripts add and replace them; `lacking` answers for those that there are not.
 */
export function makePlugin<Members extends { methods: object }>(
  members: Members,
  start: (set: JQuery, given: unknown) => unknown,
  lacking?: (set: JQuery, name: string, given: unknown[]) => unknown,
) {
  function run(this: JQuery, call?: unknown, ...given: unknown[]): unknown {
    if (typeof call !== 'string') return start(this, call);
    const operation = operationOf(plugin.methods, call);
    return operation ? operation(this, ...given) : lacking?.(this, call, given);
  }
  const plugin = Object.assign(run, members);
  return plugin;
}
