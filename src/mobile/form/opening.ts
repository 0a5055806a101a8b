// Opens a form on a row, and locks its fields as the row's status asks.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { guard } from '../../kit/control/faults';
import { call, readMarkup } from '../control/registry';
import { isUnsent } from '../offline/keeping';
import { clearComplaints } from './complaints';
import { type FieldOptions, settleSwitches } from './fields';
import { noteRow } from './rows';
import { formOptions, openingFor, type Status, setShown } from './state';

/** Also for page scripts, which may lock the fields without another status. */
export function lockFields(form: HTMLElement, status: string): void {
  const { record } = openingFor(form);
  // A record that is still unsent keeps its key fields free, even in "edit".
  const locked = record && isUnsent(record) ? [] : (formOptions(form).keys ?? []);
  const elements = $(form).find('input, select, textarea, fieldset, .tarn-signature').not('.commandfooter *');
  for (const element of elements.get()) {
    // Markup that can't be read counts as empty, so such a field is locked in "view" alone.
    const { field, readOnly, validate } = guard('field', element, () => readMarkup(element) as FieldOptions, {});
    // With keys ["ID"], the field ID is locked in "edit" and free in "insert"; a readOnly field is
    // locked in both.
    const isLocked = status === 'view' || !!readOnly || (status === 'edit' && !!field && locked.includes(field));
    ($(element) as JQuery & Record<string, () => void>)[isLocked ? 'disable' : 'enable']();
    // "view" takes the mark from every caption; otherwise only required fields get it.
    if (status !== 'view' && !validate?.required) continue;
    const captions = element.matches('fieldset') ? 'legend' : 'label';
    $(element)
      .closest('div[data-role="fieldcontain"]')
      .find(captions)
      .toggleClass('validate-label', status !== 'view');
  }
}

/** Without a row it is a new one, which begins with the default values. */
export function open(form: HTMLElement, status: Status, row?: Row): void {
  // While isOpening is set, getRow answers with this row instead of reading fields that are only
  // partly filled.
  const shown = { status, opened: row, row: row ?? {}, isOpening: true };
  // Must come before loadDefault, which notes on the shown row the rules that got no value.
  setShown(form, shown);
  clearComplaints(form);
  try {
    call('form', form, 'initializeChildren');
    call('form', form, 'clear');
    settleSwitches(form);
    const filled = row ?? (call('form', form, 'loadDefault') as Row);
    call('form', form, 'loadRow', filled);
    // Comes after loadRow: the fields as they read now are the baseline, without which loaded
    // values could pass for the user's changes.
    noteRow(form, filled);
  } finally {
    // Also after an error, or getRow would go on answering with the opened row.
    shown.isOpening = false;
  }
  call('form', form, 'status', status);
  const { onLoadSuccess } = formOptions(form);
  // Runs last, so the page's function finds the fields filled and locked, and getRow reads them.
  guard('form onLoadSuccess', form, () => onLoadSuccess?.call(form), undefined);
}
