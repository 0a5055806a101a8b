// What the dialogs of the workflow client are made of: a title, tabs, tables, a line for messages, OK and Close.
import $ from 'jquery';
import { mayDrop } from '../../core/mayDrop';
import { listBehind } from '../../core/workItems';
import { escapeText, messageMarkup } from '../../data/markup';
import { mayHoldUnsaved } from '../../data/unsaved';
import { caption } from '../captions';
import { backToList, type FlowCallResult, isException, messageOf, refusalOf, saidBefore } from '../send';
import { dressTabs } from '../tabs';

export interface Tab {
  /** Its pane's. */
  id: string;
  /** The tab's own id, where somebody looks for it. */
  tabId?: string;
  title: string;
  body: JQuery;
}

export interface FlowButton {
  id: string;
  title: string;
  press(dialog: JQuery): void;
  isMain?: boolean;
}

export interface FlowDialog {
  id: string;
  title: string;
  /** In their order; a list of tabs becomes a tab strip. */
  parts: (JQuery | Tab[])[];
  buttons: readonly FlowButton[];
}

export const okButton = (press: FlowButton['press']): FlowButton => ({ id: 'btnOk', title: caption('ok'), press, isMain: true });
export const closeButton = (): FlowButton => ({ id: 'btnClose', title: caption('close'), press: (dialog) => void dialog.modal('hide') });

/** Ids repeat between these dialogs: each looks its parts up inside itself. */
export const part = (dialog: JQuery, id: string): JQuery => dialog.find(`[id="${id}"]`);

/** Counts what the dialogs need a name of its own for, since their ids repeat. */
let names = 0;

function tabStrip(tabs: readonly Tab[]): JQuery {
  const own = `flowPane${++names}`;
  const strip = $('<ul class="nav nav-tabs" id="flowPageTab"></ul>');
  const panes = $('<div class="tab-content"></div>');
  for (const [i, { id, tabId, title, body }] of tabs.entries()) {
    const state = i ? '' : ' active';
    const link = $('<a data-toggle="tab"></a>')
      .attr({ href: `#${id}`, 'data-target': `[data-pane="${own}-${id}"]` })
      .text(title);
    $('<li></li>')
      .addClass(state)
      .attr('id', tabId ?? null)
      .append(link)
      .appendTo(strip);
    $('<div class="tab-pane"></div>')
      .addClass(state)
      .attr({ id, 'data-pane': `${own}-${id}` })
      .append(body)
      .appendTo(panes);
  }
  return $('<div class="flow-tabs"></div>').append(strip, panes);
}

export const messageLine = (): JQuery => $('<div class="flow-message" id="flowMessage" role="status" aria-live="polite"></div>');

/** What happens to dialogs that stand above this one is told here too. */
export const onOwn = (dialog: JQuery, event: 'show' | 'shown' | 'hide' | 'hidden', work: () => void): void =>
  void dialog.on(`${event}.bs.modal`, ({ target }) => {
    if (target === dialog.get(0)) work();
  });

/** Nothing is left to do in the dialog but to close it. */
export function finish(dialog: JQuery): void {
  part(dialog, 'btnOk').hide();
  part(dialog, 'btnClose').trigger('focus');
}

/** Server messages keep their line breaks. */
export const say = (dialog: JQuery, message: string, failed = false): JQuery =>
  dialog.find('.flow-message').toggleClass('is-failed', failed).html(messageMarkup(message));

/**
 * Tells what came of an action; true when it was done. A refused item may have moved on: the dialog's data `note` says what was done for it
 * all the same, and from its own page there is a way to the list.
 */
export function tell(dialog: JQuery, result: FlowCallResult): boolean {
  const failed = isException(result);
  const message = say(dialog, failed ? refusalOf(result, dialog.data('note')) : messageOf(result), failed);
  if (!failed) finish(dialog);
  else if (listBehind())
    $('<a href="#" role="button"></a>')
      .text(caption('backToList'))
      .on('click', (event) => {
        event.preventDefault();
        backToList();
      })
      .appendTo(message)
      .wrap('<div></div>');
  return !failed;
}

export const clearMessage = (dialog: JQuery): void => void dialog.find('.flow-message').removeClass('is-failed').empty();

/** The kit takes the focus to a dialog that has come in, also from a field where the user types by then: it goes back there. */
function keepPlace(element: HTMLElement): void {
  const giveBack = ({ target, relatedTarget }: FocusEvent): void => {
    if (target === element && relatedTarget instanceof HTMLElement && element.contains(relatedTarget)) relatedTarget.focus();
  };
  element.addEventListener('focusin', giveBack);
  $(element).one('shown.bs.modal hide.bs.modal', () => element.removeEventListener('focusin', giveBack));
}

