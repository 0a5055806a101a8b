// The dialog with the user's push messages, one for the whole page.
import $ from 'jquery';
import { text } from '../../data/texts';
import type { PushMessage } from '../../kit/pushMessages';
import { isPageAddress } from '../../platform/address';

export interface Handlers {
  read(message: PushMessage): void;
  remove(entry: JQuery): void;
}

const ID = 'messageModal';

export function dialog(): JQuery {
  const existing = $(`#${ID}`);
  if (existing.length) return existing;
  const close = text('close').trim();
  const made = $(`<div class="modal fade push-dialog" id="${ID}" tabindex="-1" role="dialog">
    <div class="modal-dialog" role="document"><div class="modal-content">
      <div class="modal-header">
        <button type="button" class="close" data-dismiss="modal"><span aria-hidden="true">&times;</span></button>
        <h4 class="modal-title"></h4>
      </div>
      <div class="modal-body"><ul class="push-messages" id="message"></ul></div>
      <div class="modal-footer"><button type="button" class="btn btn-default" data-dismiss="modal"></button></div>
    </div></div></div>`);
  made.attr('aria-label', text('massage').trim());
  made.find('.close').attr('aria-label', close);
  made.find('.btn').text(close);
  return made.appendTo(document.body);
}

export const list = (): JQuery => dialog().find('#message');

const shownTime = (time: PushMessage['SENDTIME']): string =>
  `${time ?? ''}`.replace(/^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)$/, '$1/$2/$3 $4:$5:$6');

const NEW = 'is-new';

/** An address that would run as a script opens nothing. */
function linkTo({ MESSAGE, SENDTIME, PARAS }: PushMessage): JQuery {
  const leads = !!PARAS && isPageAddress(PARAS);
  const link = $('<a>').attr('href', leads ? PARAS : '#');
  if (!leads) link.on('click', (event) => event.preventDefault());
  return link.append($('<span class="push-text">').text(MESSAGE ?? ''), ' ', $('<time>').text(shownTime(SENDTIME)));
}

function entryOf(message: PushMessage, { read, remove }: Handlers): JQuery {
  const entry = $('<li>')
    .data('message', message)
    .toggleClass(NEW, message.STATUS === 'N');
  const link = linkTo(message).on('click', () => {
    entry.removeClass(NEW);
    read(message);
  });
  const button = $(
    '<button type="button" class="push-delete" title="Delete"><i class="glyphicon glyphicon-trash" aria-hidden="true"></i></button>',
  );
  return entry.append(
    link,
    button.on('click', () => remove(entry)),
  );
}

export const fill = (messages: readonly PushMessage[], handlers: Handlers): void =>
  void list().append(messages.map((message) => entryOf(message, handlers)));

/** Takes a deleted message out; a list without messages closes. The keyboard goes on at the next message. */
export function drop(entry: JQuery): void {
  const next = entry.next().add(entry.prev()).last();
  if (entry.find(':focus').length) next.find('.push-delete').trigger('focus');
  entry.remove();
  if (!list().children().length) dialog().modal('hide');
}
