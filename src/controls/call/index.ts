// A field with a phone number, and a button that calls it or writes to it.

import $ from 'jquery';
import { addButton, buttonOf } from '../../core/inputButton';
import type { Options } from '../../data/options';
import { text } from '../../data/texts';
import { page } from '../../kit/calls';
import { begin, type Control, createObj, optionsOf } from '../../kit/control/registry';
import { getText } from '../deviceField';
import './messageLink';

const DIALOG = 'callMessage';

/** One dialog for all fields of the page; it writes to the number of the field that opened it last. */
function messageDialog(): JQuery {
  const made = $(`#${DIALOG}`);
  if (made.length) return made;
  const message = $('<textarea class="form-control" cols="35" rows="20"></textarea>').attr('aria-label', text('sms'));
  const sent = (): void => {
    message.val('');
    dialog.modal('hide');
  };
  const send = (): void => page.sendAMessage(getText(dialog.data('field')), `${message.val()}`, sent);
  const dialog = $.createModal({
    id: DIALOG,
    title: text('sms'),
    body: message,
    buttons: [{ text: text('send'), btnCls: 'btn-primary', handler: send }],
  });
  return dialog.on('shown.bs.modal', () => message.trigger('focus'));
}

const ACTIONS: Record<string, ((field: JQuery) => void) | undefined> = {
  Phone: (field) => page.makeAPhoneCall(getText(field)),
  SMS: (field) => void messageDialog().data('field', field).modal('show'),
};

const methods = {
  options: (set: JQuery): Options => optionsOf<Options>(set, 'call'),
  init(set: JQuery, given?: Options): void {
    for (const element of set.get()) {
      begin(element, 'call', given);
      addButton(element, { icon: 'earphone', title: element.getAttribute('iconStyle') === 'SMS' ? text('sendMessage') : text('call') });
      $(element).call('bindEvent');
    }
  },
  bindEvent(set: JQuery): void {
    for (const element of set.get()) {
      buttonOf(element).on('click', () => {
        try {
          ACTIONS[element.getAttribute('iconStyle') ?? '']?.($(element));
        } catch (error) {
          window.alert(error instanceof Error ? error.message : error);
        }
      });
    }
  },
};

$.fn.call = createObj('call', { methods });
type CallMethods = typeof methods;

declare global {
  interface CallOps extends CallMethods {}
  interface JQuery {
    call: Control<CallOps>;
  }
}
