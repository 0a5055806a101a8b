// The push messages that the server keeps for the user, as a list of the page; and the sending of one.
import $ from 'jquery';
import { takeOut } from '../../kit/entries';
import { addressIn, deleteMessages, getMessages, isNew, markRead, type PushMessage, pushMessage, shownTime } from '../../kit/pushMessages';
import { handlerAddress } from '../../platform/settings';
import { kit } from '../control/kit';
import { call, createControl, readMarkup, textOf } from '../control/registry';
import { nameButtons } from '../pages/buttons';
import { page } from '../pages/helpers';
import { isSecondTap } from '../pages/secondTap';
import { showFailedRead, showFailure } from '../texts/messages';

const STAR = 'css/themes/images/icons-png/star-black.png';
/**
 * The key under which an entry carries its message; delete reads it back from there.
 */
const ITEM = 'item';

const listIn = (set: JQuery): JQuery => set.first().find('#message');

function refresh(list: JQuery): void {
  for (const one of list) kit().refresh(one);
}

/** Also without an address to go to: then the message is read here. */
function linkFor(set: JQuery, message: PushMessage): JQuery {
  // Without an address the href is "#", and rel is not set to "external".
  const address = addressIn(message);
  const link = $('<a class="link"></a>').attr({ href: address ?? '#', rel: address && 'external' });
  // Set as text, so tags in a message appear as characters.
  const text = $('<span></span>').text(message.MESSAGE ?? '');
  if (isNew(message)) link.append($('<img class="ui-li-icon" alt="★">').attr('src', STAR));
  // The star goes at the press, without waiting for the server to note the message as read.
  return link.append(text.append('<br>', $('<small></small>').text(shownTime(message)))).on('click', () => {
    link.children('img').remove();
    call('msgPush', set, 'read', message);
  });
}

function entryFor(set: JQuery, message: PushMessage): JQuery {
  const entry = $('<li></li>').data(ITEM, message);
  const text = textOf('datagrid', 'deleteText');
  const button = $('<a class="delete" href="#" data-icon="delete"></a>').text(text).attr('title', text);
  button.on('click', (event) => {
    event.preventDefault();
    // Presses less than 400 ms apart count as one. Every press restarts that time: after one at
    // 1000, those at 1300 and 1600 are both passed over.
    if (!isSecondTap(event)) call('msgPush', set, 'delete', entry);
  });
  return entry.append(linkFor(set, message), button);
}

/**
 * Counts delete buttons and not entries, because the divider is an li as well.
 */
function noteNone(list: JQuery): void {
  if (!list.find('.delete').length) $('<li></li>').text(textOf('datagrid', 'noRowsText')).appendTo(list);
}

/** Only the newest read of a list is shown. */
const newest = new WeakMap<Element, object>();

/**
 * The old entries go at once, so the list stays empty if the read fails. Each call marks itself as
 * the newest for this list element, which makes earlier reads unwanted.
 */
function load(set: JQuery): void {
  const list = listIn(set).empty();
  if (!list.length) return;
  const read = {};
  newest.set(list[0], read);
  // Asked when the answer comes, not when the read starts: by then a newer read may have begun or
  // the list may have left the page.
  const isWanted = (): boolean => newest.get(list[0]) === read && list[0].isConnected;
  const show = (messages: PushMessage[]): void => {
    if (!isWanted()) return;
    const title = $('<li data-role="list-divider" data-icon="check"></li>').text(textOf('main', 'messageText'));
    list.append(
      title,
      messages.map((message) => entryFor(set, message)),
    );
    // Before refresh, so that the kit also sees the line that says there are no messages.
    noteNone(list);
    refresh(list);
  };
  getMessages(page.getSystemUrl(), show, {
    // A failed read that nobody waits for any more is not reported.
    failure: (request) => isWanted() && showFailedRead(request),
    completion: kit().showLoading({ text: textOf('datagrid', 'loadingMessage') }),
  });
}

const control = createControl('msgPush', {
  marker: 'tarn-msgpush',
  methods: {
    initialize(set) {
      call('msgPush', set, 'load');
      nameButtons();
    },
    /** Reads the messages anew. */
    load,
    /** @internal */
    read: (_set, message: PushMessage) => markRead(page.getSystemUrl(), message),
    /** @internal */
    delete(set, entry: JQuery) {
      // Runs once the server has deleted the message, so a refused one stays in the list. The line
      // for an empty list can be needed again here, after the last entry has gone.
      const gone = (): void => {
        takeOut(entry, '.delete');
        noteNone(listIn(set));
        refresh(listIn(set));
      };
      deleteMessages(page.getSystemUrl(), [entry.data(ITEM) as PushMessage], gone, {
        failure: (request) => showFailure(request),
        completion: kit().showLoading({ text: textOf('datagrid', 'updatingMessage') }),
      });
    },
    /** Sends a message as the options and `given` say. */
    send(set, given?: Record<string, unknown>) {
      // One message for each element of the set, with the options from that element's own markup;
      // given is the same for all of them.
      for (const element of set.get())
        void pushMessage(handlerAddress('PushHandler.ashx'), readMarkup(element), given, kit().showLoading({ text: 'Sending Message' }));
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    msgPush: typeof control;
  }
}
