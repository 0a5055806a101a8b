// Whatever takes the open page off the screen asks first when the user has entered something there that is not saved.
import { text } from '../data/texts';
import { hasUnsaved, leavingQuestion } from '../data/unsaved';
import { phone } from '../platform/phone';
import { leaveFreely } from './waysOut';

const YES = 2;
let asks = false;

/** Goes on at once, or when the user agrees to give up what he has entered. */
export function leavePage(then: () => void): void {
  if (!hasUnsaved()) {
    then();
    return;
  }
  if (asks) return;
  asks = true;
  phone()
    .dialogs.confirm(text(leavingQuestion() ?? 'leaveUnsaved'), [text('No'), text('Yes')])
    .finally(() => {
      asks = false;
    })
    .then((answer) => {
      if (answer === YES) leaveFreely(then);
    })
    .catch(console.error);
}

/** Another page takes the place of this one. */
export const leaveFor = (address: string): void => leavePage(() => window.location.assign(address));
