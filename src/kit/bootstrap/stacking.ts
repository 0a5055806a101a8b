// Dialogs over dialogs: the newest stands on top and keeps the focus, and the one below works on when it has gone.
import $ from 'jquery';
import { giveBackFocus } from '../focus';
import { openDialogs } from './dialogs';

const BASE = 1050;
const STEP = 20;
const SCROLLBAR = 17;

interface Shown {
  $backdrop?: JQuery | null;
  enforceFocus(): void;
}
const stateOf = (dialog: Element): Shown | undefined => $(dialog).data('bs.modal');

$(document).on('show.bs.modal', '.modal', function (event) {
  if (event.target !== this) return;
  const height = BASE + STEP * openDialogs().length;
  $(this).css('z-index', height).data('focusBefore', document.activeElement);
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
  giveBackFocus($(this).data('focusBefore') as Element | undefined);
});
