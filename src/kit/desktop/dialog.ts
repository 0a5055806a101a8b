// Dialogs: native ones, so that what lies under a modal one can't be reached, and the keyboard goes back when it closes.
import $ from 'jquery';
import { text } from '../../data/texts';
import { type Box, type BoxOptions, boxMethods, boxOf, dress, makeBox, signButton } from './box';
import { defineControl, optionsOf, start } from './control';
import { addLayer, firstPlace, notePlace } from './layers';
import { type OpeningOptions, tellPage } from './panel';
import { followPointer } from './pointer';

export interface DialogOptions extends BoxOptions, OpeningOptions {
  /** Nothing else on the page can be used until it closes. */
  modal?: boolean;
  /** @internal It has come by itself while somebody types: the keyboard stays where it is. */
  beside?: boolean;
  /** `false` keeps it from being moved by its heading. */
  draggable?: boolean;
  /** `false` keeps the user from closing it by Escape or the sign in its heading. */
  closable?: boolean;
  /** Where its left edge stands in the window, in pixels; in the middle without it. */
  left?: number;
  /** Where its upper edge stands in the window, in pixels. */
  top?: number;
  /** The user wants to close it by Escape or the sign in its heading; `false` as its answer keeps it open. */
  onDismiss?(this: HTMLElement): boolean | undefined;
}

const optionsFor = (body: Element): DialogOptions => optionsOf<DialogOptions>(body, 'dialog') ?? {};
const nativeOf = (body: Element): HTMLDialogElement | undefined => boxOf(body)?.outer as HTMLDialogElement | undefined;

/** What of its head must stay in the window. */
const GRIP = 60;

function setPlace(dialog: HTMLElement, { left, top }: Pick<DialogOptions, 'left' | 'top'>): void {
  if (left === undefined && top === undefined) return;
  const { width } = dialog.getBoundingClientRect();
  const x = Math.max(GRIP - width, Math.min(left ?? 0, window.innerWidth - GRIP));
  const y = Math.max(0, Math.min(top ?? 0, window.innerHeight - GRIP / 2));
  $(dialog).css({ margin: 0, left: x, top: y });
}

$(window).on('resize', () => {
  for (const body of $('dialog[open] > .panel-body').get()) setPlace(nativeOf(body) as HTMLElement, optionsFor(body));
});

function letDrag(body: HTMLElement, { head, outer }: Box): void {
  head.addEventListener('pointerdown', (down) => {
    if (down.button || optionsFor(body).draggable === false || (down.target as Element).closest('button, input, select, a')) return;
    const { left, top } = outer.getBoundingClientRect();
    followPointer(down, (x, y) => methods.move($(body), { left: left + x, top: top + y }));
  });
}

/** Those that cover nothing lie in the order in which they were used last. */
let front = 10;
const bringForward = (dialog: HTMLElement): void => void $(dialog).css('z-index', ++front);

function build(body: HTMLElement): Box {
  const box = makeBox(body, 'dialog');
  const { outer, head } = box;
  const close = signButton({ iconCls: 'icon-close', text: text('close'), handler: () => dismiss(body) });
  $(outer).addClass('dialog').attr('tabindex', -1).appendTo(document.body);
  $(head).append(close.addClass('dialog-close'));
  outer.addEventListener('pointerdown', () => bringForward(outer));
  // Browsers have ways of their own to close it, such as a gesture, and may not ask.
  outer.addEventListener('cancel', (event) => {
    if (event.target !== outer) return;
    event.preventDefault();
    dismiss(body);
  });
  outer.addEventListener('close', () => {
    if (ends.has(body) && !(outer as HTMLDialogElement).open) end(body);
  });
  letDrag(body, box);
  return box;
}

/** As a user does: by its sign, by Escape, or a way of the browser's own. */
function dismiss(body: HTMLElement): void {
  if (optionsFor(body).closable !== false && tellPage('dialog', body, 'onDismiss') !== false) methods.close($(body));
}

/** What ends the stay of each open dialog over the page. */
const ends = new WeakMap<Element, () => void>();

function begin(body: HTMLElement, dialog: HTMLDialogElement, options: DialogOptions): void {
  const goBack = notePlace();
  // Beside an open modal dialog only another such one can be used.
  if (options.beside) {
    // Safari may leave the keyboard in a dialog that has closed: nobody would see it there.
    (document.activeElement?.closest('dialog[open]') ?? document.body).append(dialog);
    dialog.open = true; // `show` would take the keyboard
  } else if (options.modal || document.querySelector('dialog:modal')) dialog.showModal();
  else dialog.show();
  bringForward(dialog);
  setPlace(dialog, options);
  const leave = addLayer(() => dismiss(body));
  ends.set(body, () => {
    leave();
    goBack();
  });
  if (!options.beside) (firstPlace(body) ?? firstPlace(boxOf(body)?.foot) ?? dialog).focus({ preventScroll: true });
  tellPage('dialog', body, 'onOpen');
}

function end(body: HTMLElement): void {
  optionsFor(body).closed = true;
  ends.get(body)?.();
  ends.delete(body);
  tellPage('dialog', body, 'onClose');
}

function show(body: HTMLElement, options: DialogOptions): void {
  const box = boxOf(body) ?? build(body);
  const dialog = box.outer as HTMLDialogElement;
  dress(box, options);
  $(dialog).toggleClass('dialog-beside', !!options.beside);
  $(box.head)
    .toggleClass('dialog-grip', options.draggable !== false)
    .children('.dialog-close')
    .prop('hidden', options.closable === false);
  if (options.closable !== false) box.head.hidden = false;
  const title = $(box.head).children('.panel-title').text().trim();
  if (title) $(dialog).attr('aria-label', title);
  if (!options.closed && !dialog.open) begin(body, dialog, options);
}

const methods = {
  ...boxMethods<DialogOptions>('dialog'),
  open: (set: JQuery): void => start('dialog', set, { closed: false }),
  close(set: JQuery): void {
    for (const body of set.get()) {
      const dialog = nativeOf(body);
      if (!dialog?.open || tellPage('dialog', body, 'onBeforeClose') === false) continue;
      dialog.close();
      end(body);
    }
  },
  /** Moves it to another place in the window: `{left:20,top:20}`. */
  move(set: JQuery, place: Pick<DialogOptions, 'left' | 'top'>): void {
    for (const body of set.get()) {
      const dialog = nativeOf(body);
      if (dialog) setPlace(dialog, Object.assign(optionsFor(body), place));
    }
  },
  /** Takes it out of the page with all that it holds; `onClose` doesn't hear of it. */
  destroy(set: JQuery): void {
    for (const body of set.get()) {
      nativeOf(body)?.remove();
      ends.get(body)?.();
      ends.delete(body);
    }
  },
};

defineControl('dialog', { show, methods });

/** A dialog of the caller's own, gone from the page when it closes. */
export function openDialog(options: DialogOptions): JQuery {
  const body = $('<div></div>');
  const { onClose } = options;
  start('dialog', body, {
    modal: true,
    ...options,
    onClose(this: HTMLElement) {
      methods.destroy(body);
      onClose?.call(this);
    },
  });
  return body;
}

declare module './control' {
  interface Controls {
    dialog: typeof methods;
  }
}
