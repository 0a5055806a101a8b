// Opens and closes dialogs of the second page kit. They may stand one over another: the top one has the focus and the keys.
import $ from 'jquery';
import { noteChange } from '../doublePress';
import { afterKey, giveBackFocus, goRound, takesKeys } from '../focus';
import type { DialogSteps } from '../skin';

/** What is used of the kit's script; the other kit's plug-ins have the same names. */
interface Kit {
  modal(call: object | 'show' | 'hide'): JQuery;
  modal(call: 'get id'): string;
}
const kit = (dialog: Element): Kit => $(dialog) as unknown as Kit;

interface State {
  steps?: DialogSteps;
  /** Closed by its own buttons alone. */
  isStrict?: boolean;
  /** Closed by a press beside it, too. */
  isQuery?: boolean;
  isReady?: boolean;
  focusBefore?: Element | null;
}
const states = new WeakMap<Element, State>();

function stateOf(dialog: Element): State {
  const state = states.get(dialog) ?? {};
  states.set(dialog, state);
  return state;
}

/** Those of a page script's own markup hear the key by themselves. */
function isByEscape(dialog: Element): boolean {
  const { isReady, isStrict, steps } = stateOf(dialog);
  return !!isReady && !isStrict && (steps?.mayDismiss?.() ?? true);
}

/** The open dialogs, the top one last. One that is fading out is no longer among them. */
let open: HTMLElement[] = [];

function arrange(): void {
  noteChange();
  open = open.filter((dialog) => dialog.isConnected);
  for (const dialog of open) {
    const isBelow = dialog !== open[open.length - 1];
    dialog.inert = isBelow;
    dialog.classList.toggle('is-below', isBelow);
  }
}

export const isOpen = (dialog: Element): boolean => open.includes(dialog as HTMLElement);

const SETTINGS = {
  allowMultiple: true,
  closable: false,
  // What follows is done here: the kit raises the keyboard on phones, and its Escape key meets dialogs twice.
  autofocus: false,
  restoreFocus: false,
  keyboardShortcuts: false,
  // A press on a button tells the page; whether the dialog closes is for the page to say.
  selector: { close: '.none', approve: '.none', deny: '.none' },
  transition: 'fade',
  duration: 150,
};

/** Whatever its own steps do, the keyboard goes on in the dialog on top. */
function arrived(dialog: HTMLElement): void {
  if (takesKeys(dialog)) return;
  stateOf(dialog).steps?.opened();
  if (open[open.length - 1] === dialog && !takesKeys(dialog)) dialog.focus({ preventScroll: true });
}

/** It stands on top from now on, whoever has opened it; `false` when it does already. */
function enter(dialog: HTMLElement): boolean {
  if (isOpen(dialog)) return false;
  finishLeaving(dialog);
  const state = stateOf(dialog);
  state.focusBefore = document.activeElement;
  state.steps?.opens();
  dialog.parentElement?.append(dialog);
  open.push(dialog);
  arrange();
  return true;
}

function leave(dialog: HTMLElement): boolean {
  if (!isOpen(dialog)) return false;
  open = open.filter((other) => other !== dialog);
  const place = document.activeElement;
  // The one that has closed just before may still hold the focus.
  const hadFocus = !place || place === document.body || dialog.contains(place) || !!place.closest('[inert]');
  dialog.inert = true; // a second press would do again what the first one did
  arrange();
  if (hadFocus) giveBackFocus(stateOf(dialog).focusBefore, open[open.length - 1]);
  return true;
}

// Those that page scripts make of their own markup would close all others, with what is entered there.
Object.assign(($.fn as unknown as { modal: { settings: object } }).modal.settings, {
  allowMultiple: true,
  onShow(this: HTMLElement) {
    enter(this);
  },
  onHide(this: HTMLElement) {
    leave(this);
  },
});

/** Also for dialogs that page scripts open by the kit's own `modal('show')`. */
export function prepare(dialog: HTMLElement): void {
  const state = stateOf(dialog);
  if (state.isReady) return;
  state.isReady = true;
  if (!dialog.hasAttribute('tabindex')) dialog.tabIndex = -1;
  kit(dialog).modal({
    ...SETTINGS,
    onShow: () => enter(dialog),
    onVisible: () => arrived(dialog),
    onHide: () => leave(dialog),
    onHidden: () => state.steps?.closed(),
  });
  // The sheet gives dialogs their size, and they keep their place in the order of the tab key. One that goes at once has no focus to take.
  const script = $(dialog).data('module-modal');
  script.refresh = script.refreshInputs = script.set.type = script.set.screenHeight = script.save.focus = () => undefined;
  // The shade goes with the last dialog, also when two close one right after the other.
  script.others.active = () => open.length > 0;
  script.others.animating = () => false;
}

export function bindDialog(dialog: HTMLElement, steps: DialogSteps): void {
  stateOf(dialog).steps = steps;
}

/** Ends at once what still fades out: the dialog, and the shade when nothing else stands on it. */
export function finishLeaving(dialog: HTMLElement): void {
  if (isOpen(dialog)) return;
  $(dialog).triggerHandler('animationend');
  if (!open.length) $(dialog).parent('.dimmer').triggerHandler('animationend');
}

/** The dialog moves to the end of the page, above those that are open. */
export function openDialog(dialog: HTMLElement, isStrict = false): void {
  Object.assign(stateOf(dialog), { isStrict, isQuery: false });
  prepare(dialog);
  kit(dialog).modal('show');
}

/** Whoever goes on typing loses nothing: the keyboard is in a form while that is still fading in. */
export function openForm(dialog: HTMLElement, isStrict = false): void {
  openDialog(dialog, isStrict);
  afterKey(() => arrived(dialog));
}

export function openQuery(dialog: HTMLElement): void {
  openForm(dialog);
  stateOf(dialog).isQuery = true;
}

export const closeDialog = (dialog: HTMLElement): void => void (isOpen(dialog) && kit(dialog).modal('hide'));

/** Takes a dialog out of the page for good. The kit's own way would take the shade from those that are still open. */
export function removeDialog(dialog: HTMLElement): void {
  open = open.filter((other) => other !== dialog);
  const id = kit(dialog).modal('get id');
  $([window, document.body, dialog.parentElement]).off(`.${id}`);
  dialog.remove();
  arrange();
}

$(document).on('keydown.dialogs', (event) => {
  const top = open[open.length - 1];
  if (!top || event.isDefaultPrevented()) return;
  if (event.key === 'Tab') goRound(top, event);
  else if (event.key === 'Escape' && isByEscape(top)) closeDialog(top);
});

$(document).on('mousedown.dialogs', '.dimmer.modals', ({ target, currentTarget }) => {
  const top = open[open.length - 1];
  if (target === currentTarget && top && stateOf(top).isQuery) closeDialog(top);
});
