// The questions before work goes: what nobody has saved, and what something else takes the place of.
import { confirm, mayDrop } from '../../kit/desktop/messages';
import { ownWords } from './words';

/** Goes on at once when there is nothing to lose, else when the user agrees; `stay` runs when he doesn't. */
export function mayLose(isUnsaved: boolean, goOn: () => void, stay?: () => void): void {
  if (!isUnsaved) goOn();
  else void mayDrop('leaveUnsaved').then((agrees) => (agrees ? goOn() : stay?.()));
}

export const mayOverwrite = (question: string): Promise<boolean> =>
  confirm(question, { icon: 'warning', answers: { yes: ownWords('Overwrite') }, loses: true });
