// How forms look and open on responsive pages.
import $ from 'jquery';
import { messageMarkup } from '../../data/markup';
import { afterKey, takesKeys } from '../focus';
import type { DialogSteps, FormSkin } from '../skin';
import { openDialogs } from './dialogs';

interface Kit {
  options: { keyboard?: boolean; backdrop?: boolean | 'static' };
  $backdrop?: JQuery | null;
}

const kitOf = (dialog: Element): Kit | undefined => $(dialog).data('bs.modal');
/** Nothing matches `:focus` while another window is in front, or the keyboard is in a frame of the dialog. */
const holdsFocus = (dialog: Element): boolean => document.activeElement !== dialog && takesKeys(dialog);
const TOOLBAR = 'div.dataform-toolitem';
const isDialog = (form: Element): boolean => form.classList.contains('modal');
/** Also one that is still fading in. */
const isOpen = (dialog: Element): boolean => openDialogs().includes(dialog as HTMLElement);
const editorOf = (control: Element): JQuery => $(control).closest('div.form-editor');
const labelOf = (control: Element): JQuery => editorOf(control).prev('div').find('label, .form-field').first();

/** The body gets what the other parts leave of the window, so that the buttons stay in sight. */
function fitBody(form: JQuery): void {
  if (!form.is('.modal.in')) return;
  const margin = Number.parseInt(form.find('.modal-dialog').css('margin-top') ?? '', 10) + 2 || 0;
  const heightOf = (part: JQuery): number => part.outerHeight(true) ?? 0;
  const taken =
    heightOf(form.find('.modal-header').first()) + heightOf(form.find('.modal-footer').last()) + heightOf(form.find('.form-message'));
  form.find('.modal-body').css({ overflowY: 'auto', maxHeight: window.innerHeight - taken - 2 * margin });
}

const forms = new WeakSet<Element>();
$(window).on('resize', () => {
  for (const dialog of openDialogs()) if (forms.has(dialog)) fitBody($(dialog));
});

/** Before the dialog's body, or under the toolbar of a form without one. */
function showMessage(form: JQuery, lines: readonly string[]): void {
  // On a phone a long message scrolls, by keyboard too.
  const message = $('<div class="alert alert-danger form-message" role="alert" tabindex="0"></div>').html(
    lines.map(messageMarkup).join('<br>'),
  );
  const body = form.find('.modal-body').first();
  const toolbar = form.children(TOOLBAR);
  if (body.length) message.insertBefore(body);
  else if (toolbar.length) message.insertAfter(toolbar);
  else message.prependTo(form);
  fitBody(form);
  if (!form.is('.modal')) message.get(0)?.scrollIntoView({ block: 'nearest' });
}

function clearMessages(form: JQuery): void {
  form.find('.alert-danger, .field-message').remove();
  form.find('.has-error').removeClass('has-error');
  fitBody(form);
}

function mark(control: Element, reason: string): JQuery {
  const editor = editorOf(control);
  $(control).add(labelOf(control)).closest('div').addClass('has-error');
  const message = $('<p class="help-block field-message"></p>').text(reason);
  return message.appendTo(editor.length ? editor : $(control).parent());
}

/** The Escape key, or a press beside the dialog, where its markup allows them. The kit's own handlers follow on the same element. */
function isDismissal({ type, key, target, currentTarget }: JQuery.TriggeredEvent): boolean {
  const { keyboard, backdrop } = kitOf(currentTarget)?.options ?? {};
  return type === 'keydown' ? key === 'Escape' && !!keyboard : target === currentTarget && backdrop !== 'static';
}

/** Does at once what the kit does when a part of a dialog has faded in or out. */
function endFade(...parts: (JQuery | null | undefined)[]): void {
  const { end } = ($.support as { transition?: { end: string } }).transition ?? {};
  if (end) for (const part of parts) part?.trigger(end);
}

/** Nested dialogs send the same events through this one: only its own count. */
function bindDialog(element: HTMLElement, { opens, opened, closed, mayDismiss = () => true }: DialogSteps): void {
  const on = (event: string, work: () => void): void => {
    $(element).on(`${event}.bs.modal.formDialog`, ({ target }) => {
      if (target === element) work();
    });
  };
  const arrive = (): void => {
    const form = $(element);
    fitBody(form);
    if (holdsFocus(element)) return;
    form.find('.modal-body').scrollTop(0);
    opened();
    element.focus(); // where no field has it
  };
  // The kit takes the keyboard to a dialog that has come in, also from a field where the user types by then.
  element.focus = (options) => {
    if (!holdsFocus(element)) HTMLElement.prototype.focus.call(element, options);
  };
  forms.add(element);
  $(element).off('.formDialog');
  on('show', () => {
    finishLeaving(element); // what ended later would take it away again
    opens();
    // Whoever goes on typing loses nothing: the keyboard is in the dialog while that is still coming in.
    afterKey(() => {
      if (!isOpen(element)) return;
      endFade(kitOf(element)?.$backdrop);
      arrive();
    });
  });
  on('shown', arrive); // by then a page script may have locked or hidden the field that had the keyboard
  on('hidden', closed);
  $(element).on('keydown.formDialog click.formDialog', (event) => {
    if (isDismissal(event) && !mayDismiss()) event.stopImmediatePropagation();
  });
}

/** Typed values must not be lost by a touch beside the dialog or a stray key; the page's markup may allow either. */
function open(element: HTMLElement, isStrict: boolean): void {
  const dialog = $(element);
  const { backdrop, keyboard } = element.dataset;
  dialog.modal({ backdrop: backdrop === undefined ? 'static' : undefined, show: false });
  if (keyboard === undefined) (dialog.data('bs.modal') as Kit).options.keyboard = !isStrict;
  dialog.modal('show');
}

/** The dialog and its shade. */
function finishLeaving(element: HTMLElement): void {
  if (isDialog(element) && !isOpen(element)) endFade($(element), kitOf(element)?.$backdrop);
}

export const formSkin: FormSkin = {
  toolbar: TOOLBAR,
  pager: { find: 'ul.pagination', markup: '<ul class="pagination pagination-sm pull-right"></ul>' },
  closers: '.modal-header a.close, .modal-header .close',
  title: '.modal-title',
  editorOf,
  labelOf,
  caption: (buttons, words) => void buttons.not('.glyphicon').text(words),
  setBusy: (buttons, words) => void (words ? buttons.data('loadingText', words).button('loading') : buttons.button('reset')),
  showMessage,
  clearMessages,
  mark,
  unmark: (control) => void $(control).add(labelOf(control)).closest('.has-error').removeClass('has-error'),
  tab: 'a',
  tabOf(control) {
    const pane = $(control).closest('.tab-pane').not('.active').attr('id');
    return pane ? $(`a[href="#${pane}"]`) : $();
  },
  showTab: (tab) => void tab.tab('show'),
  /** A dialog's own box, or the form itself. */
  box(form) {
    const box = form.filter('.modal').find('.modal-content').first();
    return box.length ? box : form;
  },
  isDialog,
  isOpen,
  bindDialog,
  open,
  ask: (dialog) => void $(dialog).modal('show'),
  close: (dialog) => void $(dialog).modal('hide'),
  remove: (dialog) => void $(dialog).remove(),
  finishLeaving,
};
