// The database that holds the system's own tables. Another one means another console.
import $ from 'jquery';
import { askServer } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { call } from '../../kit/desktop/control';
import { type Field, fieldsOf } from '../../kit/desktop/fields/form';
import { alert } from '../../kit/desktop/messages';
import { askBeforeClose, askOnPage } from './asking';
import { checkForm } from './form';
import { dialog } from './tree';

/**
 * Saves the form of the system's own database: checkForm hands over the entered fields, they go
 * out as one record together with the key, and then a text in the answer is shown as a refusal,
 * while an empty one leads on to the design page.
 */
const form = (): JQuery => $('#formAdmin');
/** The page comes with the values in its markup. */
const isChanged = ({ element, read }: Field): boolean => read() !== (element as HTMLInputElement).defaultValue;
askOnPage('#formAdmin', () => fieldsOf(form()).some(isChanged));

export function saveAdmin(): void {
  checkForm(form(), (fields) => {
    const key = call('textbox', $('#key'), 'getValue');
    const done = (refusal: string): void => {
      if (refusal) {
        void alert(refusal, { icon: 'error' });
        return;
      }
      // The saved fields still differ from their markup, so the question about unsaved input has
      // to be off before the page is left.
      askBeforeClose(dialog(), () => false);
      window.location.assign('../design');
    };
    const datas = [{ setting: 'system', ...fields }];
    askServer({ type: 'database', mode: 'saveAdmin', key, datas }, { progress: 'saving', done, failed: tellUnsaved });
  });
}
