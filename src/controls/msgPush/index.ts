// The push messages that the server keeps for the user, and the sending of one. It needs no other control, so it works on the main page too.
import $ from 'jquery';
import { type Control, createObj, parseOptions } from '../../core/registry';
import type { Options } from '../../data/options';
import { deleteMessages, getMessages, markRead, type PushMessage, pushMessage } from '../../kit/pushMessages';
import { isOnline } from '../../platform/phone';
import { dialog, drop, fill, list } from './dialog';

/** Which of them the server reads besides these is the page's business. */
export interface SendOptions {
  /** The page function that answers the message's text, or its name. */
  getBodyFunction?: string | (() => unknown);
  body?: string;
  [name: string]: unknown;
}

const operations = (): MsgPushOps => $.fn.msgPush.methods;

function bodyOf({ getBodyFunction: given }: SendOptions): { body?: unknown } {
  const found = typeof given === 'string' ? (window as unknown as Record<string, unknown>)[given] : given;
  return typeof found === 'function' ? { body: found() } : {};
}

/** A function among the options travels by its name. */
const wireValue = (value: unknown): unknown => (typeof value === 'function' ? value.name : value);

function sendFrom(element: Element, given: SendOptions): Promise<void> {
  const options: Options = { ...parseOptions(element), ...given, ...bodyOf(given) };
  return pushMessage($.url_PushHandler, Object.fromEntries(Object.entries(options).map(([name, value]) => [name, wireValue(value)])));
}

const methods = {
  init(_set: JQuery): void {
    dialog();
  },
  load(set: JQuery): void {
    if (!isOnline()) return;
    list().empty();
    getMessages($.url_PVQHandler, (messages) => {
      if (!messages.length) return;
      list().empty(); // a second press may have asked twice
      fill(messages, {
        read: (message) => operations().read(set, message),
        remove: (entry) => operations().delete(set, entry),
      });
      dialog().modal('show');
    });
  },
  read(_set: JQuery, message: PushMessage): void {
    markRead($.url_PVQHandler, message);
  },
  delete(_set: JQuery, entry: JQuery): void {
    deleteMessages($.url_PVQHandler, [entry.data('message') as PushMessage], () => drop(entry));
  },
  send(set: JQuery, given: SendOptions = {}): void {
    for (const element of set.get()) sendFrom(element, given).catch(console.error);
  },
};

$.fn.msgPush = createObj('msgPush', { methods });

type Operations = typeof methods;
declare global {
  interface MsgPushOps extends Operations {}
  interface JQuery {
    msgPush: Control<MsgPushOps, SendOptions>;
  }
}
