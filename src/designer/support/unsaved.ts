// The questions before work goes: what nobody has saved, and what something else takes the place of.
import $ from 'jquery';
import { mayHoldUnsaved } from '../../data/unsaved';
import { confirm, mayDrop } from '../../kit/desktop/messages';
import { ownWords } from './words';

const answers = new WeakMap<Element, () => boolean>();
export const holdsUnsaved = (dialog: Element): boolean => !!answers.get(dialog)?.();

/** As long as the dialog is open, whoever leaves the page is asked when it `isUnsaved`. A second call replaces the answer of the first. */
export const mayHold = (dialog: JQuery, isUnsaved: () => boolean): void =>
  void dialog.get().forEach((body) => void answers.set(body, isUnsaved));

mayHoldUnsaved(() => $('dialog[open] > .panel-body').get().some(holdsUnsaved));

/** Goes on at once when there is nothing to lose, else when the user agrees; `stay` runs when he doesn't. */
export function mayLose(isUnsaved: boolean, goOn: () => void, stay?: () => void): void {
  if (!isUnsaved) goOn();
  else void mayDrop('leaveUnsaved').then((agrees) => (agrees ? goOn() : stay?.()));
}

/** `told` says what else goes with it. */
export const mayOverwrite = (question: string, told = ''): Promise<boolean> =>
  confirm([question, told].filter(Boolean).join('\n'), { icon: 'warning', answers: { yes: ownWords('Overwrite') }, loses: true });
