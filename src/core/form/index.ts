// The data form: one row in labelled fields, to view, insert or edit; also the query form of grids and reports.
import $ from 'jquery';
import { checkFields, lockFields, readRow, writeRow } from '../../data/recordform/record';
import { coreSteps } from '../../data/recordform/submit';
import { keysOf, type Row, type SavedSet, splitRemoteName } from '../../data/records';
import { copyDetails, detailsOf } from '../../data/rowset';
import { text } from '../../data/texts';
import { setDoubt } from '../../data/unanswered';
import { localiseToolbar } from '../datagrid/columns';
import { hasTotals } from '../datagrid/unread';
import { linkedTo } from '../links';
import { contextOf, createObj, guard, optionsOf } from '../registry';
import { bindDialog, finishLeaving, leave, showDialog } from './dialog';
import { controlsOf, fieldPort, fieldsOf, fieldType, type ShownField, setValue } from './fields';
import { tellNewRow } from './newRow';
import { exportWord, query } from './query';
import { BUTTONS, captionButtons, clearMessages, hideRepeats, markField, nameDialog, showMessage, tieLabels } from './skin';
import { insert, pageOf, read, remove, showPager } from './standalone';
import { beginForm, formState, isDialog } from './state';
import './unsaved';
import type { CoreForm, FieldOptions, FormOptions, OpenRequest } from './types';
import { upload } from './upload';

const fieldTypes = [
  'combobox',
  'datebox',
  'timebox',
  'refval',
  'selectoptions',
  'fileupload',
  'switch',
  'slider',
  'multiinput',
  'QRcode',
  'signature',
  'geomap',
  'place',
  'capture',
  'scan',
  'dateselect',
];

const toolbarOf = (form: JQuery): JQuery => form.find('div.dataform-toolitem');
const actionOf = (button: Element): string | undefined =>
  guard('form button', button, () => $.parseOptions(button).onclick as string | undefined, undefined);

function start(element: HTMLElement, given?: Partial<FormOptions>): void {
  const form = $(element);
  const options = beginForm(element, given);
  $.showFlowIcons?.(form, options);
  localiseToolbar(toolbarOf(form));
  nameDialog(form);
  const fields = fieldsOf(form);
  tieLabels(form, fields);
  hideRepeats(fields);
  form.form('bindEvent');
  const isOpened = form.form('getViewGrid').length || form.form('getViewList').length;
  if (!isOpened && options.remoteName) {
    form.find('.form-buttons').hide();
    form.form('reload', 1);
  }
  // A panel beside its grid shows no record yet, so there is none to change. Its field controls have yet to start.
  if (isOpened && !isDialog(element)) queueMicrotask(() => options.status ?? form.form('status', 'view'));
}

function bindButtons(element: HTMLElement, form: JQuery): void {
  const inner = (target: Element): boolean => target.closest('.bootstrap-form') === element;
  for (const name of BUTTONS) {
    form.on('click.form', `.form-${name}`, (event) => {
      if (!inner(event.currentTarget)) return;
      event.preventDefault();
      form.form(name);
      if (name === 'clear') form.form('loadRow', form.form('getDefaultValues', {}));
    });
  }
  form.on('click.form', '.modal-header a.close, .modal-header .close', (event) => {
    if (!inner(event.currentTarget)) return;
    event.preventDefault();
    form.form('close');
  });
}

function bindToolbar(form: JQuery): void {
  form.on('click.form', '.dataform-toolitem .pagination li', (event) => {
    event.preventDefault();
    const item = $(event.currentTarget);
    if (!item.hasClass('disabled')) form.form('reload', pageOf(item.attr('value') ?? '', form.form('options')));
  });
  form.on('click.form', '.dataform-toolitem .btn', ({ currentTarget }) => {
    const action = actionOf(currentTarget);
    if (!action) return;
    if (Object.prototype.hasOwnProperty.call($.fn.form.methods, action)) form.form(action as 'cancel');
    else $.callFunction(action, null, form);
  });
}

