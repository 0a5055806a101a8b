// The dialogs in which the work lists are searched.
import $ from 'jquery';
import type { WhereItem } from '../../data/records';
import { call } from '../../kit/desktop/control';
import { fieldsOf } from '../../kit/desktop/fields/form';
import { tellChange } from '../../kit/typing';

export function openQuery(dialog: string): void {
  call('form', $(dialog), 'clear');
  call('dialog', $(dialog), 'open');
}

export const closeForm = (dialog: string): void => call('dialog', $(dialog), 'close');

/** The fields that are filled in say what the rows hold. */
export function queryForm(dialog: string, grid: string): void {
  const form = $(dialog);
  tellChange(form);
  const items = fieldsOf(form).flatMap(({ name, read }): WhereItem[] => {
    const value = read();
    return name && `${value ?? ''}` !== '' ? [{ field: name, value, operator: '%%' }] : [];
  });
  const { queryParams = {} } = call('datagrid', $(grid), 'options');
  queryParams.whereItems = items.length ? JSON.stringify(items) : null;
  call('datagrid', $(grid), 'load', { queryParams });
  closeForm(dialog);
}
