// The operations that the family adds to the kit's form.
import $ from 'jquery';
import { whereItemsOf } from '../../data/recordform/record';
import { RecordForm } from '../../data/recordform/recordForm';
import type { Row } from '../../data/records';
import { Reads } from '../../data/rowset/reads';
import { text } from '../../data/texts';
import { mayHoldUnsaved } from '../../data/unsaved';
import { placeBar } from '../../kit/desktop/box';
import { call, controlNamed, extendControl, optionsOf, start } from '../../kit/desktop/control';
import type { DialogOptions } from '../../kit/desktop/dialog';
import { REFUSED } from '../../kit/desktop/fields/frame';
import { check } from '../../kit/desktop/fields/rules';
import { found } from '../../kit/desktop/grid/grid';
import { askBeforeDrop } from '../../kit/desktop/messages';
import { marked } from '../../kit/desktop/names';
import { searchByEnter } from '../../kit/searchKey';
import { tellChange } from '../../kit/typing';
import { gridsOf } from '../grid/grid';
import { within } from '../grid/opened';
import { page } from '../page';
import { bindToolbar, markSaving } from '../toolbar';
import { cancel, editedIn, isUnsaved, leave, release, unlock } from './closing';
import { buttonsOf, type Form, fieldsOf, formsOf, isDialog, keepForm, linkedTo, ownParts, REPEATS, related } from './form';
import { awaitRecord, defaultsOf, loadForm, loadRow, open, setStatus, takeNews } from './opening';
import { pageOf, stepsOf } from './page';
import { askToRemove, edit, endLoading, insert, openFlow, reload, remove, showLoading, startPaging } from './paging';
import type { DataForm, FormOptions } from './types';

const each =
  <Given extends unknown[]>(work: (form: Form, ...given: Given) => void) =>
  (set: JQuery, ...given: Given): void => {
    for (const form of formsOf(set)) work(form, ...given);
  };

/** The operations that a form's own buttons run, with the texts on them. */
const BUTTONS = { submit: 'ok', close: 'cancel', query: 'query', clear: 'clear' } as const;

function bindButtons(form: Form): void {
  const { set } = form;
  for (const [name, key] of Object.entries(BUTTONS) as [keyof typeof BUTTONS, string][]) {
    const buttons = buttonsOf(form, `.form-${name}`);
    for (const button of buttons.get()) {
      if (optionsOf(button, 'linkbutton')) call('linkbutton', button, 'setText', text(key).trim());
      else $(button).text(text(key).trim());
    }
    buttons.off('click.form').on('click.form', (event) => {
      event.preventDefault();
      call('form', set, name);
      if (name === 'clear') call('form', set, 'load', call('form', set, 'getDefaultValues'));
    });
  }
  markSaving(buttonsOf(form, '.form-submit'));
  searchByEnter(
    set,
    () => call('form', set, 'query'),
    () => !form.options.remoteName && buttonsOf(form, '.form-query').length > 0,
  );
}

/** However a dialog closes, its record is free again. Only its own buttons drop what was entered without a question. */
function bindDialog(form: Form): void {
  const { onClose } = optionsOf<DialogOptions>(form.element, 'dialog') ?? {};
  start('dialog', form.set, {
    onClose(this: HTMLElement) {
      form.record.giveUp();
      release(form);
      onClose?.call(this);
    },
  });
  askBeforeDrop(form.set, () => isUnsaved(form));
}

/** The buttons of workflow items come with a script of their own. */
interface FlowPage {
  flow?: { showToolItems?(toolbar: JQuery, form: JQuery): void };
}

const started = new WeakSet<Element>();

