// Dialogs over dialogs: the newest stands on top and keeps the focus, and the one below works on when it has gone.
import $ from 'jquery';
import { openDialogs } from './dialogs';

const BASE = 1050;
const STEP = 20;
const SCROLLBAR = 17;

interface Shown {
  $backdrop?: JQuery | null;
  enforceFocus(): void;
}
const stateOf = (dialog: Element): Shown | undefined => $(dialog).data('bs.modal');
const isTouch = (): boolean => window.matchMedia('(pointer: coarse)').matches;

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
  const before = $(this).data('focusBefore') as HTMLElement | undefined;
  // A touch screen would open its keyboard for a field.
  if (before?.isConnected && !(isTouch() && before.matches('input, textarea, select'))) before.focus({ preventScroll: true });
});
