// Changes that wait on this device, in a page made for phones: whoever logs off is asked whether he means it. Comes when such a page tells of them.
import { text } from '../../data/texts';
import { phone } from '../../platform/phone';
import { local } from '../../platform/storage';
import { goingOnTexts } from '../strings/goingOn';

const YES = 2;

/** `then` follows when the user agrees. */
export function askUnsent(count: number, then: () => void): void {
  const question = goingOnTexts(local.get('langCode') || navigator.language).unsent.replace('{0}', `${count}`);
  phone()
    .dialogs.confirm(question, [text('No'), text('Yes')])
    .then((answer) => answer === YES && then())
    .catch(console.error);
}
