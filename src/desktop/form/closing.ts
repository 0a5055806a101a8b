// How a form lets go of its row: the lock goes back, and what nobody has saved is not dropped unasked.
import { isChanged, isViewed } from '../../data/recordform/record';
import { keysOf, type Row } from '../../data/records';
import { text } from '../../data/texts';
import { call } from '../../kit/desktop/control';
import { typingIn } from '../../kit/typing';
import { gridsOf, optionsFor } from '../grid/grid';
import { isFree as isGridFree, leaveDetails } from '../grid/leaving';
import { page } from '../page';
import { boxOf, type Form, fieldsOf, isDialog, related, tell } from './form';

export const isEdited = ({ options: { status } }: Form): boolean => status !== undefined && !isViewed(status);

/** Gives back the lock of the record in edit, unless its grid still has a change of it to save. */
export function unlock(form: Form, row?: Row): void {
  const { remoteName = '', keys = '', status, recordLock } = form.options;
  const [grid] = gridsOf(related(form, 'getViewGrid'));
  const locks = grid ? optionsFor(grid).recordLock : recordLock;
  if (!locks || status !== 'updated') return;
  const { opened } = form.record;
  if (row || !grid?.set.lockedRows.includes(opened)) {
    // The row's keys as they were opened: a field may show them in another form.
    const current = row ?? { ...call('form', form.set, 'getRow'), ...keysOf(opened, keys) };
    page.removeLock(remoteName, keys, [current], () => undefined);
  } else if (!grid.set.keepsLock(opened)) grid.set.unlock([opened]);
}

/** The same, and the record is only looked at from then on: whatever closes the form next has nothing to give back. */
export function release(form: Form): void {
  unlock(form);
  form.options.status = 'view';
}

/** Takes the form off the screen, or shows its row to look at where it has a place of its own. */
export function closeForm(form: Form): void {
  if (isDialog(form)) call('dialog', form.set, 'close');
  else if (form.options.mode === 'switch') {
    call(boxOf(form), form.set, 'close');
    call('datagrid', related(form, 'getViewGrid'), 'show');
  } else call('form', form.set, 'status', 'view');
}

/** The user gives up. A record that is shown beside its list, or alone, is shown again as it is stored. */
export function cancel(form: Form): void {
  const grids = related(form, 'getViewGrid');
  form.record.giveUp();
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
function holdsEntries(form: Form): boolean {
  const details = gridsOf(related(form, 'getDetailGrid'));
  return !!typingIn(form.set) || isChanged(fieldsOf(form)) || details.some(({ set, edit }) => set.waits || !!edit);
}

export const isUnsaved = (form: Form): boolean => form.record.saving || (isEdited(form) && holdsEntries(form));

export function leave(form: Form, then: () => void): void {
  if (isUnsaved(form)) {
    page.alert(text('saveData'), 'warning');
    return;
  }
  if (isEdited(form)) {
    release(form);
    call('form', form.set, 'status', 'view');
  }
  leaveDetails(form.element.id, then);
}

export const isFree = (form: Form): boolean =>
  !isEdited(form) &&
  !form.record.saving &&
  gridsOf(related(form, 'getDetailGrid')).every((grid) => !grid.edit && !grid.set.waits && !grid.set.saves.busy && isGridFree(grid));