/** The remark is ready to be written, else the first text; on a phone that would raise the keyboard over the dialog. */
function focusFirst(dialog: JQuery): void {
  const isThere = dialog.find(':focus').length > 0;
  if (isThere || !window.matchMedia('(pointer: fine)').matches) return;
  const [remark] = dialog.find('textarea:visible');
  const [field] = dialog.find('input:visible').not('[type=checkbox], [readonly]');
  (remark ?? field)?.focus({ preventScroll: true });
}

/** What was typed, chosen and attached. */
const saidIn = (dialog: HTMLElement): string =>
  [
    ...$<HTMLTextAreaElement | HTMLInputElement>('textarea, #flowNotifyInput, .flow-upload', dialog)
      .get()
      .map(({ value }) => value.trim()),
    ...$('.flow-files li', dialog)
      .get()
      .map((file) => `${$(file).data('value')}`),
  ].join();

/** What has been entered since the dialog was opened is lost with it, and with the page, until it has gone out. */
const isUnsent = (dialog: HTMLElement): boolean =>
  saidBefore.has(dialog) && saidIn(dialog) !== saidBefore.get(dialog) && part($(dialog), 'btnOk').is(':visible');
mayHoldUnsaved(() => [...saidBefore.keys()].some(isUnsent));

/** Puts a new dialog at the end of the page, closed. */
export function buildDialog({ id, title, parts, buttons }: FlowDialog): JQuery {
  const dialog: JQuery = $.createModal({
    id,
    title,
    body: $('<div class="flow-dialog"></div>').append(parts.map((one) => (Array.isArray(one) ? tabStrip(one) : one))),
    buttons: buttons.map((one) => ({
      text: one.title,
      btnCls: one.isMain ? 'btn-primary btn-ok' : 'btn-default',
      handler: () => one.press(dialog),
    })),
  });
  dialog.find('.modal-dialog').addClass('modal-lg');
  dialog.find('.modal-title').attr('id', `${id}Label`);
  dialog.attr('aria-labelledby', `${id}Label`);
  dressTabs(dialog.find('.nav-tabs'));
  onOwn(dialog, 'show', () => {
    keepPlace(dialog[0]);
    queueMicrotask(() => saidBefore.set(dialog[0], saidIn(dialog[0]))); // once it is filled
  });
  onOwn(dialog, 'shown', () => focusFirst(dialog));
  onOwn(dialog, 'hidden', () => void saidBefore.delete(dialog[0]));
  // Before the kit closes it.
  const dismiss = (event: JQuery.TriggeredEvent): void => {
    if (!isUnsent(dialog[0])) return;
    event.stopImmediatePropagation();
    mayDrop('dropChanges', () => void dialog.modal('hide'));
  };
  dialog.on('keydown', (event) => void (event.key === 'Escape' && dismiss(event)));
  dialog.find('.close').on('click', dismiss);
  for (const [i, button] of buttons.entries()) dialog.find('.modal-footer .btn').eq(i).attr('id', button.id);
  return dialog;
}

export const onceBuilt = (id: string, build: () => JQuery): JQuery => {
  const present = $(document.getElementById(id) ?? []);
  return present.length ? present : build();
};

export const textArea = (id: string, label: string, more = ''): JQuery =>
  $('<textarea class="form-control" rows="5"></textarea>').attr({ id, 'aria-label': label }).addClass(more);

/** A labelled line of a dialog. */
export function line(label: string, field: JQuery): JQuery {
  const id = `flowLabel${++names}`;
  field.attr('aria-labelledby', id);
  const name = $('<label></label>').attr('id', id).text(label);
  name.on('click', () => void field.trigger('focus'));
  return $('<div class="form-group flow-line"></div>').append(name, field);
}

export interface TableColumn {
  field: string;
  title: string;
  formatter?: string;
}

/** A table that runs as a work list; its marker keeps the page's start away from it. */
export function flowTable(id: string, columns: readonly TableColumn[], paged = false): JQuery {
  const heads = columns.map(({ field, title, formatter }) => {
    const options = `field:'${field}',title:${JSON.stringify(title)}${formatter ? `,formatter:${formatter}` : ''}`;
    return `<th name="${field}" data-options="${escapeText(options)}">${escapeText(title)}</th>`;
  });
  const table = $(`<div class="table-responsive flow-table"><table class="bootstrap-datagrid flowgrid table table-bordered table-hover
    table-striped table-condensed table-xsblock"><thead><tr>${heads.join('')}</tr></thead><tbody></tbody></table></div>`);
  table.find('table').attr('id', id);
  return paged ? $('<div></div>').append(table, '<div class="text-center"><ul class="pagination"></ul></div>') : table;
}
