// How forms look and open on pages of the second kit.
import $ from 'jquery';
import { messageMarkup } from '../../data/markup';
import type { FormSkin } from '../skin';
import { bindDialog, closeDialog, finishLeaving, isOpen, openForm, openQuery, removeDialog } from './modal';
import { showTab, tabOf } from './tabs';

const PAGES = 'div.form-pages';
/** What field controls put around their inputs. */
const WRAPPERS = '.ui.input, .ui.calendar';

/** A label stands in a block of its own before that of the field, or right before the field itself. */
function labelOf(control: Element): JQuery {
  // In a form built of `form-editor` blocks the label is in the div right before the block.
  // Elsewhere this finds nothing, and the search starts from the control.
  const beside = $(control).closest('div.form-editor').prev('div').find('.form-field, label').first();
  if (beside.length) return beside;
  let part = $(control as HTMLElement);
  // Climbs to the outermost wrapper: for an input in `.ui.input` within `.ui.calendar` that takes
  // two steps, and the label stands before the calendar.
  while (part.parent().is(WRAPPERS)) part = part.parent();
  return part.prev('label, .form-field');
}

/**
 * `mark` and `unmark` both ask here, so the class comes off the element that got it.
 */
const blockOf = (control: Element): JQuery => {
  const field = $(control).closest('.field');
  return field.length ? field : $(control).closest('div');
};

/** At the top of the form's content. */
function showMessage(form: JQuery, lines: readonly string[]): void {
  const message = $('<div class="ui negative message" role="alert"></div>').html(lines.map(messageMarkup).join('<br>'));
  const content = form.find('.content').first();
  message.prependTo(content.length ? content : form);
  message.get(0)?.scrollIntoView({ block: 'nearest' });
}

function setBusy(buttons: JQuery, words?: string): void {
  for (const button of buttons.get()) {
    // A caption kept earlier goes before the text on the button. With Save set to Wait and then to
    // Still busy, the second call still knows Save and does not take Wait for the caption.
    const caption = $(button).data('caption') ?? $(button).text();
    $(button)
      .data('caption', words && caption)
      .text(words || caption)
      .toggleClass('disabled', !!words);
  }
}

export const formSkin: FormSkin = {
  toolbar: 'div.dataform-toolitem',
  pager: { find: PAGES, markup: '<div class="ui small buttons form-pages"></div>' },
  closers: '.header > .close.icon, .modal > .close.icon',
  title: '.header',
  editorOf: (control) => $(control).closest('.form-editor, .field'),
  labelOf,
  caption: (buttons, words) => void buttons.not('.icon').text(words),
  setBusy,
  showMessage,
  clearMessages(form) {
    form.find('.ui.message, .field-message').remove();
    form.find('.error').removeClass('error');
  },
  mark(control, reason) {
    const block = blockOf(control).addClass('error');
    // The class is the one `clearMessages` looks for. `unmark` leaves this text in place, so
    // whoever wants it gone alone needs the set returned here.
    return $('<p class="field-message"></p>').text(reason).appendTo(block);
  },
  unmark: (control) => void blockOf(control).removeClass('error'),
  tab: '.item',
  tabOf,
  showTab,
  box: (form) => form,
  isDialog: (form) => form.classList.contains('modal'),
  isOpen,
  bindDialog,
  open: openForm,
  ask: openQuery,
  close: closeDialog,
  remove: removeDialog,
  finishLeaving,
};
