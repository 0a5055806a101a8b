// The push messages of the older build: the list shows their addresses, and all of them can be deleted at once.
import $ from 'jquery';
import { text } from '../../data/texts';
import { deleteAllMessages, getMessages } from '../../kit/pushMessages';
import { dialog, fill, list } from '../msgPush/dialog';

const BUTTON = 'btnRemoveAll';
/**
 * A copy, because `older` is assigned onto the same object below: without it the new `init` would
 * find itself there and call itself without end.
 */
const live = { ...$.fn.msgPush.methods };

const older = {
  init(set: JQuery): void {
    live.init(set);
    if (!$(`#${BUTTON}`).length) {
      const button = $('<button type="button" class="btn btn-default"></button>').attr('id', BUTTON);
      button.text(text('remove') + text('all')).prependTo(dialog().find('.modal-footer'));
    }
    // `init` may run more than once while the button is made once; a second handler would ask and
    // delete twice.
    $(`#${BUTTON}`)
      .off('click')
      .on('click', () => window.confirm('Do?') && $.fn.msgPush.methods.deleteAll(set.first()));
  },
  load(set: JQuery): void {
    list().empty();
    getMessages($.url_PVQHandler, (messages) => {
      const shown = messages.map((message) => ({ ...message, MESSAGE: message.PARAS }));
      list().empty();
      fill(shown, {
        read: (message) => $.fn.msgPush.methods.read(set, message),
        remove: (entry) => $.fn.msgPush.methods.delete(set, entry),
      });
      // Opens without messages too, unlike the live `load`. So after `deleteAll`, which loads
      // again, the dialog stays open with an empty list.
      dialog().modal('show');
    });
  },
  deleteAll(set: JQuery): void {
    deleteAllMessages($.url_PVQHandler, () => $.fn.msgPush.methods.load(set));
  },
};

Object.assign($.fn.msgPush.methods, older);

declare global {
  interface MsgPushOps {
    /** Of the older build alone. */
    deleteAll(set: JQuery): void;
  }
}
