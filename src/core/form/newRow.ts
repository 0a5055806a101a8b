// A new record begins with defaults, or with the values of the one that it is a copy of: formulas follow these as they follow entries.
import $ from 'jquery';
import { fill, hasChanged } from '../../data/recordform/filled';
import type { Row } from '../../data/records';
import { fieldsOf } from './fields';
import type { FormPart } from './model';

/** What formulas make of the row is its beginning too, and no entry of the user's. */
export function tellNewRow(form: FormPart, row: Row): void {
  for (const name of Object.keys(row)) $.triggerValueChanged(form.element.id, name);
  for (const field of fieldsOf(form)) if (field.name && hasChanged(field.element, field)) fill(field.element, field, field.read());
}
