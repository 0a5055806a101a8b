// The sending of a push message: its fields are what markup and page script say.
import { parseOptions } from '../../core/registry';
import type { Options } from '../../data/options';
import { pushMessage } from '../../kit/pushMessages';

/** Which of them the server reads besides these is the page's business. */
export interface SendOptions {
  /** The page function that answers the message's text, or its name. */
  getBodyFunction?: string | (() => unknown);
  body?: string;
  [name: string]: unknown;
}

function bodyOf({ getBodyFunction: given }: SendOptions): { body?: unknown } {
  const found = typeof given === 'string' ? (window as unknown as Record<string, unknown>)[given] : given;
  return typeof found === 'function' ? { body: found() } : {};
}

/** A function among the options travels by its name. */
const wireValue = (value: unknown): unknown => (typeof value === 'function' ? value.name : value);

/** Sends one message with the options of the element and those given. */
export function sendFrom(handler: string, element: Element, given: SendOptions): void {
  const options: Options = { ...parseOptions(element), ...given, ...bodyOf(given) };
  const fields = Object.fromEntries(Object.entries(options).map(([name, value]) => [name, wireValue(value)]));
  pushMessage(handler, fields).catch(console.error);
}
