// What the dialogs of workflow items are made of: regions one below another, buttons, and a line for messages.
import $ from 'jquery';
import { messageMarkup } from '../../../data/markup';
import { text } from '../../../data/texts';
import { mayHoldUnsaved } from '../../../data/unsaved';
import type { ButtonOptions } from '../../../kit/desktop/button';
import { call, start } from '../../../kit/desktop/control';
import { type DialogOptions, openDialog } from '../../../kit/desktop/dialog';
import { askBeforeDrop } from '../../../kit/desktop/messages';
import type { FlowCallResult } from '../types';

/** Keys of texts, put together as one caption. */
export const caption = (...keys: string[]): string => keys.map(text).join('').trim();

export const region = (name: string, ...content: JQuery[]): JQuery => $('<div></div>').addClass(`flow-${name}`).append(content);

/** A part of a region with its name before it. */
export const labelled = (name: string, field: JQuery): JQuery =>
  $('<div class="flow-field"></div>').append($('<span></span>').text(`${name}:`), field.attr('aria-label', name));

/** Tabs that take the room that is left, the first of them shown. */
export function tabsOf(contents: readonly (readonly [key: string, content: JQuery])[]): JQuery {
  const tabs = region('tabs');
  start('tabs', tabs, { fit: true });
  for (const [i, [key, content]] of contents.entries()) call('tabs', tabs, 'add', { title: caption(key), content, selected: !i });
  return tabs;
}

export const remarkBox = (): JQuery =>
  $('<textarea class="field flow-remark" autofocus></textarea>').attr({
    'aria-label': caption('remark'),
    placeholder: caption('inputContent'),
  });

/** The class of a dialog with files that have not gone out yet. */
export const HAS_FILES = 'has-files';

/** A remark, receivers or files that have not gone out. */
function isEntered(dialogs: JQuery): boolean {
  const remarks = dialogs.find('.flow-remark:not([readonly])').get() as HTMLTextAreaElement[];
  const chosen = dialogs.has('.flow-remark:not([readonly])').find('.flow-people td input:checked');
  return remarks.some(({ value }) => !!value.trim()) || chosen.length > 0 || dialogs.is(`.${HAS_FILES}`);
}

/** What would be lost with the page, items of a batch that wait for their turn among it. */
mayHoldUnsaved(() => isEntered($('.flow-dialog')) || $('.flow-dialog[aria-busy]').length > 0);

const footOf = (dialog: JQuery): JQuery => call('dialog', dialog, 'foot');
export const buttonsIn = (dialog: JQuery): JQuery => footOf(dialog).find('.button');
export const closeButton = (press: () => void): ButtonOptions => ({ text: caption('close'), iconCls: 'icon-close', onclick: press });
export const close = (dialog: JQuery): void => call('dialog', dialog, 'close');

/** Hands on have the remark under them: these keys press the button that the dialog is there for. */
function bindKeys(dialog: JQuery): void {
  const [button] = footOf(dialog).find('.button-main').attr({ title: 'Ctrl+Enter', 'aria-keyshortcuts': 'Control+Enter' }).get();
  dialog.closest('dialog')[0].addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || event.isComposing || event.repeat) return;
      event.preventDefault();
      event.stopPropagation(); // a grid would open its row
      if (button?.getClientRects().length) button.click();
    },
    true,
  );
}

interface FlowDialogOptions extends DialogOptions {
  title: string;
  regions: JQuery[];
  buttons: ButtonOptions[];
}

export function openFlowDialog({ regions, ...options }: FlowDialogOptions): JQuery {
  const dialog = openDialog({ ...options, content: $(regions.flatMap((one) => one.get())) as unknown as JQuery });
  dialog.addClass('flow-dialog');
  footOf(dialog).addClass('flow-foot').append('<div class="flow-message" role="status"></div>');
  bindKeys(dialog);
  askBeforeDrop(dialog, () => isEntered(dialog));
  return dialog;
}

/** Shows what came of an action, in the server's words; true when it was done. */
export function tell(dialog: JQuery, { Status, Message }: FlowCallResult): boolean {
  const isDone = Status !== 'Exception';
  footOf(dialog).find('.flow-message').toggleClass('is-failed', !isDone).html(messageMarkup(Message));
  return isDone;
}

/** What the dialog is there for has gone out: nothing is left to do but to close it. */
export function finish(dialog: JQuery, done: JQuery): void {
  done.hide();
  dialog.removeClass(HAS_FILES).find('.flow-remark').prop('readonly', true);
  buttonsIn(dialog).last().trigger('focus');
}
