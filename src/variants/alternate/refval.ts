// A field whose value can be picked from the rows of another table. It shows the value itself.
import $ from 'jquery';
import { addButton, buttonOf, lockInput } from '../../core/inputButton';
import { begin, createObj, optionsOf, run } from '../../core/registry';
import { textOf } from '../../data/fields/list';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { bindDialog, closeDialog, openDialog, removeDialog } from '../../kit/second/modal';

export interface RefvalOptions {
  remoteName?: string;
  pageSize?: number;
  /** The columns that are offered. */
  columns?: { field: string; title?: string }[];
  /** The field of the picked row that becomes the value. */
  valueField?: string;
  panelTitle?: string;
}

const PICKER = `<table class="ui selectable striped table semantic-datagrid refval-table"><thead><tr></tr></thead><tbody></tbody></table>
  <div class="ui small buttons"></div>`;

function openPicker(input: HTMLElement, { remoteName, pageSize, columns = [], valueField = '', panelTitle }: RefvalOptions): void {
  const body = $('<div></div>').append(PICKER);
  const table = body.children('table');
  for (const { field, title = field } of columns)
    $('<th></th>').text(title).attr('data-options', JSON.stringify({ field, title })).appendTo(table.find('tr'));
  const dialog = $.createModal({ title: panelTitle || '&nbsp;', body }).get(0) as HTMLElement;
  const onClickRow = (_index: number, row: Row): void => {
    run('refval', $(input), 'setValue', [row[valueField]]);
    $(input).trigger('change');
    closeDialog(dialog);
  };
  bindDialog(dialog, {
    opens: () => undefined,
    opened: () => undefined,
    closed: () => void window.setTimeout(() => removeDialog(dialog)),
  });
  openDialog(dialog);
  table.datagrid({ remoteName, pageSize, pagination: true, onClickRow });
}

const methods = {
  options: (set: JQuery): RefvalOptions => optionsOf<RefvalOptions>(set, 'refval'),
  init(set: JQuery, given?: RefvalOptions): void {
    for (const input of set.get()) {
      begin<RefvalOptions>(input, 'refval', given);
      addButton(input, { icon: 'search', title: text('query').trim() });
      run('refval', $(input), 'bindEvent', []);
    }
  },
  bindEvent(set: JQuery): void {
    for (const input of set.get()) buttonOf(input).on('click', () => openPicker(input, optionsOf<RefvalOptions>($(input), 'refval')));
  },
  getValue: (set: JQuery): unknown => set.val(),
  setValue: (set: JQuery, value?: unknown): void => void set.val(textOf(value)),
  readonly: (set: JQuery, locked?: boolean): void => lockInput(set, locked),
};

Object.assign($.fn, { refval: createObj('refval', { methods }) });
