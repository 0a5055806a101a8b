// Messages and questions on pages of the second kit.
import $ from 'jquery';
import { escapeText, messageMarkup } from '../../data/markup';
import { text } from '../../data/texts';
import type { MessageButtons, MessageType, ModalRequest } from '../bootstrap/dialogs';
import { afterTyping, isHeld } from '../lateMessages';
import { bindDialog, closeDialog, isOpen, openDialog, prepare, removeDialog } from './modal';

/**
 * A string in `words` is the caption. Anything else, such as the `true` that `confirm` passes for
 * Cancel, leads to the text stored under `key`.
 */
const button = (look: string, key: string, words?: unknown): string =>
  `<button type="button" class="ui right floated ${look} button">${escapeText(typeof words === 'string' ? words : text(key).trim())}</button>`;

function messageDialog(message: unknown, type: MessageType, { ok, cancel }: MessageButtons): HTMLElement {
  const colour = type === 'danger' ? 'red' : 'yellow';
  const dialog = $(`<div class="ui tiny message-dialog modal" role="alertdialog" aria-modal="true">
    <div class="ui ${colour} message">
      <div class="header">${messageMarkup(message)}</div>
      <p>${cancel ? button('basic cancel', 'cancel', cancel) : ''}${button(`${colour} ok`, 'ok', ok)}</p>
    </div></div>`);
  // Read back from the header as plain text, so the label has none of the markup that
  // `messageMarkup` puts in.
  return dialog.attr('aria-label', dialog.find('.header').text()).get(0) as HTMLElement;
}

/** Shows a message; `callback` runs with true when the user presses OK. Each call makes a dialog of its own. */
export function alert(
  message: unknown,
  type: MessageType = 'warning',
  buttons?: MessageButtons | null,
  callback?: (ok: true) => void,
): void {
  const asks = !!buttons?.cancel;
  const dialog = messageDialog(message, type, buttons ?? {});
  const ok = $(dialog).find('.ok');
  // Cancel gets the focus when it has words of its own; with `cancel: true` it is OK, and Enter
  // then agrees.
  const first = typeof buttons?.cancel === 'string' ? $(dialog).find('.cancel') : ok;
  // It has to be in the page before it opens, since `arrange` drops dialogs that are not connected
  // from the list.
  document.body.append(dialog);
  bindDialog(dialog, {
    opens: () => undefined,
    opened: () => void first.trigger('focus'),
    // `closed` is called from within the kit's `onHidden`, so the removal waits until that has
    // returned.
    closed: () => void window.setTimeout(() => removeDialog(dialog)),
  });
  $(dialog)
    .find('button')
    .one('click', ({ currentTarget }) => {
      // Closed before the callback runs, so that what the callback opens or closes finds this
      // dialog off the list already.
      closeDialog(dialog);
      if (ok.is(currentTarget)) callback?.(true);
    });
  // Without a Cancel button there is one way on, and the keyboard may not pass it by.
  afterTyping(message, () => openDialog(dialog, !asks && !!callback));
}

/** Whether a dialog on screen tells of this failure. */
export const isTold = (message: string): boolean =>
  isHeld(message) ||
  $('.message-dialog')
    .get()
    .some((dialog) => isOpen(dialog) && $(dialog).find('.header').text() === message);

export function confirm(message: unknown, callback?: (ok: true) => void): void {
  // Goes by `$.alert`, so `$` must have that function by the time of the call.
  $.alert(message, 'warning', { cancel: true }, callback);
}

/** Builds a dialog and puts it into the page; the caller shows it. */
export function createModal({ id, title = '', body = '', buttons, container = document.body }: ModalRequest): JQuery {
  const dialog = $(`<div class="ui small modal">
    <div class="header">${messageMarkup(title)}<i class="close icon" role="button" tabindex="0" aria-label="${text('close').trim()}"></i></div>
    <div class="content"></div></div>`);
  // Without an id the value is null, for which jQuery sets no attribute.
  dialog.attr({ id: id ?? null, role: 'dialog', 'aria-modal': 'true', 'aria-label': dialog.find('.header').text() });
  // Unlike the title, the body goes in as it is: a string is read as markup.
  dialog.children('.content').append(body as string);
  if (buttons) {
    const actions = $('<div class="actions"></div>').appendTo(dialog);
    for (const { text: label = '', btnCls = '', handler } of buttons) {
      // Callers use the class words of the other kit: `btn-primary` becomes `primary`.
      const made = $('<button type="button" class="ui button"></button>')
        .text(label)
        .addClass(btnCls.replace('btn-', ''))
        .appendTo(actions);
      // A press closes nothing by itself, as `SETTINGS` leaves the kit no closing buttons to find;
      // the handler has to hide the dialog.
      if (handler) made.on('click', handler);
    }
  }
  // The sign is no real button, so the browser makes no click of Enter or the space bar.
  dialog.find('.close.icon').on('click keydown', ({ type, key }) => {
    if (type === 'click' || key === 'Enter' || key === ' ') closeDialog(dialog[0]);
  });
  dialog.appendTo(container as HTMLElement);
  prepare(dialog[0]);
  return dialog;
}