function bind(element: HTMLElement): void {
  const form = $(element);
  form.off('.form');
  captionButtons(form);
  bindButtons(element, form);
  bindToolbar(form);
  form.on('change.form', '.form-control[name]', ({ currentTarget }) => {
    if (!currentTarget.closest('.bootstrap-datagrid')) $.triggerValueChanged(element.id, currentTarget.name);
  });
  bindDialog(element);
}

/** A control's fault must not keep the other fields from the user. */
function showRow(form: JQuery, row: Row): void {
  for (const field of fieldsOf(form)) guard('form field', field.element, () => writeRow([field], row), undefined);
}

/** Each detail grid starts anew under the row, with the changes that wait for it since the row was last shown. */
function showDetails(element: HTMLElement, row: object): void {
  const form = $(element);
  const { remoteName } = form.form('options');
  const opened = formState(element)?.record.opened;
  if (!remoteName) return;
  const waiting = opened ? detailsOf(opened).map(copyDetails) : [];
  for (const grid of form.form('getDetailGrid').get()) {
    const { command } = splitRemoteName($(grid).datagrid('options').remoteName ?? '');
    const at = waiting.findIndex(({ table }) => table === command);
    const [changes] = at < 0 ? [] : waiting.splice(at, 1);
    $(grid).datagrid('init', { parentTable: splitRemoteName(remoteName).command, parentRow: { ...row }, ...(changes && { changes }) });
  }
}

function open(element: HTMLElement, { row, status, keys, source = row }: OpenRequest): void {
  const form = $(element);
  const state = formState(element);
  if (!state) return;
  finishLeaving(element);
  state.record.giveUp();
  state.reads.forget();
  state.record.opened = source;
  if (status === 'inserted') setDoubt(source, undefined); // a page script may begin several rows with the same record
  form.form('resetValidate');
  for (const strip of form.find('.bootstrap-tab').get()) $(strip).find('a').first().tab('show');
  state.options.keys = keys;
  form
    .form('loadRow', row)
    .form('loadDetail', { row: status === 'inserted' ? {} : row })
    .form('status', status);
  if (status === 'inserted') tellNewRow(form, row);
  showDialog(element);
  guard('form onLoad', element, () => state.options.onLoad?.call(contextOf(element), row), undefined);
}

function applyStatus(element: HTMLElement, status: string): void {
  const form = $(element);
  const state = formState(element);
  if (!state) return;
  state.options.status = status;
  state.record.settle();
  const views = status === 'view';
  // A control of several inputs has the last word on its parts, which carry no names.
  const fields = fieldsOf(form);
  lockFields([...fields.filter(({ name }) => !name), ...fields.filter(({ name }) => name)], status, state.options.keys);
  form.toggleClass('is-viewed', views);
  form.find('.form-close').toggle(!views);
  for (const button of toolbarOf(form).find('.btn').get()) {
    const edits = ['submit', 'reload'].includes(actionOf(button) ?? '');
    $(button).toggle(edits !== views);
  }
  // Another page would drop what is being typed: first it is saved or given up.
  toolbarOf(form).find('ul.pagination').toggle(views);
  for (const grid of form.form('getDetailGrid').get()) $(grid).datagrid('readonly', views);
}

function check(element: HTMLElement): boolean {
  const form = $(element);
  form.form('resetValidate');
  const all = form.form('options').validateStyle === 'dialog';
  const complaints = checkFields(fieldsOf(form), $.validate, all);
  const lines = complaints.map(({ line }) => line);
  if (!lines.length && !hasTotals(form.form('getDetailGrid'))) lines.push(text('unread'));
  if (!lines.length) return true;
  showMessage(form, lines);
  // Each marked field takes the focus; the first one keeps it.
  for (const { field, message } of complaints.reverse()) if (field.label) markField(field as ShownField, message);
  return false;
}

/** Empties the fields; choices are unticked and keep what they stand for. */
function empty(form: JQuery): void {
  const controls = new Set(controlsOf(form).filter((element) => fieldType(element)));
  for (const element of controlsOf(form, 'input, select') as HTMLInputElement[]) {
    if (controls.has(element)) continue;
    if (element.type === 'checkbox' || element.type === 'radio') element.checked = false;
    else if (!['button', 'submit', 'reset', 'file'].includes(element.type)) $(element).val('');
  }
  for (const element of controls) fieldPort(element).write('');
}

