// What in the page's forms nobody has saved: whoever wants to leave the page asks. Their details' grids answer for themselves.
import $ from 'jquery';
import { isChanged } from '../../data/recordform/record';
import { text } from '../../data/texts';
import { mayHoldUnsaved } from '../../data/unsaved';
import { typingIn } from '../../kit/typing';
import { gridsOf, withDetails } from '../datagrid/grid';
import { holdsUnsaved as isGridUnsaved } from '../datagrid/unsaved';
import { markerOf } from '../family';
import { fieldsOf } from './fields';
import { formOf, related, skin } from './form';
import type { Form } from './model';

/** Whether its fields read otherwise than they were filled. */
export const isEntered = (form: Form): boolean => !!typingIn(form.set) || isChanged(fieldsOf(form));

export const isOnScreen = ({ element }: Form): boolean => !skin().isDialog(element) || skin().isOpen(element);

function holdsUnsaved(form: Form): boolean {
  const { status, remoteName } = form.options;
  if (form.record.saving) return true;
  if (!remoteName || !isOnScreen(form) || !status || status === 'view') return false;
  return isEntered(form);
}

/** The same with its details. */
export const isUnsaved = (form: Form): boolean =>
  holdsUnsaved(form) || gridsOf(related(form, 'getDetailGrid')).flatMap(withDetails).some(isGridUnsaved);

/** Opens another record there. What somebody has entered in a form that stands beside its list is saved or given up first. */
export function whenFree(element: Element | undefined, open: () => void): void {
  const form = formOf(element);
  if (!form || skin().isDialog(form.element) || !isUnsaved(form)) open();
  else if (form.record.saving) form.record.wanted = () => whenFree(element, open);
  else $.alert(text('saveData'), 'warning');
}

mayHoldUnsaved(() =>
  $(markerOf('form'))
    .get()
    .flatMap((element) => formOf(element) ?? [])
    .some(holdsUnsaved),
);
