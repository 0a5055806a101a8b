// A form that no grid opens: it reads its source itself, one record at a time.
import $ from 'jquery';
import { saveRow } from '../../core/saveRow';
import { presentationOf, presentationText } from '../../data/conditions';
import { type DatasetResult, keyFields, type LoadParams, type Row, type WhereItem } from '../../data/records';
import { text } from '../../data/texts';
import { seeAnswer } from '../../data/unanswered';
import { call, start } from '../../kit/desktop/control';
import { cover } from '../../kit/desktop/mask';
import { mayDelete } from '../../kit/desktop/messages';
import { progress } from '../../kit/desktop/progress';
import { page } from '../page';
import { isEdited, release } from './closing';
import { boxOf, buttonsOf, type Form, isEmpty } from './form';
import { goToFirst } from './opening';

const covers = new WeakMap<Form, () => void>();

export function showLoading(form: Form): void {
  if (!covers.has(form)) covers.set(form, cover(form.element));
}

export function endLoading(form: Form): void {
  covers.get(form)?.();
  covers.delete(form);
}

/** A page that shows or begins one workflow item has its record alone: no other one comes under the item's buttons. */
function isOfItem({ options }: Form): boolean {
  const { FLNAVIGATOR_MODE: item, FORM_PRESENTATION: keys, NAVIGATOR_MODE: mode } = page.getEncryptParameters() ?? {};
  return !!options.showFlowItems && !!item && (!!keys || `${mode}` === '1');
}

/** The page may have been opened for certain records. */
function takeCondition(form: Form): void {
  const { options } = form;
  const { targetRemoteName, whereItems, FORM_PRESENTATION: keys } = page.getEncryptParameters() ?? {};
  if (targetRemoteName && targetRemoteName === options.remoteName) options.whereItems = whereItems as WhereItem[];
  else if (keys) options.whereStr = presentationText(`${keys}`);
  else if (isOfItem(form)) options.whereStr = '1=0'; // nothing is there before it has been saved
}

const paramsFor = ({ options: { whereStr = null, whereItems } }: Form, at: number): LoadParams => ({
  rows: 1,
  page: at,
  whereStr,
  whereItems: whereItems ? JSON.stringify(whereItems) : null,
});

/** A new record mostly is the last one: then the pager says so. Where the server sorts it in elsewhere, it stays at the page before. */
function findPage(form: Form, pager: JQuery): void {
  const { options, record } = form;
  const { opened } = record;
  const last = (call('pager', pager, 'options').total ?? 0) + 1;
  const found = ({ rows, total }: DatasetResult): void => {
    if (record.opened !== opened) return;
    if (keyFields(options.keys).every((key) => `${rows[0]?.[key]}` === `${opened[key]}`)) options.page = last;
    start('pager', pager, { total, page: options.page });
  };
  page.loadData<DatasetResult>(options.remoteName, paramsFor(form, last), found);
}

/** What the page has begun is there from now on, also when it reads anew. */
export function noteStored(form: Form, row: Row): void {
  const { options, pager } = form;
  if (pager && form.before && !isOfItem(form)) findPage(form, pager);
  form.before = undefined;
  const { LISTID, NAVIGATOR_MODE: mode } = page.getEncryptParameters() ?? {};
  form.waitsToGo ||= isOfItem(form) && !LISTID && `${mode}` === '1';
  if (pager && isOfItem(form)) options.whereStr = presentationText(presentationOf(keyFields(options.keys), row));
}

export function startPaging(form: Form): void {
  const { set, options } = form;
  buttonsOf(form, '.form-buttons').hide();
  start(boxOf(form), set, { closed: false });
  const onSelectPage = (wanted: number): void => call('form', set, 'reload', wanted);
  form.pager = $('<div class="form-pager"></div>');
  if (!isOfItem(form)) form.pager.appendTo(call(boxOf(form), set, 'foot'));
  start('pager', form.pager, { total: 0, page: 1, pageSize: 1, pageList: [1], showRange: false, onSelectPage });
  takeCondition(form);
  options.page = 1;
  call('form', set, 'reload', 1);
}

/** The record on screen by its keys: its page may have another one by now, and one that has been added here has none yet. */
const conditionOf = ({ options: { keys }, record: { opened } }: Form): WhereItem[] =>
  keyFields(keys).map((field) => ({ field, operator: '=', value: opened[field] }));

