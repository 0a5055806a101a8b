// A stored record whose members stand in a property grid, as far as the grid has rows for them. What nobody changes stays as it is stored.
import { getPropertyValues, isSame, type PropertyRow, type PropertyValues, setPropertyValues } from './rows';

export interface StoredProperties {
  /** For the grid, which changes them in place. */
  rows: PropertyRow[];
  /** The record as it is to be stored now. */
  values(): PropertyValues;
}

const isRecord = (value: unknown): value is PropertyValues => !!value && typeof value === 'object' && !Array.isArray(value);

/**
 * `definitions` are the rows that its kind has. A new record, which has no `stored` one yet, is stored with their defaults. Pages may hold
 * something else in a record's place, such as the bare name of a kind.
 */
export function storedProperties(definitions: readonly PropertyRow[], stored?: unknown, isNew = stored === undefined): StoredProperties {
  const record = isRecord(stored) ? stored : {};
  const rows = setPropertyValues(definitions, record);
  const former = rows.map(({ value }) => value);
  const empty = getPropertyValues(rows.map((row) => ({ ...row, value: undefined })));
  const isMeant = (row: PropertyRow, i: number, value: unknown): boolean =>
    !isSame(row.value, former[i]) || (isNew && !isSame(value, empty[row.name]));
  const values = (): PropertyValues => {
    const all = getPropertyValues(rows);
    const meant = rows.filter((row, i) => isMeant(row, i, all[row.name]));
    const isUntouched = !meant.length && !isNew && record !== stored;
    return isUntouched ? (stored as never) : { ...record, ...Object.fromEntries(meant.map(({ name }) => [name, all[name]])) };
  };
  return { rows, values };
}
