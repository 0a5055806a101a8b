// The page on which users change their password. The page's own script binds the buttons.
import $ from 'jquery';
import { sendPassword } from '../../data/password';
import { handlerAddress } from '../../platform/settings';
import { local } from '../../platform/storage';
import { kit } from '../control/kit';
import { setCaption } from '../control/markup';
import { createControl } from '../control/registry';
import { showFailure } from '../texts/messages';

/**
 * Captions a password page and sends the old and the new password under the user ID stored on the
 * device. `change` compares the two new entries, blocks the page and hands over to `sendPassword`,
 * whose callbacks tell the outcome by alert. Only a successful change empties the fields and leads
 * to the menu.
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

function initialize(element: JQuery): void {
  const { okText, cancelText, oldPassowrdText, newPassowrdText, confirmPassowrdText } = defaults;
  setCaption($('a.ok'), okText);
  setCaption($('a.cancel'), cancelText);
  const texts = { opassword: oldPassowrdText, npassword: newPassowrdText, cpassword: confirmPassowrdText };
  for (const [name, text] of Object.entries(texts)) element.find(`#${name}`).attr('placeholder', text);
}

/**
 * Held from the request until its `end` callback. A second press in between would send an old
 * password that the first request may already have replaced.
 */
let isUnderWay = false;

/** Changes the password, and leads to the menu. */
function change(set: JQuery): void {
  const fields = set.first().find('#opassword, #npassword, #cpassword');
  // A field that the page lacks reads as empty text.
  const read = (name: string): string => `${fields.filter(`#${name}`).val() ?? ''}`;
  if (!set.length || isUnderWay) return;
  // Compared exactly, before anything is sent: `other` and `Other` do not match.
  if (read('npassword') !== read('cpassword')) {
    window.alert(defaults.notMatchText);
    return;
  }
  const end = kit().showLoading({ isBlocking: true });
  isUnderWay = true;
  const typed = { UserID: local.get('userID'), OPassword: read('opassword'), NPassword: read('npassword') };
  sendPassword(`${handlerAddress('SystemHandle.ashx')}?Type=ChangePassword`, typed, {
    end() {
      isUnderWay = false;
      end();
    },
    changed() {
      fields.val('');
      window.alert(defaults.successedText);
      kit().changePage('main.html', { transition: 'slide', isReverse: true });
    },
    // The server's own reason comes first; the general text stands in when it gives none.
    refused: (message) => window.alert(message || defaults.failedText),
    failed: (request) => showFailure(request, (message) => window.alert(message)),
  });
}

const control = createControl('changePassword', { marker: 'tarn-password', defaults, methods: { initialize, change } });

declare module '../control/registry' {
  interface Controls {
    changePassword: typeof control;
  }
}
