// The question before unsaved work goes.
import { text } from '../../data/texts';
import { confirm } from '../../kit/desktop/messages';

/** Goes on at once when there is nothing to lose, else when the user agrees; `stay` runs when he doesn't. */
export function mayLose(isUnsaved: boolean, goOn: () => void, stay?: () => void): void {
  if (!isUnsaved) goOn();
  else void confirm(text('leaveUnsaved'), { icon: 'warning' }).then((agrees) => (agrees ? goOn() : stay?.()));
}
