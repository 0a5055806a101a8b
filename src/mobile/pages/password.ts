// The page on which users change their password. The page's own script binds the buttons.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import { send } from '../../platform/requests';
import { handlerAddress } from '../../platform/settings';
import { local } from '../../platform/storage';
import { kit } from '../control/kit';
import { setCaption } from '../control/markup';
import { createControl } from '../control/registry';
import { showFailure } from '../texts/messages';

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

let underWay = 0;
/** The new password of a change that got no answer: it may be in force by now. */
let unsure: string | undefined;

interface Change {
  UserID: string;
  OPassword: string;
  NPassword: string;
}

/** The old password is refused when a change was made whose answer got lost. Then the new one opens the door. */
const mayBeMade = ({ OPassword, NPassword }: Change): boolean => NPassword === unsure && OPassword !== unsure;

function request(change: Change, changed: () => void): void {
  underWay += 1;
  const end = kit().showLoading({ isBlocking: true });
  send(
    `${handlerAddress('SystemHandle.ashx')}?Type=ChangePassword`,
    { ...change },
    {
      success(answer) {
        if (answer === 'o') changed();
        else if (answer === 'e' && mayBeMade(change)) request({ ...change, OPassword: change.NPassword }, changed);
        else window.alert(answer === 'e' || !answer ? defaults.failedText : answer);
      },
      failure(failed) {
        if (isUnanswered(failed)) unsure = change.NPassword;
        showFailure(failed, (message) => window.alert(message));
      },
      completion() {
        underWay -= 1;
        end();
      },
    },
  );
}

/** Changes the password, and leads to the menu. */
function change(set: JQuery): void {
  const fields = set.first().find('#opassword, #npassword, #cpassword');
  const read = (name: string): string => `${fields.filter(`#${name}`).val() ?? ''}`;
  if (!set.length || underWay) return;
  if (read('npassword') !== read('cpassword')) {
    window.alert(defaults.notMatchText);
    return;
  }
  request({ UserID: local.get('userID'), OPassword: read('opassword'), NPassword: read('npassword') }, () => {
    unsure = undefined;
    fields.val('');
    window.alert(defaults.successedText);
    kit().changePage('main.html', { transition: 'slide', isReverse: true });
  });
}

const control = createControl('changePassword', { marker: 'tarn-password', defaults, methods: { initialize, change } });

declare module '../control/registry' {
  interface Controls {
    changePassword: typeof control;
  }
}
