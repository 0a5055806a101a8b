// The form as a query form, and its row as a document.
import $ from 'jquery';
import { whereItemsOf } from '../../data/recordform/record';
import type { WhereItem } from '../../data/records';
import { text } from '../../data/texts';
import { producedFile } from '../../data/wire/main';
import { guard } from '../../kit/control/registry';
import { tellChange } from '../../kit/typing';
import { openForDownload } from '../../platform/fileWindow';
import { serverAddress } from '../../platform/settings';
import { isReadable } from './checks';
import { fieldsOf } from './fields';
import { call, related, skin } from './form';
import type { FormPart } from './model';

/** Each filled field as a condition; those of a fuzzy search are joined by "or". */
export const conditionsOf = (form: FormPart): WhereItem[] => whereItemsOf(fieldsOf(form), form.options.mode === 'fuzzy');

/** Hands the conditions to the grids and reports that name the form. */
export function query(form: FormPart): void {
  tellChange(form.set); // a typed code counts from then on
  if (!isReadable(form)) return;
  const items = form.profile.conditions(form);
  const grids = related(form, 'getQueryGrid');
  const { onQuery } = grids.datagrid('options');
  const allowed = onQuery ? guard('datagrid onQuery', grids.get(0), () => onQuery.call(grids as never, items), undefined) : undefined;
  if (allowed === undefined || allowed === null || allowed) {
    // The row in edit ends first, and changes that wait for the user's own save stay where they are.
    for (const grid of grids.get()) $.fn.datagrid.engine.leave($(grid), () => $(grid).datagrid('setWhere', items));
    for (const report of related(form, 'getQueryReport').get()) $(report).reportviewer('setWhere', items);
  }
  if (skin().isDialog(form.element)) skin().close(form.element);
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

export function exportWord(form: FormPart, fileType?: string): void {
  const name = pageName();
  const { remoteName } = form.options;
  const file = openForDownload(text('loading'));
  const open = (id: string): void => file.show(serverAddress(producedFile(id, name)), $.showError);
  $.exportFile('word', name, { remoteName, masterRow: call(form, 'getRow'), fileType }, open, (request) => {
    file.close();
    $.showError(request);
  });
}
