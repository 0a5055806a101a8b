// What is wrong with a form's fields stands at each of them, once the user has read it above the form.
import $ from 'jquery';
import { messageMarkup } from '../../data/markup';
import { afterPress } from '../../kit/press';
import { call } from '../control/registry';
import { type Field, readField } from './fields';

export interface Complaint {
  field: Field;
  message: string;
}

const CHANGES = 'change.complaint popupclosed.complaint'; // what is picked may tell no change

const lineOf = ({ element }: Field): JQuery => $(element).closest('[data-role="fieldcontain"], fieldset');

/** Gives what takes the mark away. */
function mark({ field, message }: Complaint): () => void {
  const { element, options } = field;
  const note = $('<p class="field-complaint"></p>')
    .attr('id', `complaint-${element.id || options.field}`)
    .html(messageMarkup(message));
  if (lineOf(field).length) lineOf(field).append(note);
  else note.insertAfter(element);
  $(element).attr({ 'aria-invalid': 'true', 'aria-describedby': note.attr('id') ?? '' });
  return () => {
    $(element).removeAttr('aria-invalid aria-describedby');
    note.remove();
  };
}

const marks = new WeakMap<HTMLElement, (() => void)[]>();

export function clearComplaints(form: HTMLElement): void {
  for (const clear of marks.get(form) ?? []) clear();
  marks.delete(form);
  $(form).off('.complaint');
}

/** Each mark stands until its field says something else. */
function markFields(form: HTMLElement, complaints: readonly Complaint[]): void {
  const marked = complaints.map((complaint) => ({ ...complaint, value: `${readField(complaint.field)}`, clear: mark(complaint) }));
  marks.set(
    form,
    marked.map(({ clear }) => clear),
  );
  const settle = (): void => {
    for (const { field, value, clear } of marked) if (`${readField(field)}` !== value) clear();
  };
  $(form).on(CHANGES, () => afterPress(settle));
}

/** To the field itself, or to what stands for it, the choices of a group for example. */
function focusOn(field: Field): void {
  const inputs = 'input, select, textarea, button, [tabindex]';
  const [place] = $(field.element).filter(inputs).add(lineOf(field).find(inputs)).filter(':visible:enabled').get();
  (place ?? field.element).focus();
}

/** Tells them, marks the fields, and takes the user to the first one when the message that lies over them has gone. Answers whether there are any. */
export function complain(form: HTMLElement, complaints: readonly Complaint[]): boolean {
  if (complaints.length) call('form', form, 'warning', complaints.map(({ message }) => message).join('<br/>'));
  clearComplaints(form);
  if (!complaints.length) return false;
  markFields(form, complaints);
  const goThere = (): void => focusOn(complaints[0].field);
  const [popup] = $('.ui-popup-active').last().get();
  if (popup) popup.addEventListener('popupclosed', goThere, { once: true });
  else goThere();
  return true;
}
