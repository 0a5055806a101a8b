// The dialog in which a view or a stored procedure is made.
import $ from 'jquery';
import { text } from '../../data/texts';
import { caption, ownWords } from '../../designer/support/words';
import { call, start } from '../../kit/desktop/control';
import { openDialog } from '../../kit/desktop/dialog';
import { askBeforeClose } from '../admin/asking';

export interface NewObject {
  name: string;
  param: string;
  sql: string;
}

/**
 * The order counts: the rows of the dialog follow it, and so do the values that `read` returns.
 */
const FIELDS: [name: keyof NewObject, label: string, options: object][] = [
  ['name', 'Name:', { width: 450, required: true }],
  ['param', 'Paramters:', { width: 450 }],
  ['sql', 'Text:', { width: 450, height: 200, multiline: true, required: true }],
];

/** `create` gets what was entered, and what closes the dialog once the server has taken it. */
export function askForObject(isView: boolean, create: (object: NewObject, close: () => void) => void): void {
  const table = $('<table class="form-table"></table>');
  // A view gets no row for `param`; the blank object in `ok` supplies its empty string.
  const fields = FIELDS.filter(([name]) => name !== 'param' || !isView).map(([name, label, options]) => {
    const input = $('<input>').attr('name', name);
    const [before, place] = [$('<td class="form-field"></td>').text(ownWords(label)), $('<td></td>').append(input)];
    table.append($('<tr></tr>').append(before, place));
    start('textbox', input, options);
    return [name, input] as const;
  });
  const form = $('<div></div>').append(table);
  start('form', form);
  const read = (): string[] => fields.map(([, input]) => `${call('textbox', input, 'getValue')}`);
  // Set before the dialog is closed from here, so that Cancel or a finished creation does not
  // raise the question about unsaved entries.
  let isOver = false;
  const close = (): void => {
    isOver = true;
    call('dialog', dialog, 'close');
  };
  // Leaves the dialog open. The caller closes it through `close`, so what was typed is still there
  // when the server refuses.
  const ok = (): void => {
    if (!call('form', form, 'validate')) return;
    const values = read();
    // Pairs names and values by position, which holds because `read` walks the same `fields`.
    const entered = Object.fromEntries(fields.map(([name], i) => [name, values[i]]));
    create({ name: '', param: '', sql: '', ...entered }, close);
  };
  const dialog = openDialog({
    title: text('add'),
    width: 600,
    content: form,
    buttons: [
      { iconCls: 'icon-ok', text: caption('ok'), main: true, onclick: ok },
      { iconCls: 'icon-cancel', text: caption('cancel'), onclick: close },
    ],
  });
  // Other ways of closing ask first, but only if some field holds text: an untouched dialog just
  // goes.
  askBeforeClose(dialog, () => !isOver && read().some(Boolean));
}
