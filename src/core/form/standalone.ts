// A form that no grid or list opens: it reads its source itself, one row a page, and has a pager in its toolbar.
import $ from 'jquery';
import { type DatasetResult, keyFields, type LoadParams, type Row } from '../../data/records';
import { pageWindow } from '../../data/rowset';
import { text } from '../../data/texts';
import { showPages } from '../../kit/bootstrap/pages';
import { saveRow } from '../saveRow';
import { tellNewRow } from './newRow';
import { coveredPart } from './skin';
import { formState } from './state';
import type { FormOptions } from './types';

/** The page of a record whose place among the others is not known. */
const NOWHERE = 0;

const paramsOf = ({ page, whereStr, whereItems }: FormOptions): LoadParams => ({
  rows: 1,
  page,
  whereStr,
  whereItems: whereItems ? JSON.stringify(whereItems) : undefined,
});

/** Shows a stored row to look at. */
function show(form: JQuery, row: Row): void {
  form.form('resetValidate');
  form.form('loadRow', row);
  form.form('loadDetail', { row });
  form.form('status', 'view');
}

/** Reads the present page, or the one given. Of several reads only the newest is shown, and only it ends the mask. */
export function read(element: HTMLElement, page?: number): void {
  const state = formState(element);
  if (!state) return;
  const { options, reads, record } = state;
  const form = $(element);
  const wanted = page || (options.page ?? 1);
  const { remoteName } = options;
  if (!remoteName) return;
  if (wanted === NOWHERE) {
    show(form, record.opened);
    return;
  }
  const part = coveredPart(form);
  $.loaded(part); // a mask that is put on twice loses its picture
  $.loading(part, text('loading'));
  reads.ask<DatasetResult>(
    {
      success({ keys, rows, total }) {
        options.page = wanted;
        options.keys = keys;
        record.opened = rows[0] ?? {};
        state.isAdded = false;
        show(form, record.opened);
        form.form('refreshPagination', total);
      },
      failure(request) {
        if (!options.status) form.form('status', 'view').form('refreshPagination', 1); // nothing to change yet, but to read again
        $.showError(request);
      },
      completion: () => $.loaded(part),
    },
    (...steps) => $.loadData(remoteName, paramsOf({ ...options, page: wanted }), ...steps),
  );
}

/** A new record has been stored: mostly as the last one. Where the server sorts it in elsewhere, the pager marks no page. */
export function findPage(element: HTMLElement): void {
  const state = formState(element);
  if (!state?.isAdded) return;
  const { options, reads, record } = state;
  const { remoteName = '', keys, pageCount = 0 } = options;
  const isShown = (row: Row = {}): boolean => keyFields(keys).every((key) => `${row[key]}` === `${record.opened[key]}`);
  state.isAdded = false;
  options.page = NOWHERE;
  $(element).form('refreshPagination', pageCount + 1);
  reads.ask<DatasetResult>(
    {
      success({ rows, total }) {
        if (rows.length && isShown(rows[0])) options.page = pageCount + 1;
        $(element).form('refreshPagination', total);
      },
    },
    (...steps) => $.loadData(remoteName, paramsOf({ ...options, page: pageCount + 1 }), ...steps),
  );
}

const item = (value: string | number, sign: string | number, state = ''): JQuery =>
  $('<li></li>').attr('value', value).addClass(state).append($('<a href="#"></a>').text(sign));

export function showPager(element: HTMLElement, total = 0): void {
  const options = formState(element)?.options;
  const toolbar = $(element).find('div.dataform-toolitem').first();
  if (!options || !toolbar.length) return;
  let pager = toolbar.find('ul.pagination').first();
  if (!pager.length) pager = $('<ul class="pagination pagination-sm pull-right"></ul>').prependTo(toolbar);
  options.pageCount = total;
  const { page = 1 } = options;
  const first = page === 1 ? 'disabled' : '';
  const last = page >= total ? 'disabled' : '';
  showPages(pager, [
    item('first', '«', first),
    item('previous', '‹', first),
    ...pageWindow(page, total, 1).map((number) => item(number, number, number === page ? 'active' : '')),
    item('next', '›', last),
    item('last', '»', last),
  ]);
}

/** The page that a pager item stands for. */
export function pageOf(value: string, { page = 1, pageCount = 1 }: { page?: number; pageCount?: number }): number {
  const pages: Record<string, number> = { first: 1, reload: 1, previous: Math.max(page - 1, 1), next: page + 1, last: pageCount };
  return pages[value] ?? Number.parseInt(value, 10);
}

export function insert(element: HTMLElement): void {
  const form = $(element);
  const state = formState(element);
  if (!state) return;
  const row = form.form('getDefaultValues', {});
  state.reads.forget(); // an answer still under way must not cover the new row
  state.record.opened = row;
  state.isAdded = true;
  form.form('resetValidate');
  form.form('loadRow', row).form('status', 'inserted').form('loadDetail', { row: {} });
  tellNewRow(form, row);
}

export function remove(element: HTMLElement): void {
  const form = $(element);
  const state = formState(element);
  if (!state) return;
  const part = coveredPart(form);
  $.confirm(text('confirm') + text('remove'), () => {
    const options = form.form('options');
    if (!options.remoteName) return;
    const { page = 1, pageCount } = options;
    $.loading(part, text('deleting'));
    let deleted = false;
    const success = (): void => {
      deleted = true;
      $.loaded(part); // the read that follows has a mask of its own
      form.form('reload', Math.max(page === pageCount ? page - 1 : page, 1));
    };
    saveRow(options.remoteName, 'deleted', state.record.read(), success, () => deleted || $.loaded(part));
  });
}
