// The push messages that the server keeps for the user, and the sending of one. It needs no other control, so it works on the main page too.
import $ from 'jquery';
import { type Control, createObj, parseOptions } from '../../core/registry';
import type { Options } from '../../data/options';
import { isOnline, phone } from '../../platform/phone';
import { send as post, sendOnLeaving } from '../../platform/requests';
import { local } from '../../platform/storage';
import { dialog, drop, fill, list, type PushMessage } from './dialog';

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

async function sendFrom(element: Element, given: SendOptions): Promise<void> {
  const { credentials } = phone();
  const options: Options = { ...parseOptions(element), ...given, ...bodyOf(given) };
  const fields = {
    ...Object.fromEntries(Object.entries(options).map(([name, value]) => [name, wireValue(value)])),
    server_api_key: await credentials.get('server_api_key'),
    p12_file_path: local.get('p12_file_path'),
    p12_file_password: await credentials.get('p12_file_password'),
    apn_type: local.get('apn_type'),
  };
  post($.url_PushHandler, fields);
}

const methods = {
  init(_set: JQuery): void {
    dialog();
  },
  load(set: JQuery): void {
    if (!isOnline()) return;
    list().empty();
    const show = (messages: PushMessage[]): void => {
      if (!Array.isArray(messages) || !messages.length) return;
      list().empty(); // a second press may have asked twice
      fill(messages, {
        read: (message) => operations().read(set, message),
        remove: (entry) => operations().delete(set, entry),
      });
      dialog().modal('show');
    };
    post($.url_PVQHandler, { mode: 'getMessages' }, { json: true, success: show });
  },
  /** The page may be left right after. */
  read(_set: JQuery, { SENDTIME }: PushMessage): void {
    sendOnLeaving($.url_PVQHandler, { mode: 'readMessage', datetime: SENDTIME });
  },
  delete(_set: JQuery, entry: JQuery): void {
    const { SENDTIME } = entry.data('message') as PushMessage;
    post($.url_PVQHandler, { mode: 'deleteMessages', datetimes: SENDTIME }, { success: () => drop(entry) });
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