function startForm(element: HTMLElement): void {
  if (started.has(element)) return;
  started.add(element);
  const set = $(element);
  const options = optionsOf<FormOptions>(element, 'form') ?? {};
  const form = { element, set, options, reads: new Reads(options) } as Form;
  const steps = stepsOf(form);
  Object.assign(form, { record: new RecordForm(pageOf(form), steps) });
  keepForm(form);
  const toolbar = found(options.toolbar);
  if (options.showApplyButton) {
    const button = $('<button type="button"></button>').addClass(marked('linkbutton').slice(1)).appendTo(toolbar);
    start('linkbutton', button, { text: 'Save', iconCls: 'icon-save', plain: true, onclick: 'apply' });
  }
  placeBar(toolbar, element, (bar) => bar.addClass('form-toolbar'));
  bindToolbar(toolbar, 'form', set, { delete_row: (go) => askToRemove(form, go) });
  bindButtons(form);
  set.find(REPEATS).children().hide(); // what is typed there counts for nothing
  if (options.showFlowItems) (window as unknown as FlowPage).flow?.showToolItems?.(toolbar, set);
  if (isDialog(form)) bindDialog(form);
  else if (options.mode === 'switch') start('panel', set, { closed: true });
  if (!options.remoteName) return;
  if (!related(form, 'getViewGrid').length) startPaging(form);
  else if (!isDialog(form)) call('form', set, 'status', 'view'); // nothing to change before a row is there
}

/** Only what asks for a check gets one, type by type; the user hears of the first fault. */
function checkByType(form: Form): boolean {
  const types = (controlNamed('form')?.defaults.fieldTypes ?? []) as string[];
  const fields = fieldsOf(form).sort((a, b) => types.indexOf(a.type) - types.indexOf(b.type));
  for (const { own, label, caption, read, fault } of fields) {
    const value = read();
    const message = fault() || (own.required && `${value ?? ''}` === '' ? text('validateNull') : check(own.validType, value));
    if (!message) continue;
    page.alert(`${label?.title ?? caption} - ${message}`, 'danger');
    return false;
  }
  return true;
}

function query(form: Form): void {
  const { set, options } = form;
  tellChange(set);
  if (set.find(`[${REFUSED}]`).length && !call('form', set, 'validate')) return; // or it would search without that
  const items = whereItemsOf(fieldsOf(form), options.mode === 'fuzzy');
  const grids = related(form, 'getQueryGrid');
  const reports = related(form, 'getQueryReport');
  for (const grid of gridsOf(grids)) call('datagrid', grid.element, 'setWhere', within(grid, items));
  if (reports.length) call('reportviewer', reports, 'setWhere', items);
  if (isDialog(form)) call('dialog', set, 'close');
}

/** What the hidden inputs of the fields hold. */
const getRow = (set: JQuery): Row =>
  Object.fromEntries(ownParts<HTMLInputElement>(set, '.textbox-value[name]').map(({ name, value }) => [name, value]));

const operations: DataForm = {
  init: (set) => set.get().forEach(startForm),
  loading: each(showLoading),
  reload: each(reload),
  openFlow: each(openFlow),
  awaitRecord: each(awaitRecord),
  loaded: each(endLoading),
  open: each(open),
  loadForm: each(loadForm),
  loadRow(set, row) {
    each(loadRow)(set, row);
    return set;
  },
  status(set, status) {
    if (status !== undefined) each(setStatus)(set, status);
    return optionsOf<FormOptions>(set, 'form')?.status;
  },
  getRow,
  insert_row: each(insert),
  edit_row: each(edit),
  delete_row: each(remove),
  getViewGrid: (set) => linkedTo(set, 'datagrid', 'editForm'),
  getQueryGrid: (set) => linkedTo(set, 'datagrid', 'queryObj'),
  getQueryReport: (set) => linkedTo(set, 'reportviewer', 'queryObj'),
  getDetailGrid: (set) => linkedTo(set, 'datagrid', 'parentObject'),
  getDefaultValues: defaultsOf,
  apply: (set) => call('form', set, 'submit', true),
  validateForm: (set) =>
    formsOf(set).every((form) => (form.options.validateStyle === 'dialog' ? checkByType(form) : call('form', form.set, 'validate'))),
  submit: each((form, apply = false) => {
    if (form.record.saving) return;
    form.applies = apply;
    form.record.submit();
  }),
  close: each(cancel),
  removeLock: each(unlock),
  takeNews: each((form, changed) => {
    if (changed.includes(form.record.opened)) takeNews(form, form.record.opened);
  }),
  query: each(query),
  leave: each(leave),
  edited: (set) => formsOf(set).map(editedIn)[0],
};

extendControl('form', operations);
mayHoldUnsaved(() => formsOf($(marked('form'))).some((form) => !!form.options.remoteName && isUnsaved(form)));
