// The row of a form: its default values, and what its fields make of it.
import $ from 'jquery';
import { hasChanged, noteFilled } from '../../data/recordform/filled';
import { type Row, valueIn } from '../../data/records';
import { sentOf } from '../../data/rowset/ownChanges';
import { waitingIn } from '../../kit/waiting';
import { optionsOf } from '../control/registry';
import { type Rules, type ValueRule, valuesOf } from '../values/named';
import { getSeq } from '../values/sequence';
import { type Field, fieldsIn, isChosen, type ReadField, readField } from './fields';
import { gridsOf, keysOf, type Shown, shownIn } from './state';

const rulesIn = (root: HTMLElement): Rules =>
  fieldsIn(root).flatMap(({ options: { field, defaultValue } }): [string, ValueRule][] =>
    field && defaultValue ? [[field, defaultValue]] : [],
  );

const noteMissed = (shown?: Shown) => (fields: string[]) => void Object.assign(shown ?? {}, { missed: fields });

/** The row of default values for a form or a query panel. */
export function defaultRow(root: HTMLElement): Row {
  const [grid] = gridsOf(root);
  const { parentRow } = optionsOf<{ parentRow?: Row }>($(grid ?? []));
  return getSeq(grid, root, valuesOf(rulesIn(root), { master: parentRow }, noteMissed(shownIn(root))));
}

/** The rules whose values the server could not give when the form was opened. */
export const missedRules = (form: HTMLElement, { missed = [] }: Shown): Rules => rulesIn(form).filter(([field]) => missed.includes(field));

/** Their values now; nothing when there are none. */
export function missedDefaults(form: HTMLElement, shown: Shown): Row | undefined {
  const rules = missedRules(form, shown);
  shown.missed = undefined;
  return rules.length ? valuesOf(rules, {}, noteMissed(shown)) : undefined;
}

export const portOf = (field: Field) => ({ read: () => readField(field), entered: () => isChosen(field) });

/** From now on a field that reads as it does now has not been changed. */
export function noteRow(form: HTMLElement, row: Row): void {
  for (const field of fieldsIn(form)) noteFilled(field.element, portOf(field), valueIn(row, field.options.field ?? ''));
}

/** A drawn code has nothing to say. */
const isRead = ({ element, options }: Field): boolean => !!options.field && !element.classList.contains('tarn-qrcode');

/** Where the phone is it says by itself. */
export const isEntered = ({ options }: Field): boolean => !(options as { geolocation?: boolean }).geolocation;

/** Whether something was entered that is not saved, or is on its way into a field. */
export function isHalfFilled(form: HTMLElement): boolean {
  const shown = shownIn(form);
  if (!shown || shown.status === 'view') return false;
  const fields = fieldsIn(form).filter((field) => isRead(field) && isEntered(field));
  return !!waitingIn(form) || fields.some((field) => hasChanged(field.element, portOf(field)));
}

/**
 * What the fields say. In a stored row a field that nobody has changed keeps the very value that is stored, whatever the field can show of it;
 * of two fields for one column a changed one counts.
 */
export function readFields(form: HTMLElement, shown: Shown | undefined = shownIn(form)): { row: Row; read: ReadField[] } {
  const row: Row = {};
  const changed = new Set<string>();
  const isStored = !!shown && shown.status !== 'insert';
  const read = fieldsIn(form)
    .filter(isRead)
    .map((field) => {
      const name = field.options.field ?? '';
      const isKept = isStored && !sentOf(shown.row)?.has(name) && !hasChanged(field.element, portOf(field));
      const value = isKept ? shown.row[name] : readField(field);
      if (!isKept) changed.add(name);
      if (value !== undefined && (!isKept || !changed.has(name))) row[name] = value;
      return { field, value };
    });
  if (isStored) for (const key of keysOf(form)) if (!(key in row) && key in shown.row) row[key] = shown.row[key];
  return { row, read };
}
