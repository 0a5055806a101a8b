// The data list: rows as stacked items, read page by page.
import $ from 'jquery';
import { type DatasetResult, keyFields, type LoadParams, type Row } from '../../data/records';
import { RowSet } from '../../data/rowset';
import { text } from '../../data/texts';
import { family } from '../family';
import { begin, type Control, contextOf, createObj, guard, optionsOf } from '../registry';
import { deleteRow } from '../saveRow';
import { appendItem, bindMenus, itemsOf, rowOf, select } from './items';
import type { ListOptions, Where } from './types';

const optionsFor = (list: Element): ListOptions => optionsOf<ListOptions>($(list as HTMLElement), 'datalist');

/** Of several reads under way only the newest one's answer is shown. */
const rowSets = new WeakMap<Element, RowSet>();

/** The rows of an answer that no item shows yet, by their keys. */
function unseen(list: HTMLElement, { rows, keys }: DatasetResult): Row[] {
  const fields = keyFields(keys);
  const key = (row: Row): string => JSON.stringify(fields.map((field) => `${row[field]}`));
  const shown = new Set($(list).datalist('getRows').map(key));
  return fields.length ? rows.filter((row) => !shown.has(key(row))) : rows;
}

function paramsOf(options: ListOptions): LoadParams {
  const { pageSize: rows, page, whereStr, whereItems } = options;
  return { rows, page, whereStr, whereItems: (whereItems ? JSON.stringify(whereItems) : null) as string };
}

/**
 * Reads the page that the options name and appends what it brings. `further` is given when the user asked for more: it runs with the
 * next page when this one brought nothing new, and without one after a failure.
 */
function read(list: HTMLElement, further?: (page?: number) => void): void {
  const options = optionsFor(list);
  const params = paramsOf(options);
  guard('datalist onBeforeLoad', list, () => options.onBeforeLoad?.call(contextOf(list), params), undefined);
  const asked = rowSets.get(list)?.read(params, {
    success(answer) {
      options.keys = answer.keys;
      const rows = unseen(list, answer);
      const { page = 1, pageSize = 1 } = options;
      $(list).datalist('loadData', { ...answer, rows });
      guard('datalist onLoad', list, () => options.onLoad?.call(contextOf(list), answer), undefined);
      // Rows that others have added push known ones onto this page: what is new stands further on.
      if (!rows.length && answer.rows.length && page * pageSize < answer.total) further?.(page + 1);
    },
    failure(request) {
      if (further) further();
      else if (!itemsOf(list).length) nextButton(list, text('tryAgain')).appendTo($(list).empty());
      $.showError(request);
    },
    completion: () => $(list).removeAttr('aria-busy'),
  });
  if (asked) $(list).attr('aria-busy', 'true');
}

/** Asks for a further page; without one, for the page on which the next row now stands. */
function more(list: HTMLElement, wanted?: number): void {
  const options = optionsFor(list);
  const { page, pageSize = 1 } = options;
  const button = $(list).children('.datalist-next');
  family().skin.form.setBusy(button, text('loading').trim());
  options.page = wanted ?? Math.floor(itemsOf(list).length / pageSize) + 1;
  read(list, (next) => {
    if (next) return more(list, next);
    options.page = page;
    family().skin.form.setBusy(button);
  });
}

function nextButton(list: HTMLElement, caption = 'load more'): JQuery {
  const button = $('<button type="button" class="datalist-next"></button>').addClass(family().skin.grid.more).text(caption);
  return button.on('click', () => more(list));
}

const positionOf = (list: JQuery, index?: number | null): number => index ?? list.datalist('getSelectedIndex');

/** The form and the row that a command works on; nothing without a position or a form. */
function openForm(list: JQuery, row: Row | undefined, status: 'view' | 'inserted' | 'updated'): void {
  const { editForm, keys } = list.datalist('options');
  const form = $(document.getElementById(editForm ?? '') ?? []);
  if (row && form.length) form.form('open', { row, status, keys });
}

const agrees = (list: JQuery, handler: 'onInsert' | 'onUpdate' | 'onDelete', row: Row): boolean => {
  const element = list.get(0) as HTMLElement;
  const asked = list.datalist('options')[handler];
  return !asked || guard('datalist', element, () => !!asked.call(contextOf(element), row), false);
};

const methods = {
  options: (list: JQuery): ListOptions => optionsOf<ListOptions>(list, 'datalist'),

  init(list: JQuery, given?: ListOptions): void {
    for (const element of list.get()) {
      const options = begin<ListOptions>(element, 'datalist', given);
      options.page = 1;
      rowSets.set(element, new RowSet(options, $));
      $(element).datalist('bindEvent');
      $(element).datalist('load');
    }
  },

  bindEvent(list: JQuery): void {
    for (const element of list.get()) {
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

  /** Reads a page; with `clear` the list empties itself and begins anew. */
  load(list: JQuery, clear?: boolean): void {
    for (const element of list.get()) {
      if (clear) {
        optionsFor(element).page = 1;
        $(element).empty();
      }
      read(element);
    }
  },

  /** Appends the rows of an answer, and the button for the next page when there is one. */
  loadData(list: JQuery, answer: DatasetResult): void {
    for (const element of list.get()) {
      const { page = 1, pageSize = 0, pagination } = optionsFor(element);
      $(element).children('.datalist-next').remove();
      answer.rows.forEach((row, index) => {
        appendItem(element, row, index);
      });
      if (pagination && pageSize && page < Math.ceil(answer.total / pageSize)) nextButton(element).appendTo(element);
    }
  },

  getRows: (list: JQuery): Row[] =>
    list
      .children('.list-item')
      .get()
      .map((item) => rowOf(item) as Row),

  getSelectedIndex(list: JQuery): number {
    const items = list.children('.list-item');
    return items.index(items.filter('.selected'));
  },

  viewRow(list: JQuery, index?: number | null): void {
    openForm(list, list.datalist('getRows')[positionOf(list, index)], 'view');
  },

  insert_row(list: JQuery): void {
    const form = $(document.getElementById(list.datalist('options').editForm ?? '') ?? []);
    if (!form.length) return;
    const row = form.form('getDefaultValues', {});
    if (agrees(list, 'onInsert', row)) openForm(list, row, 'inserted');
  },

  edit_row(list: JQuery, index?: number | null): void {
    const row = list.datalist('getRows')[positionOf(list, index)];
    if (row && agrees(list, 'onUpdate', row)) openForm(list, row, 'updated');
  },

  delete_row(list: JQuery, index?: number | null): void {
    const at = positionOf(list, index);
    const item = at < 0 ? undefined : list.children('.list-item').get(at);
    const row = rowOf(item);
    if (item && row && agrees(list, 'onDelete', row)) deleteRow(list.datalist('options').remoteName, row, () => $(item).remove());
  },

  /** Takes a condition, and reads from the first page whatever it was given. */
  setWhere(list: JQuery, where?: Where): void {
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
