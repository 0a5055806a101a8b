// A link behind a phone number in a grid: the page's own function opens a dialog for a text message.
import $ from 'jquery';
import { text } from '../../data/texts';
import { page } from '../../kit/calls';

const DIALOG = 'smsModal';

/** Lets the user write to the number that the pressed element carries. */
function clickSMS(sender: Element | JQuery): void {
  const number = $(sender as HTMLElement).attr('phoneNumber') ?? '';
  $(`#${DIALOG}`).removeClass('fade').modal('hide').remove();
  const message = $('<textarea class="form-control" style="width:100%;height:100px" ></textarea>').attr('aria-label', text('sms'));
  const receiver = $('<p class="form-control-static"><label></label> <span></span></p>');
  receiver.find('label').text(text('smsTo'));
  receiver.find('span').text(number);
  const dialog = $.createModal({
    id: DIALOG,
    title: text('sms'),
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

/** The page may have one of its own. */
const own = window as unknown as { clickSMS: typeof clickSMS };
own.clickSMS ??= clickSMS;
