// The dialogs that every family shows: messages, questions, dialogs of a control's own, and the preview of a picture.
import $ from 'jquery';
import { escapeText, messageMarkup } from '../../data/markup';
import { text } from '../../data/texts';
import { noteChange } from '../doublePress';
import { afterTyping, isHeld } from '../lateMessages';

/** "danger" for errors, "warning" for notices and questions. */
export type MessageType = 'danger' | 'warning' | 'info' | 'success' | (string & {});

export interface MessageButtons {
  /** The user may turn the question down. A text names what he keeps by that: the keyboard rests on it, since OK loses something. */
  cancel?: boolean | string;
  /** In the place of "OK". */
  ok?: string;
}

export interface ModalButton {
  text?: string;
  btnCls?: string;
  handler?: (this: HTMLElement, event: JQuery.ClickEvent) => void;
}

export interface ModalRequest {
  id?: string;
  title?: string;
  /** Markup, or an element that was built already. */
  body?: string | JQuery | Element;
  buttons?: ModalButton[];
  container?: JQuery | Element | string;
}

/** Also those that are still fading in. */
export const openDialogs = (): HTMLElement[] =>
  $('.modal')
    .get()
    .filter((dialog) => $(dialog).data('bs.modal')?.isShown);

/** Whether a dialog on screen tells of this failure. */
export const isTold = (message: string): boolean =>
  isHeld(message) || openDialogs().some((dialog) => $(dialog).find('.alert-danger h4').text() === message);

// A dialog on its way out takes no second press: what the first one did would be done again, and rows be added twice.
document.addEventListener(
  'click',
  (event) => {
    const dialog = (event.target as Element).closest('.modal');
    if (!event.isTrusted || !dialog || $(dialog).data('bs.modal')?.isShown !== false) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  },
  true,
);

$(document).on('show.bs.modal hide.bs.modal', noteChange);

const caption = (key: string): string => escapeText(text(key).trim());

function messageDialog(message: unknown, type: MessageType, { ok, cancel: asks }: MessageButtons): JQuery {
  const keep = typeof asks === 'string' ? escapeText(asks) : caption('cancel');
  const cancel = `<button type="button" class="btn btn-default" data-dismiss="modal">${keep}</button>`;
  const style = escapeText(type);
  return $(`<div class="modal fade" id="alertModal" tabindex="-1" role="dialog" aria-modal="true" data-backdrop="static">
    <div class="modal-dialog modal-lg"><div class="alert alert-${style}" role="alert">
      <h4 id="modal-title">${messageMarkup(message)}</h4>
      <p class="text-right"><button type="button" class="btn btn-ok btn-${style}">${ok ? escapeText(ok) : caption('ok')}</button>${asks ? cancel : ''}</p>
    </div></div></div>`);
}

/** Shows a message, of the type "warning", "danger", "info" or "success". `callback` runs when the user presses OK. */
export function alert(
  message: unknown,
  type: MessageType = 'warning',
  buttons?: MessageButtons | null,
  callback?: (ok: true) => void,
): void {
  const asks = !!buttons?.cancel;
  const dialog = messageDialog(message, type, buttons ?? {}).appendTo(document.body);
  const first = typeof buttons?.cancel === 'string' ? '.btn-default' : '.btn-ok';
  dialog.attr('aria-label', dialog.find('h4').text());
  dialog.on('shown.bs.modal', () => dialog.find(first).trigger('focus'));
  // Whoever else hears of its end, such as the dialog below, comes first.
  dialog.on('hidden.bs.modal', () => void window.setTimeout(() => dialog.remove()));
  dialog.find('.btn-ok').one('click', () => {
    dialog.modal('hide');
    callback?.(true);
  });
  // Without a Cancel button there is one way on, and the keyboard may not pass it by.
  afterTyping(message, () => void dialog.modal({ backdrop: 'static', keyboard: asks || !callback }));
}

/** Asks a question. `callback` runs when the user presses OK, and nothing does when he cancels. */
export function confirm(message: unknown, callback?: (ok: true) => void): void {
  $.alert(message, 'warning', { cancel: true }, callback);
}

const closeSign = (): string =>
  `<button type="button" class="close" data-dismiss="modal" aria-label="${caption('close')}"><span aria-hidden="true">&times;</span></button>`;

/**
 * Makes a dialog, which `.modal('show')` opens:
 * `$.createModal({id:'dlNote',title:'Note',body:'<p>…</p>',buttons:[{text:'OK',btnCls:'btn-primary',handler:save}]}).modal('show')`.
 */
export function createModal({ id = 'modal', title = '', body = '', buttons, container = document.body }: ModalRequest): JQuery {
  const dialog = $(`<div class="modal fade" tabindex="-1" role="dialog" aria-labelledby="modalLabel" data-backdrop="static">
    <div class="modal-dialog"><div class="modal-content">
      <div class="modal-header bg-primary">${closeSign()}<h5 class="modal-title text-default" id="modalLabel">${messageMarkup(title)}</h5></div>
      <div class="modal-body"></div>
    </div></div></div>`).attr('id', id);
  dialog.find('.modal-body').append(body as string);
  if (buttons) {
    const footer = $('<div class="modal-footer"></div>').appendTo(dialog.find('.modal-content'));
    for (const { text: label = '', btnCls = '', handler } of buttons) {
      const button = $('<button type="button" class="btn"></button>').text(label).addClass(btnCls).appendTo(footer);
      if (handler) button.on('click', handler);
    }
  }
  return dialog.appendTo(container as HTMLElement);
}

/** Shows the picture at an address, in one dialog for the whole page. */
export function previewPicture(address: string): void {
  let dialog = $('#previewModal');
  if (!dialog.length) {
    dialog = $(`<div class="modal fade" id="previewModal" tabindex="-1" role="dialog">
      <div class="modal-dialog modal-lg"><div class="modal-content">
        <div class="modal-header">${closeSign()}<h4 class="modal-title">&nbsp;</h4></div>
        <div class="modal-body"><img class="img-responsive" alt=""></div>
      </div></div></div>`).appendTo(document.body);
  }
  dialog.find('img').attr('src', address);
  dialog.modal('show');
}

/** A button as markup, for a column's formatter: `$.createButton('btn-link','glyphicon-earphone','Call','','callCustomer(3)')`; the last text names what it runs. */
export function createButton(btnCls: string, iconCls: string, label?: string | null, command?: string, action?: string | null): string {
  const shown = escapeText(label);
  const content = `<i class="glyphicon ${escapeText(iconCls)}" aria-hidden="true"></i>${shown && `<span class="btn-text">${shown}</span>`}`;
  const common = `class="btn ${escapeText(btnCls)}" command="${escapeText(command)}"${action ? ` data-action="${escapeText(action)}"` : ''}`;
  if (command !== 'showCommand') return `<button type="button" ${common}>${content}</button>`;
  const index = $('[command=showCommand]').length;
  return `<a tabindex="${index}" role="button" data-toggle="popover" data-trigger="focus" title="${shown}" ${common}>${content}</a>`;
}
