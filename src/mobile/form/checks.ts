// What is wrong with the fields of a form: each that fails has one message.
import $ from 'jquery';
import { call, controlNamed } from '../control/registry';
import { isCutOff } from '../offline/keeping';
import type { Complaint } from './complaints';
import type { ReadField } from './fields';
import { type Field, readField } from './fields';
import { gridsOf } from './state';

/** What the page calls a field: a group of choices has a legend, any other field a label. */
export function captionOf(form: HTMLElement, { element, options }: Field): string {
  const isGroup = element.matches('.tarn-radiobuttons, .tarn-checkboxes');
  const found = isGroup
    ? $(element).find('legend')
    : $(form)
        .find('label')
        .filter((_, label) => !!element.id && label.htmlFor === element.id);
  return found.first().text().trim() || (options.field ?? '');
}

/** The message of a field that fails; nothing for one that passes. */
function complaintOf(form: HTMLElement, { field, value }: ReadField): string | undefined {
  const { element, options, control } = field;
  const { validate } = options;
  const isReadable = !control || call(control, element, 'isReadable') !== false;
  if (!validate && isReadable) return undefined;
  const texts = (controlNamed('validate')?.defaults ?? {}) as Record<string, string>;
  options.caption = captionOf(form, field);
  const shown = readField(field);
  const text = `${(shown === '' ? value : shown) ?? ''}`;
  if (text === '') return validate?.required ? options.caption + texts.valueNotNullMessage : undefined;
  // Without the server nobody can say no: it sees the change later.
  const isTaken =
    !validate?.type ||
    (validate.type === 'remote' && isCutOff(gridsOf(form)[0])) ||
    controlNamed('validate')?.call($(options as HTMLElement), validate.type, text, validate.value ?? []) !== false;
  return isReadable && isTaken ? undefined : validate?.message || options.caption + texts.valueNotInRangeMessage;
}

export const complaintsIn = (form: HTMLElement, read: readonly ReadField[]): Complaint[] =>
  read.flatMap((one) => {
    const message = complaintOf(form, one);
    return message === undefined ? [] : [{ field: one.field, message }];
  });
