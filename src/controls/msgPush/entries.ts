// A push message as an entry of a list, wherever a page has that.
import $ from 'jquery';
import type { PushMessage } from '../../kit/pushMessages';
import { isPageAddress } from '../../platform/address';

export interface Handlers {
  read(message: PushMessage): void;
  remove(entry: JQuery): void;
}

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

export function entryOf(message: PushMessage, { read, remove }: Handlers): JQuery {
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

/** Takes an entry out of its list. The keyboard goes on at the next one. */
export function takeOut(entry: JQuery): void {
  const next = entry.next().add(entry.prev()).last();
  if (entry.find(':focus').length) next.find('.push-delete').trigger('focus');
  entry.remove();
}
