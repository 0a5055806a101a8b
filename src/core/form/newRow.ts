// What formulas make of a record before its user has entered anything: of defaults, of the values that it is a copy of, of details as they are read.
import $ from 'jquery';
import { fill, hasChanged } from '../../data/recordform/filled';
import type { Row } from '../../data/records';
import { fieldsOf } from './fields';
import type { FormPart } from './model';

/** What this work writes into fields that their user has left alone is their beginning too, and no entry of his. */
export function asBeginning(form: FormPart, work: () => void): void {
  const left = fieldsOf(form).filter((field) => field.name && !hasChanged(field.element, field));
  work();
  for (const field of left) if (hasChanged(field.element, field)) fill(field.element, field, field.read());
}

/** Formulas follow what a new record begins with as they follow entries. */
export const tellNewRow = (form: FormPart, row: Row): void =>
  asBeginning(form, () => {
    for (const name of Object.keys(row)) $.triggerValueChanged(form.element.id, name);
  });
