// The push messages that the server keeps for the user, in a list of the page's own; and the sending of one.
import $ from 'jquery';
import type {} from '../../controls/msgPush';
import { entryOf, takeOut } from '../../controls/msgPush/entries';
import { text } from '../../data/texts';
import { createObj, parseOptions } from '../../kit/control/registry';
import { deleteMessages, getMessages, markRead, type PushMessage, pushMessage, type SendOptions } from '../../kit/pushMessages';
import { handlerAddress } from '../../platform/settings';

/**
 * Fills the `#message` list inside an element with the user's stored messages. Starting runs
 * through `init` and `initialize` to `load`, and the entries call back into `read` and `delete` of
 * the same control. Sending uses a handler of its own and leaves the list as it is until the next
 * `load`.
 */
const MARKER = 'tarn-msgpush';
const handler = (): string => handlerAddress('JQMobileHandler.ashx');
/** Of several reads under way the newest one's messages are shown. */
let newest = 0;

function load(set: JQuery): void {
  const control = set.first();
  const list = control.find('#message').empty().addClass('push-messages');
  // Each read takes a number: if a second starts before the first has answered, `newest` is 2 and
  // the answer to read 1 is dropped. Without this both would append their entries.
  const read = ++newest;
  const show = (messages: PushMessage[]): void => {
    if (read !== newest) return;
    const heading = $('<li class="push-heading"></li>').text(text('massage').trim());
    const entries = messages.map((message) =>
      entryOf(message, {
        read: () => control.msgPush('read', message),
        remove: (entry) => control.msgPush('delete', entry),
      }),
    );
    list.append(heading, entries);
  };
  $.loading(control);
  // An overtaken read leaves the loading mask alone, because the newest one still needs it.
  getMessages(handler(), show, { failure: (request) => $.showError(request), completion: () => read === newest && $.loaded(control) });
}

const methods = {
  init(set: JQuery, given?: object): void {
    set.msgPush('initialize', given);
    set.addClass(MARKER);
  },
  initialize: (set: JQuery, _given?: object): void => set.msgPush('load'),
  load,
  read: (_set: JQuery, message: PushMessage): void => markRead(handler(), message),
  delete(set: JQuery, entry: JQuery): void {
    const control = set.first();
    $.loading(control);
    // The entry leaves the list only on success; after a failure it stays and can be deleted
    // again.
    deleteMessages(handler(), [entry.data('message') as PushMessage], () => takeOut(entry), {
      failure: (request) => $.showError(request),
      completion: () => $.loaded(control),
    });
  },
  send(set: JQuery, given?: SendOptions): void {
    for (const element of set.get()) void pushMessage(handlerAddress('PushHandler.ashx'), parseOptions(element), given);
  },
};

$.fn.msgPush = createObj('msgPush', { methods });
// Starts the elements present when the document is ready; one added later needs its own call.
$(() => $(`.${MARKER}`).msgPush({}));

declare global {
  interface MsgPushOps {
    /** Of the edition alone. */
    initialize(set: JQuery, given?: object): void;
  }
}
