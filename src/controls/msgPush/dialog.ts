// The dialog with the user's push messages, one for the whole page.
import $ from 'jquery';
import { reasonOf } from '../../data/answers';
import { text } from '../../data/texts';
import type { PushMessage } from '../../kit/pushMessages';
import { phone } from '../../platform/phone';
import type { Failure } from '../../platform/requests';
import { entryOf, type Handlers, takeOut } from './entries';

const ID = 'messageModal';

/** The main page has nothing else that would tell it. */
export const failure: Failure = (request) => {
  // Nothing waits for the alert, so a rejection of its promise goes to the console instead of
  // staying unhandled.
  phone().dialogs.alert(reasonOf(request)).catch(console.error);
};

/**
 * Builds the dialog on the first call and finds it by its id afterwards, so it must stay in the
 * body to remain the only one.
 */
export function dialog(): JQuery {
  const existing = $(`#${ID}`);
  if (existing.length) return existing;
  const close = text('close').trim();
  // Only fixed markup is parsed here; the texts are set afterwards as attribute or text, where
  // quotes and angle brackets do no harm.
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

/**
 * Adds to what the list already holds, so filling it twice with the same messages shows them
 * twice.
 */
export const fill = (messages: readonly PushMessage[], handlers: Handlers): void =>
  void list().append(messages.map((message) => entryOf(message, handlers)));

/** Takes a deleted message out; a list without messages closes. */
export function drop(entry: JQuery): void {
  // Counted after the removal: with a single entry the count is then 0 and the dialog hides.
  takeOut(entry);
  if (!list().children().length) dialog().modal('hide');
}
