// The data list: rows as stacked items, read page by page.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { type Control, contextOf, createObj, guard } from '../../kit/control/registry';
import { openFrom } from '../form/openings';
import { whenFree } from '../form/unsaved';
import { deleteRow } from '../saveRow';
import { appendItem, bindMenus } from './items';
import { optionsFor, readingOperations, tellRows } from './reading';
import { itemsOf, rowOf, rowsOf, select } from './rows';
import type { ListOptions, Where } from './types';

/**
 * `??` keeps position 0; only null or undefined falls back to the selected item, which may be -1.
 */
const positionOf = (list: JQuery, index?: number | null): number => index ?? list.datalist('getSelectedIndex');

/** Nothing for a list without a form. */
function inForm(list: JQuery, work: (form: JQuery) => void): void {
  const form = document.getElementById(list.datalist('options').editForm ?? '');
  // `whenFree` decides when the work runs, so callers can't count on the form being open once this
  // returns.
  if (form) whenFree(form, () => work($(form)));
}

/** A form that locks its records gets them as they are now. */
function openForm(list: JQuery, form: JQuery, row: Row, status: 'view' | 'inserted' | 'updated'): void {
  const { keys } = list.datalist('options');
  const { remoteName, recordLock } = form.form('options') ?? {};
  // Only an edit asks for the lock: viewing and adding pass `isLocking` as false even when the
  // form has `recordLock`.
  const source = { part: list, remoteName, keys, isLocking: !!recordLock && status === 'updated' };
  // The form is opened with the row that `openFrom` hands back, not with the one the list holds.
  openFrom(source, form[0], row, (fresh) => form.form('open', { row: fresh, status, keys }));
}

/**
 * Without a handler the answer is yes. With one, any truthy result agrees, so a handler that
 * returns nothing refuses.
 */
const agrees = (list: JQuery, handler: 'onInsert' | 'onUpdate' | 'onDelete', row: Row): boolean => {
  const element = list.get(0) as HTMLElement;
  const asked = list.datalist('options')[handler];
  return !asked || guard('datalist', element, () => !!asked.call(contextOf(element), row), false);
};

const methods = {
  ...readingOperations(appendItem, (list) => $(list).datalist('bindEvent')),

  bindEvent(list: JQuery): void {
    for (const element of list.get()) {
      // Taking off the handler of the same namespace first lets this run repeatedly without one
      // click selecting twice. Delegation covers items that are appended later.
      $(element)
        .off('click.datalist')
        .on('click.datalist', '.list-item', function (this: HTMLElement) {
          select(element, this);
          const index = itemsOf(element).index(this);
          guard(
            'datalist onSelect',
            element,
            () => optionsFor(element).onSelect?.call(contextOf(element), index, rowOf(this) as Row),
            undefined,
          );
        });
      bindMenus(element);
    }
  },

  getRows: (list: JQuery): Row[] => list.get().flatMap(rowsOf),

  getSelectedIndex(list: JQuery): number {
    const items = list.children('.list-item');
    // Gives -1 when nothing is selected, as `index` finds no match for an empty set; with the
    // second of three items selected it gives 1.
    return items.index(items.filter('.selected'));
  },

  viewRow(list: JQuery, index?: number | null): void {
    // Position -1 or one past the end finds no row, and nothing opens.
    const row = list.datalist('getRows')[positionOf(list, index)];
    if (row) inForm(list, (form) => openForm(list, form, row, 'view'));
  },

  insert_row(list: JQuery): void {
    inForm(list, (form) => {
      const row = form.form('getDefaultValues', {});
      // `onInsert` gets the same object that is passed on, so values it writes into the row go
      // along to `openForm`.
      if (agrees(list, 'onInsert', row)) openForm(list, form, row, 'inserted');
    });
  },

  edit_row(list: JQuery, index?: number | null): void {
    const row = list.datalist('getRows')[positionOf(list, index)];
    // The handler is asked inside `inForm`, so a list without a form never asks it.
    if (row) inForm(list, (form) => void (agrees(list, 'onUpdate', row) && openForm(list, form, row, 'updated')));
  },

  delete_row(list: JQuery, index?: number | null): void {
    const at = positionOf(list, index);
    // The check for negative positions matters: jQuery's `get(-1)` answers the last item, so with
    // nothing selected the last row would be deleted.
    const item = at < 0 ? undefined : list.children('.list-item').get(at);
    const row = rowOf(item);
    if (!item || !row || !agrees(list, 'onDelete', row)) return;
    // The item stays on screen until the deletion is reported as saved. It is held as an element,
    // not by position, so items that shift meanwhile don't change which one goes.
    deleteRow(list.datalist('options').remoteName, row, {
      saved() {
        $(item).remove();
        list.get().forEach(tellRows);
      },
      // When it is unsure whether the row was deleted, reading again shows what is really there;
      // after a definite failure the list stays as it is.
      failed: (isUnsure) => void (isUnsure && list.datalist('load', true)),
    });
  },

  /** Takes a condition, and reads from the first page whatever it was given. */
  setWhere(list: JQuery, where?: Where): void {
    // The two forms of condition replace each other, so a list never keeps both after a change.
    // Null or undefined leaves the earlier condition in force.
    for (const element of list.get()) {
      const options = optionsFor(element);
      if (Array.isArray(where)) Object.assign(options, { whereItems: where, whereStr: undefined });
      else if (typeof where === 'string') Object.assign(options, { whereStr: where, whereItems: undefined });
    }
    list.datalist('load', true);
  },
};

$.fn.datalist = createObj('datalist', { methods });
type CoreList = typeof methods;

declare global {
  interface ListOps extends CoreList {}
  interface JQuery {
    datalist: Control<ListOps, ListOptions>;
  }
}
