// Whatever takes the open page off the screen asks first when the user has entered something there that is not saved.
import { text } from '../data/texts';
import { hasUnsaved, leavingQuestion, type Question } from '../data/unsaved';
import { phone } from '../platform/phone';
import { leaveFreely } from './waysOut';

const YES = 2;
let asks = false;

/** Goes on at once where there is no question, or when the user agrees to give up what he has entered. */
export function askFirst(question: Question | undefined, then: () => void): void {
  if (!question) {
    then();
    return;
  }
  if (asks) return;
  asks = true;
  phone()
    .dialogs.confirm(text(question), [text('No'), text('Yes')])
    .finally(() => {
      asks = false;
    })
    .then((answer) => {
      if (answer === YES) then();
    })
    .catch(console.error);
}

export function leavePage(then: () => void): void {
  if (hasUnsaved()) askFirst(leavingQuestion() ?? 'leaveUnsaved', () => leaveFreely(then));
  else then();
}

/** Another page takes the place of this one. */
export const leaveFor = (address: string): void => leavePage(() => window.location.assign(address));
