// How a row comes into a form, and its details into their grids.
import $ from 'jquery';
import { writeRow } from '../../data/recordform/record';
import { type Row, splitRemoteName } from '../../data/records';
import { copiesFor, type DetailSet, rowSets, takeFor } from '../../data/rowset';
import { setDoubt } from '../../data/unanswered';
import { isEmpty } from '../../data/values';
import { guard } from '../../kit/control/registry';
import { inOneGo } from '../../kit/together';
import { giveDefault } from '../counted';
import type { GridOptions } from '../datagrid/types';
import { markerOf } from '../family';
import { controlsOf, fieldPort, fieldsOf, fieldType } from './fields';
import { call, related, skin, tell } from './form';
import type { Form, FormPart } from './model';
import { tellNewRow } from './newRow';
import { noteOpened } from './openings';
import type { DetailRequest, FieldOptions, OpenRequest, Status } from './types';

/** A control's fault must not keep the other fields from the user. */
export function showRow(form: FormPart, row: Row = {}): void {
  inOneGo(() => {
    for (const field of fieldsOf(form)) guard('form field', field.element, () => writeRow([field], row), undefined);
  });
}

/**
 * A grid starts anew, and so does what hangs below its own rows and holds what was entered there and given up, or was stored under keys that are
 * yet to be read.
 */
function startDetail(element: HTMLElement, given: Partial<GridOptions>, waiting: DetailSet[]): void {
  const grid = $(element);
  const changes = takeFor(splitRemoteName(grid.datagrid('options').remoteName ?? '').command, waiting);
  grid.datagrid('init', { ...given, ...(changes && { changes }) });
  for (const below of $(grid.datagrid('getDetailGrid')).get()) {
    const { parentTable, parentRow } = $(below).datagrid('options');
    const rows = rowSets.get(below);
    if (rows?.waits || rows?.editing || rows?.needsReload) startDetail(below, { parentTable, parentRow }, waiting);
  }
}

/**
 * Each detail grid starts anew under the row, with the changes that wait for it since the row was last shown. What stands on the server under the
 * number of a row that is not stored yet is somebody else's.
 */
export function startDetails(form: Form, { row, status }: DetailRequest = {}): void {
  const { remoteName } = form.options;
  if (!remoteName) return;
  const waiting = copiesFor(form.record.opened);
  const parent = { parentTable: splitRemoteName(remoteName).command, ...(status && { readonly: status === 'view' }) };
  const parentRow = status === 'inserted' || form.record.waits ? {} : { ...row };
  for (const grid of related(form, 'getDetailGrid').get()) startDetail(grid, { ...parent, parentRow }, waiting);
}

export const showDetails = (form: Form, row: Row, status: Status): void =>
  void call(form, 'loadDetail', form.profile.details({ row, status }));

export function open(form: Form, request: OpenRequest): void {
  const { row, status, keys, source = status === 'updated' ? form.record.sourceOf(row, keys) : row } = request;
  const { element, record, options, set } = form;
  noteOpened(element);
  skin().finishLeaving(element);
  const isOnScreen = !skin().isDialog(element) || skin().isOpen(element);
  record.turnTo(source, () => {
    if (isOnScreen && source !== record.opened && !record.keepsLock) call(form, 'removeLock'); // nobody has closed it
  });
  form.reads.forget();
  if (status === 'inserted') setDoubt(source, undefined); // a page script may begin several rows with the same record
  call(form, 'resetValidate');
  for (const strip of set.find(markerOf('tab')).get()) skin().showTab($(strip).find(skin().tab).first());
  options.keys = keys;
  call(form, 'loadRow', row);
  showDetails(form, row, status);
  call(form, 'status', status);
  if (status === 'inserted') tellNewRow(form, row);
  if (skin().isDialog(element)) skin().open(element, call(form, 'status') !== 'view');
  tell(form, 'onLoad', row);
}

/** Empties the fields; choices are unticked and keep what they stand for. */
export function empty({ set }: FormPart): void {
  const controls = new Set(controlsOf(set).filter((element) => fieldType(element)));
  for (const element of controlsOf(set, 'input, select') as HTMLInputElement[]) {
    if (controls.has(element)) continue;
    if (element.type === 'checkbox' || element.type === 'radio') element.checked = false;
    else if (!['button', 'submit', 'reset', 'file'].includes(element.type)) $(element).val('');
  }
  for (const element of controls) fieldPort(element).write('');
}

/** The default values of a form that the server could not give, by their fields. */
const missed = new WeakMap<Element, Map<string, string>>();

/** Before a new record is saved they are asked for once more. */
export function fillMissed(form: Form): void {
  const open = missed.get(form.element);
  missed.delete(form.element);
  if (!open || form.options.status !== 'inserted') return;
  for (const field of fieldsOf(form)) {
    const value = isEmpty(field.read()) ? $.getDefaultValue(open.get(field.name)) : undefined;
    if (value !== undefined && value !== null) field.write(value);
  }
}

export function defaultsOf({ set }: FormPart, values: Row = {}): Row {
  const open = new Map<string, string>();
  for (const label of set.find('.form-field').get()) {
    const { defaultValue, queryName, field } = guard('form field', label, () => $.parseOptions(label) as FieldOptions, {});
    const value = giveDefault(values, queryName || field || '', defaultValue);
    if (value === undefined && field && `${defaultValue}`.startsWith('remote[')) open.set(field, `${defaultValue}`);
  }
  if (set[0]) missed.set(set[0], open);
  return values;
}
