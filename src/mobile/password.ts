// The page on which users change their password. The page's own script binds the buttons.
import $ from 'jquery';
import { send } from '../platform/requests';
import { handlerAddress } from '../platform/settings';
import { local } from '../platform/storage';
import { kit } from './kit';
import { messageOf } from './messages';
import { call, createControl } from './registry';

/**
 * The misspelled keys are the ones that initialize reads; renaming one here alone would leave a
 * text undefined. The texts are looked up at the time of use.
 */
const defaults = {
  okText: 'OK',
  cancelText: 'Cancel',
  oldPassowrdText: 'Old Password',
  newPassowrdText: 'New Password',
  confirmPassowrdText: 'Confirm Password',
  notMatchText: 'Password not match.',
  failedText: 'Password modified failed.',
  successedText: 'Password modified successfully.',
};

/**
 * The buttons are sought in the whole document, the three inputs inside the element.
 */
function initialize(element: JQuery): void {
  const { okText, cancelText, oldPassowrdText, newPassowrdText, confirmPassowrdText } = defaults;
  call('setText', $('a.ok'), okText);
  call('setText', $('a.cancel'), cancelText);
  const texts = { opassword: oldPassowrdText, npassword: newPassowrdText, cpassword: confirmPassowrdText };
  for (const [name, text] of Object.entries(texts)) element.find(`#${name}`).attr('placeholder', text);
}

/**
 * One flag for the whole page: a second press sends nothing while a request is out.
 */
let isUnderWay = false;

function change(set: JQuery): void {
  const fields = set.first().find('#opassword, #npassword, #cpassword');
  // A field that is not there reads as empty text.
  const read = (name: string): string => `${fields.filter(`#${name}`).val() ?? ''}`;
  if (!set.length || isUnderWay) return;
  // Compared before the flag is set, so this return leaves the next press free. Two empty
  // passwords are equal and are sent.
  if (read('npassword') !== read('cpassword')) {
    window.alert(defaults.notMatchText);
    return;
  }
  isUnderWay = true;
  const end = kit().showLoading({ isBlocking: true });
  const person = { UserID: local.get('userID'), OPassword: read('opassword'), NPassword: read('npassword') };
  send(`${handlerAddress('SystemHandle.ashx')}?Type=ChangePassword`, person, {
    success(answer) {
      // The answer "o" means done. "e" and an empty answer give the general text, and anything
      // else is shown to the user as it came.
      if (answer !== 'o') {
        window.alert(answer === 'e' || !answer ? defaults.failedText : answer);
        return;
      }
      fields.val('');
      window.alert(defaults.successedText);
      kit().changePage('main.html', { transition: 'slide', isReverse: true });
    },
    failure: (request) => window.alert(messageOf(request)),
    // Without this reset, change would return early until the page is loaded again.
    completion() {
      isUnderWay = false;
      end();
    },
  });
}

createControl('changePassword', { marker: 'tarn-password', defaults, methods: { initialize, change } });
