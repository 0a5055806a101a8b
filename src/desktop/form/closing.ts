// How a form lets go of its row: the lock goes back, and what nobody has saved is not dropped unasked.
import { isChanged, isViewed } from '../../data/recordform/record';
import { keysOf, type Row } from '../../data/records';
import { hasDetails } from '../../data/rowset/waiting';
import { text } from '../../data/texts';
import { call } from '../../kit/desktop/control';
import { typingIn } from '../../kit/typing';
import { gridsOf, optionsFor, withDetails } from '../grid/grid';
import { leaveDetails } from '../grid/leaving';
import { holdsUnsaved } from '../grid/unsaved';
import { page } from '../page';
import { type Form, fieldsOf, isDialog, related, tell } from './form';

export const isEdited = ({ options: { status } }: Form): boolean => status !== undefined && !isViewed(status);

/** Whether stored records are locked while the form edits them. */
export function isLocking(form: Form): boolean {
  const [grid] = gridsOf(related(form, 'getViewGrid'));
  return !!(grid ? optionsFor(grid) : form.options).recordLock;
}

/** Gives back the lock of the record in edit, unless its grid still has a change of it to save. */
export function unlock(form: Form, row?: Row): void {
  const { remoteName = '', keys = '', status } = form.options;
  if (!isLocking(form) || status !== 'updated' || form.record.isNew) return; // one that waits in its grid has no lock
  if (form.lock && form.lock.state !== 'granted') return; // it goes back when it comes too late
  const [grid] = gridsOf(related(form, 'getViewGrid'));
  const { opened } = form.record;
  if (row || !grid?.set.lockedRows.includes(opened)) {
    // The row's keys as they were opened: a field may show them in another form.
    const current = row ?? { ...call('form', form.set, 'getRow'), ...keysOf(opened, keys) };
    page.removeLock(remoteName, keys, [current], () => undefined);
  } else if (!grid.set.keepsLock(opened)) grid.set.unlock([opened]);
}

const detailsOf = (form: Form) => gridsOf(related(form, 'getDetailGrid')).flatMap(withDetails);

/**
 * The same, and the record is only looked at from then on: whatever closes the form next has nothing to give back. What its details hold is
 * dropped with their locks, or waits with the record in its grid.
 */
export function release(form: Form): void {
  call('form', form.set, 'removeLock');
  if (isEdited(form) && !hasDetails(form.record.opened)) for (const { set } of detailsOf(form)) set.unlock(set.lockedRows);
  form.options.status = 'view';
}

/** Takes the form off the screen, or shows its row to look at where it has a place of its own. */
export function closeForm(form: Form): void {
  if (isDialog(form)) {
    call('dialog', form.set, 'close');
    return;
  }
  release(form); // as a dialog does when it closes
  call('form', form.set, 'status', 'view');
  if (form.options.mode !== 'switch') return;
  call('panel', form.set, 'close');
  call('datagrid', related(form, 'getViewGrid'), 'show');
  form.goBack?.();
}

/** The user gives up. A record that is shown beside its list, or alone, is shown again as it is stored. */
export function cancel(form: Form): void {
  form.record.giveUp();
  if (form.record.saving) return; // it is on its way to the server
  const grids = related(form, 'getViewGrid');
  if (isDialog(form)) call('dialog', form.set, 'close');
  else {
    release(form);
    if (form.options.mode === 'switch') closeForm(form);
    else if (!grids.length) call('form', form.set, 'reload');
    else if (call('datagrid', grids, 'getSelected')) call('datagrid', grids, 'viewRow');
    else call('form', form.set, 'open', { row: {}, status: 'view' });
  }
  tell(form, 'onCancel');
}

/** Whether the user has entered something that is not saved yet, in the form or in its details. */
export const isUnsaved = (form: Form): boolean =>
  form.record.saving || (isEdited(form) && (!!typingIn(form.set) || isChanged(fieldsOf(form)) || detailsOf(form).some(holdsUnsaved)));

/** An untouched edit ends, and gives its lock back. */
export function leave(form: Form, then: () => void): void {
  const { record } = form;
  if (record.saving) record.wanted = () => leave(form, then);
  else if (isUnsaved(form)) page.alert(text('saveData'), 'warning');
  else if (!isEdited(form)) then();
  else
    leaveDetails(form.element.id, () => {
      release(form);
      call('form', form.set, 'status', 'view');
      then();
    });
}

/** The record that the form edits. */
export const editedIn = (form: Form): Row | undefined => (isEdited(form) || form.record.saving ? form.record.opened : undefined);
