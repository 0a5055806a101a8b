// One announcement in front of the user. The phone has a dialog of its own; a browser's would stop the page and has no captions.
import $ from 'jquery';
import { text } from '../../data/texts';
import { afterTyping } from '../../kit/lateMessages';
import { phone } from '../../platform/phone';
import { icon } from '../icons';
import type { Announcement } from './read';

const button = (style: string, caption: string): JQuery => $(`<button type="button" class="btn ${style}">`).text(caption);

function pageDialog(message: string, labels: readonly [string, string], title: string): Promise<number> {
  const [read, close] = [button('btn-primary', labels[0]), button('btn-default', labels[1]).attr('data-dismiss', 'modal')];
  const heading = $('<h4 class="modal-title" id="announcementTitle">').text(title);
  const content = $('<div class="modal-content">').append(
    $('<div class="modal-body">').append($('<i class="announcement-icon">').append(icon('news')), heading, $('<p>').text(message)),
    $('<div class="modal-footer">').append(close, read),
  );
  const dialog = $('<div class="modal fade announcement" tabindex="-1" role="dialog" aria-labelledby="announcementTitle">');
  dialog.append($('<div class="modal-dialog" role="document">').append(content)).appendTo(document.body);
  return new Promise((answer) => {
    let pressed = 2;
    read.on('click', () => {
      pressed = 1;
      dialog.modal('hide');
    });
    dialog.on('hidden.bs.modal', () => {
      dialog.remove();
      answer(pressed);
    });
    dialog.modal({ backdrop: 'static' });
  });
}

/** Answers 1 when the user says to have read it. It comes by itself: whoever types by then ends his word first. */
export async function showAnnouncement({ TITLE, CONTENT }: Announcement): Promise<number> {
  const labels = [text('HaveRead').trim(), text('close').trim()] as const;
  const { device, dialogs } = phone();
  const [message, title] = [CONTENT ?? '', TITLE ?? ''];
  await new Promise<void>((show) => afterTyping(message, show));
  return device.platform === 'browser' ? pageDialog(message, labels, title) : dialogs.confirm(message, labels, 2, title);
}
