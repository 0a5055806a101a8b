// A form that no grid or list opens: it reads its source itself, one row a page. Its toolbar leads from page to page and changes the rows.
import $ from 'jquery';
import { type DatasetResult, keyFields, type LoadParams, type Row } from '../../data/records';
import { text } from '../../data/texts';
import { seeAnswer } from '../../data/unanswered';
import { showPages } from '../../kit/pages';
import { pageSigns } from '../datagrid/pager';
import { family } from '../family';
import { saveRow } from '../saveRow';
import { call, each, skin } from './form';
import type { Form } from './model';
import { tellNewRow } from './newRow';
import { noteOpened, openFrom } from './openings';
import { toolbarOf } from './toolbar';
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
function show(form: Form, row: Row): void {
  noteOpened(form.element);
  call(form, 'resetValidate');
  call(form, 'loadRow', row);
  call(form, 'loadDetail', { row });
  call(form, 'status', 'view');
}

/** Reads the present page, or the one given. Of several reads only the newest is shown, and only it ends the mask. */
function read(form: Form, page?: number): void {
  const { options, reads, record } = form;
  const wanted = page || (options.page ?? 1);
  const { remoteName } = options;
  if (!remoteName) return;
  call(form, 'removeLock'); // of a record whose edit is given up
  if (wanted === NOWHERE) {
    record.opened = form.added?.before ?? record.opened;
    form.added = undefined;
    show(form, record.opened);
    return;
  }
  const part = skin().box(form.set);
  $.loaded(part); // a mask that is put on twice loses its picture
  $.loading(part, text('loading'));
  reads.ask<DatasetResult>(
    {
      success(answer) {
        const { keys, rows, total } = answer;
        seeAnswer(remoteName, paramsOf(options), answer);
        if (!rows.length && total && total < wanted) {
          call(form, 'reload', total);
          return;
        }
        options.page = wanted;
        options.keys = keys;
        record.opened = rows[0] ?? {};
        form.added = undefined;
        show(form, record.opened);
        call(form, 'refreshPagination', total);
      },
      failure(request) {
        if (!options.status) {
          call(form, 'status', 'view'); // nothing to change yet, but to read again
          call(form, 'refreshPagination', 1);
        }
        $.showError(request);
      },
      completion: () => $.loaded(part),
    },
    (...steps) => $.loadData(remoteName, paramsOf({ ...options, page: wanted }), ...steps),
  );
}

/** A new record has been stored: mostly as the last one. Where the server sorts it in elsewhere, the pager marks no page. */
function findPage(form: Form): void {
  const { options, reads, record } = form;
  const { remoteName = '', keys, pageCount = 0 } = options;
  const isShown = (row: Row = {}): boolean => keyFields(keys).every((key) => `${row[key]}` === `${record.opened[key]}`);
  form.added = undefined;
  options.page = NOWHERE;
  call(form, 'refreshPagination', pageCount + 1);
  reads.ask<DatasetResult>(
    {
      success({ rows, total }) {
        if (rows.length && isShown(rows[0])) options.page = pageCount + 1;
        call(form, 'refreshPagination', total);
      },
    },
    (...steps) => $.loadData(remoteName, paramsOf({ ...options, page: pageCount + 1 }), ...steps),
  );
}

function showPager(form: Form, total = 0): void {
  const { options } = form;
  const { find, markup } = skin().pager;
  const toolbar = toolbarOf(form).first();
  if (!toolbar.length) return;
  let pager = toolbar.find(find).first();
  if (!pager.length) pager = $(markup).prependTo(toolbar);
  options.pageCount = total;
  const signs = pageSigns(['first', 'previous', 'pages', 'next', 'last'], options.page ?? 1, total, 1);
  showPages(pager, family().skin.grid.pages(signs));
}

function insert(form: Form): void {
  const row = call(form, 'getDefaultValues', {});
  form.reads.forget(); // an answer still under way must not cover the new row
  noteOpened(form.element);
  form.added = { before: form.added?.before ?? form.record.opened, stored: () => findPage(form) };
  form.record.turnTo(row, () => call(form, 'removeLock'));
  call(form, 'resetValidate');
  call(form, 'loadRow', row);
  call(form, 'status', 'inserted');
  call(form, 'loadDetail', { row: {} });
  tellNewRow(form, row);
}

/** Without a record there is none to change. A locked one comes as it is now. */
function edit(form: Form): void {
  const { options, record } = form;
  const { opened } = record;
  if (!Object.keys(opened).length) return;
  const { remoteName, keys, recordLock } = options;
  const open = (fresh: Row): void => {
    if (fresh !== opened) {
      record.opened = fresh;
      call(form, 'loadRow', fresh);
      call(form, 'loadDetail', { row: fresh }); // others may have changed the details, too
    }
    call(form, 'status', 'updated');
  };
  const source = { part: skin().box(form.set), remoteName, keys, isLocking: !!recordLock };
  openFrom(source, form.element, opened, open, () => call(form, 'reload'));
}

function remove(form: Form): void {
  if (!Object.keys(form.record.opened).length) return;
  const part = skin().box(form.set);
  $.confirm(text('confirm') + text('remove'), () => {
    const { page = 1, pageCount, remoteName } = form.options;
    if (!remoteName) return;
    $.loading(part, text('deleting'));
    // A record that could not be deleted may have gone all the same, by this request or by somebody else's hand.
    let isAnswered = false;
    const read = (wanted: number) => (): void => {
      isAnswered = true;
      $.loaded(part); // the read has a mask of its own
      call(form, 'reload', Math.max(wanted, 1));
    };
    const end = (): unknown => isAnswered || $.loaded(part);
    saveRow(remoteName, 'deleted', form.record.read(), { saved: read(page === pageCount ? page - 1 : page), failed: read(page), end });
  });
}

export const pageOperations = {
  refreshPagination: each(showPager),
  reload: each(read),
  insert_row: each(insert),
  edit_row: each(edit),
  delete_row: each(remove),
  cancel: each((form) => call(form, 'reload')),
};