/** The present record, or that on the given page. Of several reads only the newest one's record is shown. */
export function reload(form: Form, asked?: number): void {
  const { set, options, reads, record, pager } = form;
  const { remoteName } = options;
  const condition = JSON.stringify(paramsFor(form, 1));
  const isOther = !!pager && condition !== form.condition; // a page script has set it since
  const { page: at = 1 } = isOther ? {} : options;
  const present = asked || isOther ? [] : (form.before ?? conditionOf(form));
  const isPresent = present.length > 0 && present.every(({ value }) => `${value ?? ''}` !== '');
  const wanted = isPresent ? 1 : (asked ?? at);
  if (!remoteName) return;
  call('form', set, 'loading');
  const params = { ...paramsFor(form, wanted), ...(isPresent && { whereStr: null, whereItems: JSON.stringify(present) }) };
  reads.ask<DatasetResult>(
    {
      success(answer) {
        const { rows, keys, total } = answer;
        seeAnswer(remoteName, params, answer);
        form.before = undefined;
        form.condition = condition;
        const instead = isPresent ? at : total && total < wanted && total;
        if (!rows.length && instead) {
          call('form', set, 'reload', instead);
          return;
        }
        Object.assign(options, { keys, page: isPresent ? at : wanted });
        record.turnTo(rows[0] ?? {}, () => isEdited(form) && release(form)); // a page script may read anew what its user edits
        call('form', set, 'loadRow', record.opened);
        call('form', set, 'status', 'view');
        if (pager && !isPresent) start('pager', pager, { total, page: wanted });
        call('form', set, 'openFlow', answer);
      },
      failure(request) {
        if (!options.status) call('form', set, 'status', 'view'); // nothing to change yet, but to read again
        page.showError(request);
      },
      completion: () => call('form', set, 'loaded'),
    },
    (...steps) => page.loadData(remoteName, params, ...steps),
  );
}

/** A page that was opened for a workflow item opens its record once, or begins a new one. */
export function openFlow(form: Form, { rows = [] }: Partial<DatasetResult> = {}): void {
  if (form.flowOpened) return;
  form.flowOpened = true;
  const { FORM_PRESENTATION: keys, NAVIGATOR_MODE: mode, FLNAVIGATOR_MODE: past } = page.getEncryptParameters() ?? {};
  if (keys) {
    if (rows.length && `${mode}` !== '0' && `${past}` !== '6') call('form', form.set, 'edit_row');
  } else if (`${mode}` === '1') call('form', form.set, 'insert_row');
}

export function insert(form: Form): void {
  const { set, reads, record } = form;
  const row = call('form', set, 'getDefaultValues');
  reads.forget(); // an answer still under way must not cover the new record
  form.before ??= conditionOf(form);
  form.begun = row;
  record.turnTo(row, () => isEdited(form) && release(form));
  call('form', set, 'loadRow', row);
  call('form', set, 'status', 'inserted');
  goToFirst(form);
}

export function edit(form: Form): void {
  if (isEmpty(form)) return;
  call('form', form.set, 'status', 'updated');
  form.record.page.lock(form.record.opened, () => undefined);
  goToFirst(form);
}

/** Its user knows a record by what stands first in it. */
const nameOf = ({ set }: Form): string =>
  set
    .find<HTMLInputElement>('.field-text')
    .get()
    .map(({ value }) => value)
    .find(Boolean) ?? '';

/** By its button; a page script that deletes a record has seen to that. */
export function askToRemove(form: Form, go: () => void): void {
  if (!isEmpty(form)) void mayDelete(nameOf(form)).then((ok) => ok && go());
}

export function remove(form: Form): void {
  if (isEmpty(form)) return;
  const { set, options, pager, record } = form;
  const { page: at = 1, remoteName } = options;
  const box = progress(text('saving').trim());
  const total = (pager && call('pager', pager, 'options').total) ?? 0;
  // A record that could not be deleted may have gone all the same, by this request or by somebody else's hand.
  const read = (wanted: number) => (): void => {
    if (pager) call('form', set, 'reload', Math.max(wanted, 1));
  };
  saveRow(remoteName, 'deleted', record.read(), { saved: read(at === total ? at - 1 : at), failed: read(at), end: box.close });
}
