// The pages of a wizard, one tab each.
import $ from 'jquery';
import { caption } from '../../designer/support/words';
import { call, start } from '../../kit/desktop/control';
import { firstPlace } from '../../kit/desktop/layers';
import { save } from './save';

const tabs = (): JQuery => $('#tabClient');

/**
 * The selected tab is asked for again after the step, so that the focus lands in the page now
 * shown and not in the one just left.
 */
function go(step: number): void {
  const at = call('tabs', tabs(), 'indexOf', call('tabs', tabs(), 'selected'));
  call('tabs', tabs(), 'select', at + step);
  firstPlace(call('tabs', tabs(), 'selected')[0])?.focus();
}

export const previousPage = (): void => go(-1);

export function nextPage(): void {
  if (call('form', $('#formclient'), 'validate')) go(1);
}

export const hasDetail = (): boolean => !$('#tabClient .wizard-detail').prop('hidden');

/** Whether the page of the details follows that of the master, or nothing more. */
export function enableDetail(isEnabled: boolean): void {
  // The details are the last tab. Its state, the mark that hasDetail reads and the button of the
  // master page have to change together, or Next would lead to a disabled tab.
  const [last] = call('tabs', tabs(), 'panels').get().slice(-1);
  call('tabs', tabs(), 'update', { tab: last, disabled: !isEnabled });
  $('#tabClient .wizard-detail').prop('hidden', !isEnabled);
  start('linkbutton', $('#buttonMaster'), {
    text: caption(isEnabled ? 'next' : 'done'),
    onclick: isEnabled ? nextPage : () => save('client'),
  });
}
