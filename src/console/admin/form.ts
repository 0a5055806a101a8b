// The forms of the administration pages: filled from a record, and read back as one. What nobody has changed goes out as it came.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import { fill, hasChanged, valueToSave } from '../../data/recordform/filled';
import type { Row, WhereItem } from '../../data/records';
import { type Controls, call } from '../../kit/desktop/control';
import { type Field, fieldsOf } from '../../kit/desktop/fields/form';
import { cover } from '../../kit/desktop/mask';
import { tellChange } from '../../kit/typing';
import type { FailedRequest } from '../../platform/requests';

/** What a form is about; a record that is looked at can't be changed. */
export interface FormState {
  status?: 'inserted' | 'updated' | 'view';
  /** The grid that opened the form, as "#" and its ID. */
  datagrid?: string;
  /** The stored record that it shows, or the new one: the same object however often that is sent. */
  record?: Row;
}

/** Kept among the form's options, where page scripts find it. */
export const stateOf = (form: JQuery): FormState => call('form', form, 'options') as FormState;

const named = (form: JQuery): Field[] => fieldsOf(form).filter(({ name }) => name);

/** Fields that have gone out since their record was shown. It may have what they held, so they go out again, also when they were changed back. */
const sent = new WeakSet<object>();

/** What has gone out of stored records without an answer. Until they are read again they show what may be stored no longer. */
const unsure = new WeakMap<Row, Row>();

export function noteFailed(record: Row, changes: Row, request: FailedRequest): void {
  if (isUnanswered(request)) unsure.set(record, { ...unsure.get(record), ...changes });
}
export const noteStored = (record: Row): void => void unsure.delete(record);

/** Fields that the record lacks are emptied. */
export function showRecord(form: JQuery, record: Row = {}): void {
  for (const field of named(form)) {
    fill(field.element, field, record[field.name]);
    if (field.name in (unsure.get(record) ?? {})) sent.add(field.element);
    else sent.delete(field.element);
  }
}

/** Fields that the record lacks keep what they show. */
export const fillRecord = (form: JQuery, record: Row): void =>
  showRecord(form, { ...Object.fromEntries(named(form).map(({ name, read }) => [name, read()])), ...record });

/** The values of all named fields. A member that the shown record lacks and nobody has entered is left out of a stored one. */
export function readRecord(form: JQuery): Row {
  const isStored = stateOf(form).status === 'updated';
  const entries = named(form).map((field): [string, unknown] => [field.name, valueToSave(field.element, field)]);
  return Object.fromEntries(entries.flatMap(([name, value]) => (value === undefined ? (isStored ? [] : [[name, '']]) : [[name, value]])));
}

/** Whether something has been entered that nobody has saved. */
export const isTyped = (form: JQuery): boolean =>
  (stateOf(form).status ?? 'view') !== 'view' && named(form).some((field) => hasChanged(field.element, field));

/** Runs `then` when all values have come that fields still wait for. */
export function whenSettled(form: JQuery, then: () => void): void {
  const waiting = fieldsOf(form).flatMap(({ pending }) => pending?.() ?? []);
  if (!waiting.length) {
    then();
    return;
  }
  const uncover = cover(form[0]);
  void Promise.allSettled(waiting).then(() => {
    uncover();
    then();
  });
}

/**
 * Runs `then` with the record, once the form is in order. `changes` has only what was entered: of a stored record the rest may have been changed
 * by somebody else since it was read.
 */
export function checkForm(form: JQuery, then: (record: Row, changes: Row) => void): void {
  call('form', form, 'enableValidation');
  tellChange(form);
  whenSettled(form, () => {
    if (!call('form', form, 'validate')) return;
    const changed = named(form).filter((field) => sent.has(field.element) || hasChanged(field.element, field));
    for (const { element } of changed) sent.add(element);
    const orEmpty = (value: unknown): unknown => (value === undefined ? '' : value);
    const changes = changed.map((field) => [field.name, orEmpty(valueToSave(field.element, field))]);
    then(readRecord(form), Object.fromEntries(changes));
  });
}

/** A condition for each field of a query form in which something is entered, as JSON text. */
export function conditionsOf(form: JQuery, operator: WhereItem['operator']): string {
  const items = named(form).map(({ name, read }): WhereItem => ({ field: name, value: read(), operator }));
  const entered = items.filter(({ value }) => `${value ?? ''}` !== '');
  return entered.length ? JSON.stringify(entered) : '';
}

/** Where a form stands beside its list: it is looked at, or edited. The buttons for the one take the place of those for the other. */
export function setEditing(form: JQuery, isEditing: boolean): void {
  for (const { type, element } of fieldsOf(form)) call(type as keyof Controls & 'textbox', element, isEditing ? 'enable' : 'disable');
  call('form', form, isEditing ? 'enableValidation' : 'disableValidation');
  $('#divSC').prop('hidden', !isEditing);
  $('#divAED').prop('hidden', isEditing);
}
