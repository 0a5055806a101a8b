// The list of the alternate style: rows to look at, with a button for the next page while there is one.
import $ from 'jquery';
import type {} from '../../core/datalist';
import { optionsFor, readingOperations } from '../../core/datalist/reading';
import type { ListColumn } from '../../core/datalist/types';
import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import { createObj, guard, parseOptions } from '../../kit/control/registry';

function append(list: HTMLElement, row: Row, index: number): void {
  const { columns = [], listCls = '' } = optionsFor(list);
  const cell = ({ field, columnCls = '', formatter }: ListColumn): JQuery => {
    const value = row[field] ?? '';
    const plain = escapeText(value);
    const shown = formatter ? guard('datalist', list, () => formatter.call($(list) as never, value, row, index), plain) : plain;
    return $('<div></div>')
      .addClass(columnCls)
      .html(`${shown ?? ''}`);
  };
  const item = $('<div class="list-item"></div>').addClass(listCls).data('row', row);
  item.append($('<div class="row"></div>').append(columns.map(cell))).appendTo(list);
}

const { init, ...others } = readingOperations(append);

const methods = {
  ...others,
  init: (set: JQuery, given?: object): void => {
    for (const list of set.get()) init($(list), Object.assign(given ?? parseOptions(list), { pagination: true }));
  },
};

$.fn.datalist = createObj('datalist', { methods } as { methods: object });
