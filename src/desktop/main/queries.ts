// The dialogs in which the work lists are searched.
import $ from 'jquery';
import type { DatasetResult, WhereItem } from '../../data/records';
import { call } from '../../kit/desktop/control';
import { fieldsOf } from '../../kit/desktop/fields/form';
import { tellChange } from '../../kit/typing';

export function openQuery(dialog: string): void {
  call('form', $(dialog), 'clear');
  call('dialog', $(dialog), 'open');
}

export const closeForm = (dialog: string): void => call('dialog', $(dialog), 'close');

/** The fields that are filled in say what the rows hold. Whoever has done the last item of a search finds the others. */
export function queryForm(dialog: string, grid: string): void {
  const form = $(dialog);
  tellChange(form);
  const items = fieldsOf(form).flatMap(({ name, read }): WhereItem[] => {
    const value = read();
    return name && `${value ?? ''}` !== '' ? [{ field: name, value, operator: '%%' }] : [];
  });
  const options = call('datagrid', $(grid), 'options');
  const { queryParams = {} } = options;
  const whereItems = items.length ? JSON.stringify(items) : null;
  queryParams.whereItems = whereItems;
  let hasFound = false;
  const loaded = ({ total }: DatasetResult): void => {
    if (total) hasFound = true;
    else if (hasFound && whereItems && queryParams.whereItems === whereItems) {
      queryParams.whereItems = null;
      call('datagrid', $(grid), 'load');
    }
  };
  options.steps = { ...options.steps, loaded };
  call('datagrid', $(grid), 'load', { queryParams });
  closeForm(dialog);
}
