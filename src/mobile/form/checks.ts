// What is wrong with the fields of a form: each that fails has one message.
import $ from 'jquery';
import { unreadable } from '../../kit/numberInputs';
import { call, controlNamed } from '../control/registry';
import { isCutOff } from '../offline/keeping';
import type { Unasked } from '../offline/unasked';
import type { Complaint } from './complaints';
import { type Field, fieldsIn, type ReadField, readField } from './fields';
import { gridsOf } from './state';

/** What the page writes beside a field: a group of choices has a legend, any other field a label. */
export function labelOf(form: HTMLElement, { element }: Field): string {
  const isGroup = element.matches('.tarn-radiobuttons, .tarn-checkboxes');
  const found = isGroup
    ? $(element).find('legend')
    : $(form)
        .find('label')
        .filter((_, label) => !!element.id && label.htmlFor === element.id);
  return found.first().text().trim();
}

export const captionOf = (form: HTMLElement, field: Field): string =>
  labelOf(form, field) || (field.options.field ?? field.options.queryField ?? '');

/** Whether what stands there can be a value at all. */
const isReadable = ({ element, control }: Field): boolean =>
  !unreadable(element) && (!control || call(control, element, 'isReadable') !== false);

const textsOf = (): Record<string, string> => (controlNamed('validate')?.defaults ?? {}) as Record<string, string>;

/** The message of a field that fails; nothing for one that passes. */
function complaintOf(form: HTMLElement, { field, value }: ReadField): string | undefined {
  const { options } = field;
  const { validate } = options;
  const isRead = isReadable(field);
  if (!validate && isRead) return undefined;
  const texts = textsOf();
  options.caption = captionOf(form, field);
  const shown = readField(field);
  const text = `${(shown === '' ? value : shown) ?? ''}`;
  // Without the server nobody can say no, nor give a number: it sees the change later.
  const isLater = isCutOff(gridsOf(form)[0]);
  const mayBeEmpty = !validate?.required || (isLater && !!options.autoSeq?.length);
  if (text === '' && isRead) return mayBeEmpty ? undefined : options.caption + texts.valueNotNullMessage;
  const isTaken =
    !validate?.type ||
    text === '' ||
    (validate.type === 'remote' && isLater) ||
    controlNamed('validate')?.call($(options as HTMLElement), validate.type, text, validate.value ?? []) !== false;
  return isRead && isTaken ? undefined : refusalOf(field);
}

const refusalOf = ({ options }: Field): string => options.validate?.message || options.caption + textsOf().valueNotInRangeMessage;

/** The checks of the server, by their fields. */
export const serverChecks = (form: HTMLElement): Unasked['checks'] =>
  Object.fromEntries(
    fieldsIn(form).flatMap((field) => {
      const { field: name, validate } = field.options;
      const [method] = validate?.value ?? [];
      field.options.caption = captionOf(form, field);
      return name && method && validate?.type === 'remote' ? [[name, { method, complaint: refusalOf(field) }]] : [];
    }),
  );

export const complaintsIn = (form: HTMLElement, read: readonly ReadField[]): Complaint[] =>
  read.flatMap((one) => {
    const message = complaintOf(form, one);
    return message === undefined ? [] : [{ field: one.field, message }];
  });

/** What a search can't look for. Its fields have no other checks. */
export const unreadableIn = (panel: HTMLElement): Complaint[] =>
  fieldsIn(panel)
    .filter((field) => !isReadable(field))
    .map((field) => ({ field, message: captionOf(panel, field) + textsOf().valueNotInRangeMessage }));
