// What a form says of itself and of its fields: captions, complaints, and the cover while it is being saved.
import $ from 'jquery';
import { text } from '../../data/texts';
import { afterPress } from '../../kit/press';
import { labelOf } from './fields';
import { skin } from './form';
import type { FormPart, ShownField } from './model';

const COMPLAINT = 'aria-invalid aria-describedby';

/** Marks a field whose value is not in order, says why next to it, and takes the user there. */
export function markField(form: FormPart, { element, name }: ShownField, reason: string): void {
  const { editorOf, mark, unmark, showTab, tabOf } = skin();
  const control = $(element);
  const id = `complaint-${element.id || name}`;
  const message = mark(element, reason).attr('id', id);
  control.attr({ 'aria-invalid': 'true', 'aria-describedby': id });
  // What the user has changed is not what was found wrong.
  const settle = (): void => {
    if (!message[0].isConnected) return; // the press was on OK, and the form has been checked anew
    message.remove();
    control.removeAttr(COMPLAINT);
    unmark(element);
    if (!form.set.find('[aria-invalid]').length) clearMessages(form);
  };
  control.off('.complaint').one('change.complaint', () => afterPress(settle));
  showTab(tabOf(element));
  const inputs = 'input, select, textarea, button';
  const target = control.is(inputs) && control.is(':visible') ? control : editorOf(element).find(inputs).filter(':visible');
  target.first().trigger('focus');
}

export function clearMessages({ set }: FormPart): void {
  set.find('[aria-invalid]').removeAttr(COMPLAINT);
  skin().clearMessages(set);
}

const focused = new WeakMap<Element, HTMLElement>();

/** A form that is no dialog of its own keeps its buttons' captions. */
const buttonsToSave = ({ element, set, options }: FormPart): JQuery =>
  options.mode === 'panel' || !skin().isDialog(element) ? $() : set.find('.form-submit');

/** A mask stops the mouse alone: what it covers is taken from the keyboard too, and gets the focus back afterwards. */
export function cover(form: FormPart): void {
  const part = skin().box(form.set);
  const active = document.activeElement;
  if (active instanceof HTMLElement && part[0].contains(active)) focused.set(part[0], active);
  skin().setBusy(buttonsToSave(form), text('saving').trim());
  part.attr('aria-busy', 'true').children().prop('inert', true);
  $.loading(part, text('saving'));
}

export function uncover(form: FormPart): void {
  const part = skin().box(form.set);
  $.loaded(part);
  part.removeAttr('aria-busy').children().prop('inert', false);
  skin().setBusy(buttonsToSave(form));
  const before = focused.get(part[0]);
  focused.delete(part[0]);
  if (before?.isConnected && document.activeElement === document.body) before.focus({ preventScroll: true });
}

/** A dialog says what it is, and can take the focus itself. */
function nameDialog({ element, set }: FormPart): void {
  if (!skin().isDialog(element)) return;
  const title = set.find(skin().title).first();
  title.attr('id', (_, id) => id || `${element.id || 'form'}-title`);
  set
    .attr({ role: 'dialog', 'aria-modal': 'true', 'aria-labelledby': title.attr('id') ?? '' })
    .attr('tabindex', (_, index) => index || '-1');
}

/** Ties a label to its control, for assistive technology and for a tap on the label. */
function tieLabel(form: string, { element, name, label }: ShownField): void {
  if (!label || !name) return;
  element.id ||= `${form}-${name}`;
  const caption = labelOf(element)
    .attr('id', (_, id) => id || `${element.id}-label`)
    .attr('for', (_, control) => control || element.id);
  element.setAttribute('aria-labelledby', caption.attr('id') ?? '');
  if (label.required) {
    caption.addClass('is-required');
    element.setAttribute('aria-required', 'true');
  }
}

export function dress(form: FormPart, fields: readonly ShownField[]): void {
  nameDialog(form);
  for (const field of fields) {
    tieLabel(form.element.id || 'form', field);
    // A field that repeats the value of the one before it takes no entry of its own.
    if (field.repeats) labelOf(field.element).closest('div').add($(field.element).closest('div.fuzzy')).hide();
  }
}
