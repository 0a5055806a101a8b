// The fields of a form or a query panel. Each is read and written by its own control; one whose control the page lacks is a plain element.
import $ from 'jquery';
import { type Row, valueIn } from '../../data/records';
import { guard } from '../../kit/control/faults';
import { kit } from '../control/kit';
import { type ControlName, call, controlNamed, readMarkup } from '../control/registry';
import type { Sequence } from '../server/requests';
import type { ValueRule } from '../values/named';
import type { Check, CheckedField } from '../values/validation';

/** What each field of a form may say, whichever control it is. */
export interface FormFieldOptions {
  /** The field of the record that it shows and changes. */
  field?: string;
  /** The rule that gives a new record its value here: `defaultValue:{type:'constant',value:['N']}`. */
  defaultValue?: ValueRule;
  /** What the record must have here to be saved: `validate:{required:true,type:'range',value:[1,100]}`. */
  validate?: Check;
  /** Nobody can change it here. Rules and scripts still fill it. */
  readOnly?: boolean;
  /**
   * Numbers new records: `autoSeq:[{numDig:3,startValue:1,step:1}]`. Details are counted within their master; for all others the server counts, and
   * the field also names the `remoteName` and `tableName` of its records.
   */
  autoSeq?: Sequence[];
  /** With `autoSeq`: the source of the records that the server counts. */
  remoteName?: string;
  /** The part of that `remoteName` behind its dot. */
  tableName?: string;
}

/** The same of a field in a query. */
export interface QueryFieldOptions {
  /** The field of the rows that is searched. */
  queryField?: string;
  /** Its table, where the source has put together several that have such a field. */
  queryTable?: string;
  /** How it is compared: "=", "!=", "<", "<=", ">" or ">=", "%" for "begins with", or "%%" for "contains". Without one nothing is searched here. */
  condition?: '=' | '!=' | '<' | '<=' | '>' | '>=' | '%' | '%%' | (string & {});
  /** "string" or "datetime" when digits are to be compared as text; they count as a number without it. */
  dataType?: 'string' | 'datetime' | 'number' | (string & {});
  /** The field holds text in national characters (NVARCHAR). */
  isNvarChar?: boolean;
}

export interface FieldOptions extends FormFieldOptions, QueryFieldOptions, CheckedField {}

/** By their markers. An element may have two of them: the first counts. */
const CONTROLS = [
  ['tarn-datebox', 'mdatebox'],
  ['tarn-time', 'mtimebox'],
  ['tarn-radiobuttons', 'radiobuttons'],
  ['tarn-checkboxes', 'checkboxes'],
  ['tarn-selects', 'selects'],
  ['tarn-refval', 'refval'],
  ['tarn-flipswitch', 'flipswitch'],
  ['tarn-file', 'file'],
  ['tarn-map', 'geomap'],
  ['tarn-geolocation', 'geolocation'],
  ['tarn-signature', 'signature'],
  ['tarn-qrcode', 'tarnqrcode'],
] as const satisfies (readonly [marker: string, control: ControlName])[];
export type FieldControl = (typeof CONTROLS)[number][1];

export interface Field {
  element: HTMLElement;
  options: FieldOptions;
  /** The name of its control. */
  control?: FieldControl;
}

export const VALUES = 'input, select, textarea';

const controlOf = ({ classList }: HTMLElement): FieldControl | undefined =>
  CONTROLS.find(([marker, name]) => classList.contains(marker) && controlNamed(name))?.[1];

/** In the order of the page. A field whose options can't be read is reported and takes no part. */
export const fieldsIn = (root: HTMLElement, kinds = `${VALUES}, fieldset, div`): Field[] =>
  $(root)
    .find(kinds)
    .filter('[tarnic-options]')
    .get()
    .map((element) => ({
      element,
      options: guard('field', element, () => readMarkup(element) as FieldOptions, {}),
      control: controlOf(element),
    }));

/** A field's own text, its chosen entries joined by ",", or what its control makes of it. */
export function readField({ element, control }: Field): unknown {
  if (control && control !== 'flipswitch') return call(control, element, 'getValue') ?? '';
  return (element as HTMLInputElement).value ?? '';
}

const isFile = (element: HTMLElement): boolean => (element as HTMLInputElement).type === 'file';

export function writeField({ element, control }: Field, value: unknown, status?: string): void {
  if (control === 'signature') call(control, element, status === 'view' ? 'viewStatus' : value === '' ? 'load' : 'noEmptyStatus', value);
  else if (control) call(control, element, 'setValue', value);
  else if ('value' in element && !isFile(element)) {
    element.value = `${value}`;
    kit().refresh(element);
  }
}

/** Shows the values of a row; fields of which it says nothing stay as they are. */
export function writeRow(root: HTMLElement, row: Row, status?: string): void {
  for (const field of fieldsIn(root)) {
    const value = valueIn(row, field.options.field ?? '');
    if (value !== undefined && value !== null) writeField(field, value, status);
  }
}

/** They always show something: an empty value looks like their first one. */
const SHOWING = 'select[data-role="slider"], select[data-role="flipswitch"], input[type="range"]';
const chosen = new WeakSet<Element>();
$(document).on('input.fields', SHOWING, ({ currentTarget }) => void chosen.add(currentTarget));

/** Whether somebody has chosen what such a field shows. */
export const isChosen = ({ element }: Field): boolean => chosen.has(element);

/** For a row, in which a switch that looks like "off" says so. */
export function settleSwitches(root: HTMLElement): void {
  for (const list of $(root).find<HTMLSelectElement>(SHOWING).filter('select').get()) {
    list.selectedIndex = Math.max(list.selectedIndex, 0);
    kit().refresh(list);
  }
}

const isButton = ({ type }: HTMLInputElement): boolean => ['button', 'submit', 'reset', 'image'].includes(type);

/** Empties all fields, also those of no column. What shows a drawing or a place must not keep that of the row before. */
export function clearFields(root: HTMLElement): void {
  for (const element of $(root).find<HTMLInputElement>(VALUES).get()) {
    const control = controlOf(element);
    if (isButton(element)) continue;
    chosen.delete(element);
    if (control && ['file', 'refval', 'geolocation'].includes(control)) call(control, element, 'setValue', '');
    else if (element.type === 'checkbox' || element.type === 'radio') element.checked = false;
    else element.value = '';
    kit().refresh(element);
  }
  for (const field of fieldsIn(root, 'div, fieldset')) {
    if (['geomap', 'tarnqrcode', 'radiobuttons', 'checkboxes'].includes(`${field.control}`)) writeField(field, '');
  }
}

export interface ReadField {
  field: Field;
  value: unknown;
}
