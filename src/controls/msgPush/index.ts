// The push messages that the server keeps for the user, and the sending of one. It needs no other control, so it works on the main page too.
import $ from 'jquery';
import { type Control, createObj, parseOptions } from '../../kit/control/registry';
import { deleteMessages, getMessages, markRead, type PushMessage, pushMessage, type SendOptions } from '../../kit/pushMessages';
import { isOnline } from '../../platform/phone';
import { dialog, drop, failure, fill, list } from './dialog';

const operations = (): MsgPushOps => $.fn.msgPush.methods;

const methods = {
  init(_set: JQuery): void {
    dialog();
  },
  load(set: JQuery): void {
    if (!isOnline()) return;
    list().empty();
    const show = (messages: PushMessage[]): void => {
      if (!messages.length) return;
      list().empty(); // a second press may have asked twice
      fill(messages, {
        read: (message) => operations().read(set, message),
        remove: (entry) => operations().delete(set, entry),
      });
      dialog().modal('show');
    };
    getMessages($.url_PVQHandler, show, { failure });
  },
  read(_set: JQuery, message: PushMessage): void {
    markRead($.url_PVQHandler, message);
  },
  delete(_set: JQuery, entry: JQuery): void {
    deleteMessages($.url_PVQHandler, [entry.data('message') as PushMessage], () => drop(entry), { failure });
  },
  send(set: JQuery, given?: SendOptions): void {
    for (const element of set.get()) void pushMessage($.url_PushHandler, parseOptions(element), given);
  },
};

$.fn.msgPush = createObj('msgPush', { methods });

type Operations = typeof methods;
declare global {
  interface JQueryStatic {
    url_PVQHandler: string;
    url_PushHandler: string;
  }
  interface MsgPushOps extends Operations {}
  interface JQuery {
    msgPush: Control<MsgPushOps, SendOptions>;
  }
}
