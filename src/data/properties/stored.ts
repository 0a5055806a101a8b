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
  const former = rows.map(({ value }) => value);
  const empty = getPropertyValues(rows.map((row) => ({ ...row, value: undefined })));
  const isMeant = (row: PropertyRow, i: number, value: unknown): boolean =>
    !isSame(row.value, former[i]) || (isNew && !isSame(value, empty[row.name]));
  const values = (): PropertyValues => {
    const all = getPropertyValues(rows);
    const meant = rows.filter((row, i) => isMeant(row, i, all[row.name]));
    return { ...stored, ...Object.fromEntries(meant.map(({ name }) => [name, all[name]])) };
  };
  return { rows, values };
}
