// A stored record whose members stand in a property grid, as far as the grid has rows for them. What nobody changes stays as it is stored.
import { getPropertyValues, isSame, type PropertyRow, type PropertyValues, setPropertyValues } from './rows';

export interface StoredProperties {
  /** For the grid, which changes them in place. */
  rows: PropertyRow[];
  /** The record as it is to be stored now. */
  values(): PropertyValues;
}

/** Runs when a row gets another value, also when that is taken back later. */
function watch(row: PropertyRow, changed: () => void): void {
  let { value } = row;
  const set = (next: unknown): void => {
    if (!isSame(next, value)) changed();
    value = next;
  };
  Object.defineProperty(row, 'value', { get: () => value, set, enumerable: true, configurable: true });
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
  /** Where a default is shown in the place of an empty stored value, it counts once somebody has entered it. */
  const entered = new Set<PropertyRow>();
  for (const row of rows) if (row.name in record && !isSame(record[row.name], row.value)) watch(row, () => entered.add(row));
  const isMeant = (row: PropertyRow, i: number, value: unknown): boolean =>
    entered.has(row) || !isSame(row.value, former[i]) || (isNew && !isSame(value, empty[row.name]));
  const values = (): PropertyValues => {
    const all = getPropertyValues(rows);
    const meant = rows.filter((row, i) => isMeant(row, i, all[row.name]));
    const isUntouched = !meant.length && !isNew && record !== stored;
    return isUntouched ? (stored as never) : { ...record, ...Object.fromEntries(meant.map(({ name }) => [name, all[name]])) };
  };
  return { rows, values };
}
