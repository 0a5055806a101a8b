// Cards stand on the page before the core does, so they bring the factory of their control type along. The core puts its own in its place.
import $ from 'jquery';
import type { createObj as CoreFactory } from '../../core/registry';

// biome-ignore lint/suspicious/noExplicitAny: operations take one argument of any type
type Methods = Record<string, ((set: JQuery, argument?: any) => unknown) | undefined>;

/** As the core's factory; an element that is initialised with a record also gets the marker class. */
export const createObj = ((name: string, definition: { methods: object }) => {
  function run(this: JQuery, call?: unknown, argument?: unknown): unknown {
    const methods = type.methods as Methods;
    if (typeof call === 'string') return Object.prototype.hasOwnProperty.call(methods, call) ? methods[call]?.(this, argument) : undefined;
    if (call && typeof call === 'object') for (const element of this.get()) methods.init?.($(element).addClass(`tarn-${name}`), call);
  }
  const type = Object.assign(run, { defaults: {} }, definition);
  return type;
}) as typeof CoreFactory;

Object.assign($, { createObj });
