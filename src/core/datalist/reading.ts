// How a list reads its rows page by page and appends them, whatever an item looks like.
import $ from 'jquery';
import { type DatasetResult, keyFields, type LoadParams, type Row } from '../../data/records';
import { RowSet } from '../../data/rowset';
import { text } from '../../data/texts';
import { begin, contextOf, guard, optionsOf } from '../../kit/control/registry';
import { family } from '../family';
import { noRowsLine } from '../noRows';
import { itemsOf, rowOf, rowsOf, select } from './rows';
import type { ListOptions } from './types';

export const optionsFor = (list: Element): ListOptions => optionsOf<ListOptions>($(list as HTMLElement), 'datalist');

/** An empty list says that it is. */
export function tellRows(list: HTMLElement): void {
  if (!list.childElementCount) noRowsLine().appendTo(list);
}

/** Of several reads under way only the newest one's answer is shown. */
const rowSets = new WeakMap<Element, RowSet>();

/** The rows of an answer that no item shows yet, by their keys. */
function unseen(list: HTMLElement, { rows, keys }: DatasetResult): Row[] {
  const fields = keyFields(keys);
  const key = (row: Row): string => JSON.stringify(fields.map((field) => `${row[field]}`));
  const shown = new Set(rowsOf(list).map(key));
  return fields.length ? rows.filter((row) => !shown.has(key(row))) : rows;
}

/** What a form has just added is marked and in view: in its place, or on top where that lies on a later page. */
function showWith(list: HTMLElement, added: Row | undefined, rows: Row[], answer: DatasetResult): void {
  const keys = keyFields(answer.keys);
  const isKnown = !!added && keys.length > 0 && keys.every((key) => (added[key] ?? '') !== '');
  const own = isKnown ? (rows.find((row) => keys.every((key) => `${row[key]}` === `${added[key]}`)) ?? added) : undefined;
  $(list).datalist('loadData', { ...answer, rows: own && !rows.includes(own) ? [own, ...rows] : rows });
  const item = itemsOf(list)
    .get()
    .find((one) => own && rowOf(one) === own);
  if (!item) return;
  select(list, item);
  item.scrollIntoView({ block: 'nearest' });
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
  const settle = family().spellOut?.(params);
  guard('datalist onBeforeLoad', list, () => options.onBeforeLoad?.call(contextOf(list), params), undefined);
  settle?.();
  const asked = rowSets.get(list)?.read(params, {
    success(answer) {
      options.keys = answer.keys;
      const rows = unseen(list, answer);
      const { page = 1, pageSize = 1 } = options;
      showWith(list, options.added, rows, answer);
      options.added = undefined;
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

function nextButton(list: HTMLElement, caption = text('loadMore')): JQuery {
  const button = $('<button type="button" class="datalist-next"></button>').addClass(family().skin.grid.more).text(caption);
  return button.on('click', () => more(list));
}

/** `append` makes the item of a row; `bind` prepares a list that begins. */
export const readingOperations = (append: (list: HTMLElement, row: Row, index: number) => void, bind?: (list: HTMLElement) => void) => ({
  options: (list: JQuery): ListOptions => optionsOf<ListOptions>(list, 'datalist'),

  init(list: JQuery, given?: ListOptions): void {
    for (const element of list.get()) {
      const options = begin<ListOptions>(element, 'datalist', given);
      options.page = 1;
      rowSets.set(element, new RowSet(options, $));
      bind?.(element);
      $(element).datalist('load');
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
      $(element).children('.datalist-next, .no-rows').remove();
      answer.rows.forEach((row, index) => {
        append(element, row, index);
      });
      if (pagination && pageSize && page < Math.ceil(answer.total / pageSize)) nextButton(element).appendTo(element);
      tellRows(element);
    }
  },
});
