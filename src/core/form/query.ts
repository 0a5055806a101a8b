// The form as a query form, and its row as a document.
import $ from 'jquery';
import { whereItemsOf } from '../../data/recordform/record';
import { producedFile } from '../../data/wire/main';
import { serverAddress } from '../../platform/settings';
import { guard } from '../registry';
import { fieldsOf, tellChange } from './fields';
import { isDialog } from './state';

/** Hands the filled fields as conditions to the grids and reports that name the form. */
export function query(element: HTMLElement): void {
  const form = $(element);
  tellChange(form); // a typed code counts from then on
  const items = whereItemsOf(fieldsOf(form), form.form('options').mode === 'fuzzy');
  const grids = form.form('getQueryGrid');
  const { onQuery } = grids.datagrid('options');
  const allowed = onQuery ? guard('datagrid onQuery', grids.get(0), () => onQuery.call(grids as never, items), undefined) : undefined;
  if (allowed === undefined || allowed === null || allowed) {
    // The row in edit ends first, and changes that wait for the user's own save stay where they are.
    for (const grid of grids.get()) $.fn.datagrid.engine.leave($(grid), () => $(grid).datagrid('setWhere', items));
    for (const report of form.form('getQueryReport').get()) $(report).reportviewer('setWhere', items);
  }
  if (isDialog(element)) form.modal('hide');
}

/** The page's own file name; an address that cannot be decoded is taken as it stands. */
function pageName(): string {
  const name = window.location.pathname.split('/').pop() ?? '';
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

export function exportWord(element: HTMLElement, fileType?: string): void {
  const form = $(element);
  const name = pageName();
  const { remoteName } = form.form('options');
  const open = (id: string): void => {
    window.location.href = serverAddress(producedFile(id, name));
  };
  $.exportFile('word', name, { remoteName, masterRow: form.form('getRow'), fileType }, open, (request) => $.showError(request));
}
