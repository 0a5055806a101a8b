// Dialogs over dialogs: the newest stands on top and keeps the focus, and the one below works on when it has gone.
import $ from 'jquery';
import { giveBackFocus } from '../focus';
import { openDialogs } from './dialogs';

const BASE = 1050;
const STEP = 20;
const SCROLLBAR = 17;
const MESSAGE = 'alertModal';

interface Shown {
  isShown?: boolean;
  $backdrop?: JQuery | null;
  enforceFocus(): void;
}
const stateOf = (dialog: Element): Shown | undefined => $(dialog).data('bs.modal');

/** Where the keyboard goes back to: not into a dialog that is on its way out, but to where that one would have brought it. */
function focusNow(): Element | null {
  const from = $(document.activeElement as HTMLElement).closest('.modal');
  return from.length && !stateOf(from[0])?.isShown ? (from.data('focusBefore') as Element | null) : document.activeElement;
}

function place(dialog: HTMLElement, height: number): void {
  $(dialog).css('z-index', height);
  // The backdrop is made right after the event.
  window.setTimeout(() => stateOf(dialog)?.$backdrop?.css('z-index', height - STEP / 2));
}

/** Messages that have not been read yet: what a late answer opens comes in below them. */
const unread = (opened: HTMLElement): HTMLElement[] =>
  opened.id === MESSAGE ? [] : openDialogs().filter((dialog) => dialog !== opened && dialog.id === MESSAGE);

$(document).on('show.bs.modal', '.modal', function (event) {
  if (event.target !== this) return;
  const above = unread(this);
  const height = BASE + STEP * (openDialogs().length - above.length);
  $(this).data('focusBefore', focusNow());
  for (const [i, dialog] of [this, ...above].entries()) place(dialog, height + i * STEP);
});

$(document).on('shown.bs.modal', '.modal', function (event) {
  const message = event.target === this ? unread(this).pop() : undefined;
  if (!message) return;
  stateOf(message)?.enforceFocus();
  $(message).triggerHandler('shown.bs.modal'); // its keyboard is back where it was
});

$(document).on('hidden.bs.modal', '.modal', function (event) {
  if (event.target !== this) return;
  const below = openDialogs().pop();
  if (below) {
    $(document.body).addClass('modal-open').css('padding-right', SCROLLBAR);
    stateOf(below)?.enforceFocus();
  }
  giveBackFocus($(this).data('focusBefore') as Element | undefined, below);
});
