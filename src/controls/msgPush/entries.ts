// A push message as an entry of a list, wherever a page has that.

import $ from 'jquery';
import { text } from '../../data/texts';
import { takeOut as takeOutOf } from '../../kit/entries';
import { leaveFor } from '../../kit/leaving';
import { addressIn, isNew, type PushMessage, shownTime } from '../../kit/pushMessages';

/**
 * read gets the message itself, remove the list entry, which carries its message as jQuery data
 * under 'message'.
 */
export interface Handlers {
  read(message: PushMessage): void;
  remove(entry: JQuery): void;
}

const NEW = 'is-new';

function linkTo(message: PushMessage): JQuery {
  const address = addressIn(message);
  const link = $('<a>').attr('href', address ?? '#');
  link.on('click', (event) => {
    // Leaves the click to the browser. Without an address the default is always prevented, so '#'
    // never moves the page.
    if (address && (event.ctrlKey || event.metaKey || event.shiftKey)) return; // it opens beside the page
    event.preventDefault();
    if (address) leaveFor(address);
  });
  return link.append($('<span class="push-text">').text(message.MESSAGE ?? ''), ' ', $('<time>').text(shownTime(message)));
}

export function entryOf(message: PushMessage, { read, remove }: Handlers): JQuery {
  const entry = $('<li>').data('message', message).toggleClass(NEW, isNew(message));
  // Runs after the handler bound in linkTo, so leaving has already been requested when read is
  // called. It also runs for clicks that open beside the page.
  const link = linkTo(message).on('click', () => {
    entry.removeClass(NEW);
    read(message);
  });
  const button = $('<button type="button" class="push-delete"><i class="glyphicon glyphicon-trash" aria-hidden="true"></i></button>');
  return entry.append(
    link,
    button.attr('title', text('remove').trim()).on('click', () => remove(entry)),
  );
}

/**
 * The selector must match the button's class in entryOf.
 */
export const takeOut = (entry: JQuery): void => takeOutOf(entry, '.push-delete');
