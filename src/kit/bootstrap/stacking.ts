// Dialogs over dialogs: the newest stands on top and keeps the focus, and the one below works on when it has gone.
import $ from 'jquery';
import { giveBackFocus } from '../focus';
import { openDialogs } from './dialogs';

const BASE = 1050;
const STEP = 20;
const SCROLLBAR = 17;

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

$(document).on('show.bs.modal', '.modal', function (event) {
  if (event.target !== this) return;
  const height = BASE + STEP * openDialogs().length;
  $(this).css('z-index', height).data('focusBefore', focusNow());
  // The backdrop is made right after this event.
  window.setTimeout(() => stateOf(this)?.$backdrop?.css('z-index', height - STEP / 2));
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
