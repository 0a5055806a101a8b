// The buttons over a grid or form: each names an operation of its control, or else a function of the page.

import $ from 'jquery';
import { escapeText } from '../data/markup';
import { wordFor } from '../data/texts';
import type { ButtonOptions } from '../kit/desktop/button';
import { call, controlNamed, extendControl, optionsOf } from '../kit/desktop/control';
import { found } from '../kit/desktop/grid/grid';
import { marked } from '../kit/desktop/names';
import { appliesAtOnce, gridsOf } from './grid/grid';
import { page } from './page';

extendControl('linkbutton', {
  /** Shows a text that may hold markup. */
  updateText: (set: JQuery, markup: string): void => void set.children('.button-text').html(markup),
});

/** A button written in English shows the word in the user's language. */
function translate(button: HTMLElement): void {
  const word = (optionsOf<ButtonOptions>(button, 'linkbutton')?.text ?? button.textContent ?? '').trim();
  const own = wordFor(word);
  if (own !== word) controlNamed('linkbutton')?.call($(button), 'updateText', escapeText(own));
}

const SAVES = 'is-saving';
/** Whether it is there and can be pressed. */
export const isOffered = (button: HTMLElement): boolean =>
  button.getClientRects().length > 0 && button.getAttribute('aria-disabled') !== 'true';

/** The nearest button that saves; behind an open dialog there is none. */
function savingButton(): HTMLElement | undefined {
  for (let part = document.activeElement; part; part = part.parentElement) {
    const button = [...part.querySelectorAll<HTMLElement>(`.${SAVES}`)].find(isOffered);
    if (button || part.tagName === 'DIALOG') return button;
  }
  return undefined;
}

/** Whether a bar has a button that saves. */
export const offersSaving = (bar: unknown): boolean => found(bar).find<HTMLElement>(`.${SAVES}`).get().some(isOffered);

/** Ctrl+S saves. A list without such a button saves its rows by itself as soon as their edits end, but for those that it could not store. */
document.addEventListener('keydown', (event) => {
  if (event.key.toLowerCase() !== 's' || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
  event.preventDefault();
  const button = savingButton();
  const part = $(document.activeElement ?? []).closest('.datagrid, dialog, body');
  if (button) button.click();
  else for (const grid of gridsOf(part.find('.datagrid-main'))) call('datagrid', grid.element, appliesAtOnce(grid) ? 'submit' : 'endEdit');
});

/** Marks a button as one that saves. */
export const markSaving = (button: JQuery): void => void button.addClass(SAVES).attr({ title: 'Ctrl+S', 'aria-keyshortcuts': 'Control+S' });

/** What an operation asks the user first when it is a button that runs it. */
type Questions = Record<string, (go: () => void) => void>;

/** Binds the buttons of a bar to their control; those that it had before are forgotten. */
export function bindToolbar(bar: JQuery, control: 'datagrid' | 'form', owner: JQuery, questions: Questions = {}): void {
  const buttons = bar.find(marked('linkbutton'));
  buttons.get().forEach(translate);
  markSaving(buttons.filter((_, button) => optionsOf<ButtonOptions>(button, 'linkbutton')?.onclick === 'submit'));
  bar.off('click.toolbar').on('click.toolbar', marked('linkbutton'), ({ currentTarget }) => {
    const { onclick } = optionsOf<ButtonOptions>(currentTarget, 'linkbutton') ?? {};
    if (typeof onclick !== 'string') return;
    const type = controlNamed(control);
    const run = (): void => void type?.call(owner, onclick);
    if (type && onclick in type.methods) (questions[onclick] ?? ((go) => go()))(run);
    else page.callFunction(onclick, undefined, owner);
  });
}
