// How a row comes into a form, and what the user may do with it there.
import $ from 'jquery';
import { giveDefault } from '../../core/counted';
import { takeFresh } from '../../data/recordform/fresh';
import { isViewed, lockFields, type Status, writeRow } from '../../data/recordform/record';
import { type Row, splitRemoteName } from '../../data/records';
import { takeInto } from '../../data/rowset/ownChanges';
import { copiesFor, unfit } from '../../data/rowset/waiting';
import { guard } from '../../kit/control/registry';
import type { ButtonOptions } from '../../kit/desktop/button';
import { call, optionsOf } from '../../kit/desktop/control';
import { found } from '../../kit/desktop/grid/grid';
import { notePlace } from '../../kit/desktop/layers';
import { askBeside, type LockAnswer } from '../../kit/desktop/lock';
import { marked } from '../../kit/desktop/names';
import { enter } from '../../kit/desktop/places';
import { inOneGo } from '../../kit/together';
import { typingIn } from '../../kit/typing';
import { noteMiscounted } from '../grid/following';
import { gridsOf, withDetails } from '../grid/grid';
import { outdate } from '../grid/renewing';
import { startAnew } from '../grid/showing';
import { closeForm, editedIn, isEdited, release } from './closing';
import { boxOf, buttonsOf, type Form, fieldsOf, isDialog, isEmpty, ownParts, readMarkup, related, type ShownField, tell } from './form';
import type { OpenRequest } from './types';

/** Shows each row that is chosen, in a place of its own. */
const isBeside = (form: Form): boolean => !isDialog(form) && !['dialog', 'switch'].includes(form.options.mode ?? '');

export function open(form: Form, request: OpenRequest): void {
  const { row, status, keys, source = status === 'updated' ? form.record.sourceOf(row, keys) : row } = request;
  const { options, record, reads, element, set } = form;
  if (status === 'select' && !isBeside(form)) return;
  form.begun = status === 'inserted' ? row : undefined;
  record.turnTo(source, () => isEdited(form) && release(form)); // whoever opens another record has seen to what was entered
  reads.forget();
  form.lock = undefined;
  options.keys = keys;
  if (options.mode === 'switch') {
    form.goBack = notePlace();
    call('datagrid', related(form, 'getViewGrid'), 'hide');
  }
  if (optionsOf(element, boxOf(form))) call(boxOf(form), set, 'open');
  call('form', set, 'loadForm', { row, status });
}

/** Whoever begins to edit has the keyboard in the first field; whoever opens an item that waits for him, on what he is there to decide. */
export function goToFirst(form: Form): void {
  const answers = form.hasBegun ? [] : found(form.options.toolbar).find('.flow_approve:visible').get();
  form.hasBegun = true;
  enter([...answers, ...form.set.find('.field-text:visible').not('[readonly], :disabled, .datagrid *').get()][0]);
}

export function loadForm(form: Form, { row, status }: Pick<OpenRequest, 'row' | 'status'>): void {
  call('form', form.set, 'loadRow', row);
  call('form', form.set, 'status', status);
  if (isEdited(form) && unfit.has(form.record.opened))
    for (const grid of gridsOf(related(form, 'getDetailGrid'))) if (grid.set.reading) noteMiscounted(grid);
  tell(form, 'onLoad', row);
  if (status !== 'select') goToFirst(form);
}

/** A control's fault must not keep the other fields from the user. */
export function loadRow(form: Form, row: Row = {}): void {
  inOneGo(() => {
    for (const field of fieldsOf(form)) guard('form field', field.element, () => writeRow([field], row), undefined);
  });
  startDetails(form, row);
}

/**
 * Each detail starts anew under the row, with the changes that have waited there since the row was last shown. What stands on the server under the
 * number of a row that is not stored yet is somebody else's.
 */
function startDetails({ options: { remoteName = '' }, record, set, begun }: Form, row: Row): void {
  const waiting = copiesFor(record.opened);
  const { command: parentTable } = splitRemoteName(remoteName);
  const parentRow = record.waits || record.opened === begun ? {} : row;
  for (const grid of gridsOf(call('form', set, 'getDetailGrid'))) startAnew(grid, { parentTable, parentRow }, waiting);
}

/** The page hears of what others have stored since the record was opened. */
export function takeNews(form: Form, fresh: Row): void {
  const { record } = form;
  const { opened } = record;
  const isTypedIn = ({ element }: ShownField): boolean => !!typingIn($(element).next());
  const news = inOneGo(() => takeFresh(fieldsOf(form), fresh, isTypedIn));
  takeInto(opened, fresh);
  for (const { element, set } of gridsOf(related(form, 'getViewGrid')))
    call('datagrid', element, 'updateRow', { index: set.rows.indexOf(opened) });
  if (record.isNew) return; // it has got another number
  if (news.length) tell(form, 'onLoad', fresh);
  outdate(gridsOf(related(form, 'getDetailGrid')));
}

/** The record is in edit while its lock is asked for. Refused, the form closes, or shows what is stored. */
export function awaitRecord(form: Form, ask: (answer: LockAnswer) => void): void {
  const { opened } = form.record;
  const isStill = (): boolean => editedIn(form) === opened;
  const asked = (answer: LockAnswer): void =>
    ask((fresh, ...why) => {
      if (fresh && isStill()) takeNews(form, fresh);
      answer(fresh, ...why);
    });
  form.lock = askBeside(form.element, asked, () => {
    if (!isStill()) return;
    form.record.giveUp();
    form.options.status = 'view'; // there is no lock to give back
    if (form.pager) call('form', form.set, 'reload');
    else if (isBeside(form)) call('datagrid', related(form, 'getViewGrid'), 'select_row');
    else closeForm(form);
  });
}

/** The buttons that end an edit; the others begin something. */
const ENDING = ['submit', 'apply', 'close'];

export function setStatus(form: Form, status: Status): void {
  const { options, set, record, pager } = form;
  const isShown = isViewed(status);
  options.status = status;
  record.settle();
  lockFields(fieldsOf(form), status, record.isNew ? undefined : options.keys); // the server may refuse the key of a row that waits
  call('form', set, isShown || options.validateStyle === 'dialog' ? 'disableValidation' : 'enableValidation');
  buttonsOf(form, '.form-close').toggle(!isShown);
  for (const button of found(options.toolbar).find(marked('linkbutton')).get()) {
    const { onclick } = optionsOf<ButtonOptions>(button, 'linkbutton') ?? {};
    const hasNone = isEmpty(form) && ['edit_row', 'delete_row'].includes(`${onclick}`);
    const isFree = !hasNone && (ENDING.includes(`${onclick}`) !== isShown || (onclick === 'close' && !isBeside(form)));
    call('linkbutton', button, isFree ? 'enable' : 'disable');
  }
  pager?.prop('hidden', !isShown); // another record would drop what is being typed
  for (const { element } of gridsOf(related(form, 'getDetailGrid')).flatMap(withDetails))
    call('datagrid', element, 'readonly', isShown || !!readMarkup(element).readonly); // its page may have locked it for good
}

export function defaultsOf(set: JQuery, values: Row = {}): Row {
  for (const label of ownParts(set, '.form-field')) {
    const { defaultValue, queryName, field } = readMarkup(label);
    const name = queryName || field;
    if (name) giveDefault(values, name, defaultValue);
  }
  return values;
}
