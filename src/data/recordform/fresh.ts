// A record that others may have changed since its form was opened.
import type { Row } from '../records';
import { asText } from '../values';
import { filledWith, hasChanged, noteChanged } from './filled';
import { type FormField, writeRow } from './record';

/**
 * The record as it stands now comes into the fields that nobody has touched; what was entered in the others counts as a change of it.
 * Answers the names of those that show something else by that.
 */
export function takeFresh<Field extends FormField>(fields: readonly Field[], fresh: Row, isTypedIn: (field: Field) => boolean): string[] {
  const nameOf = ({ name, member }: Field): string => name || member;
  const others = fields.filter((field) => nameOf(field) in fresh && asText(fresh[nameOf(field)]) !== asText(filledWith(field.element)));
  const entered = others.filter((field) => isTypedIn(field) || hasChanged(field.element, field));
  for (const field of entered) noteChanged(field.element, fresh[nameOf(field)]);
  const left = others.filter((field) => !entered.includes(field));
  writeRow(left, fresh);
  return left.map(nameOf);
}
