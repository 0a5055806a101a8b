// The database that holds the system's own tables. Another one means another console.
import $ from 'jquery';
import { design } from '../../designer/support/request';
import { call } from '../../kit/desktop/control';
import { alert } from '../../kit/desktop/messages';
import { askBeforeClose } from './asking';
import { checkForm } from './form';
import { dialog } from './tree';

$(document).on('input change', '#formAdmin input', () => askBeforeClose(dialog(), () => true));

export function saveAdmin(): void {
  checkForm($('#formAdmin'), (fields) => {
    const key = call('textbox', $('#key'), 'getValue');
    const done = (refusal: string): void => {
      if (refusal) {
        void alert(refusal, { icon: 'error' });
        return;
      }
      askBeforeClose(dialog(), () => false);
      window.location.assign('../design');
    };
    design({ type: 'database', mode: 'saveAdmin', key, datas: [{ setting: 'system', ...fields }] }, { progress: 'saving', done });
  });
}
