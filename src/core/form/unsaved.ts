// What in the page's forms nobody has saved: whoever wants to leave the page asks. Their details' grids answer for themselves.
import $ from 'jquery';
import { isChanged } from '../../data/recordform/record';
import { mayHoldUnsaved } from '../../data/unsaved';
import { fieldsOf, typingIn } from './fields';
import { formState, isDialog } from './state';

function holdsUnsaved(element: HTMLElement): boolean {
  const state = formState(element);
  const { status, remoteName } = state?.options ?? {};
  const isOpen = !isDialog(element) || element.classList.contains('in');
  if (state?.record.saving) return true;
  if (!state || !remoteName || !isOpen || !status || status === 'view') return false;
  return !!typingIn($(element)) || isChanged(fieldsOf($(element)));
}

mayHoldUnsaved(() => $<HTMLElement>('.bootstrap-form').get().some(holdsUnsaved));
