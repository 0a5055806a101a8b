// A stored record whose members stand in a property grid, as far as the grid has rows for them. What nobody changes stays as it is stored.
import { getPropertyValues, isSame, type PropertyRow, type PropertyValues, setPropertyValues } from './rows';

export interface StoredProperties {
  /** For the grid, which changes them in place. */
  rows: PropertyRow[];
  /** The record as it is to be stored now. */
  values(): PropertyValues;
}

/** `definitions` are the rows that its kind has. A new record, which has no `stored` one yet, is stored with their defaults. */
export function storedProperties(definitions: readonly PropertyRow[], stored?: PropertyValues, isNew = !stored): StoredProperties {
  const rows = setPropertyValues(definitions, stored);
  const former = getPropertyValues(isNew ? definitions.map((row) => ({ ...row, value: undefined })) : rows);
  const changes = (): [string, unknown][] =>
    Object.entries(getPropertyValues(rows)).filter(([name, value]) => !isSame(value, former[name]));
  return { rows, values: () => ({ ...stored, ...Object.fromEntries(changes()) }) };
}
