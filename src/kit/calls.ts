// Phone calls and text messages. The operations are the page's own functions: grids, fields and page scripts call them by name.
import $ from 'jquery';
import { text } from '../data/texts';
import { phone } from '../platform/phone';

const reasonOf = (error: unknown): string => (error instanceof Error ? error.message : `${error}`);

function makeAPhoneCall(phoneNumber: string): void {
  phone()
    .calls.call(phoneNumber)
    .catch(() => window.alert('Failed to Call TEL via Android Intent'));
}

/** In a message written by a page script, "\n" as two characters is a new line. `done` runs when the phone has taken the message. */
function sendAMessage(phoneNumber: string, message: string, done?: () => void): void {
  phone()
    .calls.message(phoneNumber, message.replace(/\\n/g, '\n'))
    .then(
      () => done?.(),
      (error) => window.alert(`Message Failed:${reasonOf(error)}`),
    );
}

const DIALOG = 'smsModal';

/** Lets the user write to the number that the pressed element carries. */
function clickSMS(sender: Element | JQuery): void {
  const number = $(sender as HTMLElement).attr('phoneNumber') ?? '';
  $(`#${DIALOG}`).removeClass('fade').modal('hide').remove();
  const message = $('<textarea class="form-control" style="width:100%;height:100px" aria-label="SMS"></textarea>');
  const receiver = $('<p class="form-control-static"><label>Send to</label> <span></span></p>');
  receiver.find('span').text(number);
  const dialog = $.createModal({
    id: DIALOG,
    title: 'SMS',
    body: receiver.add(message),
    buttons: [
      {
        text: text('ok').trim(),
        btnCls: 'btn-primary',
        handler() {
          page.sendAMessage(number, `${message.val()}`);
          dialog.modal('hide');
        },
      },
      { text: text('close').trim(), btnCls: 'btn-default', handler: () => dialog.modal('hide') },
    ],
  });
  dialog.on('shown.bs.modal', () => message.trigger('focus')).modal('show');
}

const functions = { makeAPhoneCall, sendAMessage, clickSMS };
/** The functions in force: a page script may have put its own in their place. */
export const page = Object.assign(window as unknown as typeof functions, functions);
