// How a form looks while it works: messages, marks, and the cover over a form that is being saved.
import $ from 'jquery';
import { messageMarkup } from '../../data/markup';
import { text } from '../../data/texts';
import { labelOf, type ShownField } from './fields';

const isDialog = (form: JQuery): boolean => form.hasClass('modal');

/** The body gets what the other parts leave of the window, so that the buttons stay in sight. */
export function fitBody(form: JQuery): void {
  if (!isDialog(form) || !form.hasClass('in')) return;
  const margin = Number.parseInt(form.find('.modal-dialog').css('margin-top') ?? '', 10) + 2 || 0;
  const heightOf = (part: JQuery): number => part.outerHeight(true) ?? 0;
  const taken =
    heightOf(form.find('.modal-header').first()) + heightOf(form.find('.modal-footer').last()) + heightOf(form.find('.form-message'));
  form.find('.modal-body').css({ overflowY: 'auto', maxHeight: window.innerHeight - taken - 2 * margin });
}

/** Shows a message above the fields: before the dialog's body, or under the toolbar of a form without one. */
export function showMessage(form: JQuery, lines: readonly string[]): void {
  const message = $('<div class="alert alert-danger form-message" role="alert"></div>').html(lines.map(messageMarkup).join('<br>'));
  const body = form.find('.modal-body').first();
  const toolbar = form.children('.dataform-toolitem');
  if (body.length) message.insertBefore(body);
  else if (toolbar.length) message.insertAfter(toolbar);
  else message.prependTo(form);
  fitBody(form);
  if (!isDialog(form)) message.get(0)?.scrollIntoView({ block: 'nearest' });
}

let pressed = false;
for (const type of ['mousedown', 'mouseup']) document.addEventListener(type, () => (pressed = type === 'mousedown'), true);

/** A press on a button takes the focus from a field first. Nothing may move until the press has ended, or it would miss its button. */
function afterPress(work: () => void): void {
  if (pressed) document.addEventListener('mouseup', () => window.setTimeout(work), { once: true, capture: true });
  else work();
}

/** Marks a field whose value is not in order, says why next to it, and takes the user there. */
export function markField({ element, name }: ShownField, reason: string): void {
  const control = $(element);
  const editor = control.closest('div.form-editor');
  control.closest('div').addClass('has-error');
  labelOf(element).closest('div').addClass('has-error');
  const id = `complaint-${element.id || name}`;
  const message = $('<p class="help-block field-message"></p>').attr('id', id).text(reason);
  message.appendTo(editor.length ? editor : control.parent());
  control.attr({ 'aria-invalid': 'true', 'aria-describedby': id });
  // What the user has changed is not what was found wrong.
  const settle = (): void => {
    if (!message[0].isConnected) return; // the press was on OK, and the form has been checked anew
    message.remove();
    control.removeAttr('aria-invalid aria-describedby').add(labelOf(element)).closest('.has-error').removeClass('has-error');
    const form = control.closest('.bootstrap-form');
    if (!form.find('.has-error').length) clearMessages(form);
  };
  control.off('.complaint').one('change.complaint', () => afterPress(settle));
  const pane = control.closest('.tab-pane').not('.active').attr('id');
  if (pane) control.closest('.bootstrap-form').find(`a[href="#${pane}"]`).tab('show');
  const target = control.is(':visible') ? control : editor.find('input, select, textarea, button').filter(':visible');
  target.first().trigger('focus');
}

export function clearMessages(form: JQuery): void {
  form.find('.alert-danger, .field-message').remove();
  form.find('.has-error').removeClass('has-error');
  form.find('[aria-invalid]').removeAttr('aria-invalid aria-describedby');
  fitBody(form);
}

/** What a mask lies on: a dialog's own box, or the form itself. */
export const coveredPart = (form: JQuery): JQuery => {
  const box = form.find('.modal-content').first();
  return isDialog(form) && box.length ? box : form;
};

const focused = new WeakMap<Element, HTMLElement>();

/** A mask stops the mouse alone: what it covers is taken from the keyboard too, and gets the focus back afterwards. */
export function cover(form: JQuery, panel: boolean): void {
  const part = coveredPart(form);
  const active = document.activeElement;
  if (active instanceof HTMLElement && part.get(0)?.contains(active)) focused.set(part.get(0) as Element, active);
  if (!panel) form.find('.form-submit').button('loading');
  part.attr('aria-busy', 'true').children().prop('inert', true);
  $.loading(part, text('saving'));
}

export function uncover(form: JQuery, panel: boolean): void {
  const part = coveredPart(form);
  $.loaded(part);
  part.removeAttr('aria-busy').children().prop('inert', false);
  if (!panel) form.find('.form-submit').button('reset');
  const element = part.get(0) as Element;
  const before = focused.get(element);
  focused.delete(element);
  if (before?.isConnected && document.activeElement === document.body) before.focus({ preventScroll: true });
}

const KEYS = ['ok', 'cancel', 'query', 'clear'] as const;
export const BUTTONS = ['submit', 'close', 'query', 'clear'] as const;

/** The buttons' captions; an icon stays one. */
export function captionButtons(form: JQuery): void {
  for (const [i, name] of BUTTONS.entries()) {
    const buttons = form.find(`.form-${name}`).not('.glyphicon');
    if (text(KEYS[i])) buttons.text(text(KEYS[i]).trim());
  }
  form.find('.form-submit').attr('data-loading-text', text('saving').trim());
}

/** A dialog says what it is, and can take the focus itself. */
export function nameDialog(form: JQuery): void {
  if (!isDialog(form)) return;
  const title = form.find('.modal-title').first();
  if (!title.attr('id')) title.attr('id', `${form.attr('id') ?? 'form'}-title`);
  if (!form.attr('tabindex')) form.attr('tabindex', '-1');
  form.attr({ role: 'dialog', 'aria-modal': 'true', 'aria-labelledby': title.attr('id') ?? '' });
}

/** A field that repeats the value of the one before it takes no entry of its own. */
export function hideRepeats(fields: readonly ShownField[]): void {
  for (const { element, repeats } of fields) if (repeats) labelOf(element).closest('div').add($(element).closest('div.fuzzy')).hide();
}

/** Ties every label to its control, for assistive technology and for a tap on the label. */
export function tieLabels(form: JQuery, fields: readonly ShownField[]): void {
  const own = form.attr('id') ?? 'form';
  for (const { element, name, label } of fields) {
    if (!label || !name) continue;
    const caption = labelOf(element);
    if (!element.id) element.id = `${own}-${name}`;
    if (!caption.attr('id')) caption.attr('id', `${element.id}-label`);
    if (!caption.attr('for')) caption.attr('for', element.id);
    element.setAttribute('aria-labelledby', caption.attr('id') ?? '');
    if (label.required) {
      caption.addClass('is-required');
      element.setAttribute('aria-required', 'true');
    }
  }
}