function defaultsOf(form: JQuery, values: Record<string, unknown>): Record<string, unknown> {
  for (const label of form.find('.form-field').get()) {
    const { defaultValue, queryName, field } = guard('form field', label, () => $.parseOptions(label) as FieldOptions, {});
    const value = $.getDefaultValue(defaultValue);
    if (value !== undefined && value !== null) values[queryName || field || ''] = value;
  }
  return values;
}

function unlock(element: HTMLElement, row?: object): void {
  const form = $(element);
  const state = formState(element);
  const grids = form.form('getViewGrid');
  const { remoteName, keys, status, recordLock } = form.form('options');
  const locks = grids.length ? grids.datagrid('options').recordLock : recordLock;
  if (!locks || status !== 'updated') return;
  // The row's keys as they were opened: a field may show them in another form.
  const current = { ...form.form('getRow'), ...(state && keysOf(state.record.opened, keys)) };
  $.removeLock(remoteName, keys, [(row as typeof current) ?? current], () => undefined);
}

const each =
  <Given extends unknown[]>(work: (element: HTMLElement, ...given: Given) => void) =>
  (set: JQuery, ...given: Given): void => {
    for (const element of set.get()) work(element, ...given);
  };

const chained =
  <Given extends unknown[]>(work: (element: HTMLElement, ...given: Given) => void) =>
  (set: JQuery, ...given: Given): JQuery => {
    for (const element of set.get()) work(element, ...given);
    return set;
  };

const methods: CoreForm = {
  options: (set) => optionsOf<FormOptions>(set, 'form'),
  init: each(start),
  bindEvent: each(bind),
  refreshPagination: each(showPager),
  reload: each(read),
  open: each(open),
  clear: chained((element) => empty($(element))),
  loadRow: chained((element, row) => showRow($(element), row ?? {})),
  loadDetail: chained((element, request) => showDetails(element, request?.row ?? {})),
  status(set, status) {
    if (status === undefined) return optionsOf<FormOptions>(set, 'form').status;
    for (const element of set.get()) applyStatus(element, status);
    return set;
  },
  getRow: (set) => readRow(fieldsOf(set.first())),
  insert_row: each(insert),
  edit_row: each((element) => {
    const isEmpty = !Object.keys(formState(element)?.record.opened ?? {}).length;
    if (!isEmpty) $(element).form('status', 'updated'); // without a record there is none to change
  }),
  delete_row: each(remove),
  cancel: each((element) => $(element).form('reload')),
  resetValidate: each((element) => clearMessages($(element))),
  validate: (set) => set.get().every(check),
  getViewGrid: (set) => linkedTo(set.attr('id'), 'datagrid', 'editForm'),
  getViewList: (set) => linkedTo(set.attr('id'), 'datalist', 'editForm'),
  getQueryGrid: (set) => linkedTo(set.attr('id'), 'datagrid', 'queryObj'),
  getQueryReport: (set) => linkedTo(set.attr('id'), 'reportviewer', 'queryObj'),
  getDetailGrid: (set) => linkedTo(set.attr('id'), 'datagrid', 'parentObject'),
  getDefaultValues: (set, values = {}) => defaultsOf(set, values),
  submit: each((element, then?: (saved: SavedSet[]) => void) => formState(element)?.record.submit(then)),
  ajaxSubmit: (_, options) => upload(options),
  close: each((element) => {
    leave(element);
    guard('form onCancel', element, () => $(element).form('options').onCancel?.call(contextOf(element)), undefined);
  }),
  removeLock: each(unlock),
  query: each(query),
  exportWord: each(exportWord),
};

$.fn.form = createObj('form', { methods, defaults: { fieldTypes, steps: coreSteps } });
$.fn.setValue = setValue;

declare global {
  interface JQueryStatic {
    /** The workflow client's toolbar of a work item; missing until that client is loaded. */
    showFlowIcons?(form: JQuery, options: FormOptions): void;
  }
}
