// What is wrong with the fields, as the user reads it.
import $ from 'jquery';
import { type Complaint, checkFields } from '../../data/recordform/record';
import { text } from '../../data/texts';
import { isEmpty } from '../../data/values';
import { hasTotals } from '../datagrid/unread';
import { fieldsOf } from './fields';
import { call, related, skin } from './form';
import { clearMessages, markField } from './messages';
import type { FormPart, ShownField } from './model';

/** Every field with a name, by the value that its control has; the first complaint, or all where the form shows them together. */
export const checkNamed = (form: FormPart): Complaint<ShownField>[] =>
  checkFields(fieldsOf(form), $.validate, form.options.validateStyle === 'dialog');

/** Says what is wrong; true when nothing is. */
function tell(form: FormPart, complaints: Complaint<ShownField>[], lines = complaints.map(({ line }) => line)): boolean {
  if (!lines.length) return true;
  skin().showMessage(form.set, lines);
  // Each marked field takes the focus; the first one keeps it.
  for (const { field, message } of complaints.reverse()) if (field.label) markField(form, field, message);
  return false;
}

export function validate(form: FormPart): boolean {
  call(form, 'resetValidate');
  const complaints = form.profile.check(form);
  const isUnread = !complaints.length && !hasTotals(related(form, 'getDetailGrid'));
  return tell(form, complaints, isUnread ? [text('unread')] : undefined);
}

/** Looks for a part of a text, which need not be a whole date. */
const isForParts = ({ label }: ShownField): boolean => /^%/.test(label?.operator ?? '');

/** A search must not pass over what its user has entered: false when a field has no value for that, or one that nothing can equal. */
export function isReadable(form: FormPart): boolean {
  clearMessages(form);
  const unread = fieldsOf(form).filter((field) => (isEmpty(field.read()) || !isForParts(field)) && field.fault?.());
  return tell(
    form,
    checkFields(unread, () => '', true),
  );
}
