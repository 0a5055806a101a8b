// A signature written with the finger. A stored one is a picture, until the user starts a fresh pad in its place.
import $ from 'jquery';
import { drawingAddress, encodeDrawing } from '../../data/fields/drawing';
import type { Drawing } from '../../data/fields/signature';
import { text } from '../../data/texts';
import { begin, type Control, createObj, optionsOf, stateOf } from '../../kit/control/registry';
import { preparePad, startPad } from '../../kit/pad';

export interface SignatureOptions {
  /** The height of the pad, in pixels or as a text such as "10em"; 160 pixels without it. */
  height?: number | string;
  /** The colour of the pad. */
  background?: string;
  /** The colour of the pen. */
  color?: string;
}

interface State {
  options: SignatureOptions;
  box: HTMLElement;
  /** The drawing on the pad, once somebody has written there or asked for a fresh pad. */
  drawing?: () => Drawing;
  /** What the field was given; it stays until then. */
  value?: unknown;
  /** A fresh pad is about to start. */
  timer?: number;
}

/** By then the dialog around the field has its width. */
const PAD_STARTS = 200;

const stateFor = (element: Element | undefined): State | undefined => stateOf<State>(element, 'signature');

function clear(state: State): void {
  window.clearTimeout(state.timer);
  state.box.replaceChildren();
  state.drawing = undefined;
}

/** Nothing is signed by a pad that waits for a hand. */
function offerPad(state: State): void {
  const drawing = startPad(state.box, () => {
    state.drawing = drawing;
  });
}

function startFresh(state: State): void {
  clear(state);
  state.drawing = startPad(state.box);
}

function start(element: HTMLElement, given?: SignatureOptions): void {
  $(element).nextAll('.signature-box, .signature-reset').remove();
  const { height = 160, background = '', color = '' } = begin<SignatureOptions>(element, 'signature', given);
  const label = element.getAttribute('aria-labelledby');
  const box = $('<div class="signature-box" role="img"></div>').css({ height, background, color }).attr('aria-labelledby', label);
  const state = Object.assign(stateFor(element) as State, { box: box.get(0) as HTMLElement });
  const reset = $('<button type="button" class="btn btn-link btn-block signature-reset"></button>').text(text('reset').trim());
  $(element)
    .hide()
    .after(
      box,
      reset.on('click', () => startFresh(state)),
    );
  preparePad();
}

const methods = {
  options: (set: JQuery): SignatureOptions => optionsOf<SignatureOptions>(set, 'signature'),
  init(set: JQuery, given?: SignatureOptions): void {
    for (const element of set.get()) start(element, given);
  },
  /** A pad that was emptied is a drawing too. */
  getValue(set: JQuery): unknown {
    const state = stateFor(set.get(0));
    return state?.drawing ? encodeDrawing(state.drawing().svg()) : state?.value;
  },
  /** Nobody has signed on a pad that was emptied. */
  blank: (set: JQuery): boolean => stateFor(set.get(0))?.drawing?.().strokes().length === 0,
  setValue(set: JQuery, value?: unknown): void {
    for (const element of set.get()) {
      const state = stateFor(element);
      if (!state) continue;
      clear(state);
      state.value = value;
      if (value) {
        $('<img alt="">')
          .attr('src', drawingAddress(`${value}`))
          .appendTo(state.box);
      } else state.timer = window.setTimeout(() => offerPad(state), PAD_STARTS);
    }
  },
  /** Nobody writes on the pad of a locked field. */
  readonly(set: JQuery, locked = false): void {
    set.parent().find('button').toggle(!locked);
    set.nextAll('.signature-box').toggleClass('is-locked', locked);
  },
};

$.fn.signature = createObj('signature', { methods });
type SignatureMethods = typeof methods;

declare global {
  interface SignatureOps extends SignatureMethods {}
  interface JQuery {
    signature: Control<SignatureOps, SignatureOptions>;
  }
}
