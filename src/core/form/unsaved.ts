// What in the page's forms nobody has saved: whoever wants to leave the page asks. Their details' grids answer for themselves.
import $ from 'jquery';
import { isChanged } from '../../data/recordform/record';
import { mayHoldUnsaved } from '../../data/unsaved';
import { typingIn } from '../../kit/typing';
import { markerOf } from '../family';
import { fieldsOf } from './fields';
import { formOf, skin } from './form';
import type { Form } from './model';

/** Whether its fields read otherwise than they were filled. */
export const isEntered = (form: Form): boolean => !!typingIn(form.set) || isChanged(fieldsOf(form));

export function holdsUnsaved(element: HTMLElement): boolean {
  const form = formOf(element);
  if (!form) return false;
  const { status, remoteName } = form.options;
  const isOpen = !skin().isDialog(element) || skin().isOpen(element);
  if (form.record.saving) return true;
  if (!remoteName || !isOpen || !status || status === 'view') return false;
  return isEntered(form);
}

mayHoldUnsaved(() => $<HTMLElement>(markerOf('form')).get().some(holdsUnsaved));
