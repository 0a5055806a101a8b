// What is wrong with the fields, as the user reads it.
import $ from 'jquery';
import { type Complaint, checkFields } from '../../data/recordform/record';
import { text } from '../../data/texts';
import { hasTotals } from '../datagrid/unread';
import { fieldsOf } from './fields';
import { call, related, skin } from './form';
import { markField } from './messages';
import type { FormPart, ShownField } from './model';

/** Every field with a name, by the value that its control has; the first complaint, or all where the form shows them together. */
export const checkNamed = (form: FormPart): Complaint<ShownField>[] =>
  checkFields(fieldsOf(form), $.validate, form.options.validateStyle === 'dialog');

export function validate(form: FormPart): boolean {
  call(form, 'resetValidate');
  const complaints = form.profile.check(form);
  const lines = complaints.map(({ line }) => line);
  if (!lines.length && !hasTotals(related(form, 'getDetailGrid'))) lines.push(text('unread'));
  if (!lines.length) return true;
  skin().showMessage(form.set, lines);
  // Each marked field takes the focus; the first one keeps it.
  for (const { field, message } of complaints.reverse()) if (field.label) markField(form, field, message);
  return false;
}
