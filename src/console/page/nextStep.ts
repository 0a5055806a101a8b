// What has just been made leads on: its tab offers the next of the steps from a table to a running page, with all that is known filled in.
import $ from 'jquery';
import { text } from '../../data/texts';
import { ownWords } from '../../designer/support/words';
import { signButton } from '../../kit/desktop/box';
import { start } from '../../kit/desktop/control';
import type { Command } from '../definition';
import type { NewPage } from '../newPage';
import { databaseNote } from './chosen';
import { design, install } from './design';
import { openWizard, wizardHasDone } from './wizards';

/** The folder whose wizard comes next, or the end of the way. */
type Step = 'server' | 'bootstrap' | 'run';

const STEPS: Record<Step, readonly [caption: string, iconCls: string, words: string]> = {
  server: ['New module', 'icon-wizard', 'The module says which rows pages may read and save.'],
  bootstrap: ['New page', 'icon-wizard', 'A list with a form, for every size of screen.'],
  run: ['Run', 'icon-run', 'The page stands in the menu under “New pages”, on phones too.'],
};

/** What had the keyboard may have gone. It is free once nothing lies over the page any more, such as the box that tells of a reading. */
function restAt(button: JQuery): void {
  const over = document.querySelector('dialog:modal');
  if (over) over.addEventListener('close', () => restAt(button), { once: true });
  else if (document.activeElement === document.body) button.trigger('focus');
}

/** `known` is what the step begins with: the table of a module, or the command of a page. `told` stands in place of the step's own words. */
export function offerStep(panel: JQuery, step: Step, known?: string, told?: string): void {
  const [caption, iconCls, words] = STEPS[step];
  const bar = $('<div class="next-step"></div>');
  const leave = (): void => void bar.remove();
  const onclick = (): void => {
    if (step !== 'run') openWizard(step, known, leave);
    else {
      leave();
      design.onRunClick();
    }
  };
  const button = $('<button type="button"></button>').val(step);
  start('linkbutton', button, { text: ownWords(caption), iconCls, main: true, onclick });
  const close = signButton({ iconCls: 'icon-close', text: text('close'), handler: leave });
  panel.children('.next-step').remove();
  bar.append(button, $('<span role="status"></span>').text(`${ownWords(told ?? words)} ${databaseNote()}`.trim()), close).prependTo(panel);
  restAt(button);
}

/** A table has been made. Who has forgotten its key learns now what that means, and no more once he has marked one. */
export function offerModule(panel: JQuery, table: string, hasKey: boolean): void {
  const told = 'Without a key pages can show these rows, but not change them: choose its column, press Key, and save.';
  offerStep(panel, 'server', table, hasKey ? undefined : told);
}

/** A wizard has stored a page, whose tab is open now. */
export function leadOn(panel: JQuery, { kind, name, definition: { controls } }: NewPage): void {
  wizardHasDone();
  const command = controls.find(({ type }) => type === 'tarncommand') as Command | undefined;
  if (command) offerStep(panel, 'bootstrap', `${name}.${command.id}`);
  else if (kind !== 'report') offerStep(panel, 'run');
}

const handlers = {
  /** The same steps on the home tab; each button's value names its own. One that is offered elsewhere goes on from there. */
  onStepClick(this: HTMLButtonElement): void {
    const offered = $('.next-step > button').filter((_, button) => (button as HTMLButtonElement).value === this.value);
    if (offered.length) offered.last().trigger('click');
    else if (this.value === 'table') design.editSchema();
    else openWizard(this.value);
  },
};
install(handlers);

type Handlers = typeof handlers;

declare module './design' {
  interface Design extends Handlers {}
}
