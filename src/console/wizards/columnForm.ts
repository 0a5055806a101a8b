// The form beside a grid of columns: it shows the selected column, and what is entered there belongs to that one.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { queryOf } from '../../designer/support/request';
import { call, start } from '../../kit/desktop/control';
import { fieldsOf } from '../../kit/desktop/fields/form';
import { marked } from '../../kit/desktop/names';
import { type ColumnRecord, isLookup } from './columns';
import { titleOf } from './names';

/** The column in each form. Arrow keys in the grid run ahead of it. */
const shown = new WeakMap<Element, Row>();

export const formOf = (grid: JQuery): JQuery => $(`${call('datagrid', grid, 'options').editForm ?? []}`);

const boxesIn = (form: JQuery): HTMLInputElement[] => form.find<HTMLInputElement>('input[type=checkbox][name]').get();

const showLookup = (form: JQuery, editor: unknown): void => void form.find('table.property').prop('hidden', !isLookup(editor));

/** Lets a lookup's columns be chosen among those that it reads. */
function offerColumns(form: JQuery, remoteName: unknown): void {
  const fields = form.find('.property [textboxname=valueField], .property [textboxname=textField]');
  for (const field of fields.get()) {
    if (!remoteName) call('combobox', field, 'loadData', []);
    else
      start('combobox', field, {
        data: undefined,
        url: '../design',
        queryParams: queryOf({ type: 'schema', mode: 'getColumn', remoteName }),
      });
  }
}

/** A lookup reads from another command: the columns of the former one are nothing to it. */
export function onLookupChosen(form: JQuery, remoteName: string): void {
  call('form', form, 'load', { valueField: '', valueTitle: '', textField: '', textTitle: '' });
  offerColumns(form, remoteName);
  call('combobox', form.find('.property [textboxname=valueField]'), 'reload');
}

/** Writes what the form holds into its column, and draws that anew. A value that nobody has changed stays as it came. */
export function keepEdits(grid: JQuery): void {
  const form = formOf(grid);
  const row = shown.get(form[0]);
  if (!row) return;
  for (const { name, read } of fieldsOf(form)) {
    const value = read();
    if (!(name in row) || `${row[name] ?? ''}` !== value) row[name] = value;
  }
  for (const { name, checked } of boxesIn(form)) row[name] = checked;
  call('datagrid', grid, 'updateRow', { index: call('datagrid', grid, 'getRowIndex', row) });
}

/** Shows a column in the form; without one there is nothing to edit. */
export function showColumn(grid: JQuery, row?: Row): void {
  const form = formOf(grid);
  if (!form.length) return;
  form.prop('hidden', !row);
  if (!row) {
    shown.delete(form[0]);
    return;
  }
  shown.set(form[0], row);
  offerColumns(form, row.remoteName);
  call('form', form, 'clear');
  call('form', form, 'load', row);
  for (const box of boxesIn(form)) box.checked = !!row[box.name];
  showLookup(form, row.editor);
}

/** The choice of an editor. */
export function onEditorComboSelect(this: JQuery, { value }: Row): void {
  showLookup($(this).closest(marked('form')), value);
}

/** The choice of a lookup's column: its caption follows. */
export function onComboboxSelect(this: JQuery, column: Row): void {
  const name = $(this).attr('textboxname') === 'valueField' ? 'valueTitle' : 'textTitle';
  call('textbox', $(this).closest('.property').find(`[textboxname=${name}]`), 'setValue', titleOf(column as unknown as ColumnRecord));
}
